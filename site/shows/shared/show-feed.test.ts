/*
 * Runs `feedShows` on small handmade feeds and checks its three results: the refusal of a feed for
 * one bad show, the availability a show ends up with, and the media chosen for the homepage. The
 * cases spread their changes over one valid base show, so a result can be traced to the changed
 * fields.
 */
import { expect, test } from 'vitest';
import type { FeatureMedia, PublicShow } from '../../records/show-records.ts';
import { feedShows } from './show-feed.ts';

/**
 * The cast lets the cases pass values that the types forbid, such as a width of '4'.
 */
const read = (...shows: object[]) => feedShows({ updatedAt: '', source: '', shows: shows as PublicShow[] });
/**
 * The space in the ID is deliberate: in a media path it must appear as `a%20b`, the default folder
 * of `film` below.
 */
const show = { id: 'a b', title: 'A', date: '2026-06-06', status: 'available' };
const flyer = { src: '/assets/flyer-a.webp', alt: 'A', width: 4, height: 6 };
const video = { src: '/assets/a.mp4', background: '/assets/a-loop.mp4', poster: '/assets/a.webp', width: 4, height: 3 };

test.each<[string, object[]]>([
  ['Missing or duplicate show ID.', [show, { ...show, title: 'B' }]],
  ['Missing title.', [{ ...show, title: ' ' }]],
  ['Invalid show date.', [{ ...show, date: '2026-02-30' }]],
  ['Unapproved ticket destination.', [{ ...show, url: 'http://buytickets.at/a' }]],
  ['Unapproved ticket destination.', [{ ...show, url: 'https://shop.eventbrite.com/a' }]],
  ['Invalid local flyer.', [{ ...show, flyer: { ...flyer, src: '/assets/flyer-a.WEBP' } }]],
  ['Invalid local flyer.', [{ ...show, flyer: { ...flyer, width: '4' } }]],
  ['Invalid local show video.', [{ ...show, video: { ...video, poster: '/assets/a.png' } }]],
])('one bad show refuses the feed: %s %j', (message, shows) => {
  // The leading show has its own ID and valid media, so the error can only come from the shows of
  // the row.
  expect(() => read({ ...show, id: 'good', flyer, video }, ...shows)).toThrow(message);
});

test.each([
  [{ status: 'sold_out' }, 'unavailable', 'Availability unconfirmed'],
  [{ occurrence: { state: 'cancelled' } }, 'cancelled', 'Cancelled'],
  [{ occurrence: { state: 'postponed' } }, 'unavailable', 'Postponed · new date unconfirmed'],
  [{ statusNote: 'Last tickets' }, 'available', 'Last tickets'],
])('%j is %s', (more, status, statusNote) => {
  expect(read({ ...show, ...more })).toMatchObject([{ status, statusNote }]);
});

test('a feature keeps the media of its own show, and takes the place of the show’s video', () => {
  const film = (digit: string, folder = 'a%20b', mime = 'video/mp4'): FeatureMedia => ({
    src: `/homepage-show-media/${folder}/${digit.repeat(40)}.mp4`,
    mime,
  });
  // Only the fourth and fifth entries survive: the first lies in another show's folder, the second
  // has the wrong type, the third is null, and the last exceeds the limit of two.
  const videos = [film('1', 'other'), film('2', 'a%20b', 'video/webm'), null, film('3'), film('4'), film('5')];
  const withFeature = (homepageFeature: object) => read({ ...show, video, homepageFeature })[0];
  expect(withFeature({ mode: 'feature', videos })).toEqual({
    ...show,
    statusNote: '',
    featured: true,
    homepageFeature: { mode: 'feature', videos: [film('3'), film('4')] },
  });
  // Without usable media, or with an unknown mode, the feature disappears and the show's own video
  // stays.
  expect(withFeature({ mode: 'partial', videos: 'none' })).toEqual({ ...show, statusNote: '', video });
  expect(withFeature({ mode: 'off', videos })).toEqual({ ...show, statusNote: '', video });
});
