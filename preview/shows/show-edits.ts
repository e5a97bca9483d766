/** The show editor's routes: what it is given, and what it may change. */

import { Hono } from 'hono';
import sharp from 'sharp';
import { clockValue } from '../../site/kit/time/clock-display.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import { morvaneStartInstant } from '../../site/kit/time/show-clock.ts';
import { validDay } from '../../site/kit/time/show-days.ts';
import type { EditedShow, ShowEdit, ShowEditing } from '../../site/records/show-answers.ts';
import type {
  AdmissionListing,
  Flyer,
  PublicSetTime,
  ShowUpdate,
  TicketingPlan,
} from '../../site/records/show-records.ts';
import { ticketLink } from '../../site/shows/shared/event-admission.ts';
import { landingShowState, validateShows } from '../../site/shows/shared/show-feed.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import { tellCrewOfCancellation } from '../operations/cancellation.ts';
import { tellSavers } from '../posts/notifications/saved-show-news.ts';
import { keepFile, pictureFrom } from '../server/files.ts';
import { body, checkRevision, type Env, member, refuse, text, texts, zoneFrom } from '../server/http.ts';
import { runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { protectShowFields } from '../staff/content/desk-files.ts';
import { lineupOf, memberListing, previousDatesOf, publicListing } from './listings.ts';
import { editableShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';
import { changedSourceFields, protectedName } from './source-fields.ts';

export const revisionOf = ({ viewRevision }: ShowRecord): string => `listing-${viewRevision}`;

const known = <Choice extends string>(value: unknown, choices: readonly Choice[], otherwise: Choice): Choice =>
  choices.find((choice) => choice === value) ?? otherwise;

/** An amount as somebody typed it. */
const amount = (value: unknown): number | undefined => {
  const typed = String(value ?? '').trim();
  if (!typed) return undefined;
  return /^\d{1,7}(?:\.\d{1,2})?$/.test(typed)
    ? Number(typed)
    : refuse(400, 'Enter prices as plain amounts, like 12 or 12.50.');
};

const priceFrom = (sent: Partial<ShowEdit['admission']> = {}): AdmissionListing => {
  const type = known(sent.type, ['free', 'fixed', 'from', 'range', 'pwyc', 'unknown'], 'unknown');
  const [least, most] = [amount(sent.amount), amount(sent.max)];
  if (['fixed', 'from', 'range'].includes(type) && least === undefined) refuse(400, 'Enter the listed price.');
  if (type === 'range' && (most === undefined || most < (least ?? 0)))
    refuse(400, 'The highest price of a range must be at or above the lowest.');
  const currency = text(sent.currency, 3).toUpperCase();
  if (currency && !/^[A-Z]{3}$/.test(currency)) refuse(400, 'Enter a currency code of three letters, like USD.');
  return {
    type,
    ...(least !== undefined && { amount: least }),
    ...(type === 'range' && most !== undefined && { max: most }),
    ...(currency && { currency }),
    ...(typeof sent.feesIncluded === 'boolean' && { feesIncluded: sent.feesIncluded }),
  };
};

/** An older price has no field in the editor. It stays for as long as the price fields come back as they were shown. */
const pricing = (
  show: ShowRecord,
  listing: AdmissionListing,
): Pick<ShowRecord, 'admission' | 'price' | 'priceType'> => {
  const { admission, price, priceType } = show;
  const [older, newer] = [admissionPrice(show), admissionPrice({ admission: listing })];
  const isUntouched =
    listing.type === 'unknown' ? older.type === 'unknown' && listing.amount === undefined : older.label === newer.label;
  if (admission || !isUntouched) return { admission: listing };
  return { ...(price !== undefined && { price }), ...(priceType && { priceType }) };
};

const planFrom = (sent: Partial<ShowEdit['ticketing']> = {}, zone: string): TicketingPlan => {
  const { onSaleDate, onSaleTime, ...words } = sent;
  const state = known(
    sent.state,
    ['available', 'sold_out', 'on_sale_later', 'no_ticket', 'waitlist', 'unknown'],
    'unknown',
  );
  const opening = onSaleDate ? morvaneStartInstant(text(onSaleDate), text(onSaleTime) || '00:00', zone) : undefined;
  if (onSaleDate && opening === undefined) refuse(400, 'This on-sale time does not exist in the show’s time zone.');
  const waitlistUrl = text(words.waitlistUrl, 2048);
  if (waitlistUrl && !ticketLink(waitlistUrl)) refuse(400, 'The waitlist must be on the ticket seller’s own page.');
  return {
    state,
    ...(opening !== undefined && { onSaleAt: new Date(opening).toISOString() }),
    waitlistUrl,
    sellerName: text(words.sellerName, 150),
    supportUrl: text(words.supportUrl, 2048),
    instructions: text(words.instructions, 1500),
    rescheduleInstructions: text(words.rescheduleInstructions, 1500),
  };
};

const setTimesFrom = (sent: unknown, bands: string[]): PublicSetTime[] =>
  (Array.isArray(sent) ? (sent as Partial<PublicSetTime>[]) : []).flatMap(({ artistId = '', time, end, dayOffset }) => {
    const start = clockValue(text(time));
    return start && bands.includes(artistId)
      ? [{ artistId, time: start, end: clockValue(text(end)), dayOffset: Number(dayOffset) === 1 ? 1 : 0 }]
      : [];
  });

const sameSets = (one: PublicSetTime[], other: PublicSetTime[]): boolean => {
  const written = (sets: PublicSetTime[]) =>
    sets
      .map(({ artistId, time, end, dayOffset }) => [artistId, time, end || '', dayOffset || 0].join())
      .sort()
      .join();
  return written(one) === written(other);
};

/** A date field takes "27" for the year 0027. */
export const checkYear = (town: Town, day: string): void => {
  const [year, last] = [Number.parseInt(day, 10), Number.parseInt(town.clock.day(), 10) + 10];
  if (!(year >= 1950 && year <= last)) refuse(400, `Check the year: it must be from 1950 to ${last}.`);
};

/** The front page takes its feed whole or not at all, so a listing is put to the front page's own test. */
export const checkForFeed = (show: ShowRecord): void => {
  try {
    validateShows([landingShowState(publicListing({ ...show, teaser: false }))]);
  } catch (fault) {
    refuse(400, `The front page could not list this show: ${(fault as Error).message}`);
  }
};

const flyerFrom = async (town: Town, upload: string, title: string): Promise<Flyer> => {
  const file = pictureFrom(upload);
  const { format, width, height } = await sharp(file)
    .metadata()
    .catch(() => refuse(400, 'This image cannot be read. Choose another one.'));
  if (format !== 'webp') refuse(400, 'This image cannot be read. Choose another one.');
  return { src: keepFile(town, '/event-media', file, 'webp'), alt: `Flyer for ${title}`, width, height };
};

/** The facts that members are told of when they change. */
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
    const [old, now] = [read(before, town), read(after, town)];
    return old === now ? [] : [{ key, label, before: old, after: now }];
  });

type Basics = Partial<Record<'title' | 'date' | 'url' | 'status' | 'venueId' | 'age', unknown>> &
  Partial<Record<'artistIds' | 'genres' | 'subtitle' | 'description', unknown>>;

/** A listing with the facts that every editor of shows has fields for, or a refusal in words. */
export const withBasics = (
  town: Town,
  show: ShowRecord,
  sent: Basics,
  times: Pick<ShowRecord, 'time' | 'doorsTime' | 'showTime'>,
  runs: boolean,
): ShowRecord => {
  const title = text(sent.title, 140) || refuse(400, 'Enter the show’s title.');
  const date = text(sent.date);
  if (!validDay(date)) refuse(400, 'Enter a real date.');
  checkYear(town, date);
  const url = text(sent.url, 2048);
  if (url && !ticketLink(url)) refuse(400, 'The ticket page must be on Ticket Tailor or Eventbrite.');
  const status = known(sent.status, ['available', 'unavailable', 'cancelled'], show.status ?? 'available');
  if (runs && status === 'cancelled' && show.status !== 'cancelled') refuse(400, 'Cancel this show in Crew HQ.');
  const venue = town.venues.get(text(sent.venueId));
  // A venue that has no page, or has none any more, stays for as long as no other is chosen.
  const keepsPlace = !venue && text(sent.venueId) === (show.venueId ?? '');
  const chosen = texts(sent.artistIds).filter((id) => town.bands.has(id) || show.artistIds.includes(id));
  // The form knows who plays, not in which order.
  const artistIds = [...new Set([...show.artistIds.filter((id) => chosen.includes(id)), ...chosen])];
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
    age: text(sent.age, 200),
    status,
    url,
    ...(!keepsPlace && {
      venueId: venue?.id ?? '',
      venue: venue?.name ?? '',
      addressPrivate: venue?.addressPrivate ?? false,
    }),
    artistIds,
    genres: texts(sent.genres),
    subtitle: text(sent.subtitle, 500),
    description: text(sent.description, 15_000),
    // Set times were approved for one day and one bill.
    ...(publicSchedule && { publicSchedule: isSameNight ? publicSchedule : { items: sets } }),
  };
};

/** The listing as the show editor wants it, or a refusal in words. */
const edited = async (town: Town, show: ShowRecord, sent: Partial<ShowEdit>, runs: boolean): Promise<ShowRecord> => {
  const times = {
    time: text(sent.time, 200),
    doorsTime: text(sent.doorsTime, 200),
    showTime: text(sent.showTime, 200),
  };
  const { price, priceType, admission, timeZone: _, ...kept } = withBasics(town, show, sent, times, runs);
  if (sent.ticketing?.onSaleDate) checkYear(town, text(sent.ticketing.onSaleDate));
  const timeZone = zoneFrom(text(sent.timeZone) || sceneZone);
  const items = setTimesFrom(sent.publicSetTimes, kept.artistIds);
  if (sent.publishSetTimes && !items.length) refuse(400, 'Enter a set time, or untick the box that publishes them.');
  const { approvedAt, items: approved = [] } = kept.publicSchedule ?? {};
  return {
    ...kept,
    ...(timeZone !== sceneZone && { timeZone }),
    annualSeries: text(sent.annualSeries, 200),
    ...pricing(show, priceFrom(sent.admission)),
    ticketing: planFrom(sent.ticketing, timeZone),
    flyerCredit: {
      name: text(sent.flyerCredit?.name, 200),
      url: text(sent.flyerCredit?.url, 2048),
      caption: text(sent.flyerCredit?.caption, 500),
    },
    publicSchedule: {
      items,
      ...(sent.publishSetTimes && { approvedAt: (sameSets(items, approved) && approvedAt) || town.clock.stamp() }),
    },
    ...(sent.flyerUpload && { flyer: await flyerFrom(town, sent.flyerUpload, kept.title) }),
  };
};

const announced = { doorsTime: 'doors', showTime: 'time', time: 'time', venue: 'venue' } as const;

/** Puts an edit on record: whoever saved the show will be told, and of a cancellation its crew, with the `reason`. */
export const recordEdit = (town: Town, before: ShowRecord, after: ShowRecord, editor?: string, reason = ''): void => {
  const changes = changesBetween(town, before, after);
  const viewRevision = before.viewRevision + 1;
  const told = changes.flatMap(({ key }) => announced[key as keyof typeof announced] ?? []);
  const fields = [...new Set([...(before.publicChange?.fields ?? []), ...told])];
  town.shows.set(before.id, {
    ...after,
    viewRevision,
    ...(after.date !== before.date && { movedFrom: [...previousDatesOf(before), before.date] }),
    ...(fields.length > 0 && { publicChange: { fields } }),
    edits: [...before.edits, { at: town.clock.stamp(), viewRevision, changes }],
  });
  tellSavers(town, [before, after], changes, editor);
  if (after.status === 'cancelled' && before.status !== 'cancelled')
    tellCrewOfCancellation(town, after, editor, reason);
};

export const routes = new Hono<Env>()
  .get('/events/:id/edit', (call) => {
    const account = member(call);
    const show = editableShow(call);
    return call.json({
      event: memberListing(call.var.town, show, account),
      revision: revisionOf(show),
      canManage: runsShow(call.var.town, account, show.id),
    } satisfies ShowEditing);
  })
  .put('/events/:id/edit', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const show = editableShow(call);
    const sent = await body<ShowEdit>(call);
    checkRevision(sent.revision, revisionOf(show), 'Somebody else changed this show while you were editing.');
    const next = await edited(town, show, sent, runsShow(town, account, show.id));
    checkForFeed(next);
    const imported = show.provider && changesBetween(town, show, next).length > 0;
    const reason = text(sent.reason, 1000);
    if (imported && !reason) refuse(400, 'Add a change note: these details were imported.');
    recordEdit(town, show, next, account.id);
    const fields = changedSourceFields(show, next);
    const kept = sent.keepEdits !== false;
    protectShowFields(town, show.id, fields.map(protectedName), kept);
    const edit = town.shows.get(show.id)?.edits.at(-1);
    if (edit) edit.note = { reason, fields, kept };
    return call.json({ event: memberListing(town, town.shows.get(show.id) ?? next, account) } satisfies EditedShow);
  });
