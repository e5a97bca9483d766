/** Edits of a listing: the facts that every editor has fields for, and the record of what changed. */
import { validDay } from '../../site/kit/time/show-days.ts';
import type { ShowUpdate } from '../../site/records/show-records.ts';
import { ticketLink } from '../../site/shows/shared/event-admission.ts';
import { landingShowState, validateShows } from '../../site/shows/shared/show-feed.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import { tellCrewWhetherOn } from '../operations/cancellation.ts';
import { textIn } from '../pages/drafted-page.ts';
import { tellSavers } from '../posts/notifications/saved-show-news.ts';
import { refuse, text, texts } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { billLineAfter, lineupOf, previousDatesOf, publicListing } from './listings.ts';
import type { ShowRecord } from './shows.ts';

export const revisionOf = ({ viewRevision }: ShowRecord): string => `listing-${viewRevision}`;

/** The value if it is one of the choices, else `otherwise`. */
export const choiceOr = <Choice extends string>(
  value: unknown,
  choices: readonly Choice[],
  otherwise: Choice,
): Choice => choices.find((choice) => choice === value) ?? otherwise;

/** A date field takes "27" for the year 0027. */
export const checkYear = (town: Town, day: string): void => {
  const year = Number.parseInt(day, 10);
  const last = Number.parseInt(town.clock.day(), 10) + 10;
  if (!(year >= 1950 && year <= last)) refuse(400, `Check the year: it must be from 1950 to ${last}.`);
};

/**
 * One invalid show would make the front page reject its whole feed, so check the listing with the front page's own
 * code.
 */
export const checkForFeed = (show: ShowRecord): void => {
  try {
    validateShows([landingShowState(publicListing({ ...show, teaser: false }))]);
  } catch (fault) {
    refuse(400, `The front page could not list this show: ${(fault as Error).message}`);
  }
};

/** The facts whose changes are reported to members. */
const facts: [key: string, label: string, read: (show: ShowRecord, town: Town) => string][] = [
  ['title', 'Title', ({ title }) => title],
  ['date', 'Date', ({ date }) => date],
  ['doorsTime', 'Doors', ({ doorsTime = '' }) => doorsTime],
  ['showTime', 'Show time', ({ showTime = '' }) => showTime],
  ['time', 'Listed time', ({ time = '' }) => time],
  ['venue', 'Venue', ({ venue = '' }) => venue],
  [
    'artistIds',
    'Lineup',
    (show, town) =>
      lineupOf(town, show)
        .map(({ name }) => name)
        .join(', '),
  ],
  ['age', 'Ages', ({ age = '' }) => age],
  ['price', 'Price', (show) => admissionPrice(show).label],
  ['status', 'Tickets', ({ status = '' }) => status],
];

export const changesBetween = (town: Town, before: ShowRecord, after: ShowRecord): ShowUpdate[] =>
  facts.flatMap(([key, label, read]) => {
    const old = read(before, town);
    const now = read(after, town);
    return old === now ? [] : [{ key, label, before: old, after: now }];
  });

type Basics = Partial<Record<'title' | 'date' | 'url' | 'status' | 'venueId' | 'age', unknown>> &
  Partial<Record<'artistIds' | 'genres' | 'subtitle' | 'description', unknown>>;

/** A listing with the facts that every editor of shows has fields for. Refuses invalid values. */
export const withBasics = (
  town: Town,
  show: ShowRecord,
  sent: Basics,
  times: Pick<ShowRecord, 'time' | 'doorsTime' | 'showTime'>,
  runs: boolean,
): ShowRecord => {
  const title = textIn(sent.title, 'Show title', 140) || refuse(400, 'Enter the show’s title.');
  const date = text(sent.date);
  if (!validDay(date)) refuse(400, 'Enter a real date.');
  checkYear(town, date);
  const url = text(sent.url, 2048);
  if (url && !ticketLink(url)) refuse(400, 'The ticket page must be on Ticket Tailor or Eventbrite.');
  const status = choiceOr(sent.status, ['available', 'unavailable', 'cancelled'], show.status ?? 'available');
  if (runs && status === 'cancelled' && show.status !== 'cancelled') refuse(400, 'Cancel this show in Crew HQ.');
  const venue = town.venues.get(text(sent.venueId));
  // A venue without a page, or whose page is gone, stays until another one is chosen.
  const keepsPlace = !venue && text(sent.venueId) === (show.venueId ?? '');
  const chosen = texts(sent.artistIds).filter((id) => town.bands.has(id) || show.artistIds.includes(id));
  // The form knows who plays, not in which order.
  const artistIds = [...new Set([...show.artistIds.filter((id) => chosen.includes(id)), ...chosen])];
  const names = (ids: string[]) => lineupOf(town, { ...show, artistIds: ids }).map(({ name }) => name);
  const subtitle = textIn(sent.subtitle, 'Support text', 500);
  const moved = date !== show.date;
  // No editor has a field for the end, so it must not outlive the hours that it belonged to.
  const sameHours = times.time === (show.time ?? '') && startTimeOf({ ...show, ...times }) === startTimeOf(show);
  const { endTime, previousDate, occurrence, publicSchedule, ...kept } = show;
  const earlier = moved ? show.date : previousDate;
  const standing = occurrence?.state === 'cancelled' && status !== 'cancelled' ? undefined : occurrence;
  const isSameNight = !moved && artistIds.join() === show.artistIds.join();
  const sets = publicSchedule?.items.filter(({ artistId }) => artistIds.includes(artistId)) ?? [];
  return {
    ...kept,
    title,
    date,
    ...(earlier && earlier !== date && { previousDate: earlier }),
    ...(moved ? { occurrence: { state: 'rescheduled' as const, date } } : standing && { occurrence: standing }),
    ...times,
    ...(endTime && sameHours && { endTime }),
    age: textIn(sent.age, 'Age policy', 200),
    status,
    url,
    ...(!keepsPlace && {
      venueId: venue?.id ?? '',
      venue: venue?.name ?? '',
      addressPrivate: venue?.addressPrivate ?? false,
    }),
    artistIds,
    genres: texts(sent.genres),
    // A line that the editor has rewritten stays as it is.
    subtitle:
      subtitle === (show.subtitle ?? '') ? billLineAfter(show, names(show.artistIds), names(artistIds)) : subtitle,
    description: textIn(sent.description, 'Show description', 15_000),
    // Set times were approved for one day and one bill.
    ...(publicSchedule && { publicSchedule: isSameNight ? publicSchedule : { items: sets } }),
  };
};

const announced = { doorsTime: 'doors', showTime: 'time', time: 'time', venue: 'venue' } as const;

/**
 * A date may have been mistyped and put back. Then only the dates `before` it are previous ones, and without any, the
 * show was never moved. Its updates still contain both changes.
 */
const backOnDate = (show: ShowRecord, before: string[]): ShowRecord => {
  const { previousDate: _, movedFrom, occurrence, ...kept } = show;
  const previousDate = before.at(-1);
  if (previousDate) return { ...show, previousDate, movedFrom: before };
  return { ...kept, ...(occurrence && occurrence.state !== 'rescheduled' && { occurrence }) };
};

/**
 * Records an edit. Members who saved the show are notified, and so is its crew when it is cancelled (with the `reason`)
 * or on again. Editors of public listings save through `editListing` instead, so that those who work on a show can
 * agree to its new date.
 */
export const recordEdit = (town: Town, before: ShowRecord, after: ShowRecord, editor?: string, reason = ''): void => {
  const changes = changesBetween(town, before, after);
  const viewRevision = before.viewRevision + 1;
  // A change that was made before anybody could read the fact is not news.
  const wasTold = before.published && !before.teaser;
  const told = wasTold ? changes.flatMap(({ key }) => announced[key as keyof typeof announced] ?? []) : [];
  const fields = [...new Set([...(before.publicChange?.fields ?? []), ...told])];
  const isMoved = after.date !== before.date;
  const earlier = previousDatesOf(before);
  const isBack = isMoved && earlier.includes(after.date);
  town.shows.set(before.id, {
    ...(isBack ? backOnDate(after, earlier.slice(0, earlier.indexOf(after.date))) : after),
    viewRevision,
    ...(isMoved && !isBack && { movedFrom: [...earlier, before.date] }),
    ...(fields.length > 0 && { publicChange: { fields } }),
    edits: [...before.edits, { at: town.clock.stamp(), viewRevision, changes, ...(!wasTold && { early: true }) }],
  });
  tellSavers(town, [before, after], changes, editor);
  if ((after.status === 'cancelled') !== (before.status === 'cancelled'))
    tellCrewWhetherOn(town, after, editor, reason);
};
