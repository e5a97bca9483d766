/** The routes of the show editor: what it receives, and what it may change. */

import { Hono } from 'hono';
import sharp from 'sharp';
import { clockValue } from '../../site/kit/time/clock-display.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import { startInstant } from '../../site/kit/time/show-clock.ts';
import type { EditedShow, ShowEdit, ShowEditing } from '../../site/records/show-answers.ts';
import type { AdmissionListing, Flyer, PublicSetTime, TicketingPlan } from '../../site/records/show-records.ts';
import { ticketLink } from '../../site/shows/shared/event-admission.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import { editListing } from '../operations/changes/proposals.ts';
import { keepFile, pictureFrom } from '../server/files.ts';
import { body, checkRevision, type Env, member, refuse, text, zoneFrom } from '../server/http.ts';
import { runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { protectShowFields } from '../staff/content/desk-files.ts';
import { memberListing } from './listings.ts';
import { changesBetween, checkForFeed, checkYear, choiceOr, revisionOf, withBasics } from './show-edits.ts';
import { editableShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';
import { changedSourceFields, protectedName } from './source-fields.ts';

/** An amount as somebody typed it. */
const amount = (value: unknown): number | undefined => {
  // Blank input gives undefined, meaning no price was entered, which is different from a typed 0.
  const typed = String(value ?? '').trim();
  if (!typed) return undefined;
  // Takes 12, 12.5 and 12.50, but not 1,200 or -5.
  return /^\d{1,7}(?:\.\d{1,2})?$/.test(typed)
    ? Number(typed)
    : refuse(400, 'Enter prices as plain amounts, like 12 or 12.50.');
};

const priceFrom = (sent: Partial<ShowEdit['admission']> = {}): AdmissionListing => {
  const type = choiceOr(sent.type, ['free', 'fixed', 'from', 'range', 'pwyc', 'unknown'], 'unknown');
  // Both amounts are parsed whatever the type, so a malformed one is refused even for a free show.
  const least = amount(sent.amount);
  const most = amount(sent.max);
  if (['fixed', 'from', 'range'].includes(type) && least === undefined) refuse(400, 'Enter the listed price.');
  // A range without a lowest price was refused just above, so the 0 only satisfies the type
  // checker. From 10 to 10 passes; from 10 to 8 does not.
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

/** An older kind of price has no field in the editor. It stays while the price fields come back unchanged. */
const pricing = (
  show: ShowRecord,
  listing: AdmissionListing,
): Pick<ShowRecord, 'admission' | 'price' | 'priceType'> => {
  const { admission, price, priceType } = show;
  const older = admissionPrice(show);
  const newer = admissionPrice({ admission: listing });
  // Compares what readers would see and not the raw fields. With "12 with a mug" stored, a form of
  // type unknown without an amount leaves the price alone, while "free" has another label and
  // replaces it.
  const isUntouched =
    listing.type === 'unknown' ? older.type === 'unknown' && listing.amount === undefined : older.label === newer.label;
  // Once a show has an admission it keeps that form. The caller has taken all three price fields
  // out of the record, so exactly what is returned here goes back in.
  if (admission || !isUntouched) return { admission: listing };
  return { ...(price !== undefined && { price }), ...(priceType && { priceType }) };
};

const planFrom = (sent: Partial<ShowEdit['ticketing']> = {}, zone: string): TicketingPlan => {
  const { onSaleDate, onSaleTime, ...words } = sent;
  const state = choiceOr(
    sent.state,
    ['available', 'sold_out', 'on_sale_later', 'no_ticket', 'waitlist', 'unknown'],
    'unknown',
  );
  // A date without a time opens at midnight in the show's zone, and a time without a date is
  // ignored.
  const opening = onSaleDate ? startInstant(text(onSaleDate), text(onSaleTime) || '00:00', zone) : undefined;
  // No date at all is fine; only a date that yields no instant is refused.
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
    // Rows without a readable start, or for a band outside the lineup, are dropped without an
    // error. Any dayOffset but 1 becomes 0.
    return start && bands.includes(artistId)
      ? [{ artistId, time: start, end: clockValue(text(end)), dayOffset: Number(dayOffset) === 1 ? 1 : 0 }]
      : [];
  });

/**
 * Order does not count, and neither does a missing end against an empty one or a missing dayOffset
 * against 0. This decides whether an approval stamp may be kept.
 */
const sameSets = (one: PublicSetTime[], other: PublicSetTime[]): boolean => {
  const written = (sets: PublicSetTime[]) =>
    sets
      .map(({ artistId, time, end, dayOffset }) => [artistId, time, end || '', dayOffset || 0].join())
      .sort()
      .join();
  return written(one) === written(other);
};

const flyerFrom = async (town: Town, upload: string, title: string): Promise<Flyer> => {
  const file = pictureFrom(upload);
  const { format, width, height } = await sharp(file)
    .metadata()
    .catch(() => refuse(400, 'This image cannot be read. Choose another one.'));
  // The format is the one sharp finds in the file itself. The picture is stored under the webp
  // extension, so anything else has to be turned away before keepFile runs.
  if (format !== 'webp') refuse(400, 'This image cannot be read. Choose another one.');
  return { src: keepFile(town, '/event-media', file, 'webp'), alt: `Flyer for ${title}`, width, height };
};

/** The listing as the show editor wants it. Refuses invalid values. */
const edited = async (town: Town, show: ShowRecord, sent: Partial<ShowEdit>, runs: boolean): Promise<ShowRecord> => {
  const times = {
    time: text(sent.time, 200),
    doorsTime: text(sent.doorsTime, 200),
    showTime: text(sent.showTime, 200),
  };
  // The prices and the zone are taken out because they are put back only conditionally below. Left
  // in kept, an old zone would survive a change back to sceneZone, and an old price would remain
  // beside a new admission.
  const { price, priceType, admission, timeZone: _, ...kept } = withBasics(town, show, sent, times, runs);
  if (sent.ticketing?.onSaleDate) checkYear(town, text(sent.ticketing.onSaleDate));
  const timeZone = zoneFrom(text(sent.timeZone) || sceneZone);
  // Checked against the lineup as it is after this edit, so a band removed in the same save loses
  // its set time too.
  const items = setTimesFrom(sent.publicSetTimes, kept.artistIds);
  if (sent.publishSetTimes && !items.length) refuse(400, 'Enter a set time, or untick the box that publishes them.');
  // The old stamp survives only while the published sets are the same; other sets, or sets without
  // a stamp, get a new one. Without the tick the items are stored with no approvedAt, ready to be
  // published later.
  const { approvedAt, items: approved = [] } = kept.publicSchedule ?? {};
  // The flyer comes last because it stores a file: a bad price or ticketing plan is refused before
  // that happens.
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

export const routes = new Hono<Env>()
  .get('/events/:id/edit', (call) => {
    const account = member(call);
    const { town } = call.var;
    const show = editableShow(call);
    // The editor has to send this revision back when it saves.
    return call.json({
      event: memberListing(town, show, account),
      revision: revisionOf(show),
      canManage: runsShow(town, account, show.id),
    } satisfies ShowEditing);
  })
  .put('/events/:id/edit', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const show = editableShow(call);
    const sent = await body<ShowEdit>(call);
    // Comes before the listing is built, so a stale form is refused before its flyer is stored.
    checkRevision(sent.revision, revisionOf(show), 'Somebody else changed this show while you were editing.');
    const next = await edited(town, show, sent, runsShow(town, account, show.id));
    checkForFeed(next);
    // Saving an imported show without changing it needs no note.
    const imported = show.provider && changesBetween(town, show, next).length > 0;
    const reason = text(sent.reason, 1000);
    if (imported && !reason) refuse(400, 'Add a change note: these details were imported.');
    editListing(town, show, next, account, reason);
    // Compares the record fetched at the start with the new one, which works only as long as
    // editListing leaves that first record unaltered.
    const fields = changedSourceFields(show, next);
    // Only an explicit false gives up the protection; leaving the field out counts as yes.
    const kept = sent.keepEdits !== false;
    protectShowFields(town, show.id, fields.map(protectedName), kept);
    // Read from the town again after editListing, and the note goes on the latest edit. A show
    // with no edits gets none.
    const edit = town.shows.get(show.id)?.edits.at(-1);
    if (edit) edit.note = { reason, fields, kept };
    // The answer tells how the show stands in the town after the save, and falls back on the
    // listing built here if it is not found.
    const { published, publication, visibility, private: isPrivate } = town.shows.get(show.id) ?? next;
    return call.json({
      event: withoutEmpty({ published, publication, visibility, private: isPrivate }),
    } satisfies EditedShow);
  });
