/** How a production becomes public: by a ticket link, as a Sneak Peek, or merged with an existing listing. */
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import type { PublicListing, ShowGuide } from '../../../site/records/production-records.ts';
import { ticketLink } from '../../../site/shows/shared/event-admission.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isListed, isOpen, soonestFirst } from '../../shows/listings.ts';
import { checkForFeed, recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { repoint, rowsOf } from '../../staff/records/relations.ts';
import type { ShowAtWork } from '../productions.ts';
import { recordDecision } from './guide-news.ts';
import { type GuidedShow, guidedShow, keptPhase } from './guides.ts';
import { setLineup } from './lineup.ts';
import { listingEligible } from './phase-values.ts';

export const listingOf = (show: ShowRecord): PublicListing => ({
  url: show.url ?? '',
  sneakPeek: isOpen(show) && Boolean(show.teaser),
  livestreamUrl: show.livestreamUrl ?? '',
  endTime: clockValue(show.endTime),
});

export const homepageTicket = (guided: GuidedShow): ShowGuide['homepageTicket'] => {
  const { show, guide } = guided;
  return {
    ...listingOf(show),
    eligible: listingEligible(guided),
    mode: isOpen(show) ? (show.teaser ? 'teaser' : 'listing') : 'private',
    suggested: String(keptPhase(guide, 'promo').fields.ticketUrl ?? '').trim(),
  };
};

type SentListing = Partial<Record<keyof PublicListing, unknown>>;

/** Refuses to turn a show with a ticket link into a Sneak Peek: the link would keep all of it public. */
export const checkSneakPeek = (show: ShowRecord, { sneakPeek, url = show.url }: SentListing): void => {
  if (sneakPeek === true && !listingOf(show).sneakPeek && text(url, 2048))
    refuse(400, 'A ticket link makes the show public. Remove the link to list it as a Sneak Peek.');
};

/**
 * Saves `next` with these listing facts; those that are left out stay. A ticket link publishes the show, and without
 * one only a Sneak Peek is listed. A show that is listed with tickets at the door stays listed. The caller raises the
 * revision afterwards.
 */
export const publishListing = (work: ShowAtWork, next: ShowRecord, sent: SentListing): void => {
  const { town, account, show, production } = work;
  if (!listingEligible(guidedShow(town, show.id))) refuse(400, 'A show can be listed once K.X has approved its date.');
  const held = listingOf(show);
  const given = (key: keyof PublicListing) => text(sent[key] ?? held[key], 2048);
  const url = given('url');
  const livestreamUrl = given('livestreamUrl');
  const end = given('endTime');
  if (url && url !== held.url && !ticketLink(url))
    refuse(400, 'The ticket page must be on Ticket Tailor or Eventbrite.');
  if (livestreamUrl && !httpsAddress(livestreamUrl)) refuse(400, 'The livestream link must begin with https://.');
  if (end && !clockValue(end)) refuse(400, 'Enter a time like 7:00 PM.');
  // A Sneak Peek that already has a link stays one when other facts are edited: only a new link reveals the show.
  const isPeek = (!url || (held.sneakPeek && url === held.url)) && (sent.sneakPeek ?? held.sneakPeek) === true;
  const isAtDoor = !held.url && isOpen(show) && !show.teaser;
  const published = Boolean(url) || isPeek || isAtDoor;
  const { teaser, livestreamUrl: _stream, endTime: _end, ...kept } = next;
  const isNewlyOnSale = url && !held.url && ['no_ticket', 'unknown', undefined].includes(next.ticketing?.state);
  const listed: ShowRecord = {
    ...kept,
    url,
    published,
    publication: published === show.published ? show.publication : published ? 'published' : 'draft',
    ...(isPeek && { teaser: true }),
    ...(livestreamUrl && { livestreamUrl }),
    ...(end && { endTime: clockValue(end) }),
    ...(isNewlyOnSale && { ticketing: { ...next.ticketing, state: 'available' }, status: 'available' }),
  };
  if (published) checkForFeed(listed);
  // Bands that were confirmed during a Sneak Peek come onto the bill with the ticket link.
  const isBooked = url && !held.url && production.bookingManaged;
  recordEdit(town, show, isBooked ? setLineup(town, listed, confirmedLineup(town, listed)) : listed, account.id);
  if (published) production.privateDraft = false;
};

/** Coming public shows that nobody produces yet. */
export const linkableShows = (town: Town): ShowRecord[] =>
  [...town.shows.values()]
    .filter((show) => isListed(show) && show.date >= town.clock.day() && show.status !== 'cancelled')
    .filter(({ id }) => !town.productions.get(id)?.lead && !town.guides.has(id))
    .sort(soonestFirst);

/** Merges the draft into a listed show: all its work moves there, and its own address leads there from now on. */
export const linkShow = (work: ShowAtWork, eventId: unknown): void => {
  const { town, show } = work;
  if (show.published) refuse(400, 'This show has a public listing already.');
  const listed =
    linkableShows(town).find(({ id }) => id === eventId) ??
    refuse(400, 'Choose a public show that has no production yet.');
  const { revision = 0 } = town.productions.get(listed.id) ?? {};
  town.productions.delete(listed.id);
  for (const { store, key, after } of repoint(town, 'event', show.id, listed.id).changes)
    if (after === undefined) rowsOf(town, store).delete(key);
    else rowsOf(town, store).set(key, after);
  town.shows.set(show.id, { ...show, mergedInto: listed.id });
  const { production } = guidedShow(town, listed.id);
  Object.assign(production, { privateDraft: false, revision: Math.max(revision, production.revision) });
  production.dateRequest.status = 'approved';
  recordDecision({ ...work, show: listed, production }, 'link', `Linked to the public show ${listed.title}`, 'promo');
};
