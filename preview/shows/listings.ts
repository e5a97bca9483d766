/** What each reader gets to see of a show. */

import { dayLabel } from '../../site/kit/time/labels.ts';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import type { CommunityEvent, DiscoveryShow, PublicShow, ShowUpdate } from '../../site/records/show-records.ts';
import { accessFeatures } from '../../site/shows/shared/access-features.ts';
import { isNightOver } from '../../site/shows/shared/show-hours.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import type { Account } from '../account/people.ts';
import { creditedPromoters } from '../pages/organizations/organizer-credits.ts';
import { effectiveFact } from '../pages/venues/venues.ts';
import { keyOf } from '../server/http.ts';
import { canEditShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withAliases } from '../staff/records/genre-aliases.ts';
import type { ShowRecord } from './shows.ts';

/** Open to anyone with its address. */
export const isOpen = (show: ShowRecord): boolean => !show.mergedInto && show.published;

/** Open, and listed where people look for shows. */
export const isListed = (show: ShowRecord): boolean => isOpen(show) && show.publication === 'published';

/** A teaser has only its title and its date. */
export const publicFacts = (show: ShowRecord): ShowRecord => {
  if (!show.teaser) return show;
  const { id, title, date, timeZone, status, sceneId, published, publication, viewRevision } = show;
  return {
    id,
    title,
    teaser: true,
    date,
    sceneId,
    published,
    publication,
    viewRevision,
    ...(timeZone && { timeZone }),
    ...(status && { status }),
    artistIds: [],
    organizerIds: [],
    genres: [],
    edits: [],
  };
};

export const listedShows = (town: Town): ShowRecord[] => [...town.shows.values()].filter(isListed).map(publicFacts);

export const soonestFirst = (one: { date: string }, other: { date: string }): number =>
  one.date.localeCompare(other.date);

/** Listed shows that are on or still to come, the soonest first. */
export const comingShows = (town: Town): ShowRecord[] =>
  listedShows(town)
    .filter((show) => !isNightOver(show, town.clock.now()))
    .sort(soonestFirst);

/** Listed shows that took place, the latest first. */
export const pastShows = (town: Town): ShowRecord[] =>
  listedShows(town)
    .filter((show) => isNightOver(show, town.clock.now()))
    .filter(({ status, occurrence }) => status !== 'cancelled' && occurrence?.state !== 'postponed')
    .sort((one, other) => soonestFirst(other, one));

export const pastShowsIn = (town: Town, borough: string): ShowRecord[] =>
  pastShows(town).filter(({ venueId = '' }) => town.venues.get(venueId)?.location.neighborhood === borough);

/* ---- For everyone ---- */

const publicFields = [
  'id',
  'title',
  'subtitle',
  'date',
  'previousDate',
  'timeZone',
  'addressPrivate',
  'time',
  'doorsTime',
  'showTime',
  'endTime',
  'age',
  'price',
  'priceType',
  'admission',
  'ticketing',
  'status',
  'statusNote',
  'url',
  'provider',
  'featured',
  'flyer',
  'flyerCredit',
  'video',
  'occurrence',
  'livestreamUrl',
  'publicChange',
  'sceneId',
  'teaser',
  'homepageFeature',
] as const satisfies (keyof PublicShow)[];

const only = (show: ShowRecord, facts: readonly (keyof PublicShow)[]): PublicShow => ({
  id: show.id,
  title: show.title,
  date: show.date,
  ...Object.fromEntries(facts.flatMap((fact) => (show[fact] ? [[fact, show[fact]]] : []))),
});

export const publicListing = (show: ShowRecord): PublicShow => {
  const { venue, addressPrivate, description } = publicFacts(show);
  return {
    ...only(publicFacts(show), publicFields),
    ...(venue && !addressPrivate && { venue }),
    ...(description && { description: plainText(description) }),
  };
};

/* ---- For members ---- */

export const lineupOf = (town: Town, show: ShowRecord): { id: string; name: string }[] =>
  show.artistIds.flatMap((id) => {
    const band = town.bands.get(id);
    return band ? [{ id, name: band.name }] : [];
  });

/** "with Marrow, Sunday Static" if the show has the name of its first act. */
export const billLine = (title: string, acts: string[]): string => {
  const others = acts.filter((act) => act !== title);
  return others.length && others.length < acts.length ? `with ${others.join(', ')}` : others.join(', ');
};

/** `names` are known in advance, as the name of a band may contain a comma, and begin with the name of another one. */
const wordsOf = (subtitle: string, names: string[]) => {
  const longestFirst = [...names].sort((one, other) => other.length - one.length);
  const opening = subtitle.startsWith('with ') ? 'with ' : '';
  const said: string[] = [];
  for (let rest = subtitle.slice(opening.length); rest; rest = rest.slice((said.at(-1) as string).length + 2))
    said.push(longestFirst.find((name) => `${rest}, `.startsWith(`${name}, `)) ?? (rest.split(', ')[0] as string));
  return { opening, said };
};

/**
 * The line below a show's title, after a change of the lineup. It is all that the front page knows of the lineup: it
 * names the first bands that a show gets, and from then on follows their changes. Other text in it stays.
 */
export const billLineAfter = ({ title, subtitle = '' }: ShowRecord, old: string[], now: string[]): string => {
  if (!subtitle && old.every((name) => name === title)) return billLine(title, now);
  const { opening, said } = wordsOf(subtitle, old);
  if (old.join() === now.join() || !old.some((name) => said.includes(name))) return subtitle;
  const namesAll = old.every((name) => said.includes(name) || name === title);
  const acts = now.filter((name) => (old.includes(name) ? said.includes(name) : namesAll));
  const line = [...acts, ...said.filter((words) => !old.includes(words))].join(', ');
  return line && opening + line;
};

/** The same line once a band among the `names` has another one. Two bands that were merged are on it once. */
export const billLineRenamed = (subtitle: string, names: string[], renamed: (name: string) => string): string => {
  const { opening, said } = wordsOf(subtitle, names);
  // "New York, New York" stays as it was written.
  const isMerged = (words: string, index: number): boolean =>
    said.slice(0, index).some((earlier) => earlier !== words && renamed(earlier) === renamed(words));
  const acts = said.filter((words, index) => !isMerged(words, index));
  return opening + acts.map(renamed).join(', ');
};

/** Every date that a show was listed for before its present one. The earliest tickets have the first of them. */
export const previousDatesOf = ({ movedFrom = [], previousDate, date }: ShowRecord): string[] =>
  [...new Set([...movedFrom, previousDate ?? date])].filter((day) => day !== date);

export const memberListing = (town: Town, show: ShowRecord, account?: Account): CommunityEvent => {
  const { organizerIds, edits, movedFrom, mergedInto, aliases, policies, ...listing } = show;
  return {
    ...listing,
    lineup: lineupOf(town, show),
    location: town.venues.get(show.venueId ?? '')?.location ?? {},
    ...(account && savedUpdate(town, show, account)),
  };
};

/** Saved-show notes call two facts by shorter names, and write days out. */
const noteKeys: Record<string, string> = { doorsTime: 'doors', showTime: 'time' };

const noted = (change: ShowUpdate): ShowUpdate => {
  const worded = (value: string) => (change.key === 'date' ? dayLabel(value, { as: 'Fri, Mar 5' }) : value);
  const { key, label, before, after } = change;
  return { key: noteKeys[key] ?? key, label, before: worded(before), after: worded(after) };
};

/** What changed since the member last looked at a show they saved. */
export const savedUpdate = (
  town: Town,
  show: ShowRecord,
  account: Account,
): { unreadUpdate: boolean; updateDetails: ShowUpdate[] } | undefined => {
  const seen = town.saves.get(keyOf(account.id, show.id))?.seen;
  if (seen === undefined) return undefined;
  const changes = show.edits.filter((edit) => edit.viewRevision > seen).flatMap((edit) => edit.changes);
  const since = new Map<string, ShowUpdate>();
  for (const change of changes)
    since.set(change.key, { ...change, before: since.get(change.key)?.before ?? change.before });
  const updateDetails = [...since.values()].filter(({ before, after }) => before !== after).map(noted);
  return { unreadUpdate: updateDetails.length > 0, updateDetails };
};

/** Shows a member's catalogue holds: the listed ones, and those they look after. */
export const catalogueShows = (town: Town, account: Account): CommunityEvent[] =>
  [...town.shows.values()]
    .filter((show) => isListed(show) || (!show.mergedInto && canEditShow(town, account, show.id)))
    .map((show) => memberListing(town, publicFacts(show), account));

export const discoveryListing = (town: Town, show: ShowRecord, account: Account): DiscoveryShow => {
  const { title, subtitle, venue = '', venueId = '', genres, aliases = [] } = show;
  const { location, aliases: venueAliases = [] } = town.venues.get(venueId) ?? {};
  const { neighborhood = '', municipality = '' } = location ?? {};
  const organizers = creditedPromoters(town, show).map(({ id, name }) => ({ id, name }));
  const accessFacts = accessFeatures.flatMap((feature) => {
    const { state, confirmed, source } = effectiveFact(town, show, feature) ?? {};
    return state ? [[feature, { state, confirmed, source }]] : [];
  });
  const listing = memberListing(town, show, account);
  const names = [...lineupOf(town, show), ...organizers].map(({ name }) => name);
  const words = [title, ...aliases, ...names, subtitle, venue, ...venueAliases, ...withAliases(town, genres)];
  return {
    ...listing,
    priceInfo: admissionPrice(show),
    lineup: lineupOf(town, show),
    organizers,
    genres,
    accessFacts: Object.fromEntries(accessFacts),
    boroughs: neighborhood ? [neighborhood] : [],
    neighborhood,
    municipality,
    aliases,
    venueAliases,
    searchText: words.filter(Boolean).join(' '),
  };
};
