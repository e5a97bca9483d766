/** Shows that only Crew HQ knows: drafts around each change of priority, one without a date, two with long nights. */
import { noonOf } from '../../site/kit/time/show-days.ts';
import { hangFlyer } from '../art/darkroom.ts';
import { homeScene } from '../sample/places.ts';
import { slug } from '../sample/roster.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import { keepPrivateFile } from '../server/private-files.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { changeProduction, productionOf } from './productions.ts';

/** Days until the night in which the clocks go back, before November's first Sunday; at least three weeks. */
const clocksGoBack = ({ clock }: Town): number => {
  const today = noonOf(clock.day());
  const until = (year: number) => {
    const eve = noonOf(`${year}-10-31`);
    // Moves on from 31 October to the first Saturday on or after it, the eve of November's first
    // Sunday. If the 31st is a Friday, 6 - 5 adds one day; if it is a Sunday, six are added.
    return (+eve - +today) / (24 * hour) + 6 - eve.getUTCDay();
  };
  const year = today.getUTCFullYear();
  // Exactly 21 days away already counts as too near and gives next year's night. So does a night
  // that has passed, where the count is negative.
  return until(year) > 21 ? until(year) : until(year + 1);
};

type Draft = [title: string, day: number | undefined, lead: string, venue: string, more?: Partial<ShowRecord>];

const drafts = (town: Town): Draft[] => [
  ['The Longest Chord', -1, 'ines.k', 'kiln-yard', { showTime: '23:59', endTime: '23:58', publication: 'private' }],
  ['Paper Boat Regatta', 42, 'ruth.n', 'dry-dock-4', { showTime: '19:30' }],
  ['Songs for Night Buses', 43, 'ruth.n', 'union-hall-9'],
  ['Feedback Picnic', 70, 'rafa.d', 'kiln-yard'],
  ['A Choir of Car Alarms', 71, 'ines.k', 'tin-cathedral'],
  ['The Extra Hour', clocksGoBack(town), 'rafa.d', 'kiln-yard', { showTime: '22:30', endTime: '03:00' }],
  ['Something With Lanterns', undefined, 'ruth.n', ''],
];

export const seed = (town: Town): void => {
  for (const [title, day, username, venueId, more] of drafts(town)) {
    // The id comes from the title, and the code after the loop looks up two of these shows by
    // their ids. A new title for either has to be carried over there.
    const id = slug(title);
    const lead = sampleId(username);
    const date = day === undefined ? '' : town.clock.day(day);
    // The extra fields are spread last so that they override the defaults, as 'private' does for
    // 'draft'.
    town.shows.set(id, {
      id,
      title,
      date,
      venueId,
      venue: town.venues.get(venueId)?.name ?? '',
      sceneId: homeScene,
      artistIds: [],
      organizerIds: [],
      genres: [],
      edits: [],
      viewRevision: 1,
      published: false,
      publication: 'draft',
      ...more,
    });
    // Taken first, so that the request below keeps the fields it does not replace.
    const { dateRequest } = productionOf(town, id);
    // Extra fields in the list above mark a show's date as approved and the show as no longer a
    // private draft; the others stay drafts.
    const isSettled = Boolean(more);
    changeProduction(town, id, lead, 'Production started', {
      lead,
      privateDraft: !isSettled,
      dateRequest: {
        ...dateRequest,
        status: isSettled ? 'approved' : 'draft',
        dates: date ? [date] : [],
        venueIds: venueId ? [venueId] : [],
      },
    });
  }
  // A co-promoter who only reads.
  Object.assign(productionOf(town, 'a-choir-of-car-alarms'), {
    team: [sampleId('rafa.d')],
    limits: { editProduction: false, assign: false, review: false },
  });
  const { src } = hangFlyer({
    kind: 'rings',
    title: 'Paper Boat Regatta',
    acts: ['Bill to come'],
    artist: 'Bea Ortiz',
    seed: 4,
    day: 'Soon',
    time: '7:30 PM',
    venue: 'Dry Dock 4',
    price: '$10',
    age: 'All ages',
  });
  // No bytes are kept here; the file refers to the flyer by its src.
  const file = { bytes: new Uint8Array(), sample: src, type: 'image/webp', name: 'paper-boat-regatta-final.webp' };
  productionOf(town, 'paper-boat-regatta').artwork = keepPrivateFile(town, file, 'paper-boat-regatta-flyer');
};
