/**
 * Reads the public feed of shows. One invalid show makes the whole feed invalid, so that a page never shows only half
 * of the city's shows.
 */

import { path } from '../../kit/answers.ts';
import { ticketSellers } from '../../kit/deployment.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { FeatureMedia, HomepageFeature, PublicShow, ShowFeed } from '../../records/show-records.ts';
import { eventAdmission } from './event-admission.ts';

/** The feed's shows for the public pages. Throws an error for the first invalid value. */
export const feedShows = ({ shows }: ShowFeed): PublicShow[] =>
  validateShows(shows.map(landingShowState)).map((show) => {
    // By now the shows are validated, with statuses that `landingShowState` has already replaced.
    // That order matters: a `sold_out` show is listed as unavailable, whereas validating first
    // would refuse the whole feed.
    const feature = featureAssets(show);
    // The raw feature is taken out in both cases, so media that failed the checks never reach a
    // page.
    const { homepageFeature: _, video, ...plain } = show;
    if (feature) return { ...plain, featured: true, homepageFeature: feature };
    return { ...plain, ...(video && { video }) };
  });

const statuses = ['available', 'cancelled', 'unavailable'];

/** The show with a known availability. An unknown one never becomes a ticket offer. */
export const landingShowState = (show: PublicShow): PublicShow => {
  const { cancelled, postponed } = eventAdmission(show);
  const known = statuses.includes(show.status ?? '');
  // Cancellation wins over postponement, and both replace a note from the listing.
  if (cancelled) return { ...show, status: 'cancelled', statusNote: 'Cancelled' };
  if (postponed) return { ...show, status: 'unavailable', statusNote: 'Postponed · new date unconfirmed' };
  // A missing status counts as unknown too. The listing's own note is dropped here, since it could
  // promise tickets that nobody has confirmed.
  if (!known) return { ...show, status: 'unavailable', statusNote: 'Availability unconfirmed' };
  return { ...show, statusNote: show.statusNote ?? '' };
};

/* ---- Validation ---- */

export const validateShows = <Shows extends readonly PublicShow[]>(shows: Shows): Shows => {
  if (!Array.isArray(shows)) throw new Error('Expected a shows array.');
  // Filled while looping, so the first show with an ID passes and the second one with it is
  // refused.
  const ids = new Set<string>();
  for (const show of shows) {
    const fault = faultOf(show, ids);
    if (fault) throw new Error(fault);
    ids.add(show.id);
  }
  return shows;
};

/**
 * Returns the first fault found, so the order of the tests decides the message when a show has
 * several.
 */
const faultOf = ({ id, title, date, status, url, flyer, video }: PublicShow, ids: Set<string>): string | undefined => {
  if (!id || ids.has(id)) return 'Missing or duplicate show ID.';
  if (!isWritten(title)) return 'Missing title.';
  if (!validDay(date)) return 'Invalid show date.';
  if (!statuses.includes(status ?? '')) return 'Unknown show status.';
  // An empty address means no ticket link and passes. Text that is not an absolute address makes
  // `new URL` throw, which also refuses the feed, though with another message.
  if (url && !isTicketPage(new URL(url))) return 'Unapproved ticket destination.';
  if (flyer && !(flyerPath.test(flyer.src) && isWritten(flyer.alt) && hasSize(flyer))) return 'Invalid local flyer.';
  const films = video && filmPath.test(video.src) && filmPath.test(video.background);
  if (video && !(films && posterPath.test(video.poster) && hasSize(video))) return 'Invalid local show video.';
  return undefined;
};

/**
 * The patterns cover the whole path and are case-sensitive: `/assets/flyer-a.webp` passes,
 * `/assets/flyer-a.WEBP` does not. The names allow no slash or dot, so a path cannot lead into
 * another folder.
 */
const flyerPath = /^\/(?:assets\/flyer-[a-z\d-]+|event-media\/[a-f\d]{40})\.(?:jpg|png|webp)$/;
const filmPath = /^\/assets\/[a-z\d-]+\.mp4$/;
const posterPath = /^\/assets\/[a-z\d-]+\.webp$/;

const isWritten = (text: unknown): boolean => typeof text === 'string' && text.trim() !== '';
/**
 * The host must match an entry exactly, so a subdomain needs its own. `Object.hasOwn` keeps
 * inherited names such as `constructor` from counting as sellers.
 */
const isTicketPage = ({ protocol, host }: URL): boolean => protocol === 'https:' && Object.hasOwn(ticketSellers, host);
const hasSize = (picture: { width: number; height: number }): boolean =>
  [picture.width, picture.height].every((side) => Number.isSafeInteger(side) && side > 0);

/* ---- Homepage features ---- */

/** The show's homepage layout with its usable media; `undefined` if there is none. */
export const featureAssets = ({ id, homepageFeature }: PublicShow): HomepageFeature | undefined => {
  const { mode, videos, background } = homepageFeature ?? {};
  if (mode !== 'feature' && mode !== 'partial') return undefined;
  // The ID is encoded in the path: `a b` gives `/homepage-show-media/a%20b/`. Media must start
  // with it, so a show cannot display those of another.
  const folder = path`/homepage-show-media/${id}/`;
  const isUsable = (media: FeatureMedia | undefined, mime: string, name: RegExp): boolean =>
    media?.mime === mime && String(media.src).startsWith(folder) && name.test(media.src.slice(folder.length));
  // Filtering comes before the cut, so unusable films do not take up one of the two places.
  const films = Array.isArray(videos)
    ? videos.filter((film) => isUsable(film, 'video/mp4', /^[a-f\d]{40}\.mp4$/)).slice(0, 2)
    : [];
  const still = isUsable(background, 'image/webp', /^[a-f\d]{40}\.webp$/) && background;
  // Returning `undefined` makes `feedShows` fall back to the show's own video.
  if (!films.length && !still) return undefined;
  return { mode, videos: films, ...(still && { background: still }) };
};
