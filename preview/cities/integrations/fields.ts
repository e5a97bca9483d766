/** Decides which source controls each field of a show, and writes a source's values into it. */
import { validDay } from '../../../site/kit/time/show-days.ts';
import type { ShowFacts, SourceField } from '../../../site/records/integration-records.ts';
import { isCancelled } from '../../../site/shows/shared/show-order.ts';
import { homeScene } from '../../sample/places.ts';
import { slug } from '../../sample/roster.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { protectedName, type SourceValues } from '../../shows/source-fields.ts';
import { fileOf } from '../../staff/content/desk-files.ts';
import { newShow } from '../../staff/content/listing-shelves.ts';
import { isInPublicScene } from '../scenes.ts';
import { addLink, type Listing, linkOf, providerNames, type ShowProvider, standingShow } from './sources.ts';

export const authority = [
  ['Title, date, start time and venue', 'Crew HQ for a show with a lead; else Ticket Tailor, then Notion'],
  ['Ticket link', 'The Show Sheet or Promo; an import sets it only on a show that it creates'],
  ['Ticket status', 'Ticket Tailor; a show that was cancelled here stays cancelled'],
  ['Description', 'Crew HQ where it has written one; else Ticket descriptions, then Notion'],
  ['Flyer and lineup', 'K.X editors'],
  ['Band followers', 'Instagram, unless a booker entered a count'],
].map(([field = '', authority = '']) => ({ field, authority }));

const planned: SourceField[] = ['title', 'date', 'time', 'venue'];

export const isRunHere = (town: Town, { id }: ShowRecord): boolean => Boolean(town.productions.get(id)?.lead);

/**
 * The reason why a source's value may not replace the saved one, or empty. Every import asks here, and makes a conflict
 * of each refused value.
 */
export const heldBecause = (
  town: Town,
  show: ShowRecord,
  provider: ShowProvider,
  [field, incoming]: [SourceField, string],
): string => {
  const { taken = {} } = linkOf(town, provider, show.id) ?? {};
  const cancels = field === 'status' && incoming === 'cancelled';
  if (show.occurrence?.state === 'completed' && (cancels || field === 'date')) return 'The show has taken place.';
  if (cancels && provider === 'ticket')
    return taken.status === 'cancelled' ? 'The show was put on again here after this cancellation.' : '';
  const { note } = show.edits.findLast(({ note }) => note?.fields.includes(field)) ?? {};
  if (fileOf(town, 'shows', show.id).manualFields.includes(protectedName(field)))
    return note?.reason || 'Corrected by hand.';
  if (isCancelled(show) && (field === 'status' || field === 'date')) return 'The show is cancelled here.';
  const isOwnText = field === 'description' && show.description && show.description !== taken.description;
  // An editor who unticked "Keep my changed fields" leaves this field to the source.
  if ((planned.includes(field) || isOwnText || cancels) && note?.kept !== false && isRunHere(town, show))
    return 'This show is run in Crew HQ.';
  return provider === 'notion' && linkOf(town, 'ticket', show.id) ? 'Ticket Tailor speaks for this show.' : '';
};

/** Why a listing cannot become a show; empty when it can. */
export const faultOf = ({ values: { title, date = '' } }: Listing): string => {
  if (!title) return 'The record has no title.';
  return validDay(date) ? '' : date ? `“${date}” is not a full date.` : 'The record has no date.';
};

export const factsOf = ({ title = '', date = '', venue = '' }: SourceValues | ShowRecord): ShowFacts => ({
  title,
  date,
  venue,
});

/** The venue of this name, or the name alone if there is none. Venues in pilot cities are not matched. */
const placeNamed = (town: Town, name: string): Partial<ShowRecord> => {
  const venue = [...town.venues.values()]
    .filter(isInPublicScene)
    .find((one) => [one.name, ...one.aliases].map(slug).includes(slug(name)));
  return { venueId: venue?.id ?? '', venue: venue?.name ?? name, addressPrivate: venue?.addressPrivate ?? false };
};

/** The source's values with a known venue's name as it is written here. */
export const inOurWords = (town: Town, values: SourceValues): SourceValues => ({
  ...values,
  ...(values.venue && { venue: placeNamed(town, values.venue).venue ?? '' }),
});

const withValues = (town: Town, show: ShowRecord, { time, venue, status, flyer: _, ...plain }: SourceValues) => {
  const next: ShowRecord = { ...show, ...plain, ...(venue !== undefined && placeNamed(town, venue)) };
  if (time !== undefined) next[show.doorsTime || show.showTime ? 'showTime' : 'time'] = time;
  if (show.date && next.date !== show.date) {
    next.previousDate = show.date;
    next.occurrence = { state: isCancelled(show) ? 'cancelled' : 'rescheduled', date: next.date };
    // Set times were approved for one day.
    if (show.publicSchedule) next.publicSchedule = { items: show.publicSchedule.items };
  }
  if (status) next.status = status as NonNullable<ShowRecord['status']>;
  if (status === 'cancelled') next.occurrence = { state: 'cancelled', date: next.date };
  else if (status && next.occurrence?.state === 'cancelled') delete next.occurrence;
  return next;
};

/** Saves values of a source as an edit, so members who saved the show are notified. */
export const takeValues = (
  town: Town,
  show: ShowRecord,
  { provider }: Pick<Listing, 'provider'>,
  values: SourceValues,
): void => {
  const next = { ...withValues(town, show, values), provider: show.provider ?? providerNames[provider] };
  Object.assign(linkOf(town, provider, show.id)?.taken ?? {}, values);
  if (Object.keys(values).length) recordEdit(town, show, next);
  else town.shows.set(show.id, next);
};

/**
 * An unused show id. The usual one may be taken by a show that this listing created earlier and is no longer linked to.
 */
export const idFor = (town: Town, { id, values }: Listing): string => {
  const first = `${slug(values.title ?? '')}-${slug(id)}`;
  let free = first;
  for (let count = 2; town.shows.has(free); count++) free = `${first}-${count}`;
  return free;
};

/** Creates a show from a listing. Only public listings of the ticket seller are published. */
export const createShow = (town: Town, listing: Listing): ShowRecord => {
  const { provider, restricted, values } = listing;
  const { sceneId = homeScene } = town.venues.get(placeNamed(town, values.venue ?? '').venueId ?? '') ?? {};
  const publication = provider === 'notion' ? 'draft' : restricted ? 'private' : 'published';
  const show: ShowRecord = {
    ...withValues(town, newShow(town, idFor(town, listing), values.date ?? '', sceneId), {
      status: 'available',
      ...values,
    }),
    provider: providerNames[provider],
    viewRevision: 1,
    publication,
    published: publication === 'published',
    ...(restricted && { private: true }),
  };
  town.shows.set(show.id, show);
  addLink(town, listing, show.id, { taken: { ...values } });
  return show;
};

/** Saved shows that may be the same as a listing, each with the reasons for thinking so. */
export const lookalikes = (town: Town, { values }: Listing): { show: ShowRecord; evidence: string[] }[] => {
  const title = slug(values.title ?? '');
  const venue = inOurWords(town, values).venue;
  return [...town.shows.values()]
    .filter((show) => show.date === values.date && isInPublicScene(show) && standingShow(town, show.id))
    .map((show) => ({
      show,
      evidence: [
        'same date',
        slug(show.title) === title && 'same title',
        venue && show.venue === venue && 'same venue',
      ],
    }))
    .map(({ show, evidence }) => ({ show, evidence: evidence.filter((one): one is string => Boolean(one)) }))
    .filter(({ evidence }) => evidence.length > 1);
};
