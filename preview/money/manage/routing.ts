/** Booking routing: which dates are free for a venue and a few bands, and the private draft that starts on one. */
import { Hono } from 'hono';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type {
  ReportedAvailability,
  RoutingBand,
  RoutingPlan,
  RoutingRow,
  RoutingView,
} from '../../../site/records/show-cycle-records.ts';
import type { Account } from '../../account/people.ts';
import { isTaken } from '../../booking/holds.ts';
import { billsOf, rosterOf } from '../../booking/roster.ts';
import { venuesOf } from '../../booking/workspace/venue-dates.ts';
import {
  type BookingInquiry,
  inquiryState,
  openInquiries,
  reviewsInquiries,
  startShow,
} from '../../cities/deals/inquiries.ts';
import { checkRow, read, type Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, keyOf, member, once, oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { pickablePeople } from '../../specialist/flow/flow-fields.ts';

interface BandDay {
  artistId: string;
  availability: ReportedAvailability;
  note: string;
  revision: number;
}

/** Availability that bands have reported to the staff, by band and day. */
export const stores = () => ({ bandDays: new Map<string, BandDay>() });

/**
 * Both ends count. With 31, a range from 1 March may run to 31 March but not to 1 April.
 */
const longestRange = 31;
const mostBands = 12;

/** The venue, inquiry and bands that dates are compared for. */
interface Wish {
  /**
   * Empty when no venue was chosen. Other ids were found in `town.venues` by `wishFrom`.
   */
  venueId: string;
  /**
   * Undefined when no inquiry was sent. An id that is sent but no longer open is refused instead
   * of ending up here.
   */
  inquiry: BookingInquiry | undefined;
  bands: { id: string; name: string }[];
}

const bandFrom = (town: Town, id: unknown) =>
  town.bands.get(text(id)) ?? refuse(400, 'One of these bands is no longer on the roster.');

/**
 * Comparing and drafting both build their wish here, so a draft meets the same venue, inquiry and
 * band checks. The band ids come separately because one action sends a list and the other a
 * comma-joined string.
 */
const wishFrom = (town: Town, sent: Sent, artistIds: string[]): Wish => {
  const venueId = text(sent.venueId);
  const inquiryId = text(sent.inquiryId);
  const inquiry = openInquiries(town).find(({ id }) => id === inquiryId);
  if (venueId && !town.venues.has(venueId)) refuse(400, 'This venue is no longer available.');
  if (inquiryId && !inquiry) refuse(409, 'This inquiry is no longer open.');
  if (artistIds.length > mostBands) refuse(400, `Compare up to ${mostBands} bands at a time.`);
  // Repeats are dropped and the bands keep the order they were sent in. The limit above counts the
  // ids before that.
  return { venueId, inquiry, bands: [...new Set(artistIds)].map((id) => bandFrom(town, id)) };
};

/**
 * A booking overrides the reported status, but `availability` still carries the report itself,
 * with its note and revision.
 */
const bandOn = (town: Town, { id, name }: Wish['bands'][number], day: string): RoutingBand => {
  // A day without a report reads as unknown at revision 0, so the first save stores revision 1.
  const { availability = 'unknown', note = '', revision = 0 } = town.bandDays.get(keyOf(id, day)) ?? {};
  const isBooked = billsOf(town, id).some(({ date }) => date === day);
  return { id, name, availability, note, revision, status: isBooked ? 'already booked' : availability };
};

/**
 * The first reason that applies wins, so a past date says so even if the venue is also taken. A
 * date without a venue counts as free, since there is nothing to clash with.
 */
const venueStateOn = (town: Town, { venueId, inquiry }: Wish, date: string): [state: string, isFree: boolean] => {
  if (date < town.clock.day()) return ['date has passed', false];
  if (!venueId) return ['no venue chosen', true];
  if (isTaken(town, { show: inquiry?.id ?? '', venueId, date })) return ['venue taken', false];
  // Venue, date and state must all match. An inquiry that still carries a hold but is no longer in
  // the held state reads as no conflict.
  const isHeld =
    inquiry?.hold?.venueId === venueId && inquiry.holdDate === date && inquiryState(town, inquiry) === 'held';
  return [isHeld ? 'held for this inquiry' : 'no venue conflict', true];
};

const rowOn = (town: Town, wish: Wish, day: string): RoutingRow => {
  const [venueState, isFree] = venueStateOn(town, wish, day);
  const bands = wish.bands.map((band) => bandOn(town, band, day));
  // Days are compared as text, and both ends of the inquiry's range are included. Without an
  // inquiry there is no range to respect.
  const withinInquiry = !wish.inquiry || (day >= wish.inquiry.first && day <= wish.inquiry.last);
  // An unknown answer does not block a draft; 'unavailable' and 'already booked' do. With no bands
  // chosen this is true.
  const canPlay = bands.every(({ status }) => status === 'unknown' || status === 'available');
  return { day, venueState, bands, withinInquiry, canDraft: isFree && canPlay && withinInquiry };
};

const dayFrom = read.needed(read.day, 'Choose a date.');

/**
 * Builds one row per day and saves nothing. The venue, inquiry and band ids go back with the rows,
 * after the checks and without repeats.
 */
const compare = (town: Town, sent: Sent): RoutingPlan => {
  const first = dayFrom(sent.first);
  // Without a last date, the first date is compared alone.
  const last = read.day(sent.last) || first;
  if (last < first) refuse(400, 'The last date cannot be before the first.');
  if (last >= dayAfter(first, longestRange)) refuse(400, `Compare up to ${longestRange} days at a time.`);
  const wish = wishFrom(town, sent, texts(sent.artistIds));
  // The check above limits the range to 31 days, so 31 candidates reach any accepted last date.
  // From 1 to 3 March, the filter keeps three of them.
  const days = Array.from({ length: longestRange }, (_, away) => dayAfter(first, away)).filter((day) => day <= last);
  return {
    rows: days.map((day) => rowOn(town, wish, day)),
    venue: wish.venueId ? { id: wish.venueId } : null,
    inquiryId: wish.inquiry?.id ?? '',
    artists: wish.bands.map(({ id }) => ({ id })),
  };
};

/**
 * Replaces the whole report for this band and day. A note that is not sent is not carried over
 * from the old report.
 */
const saveAvailability = (town: Town, sent: Sent) => {
  const { id: artistId } = bandFrom(town, sent.artistId);
  const key = keyOf(artistId, dayFrom(sent.day));
  const availability = oneOf(['unknown', 'available', 'unavailable'], sent.status, 'Choose the reported availability.');
  const before = town.bandDays.get(key);
  // This has to run before the write, while the stored row is still the one to compare with.
  checkRow(before, sent);
  town.bandDays.set(key, { artistId, availability, note: text(sent.note, 500), revision: (before?.revision ?? 0) + 1 });
  return { ok: true };
};

/** Creates the draft. The bands are only listed in its notes, as nobody has asked them yet. */
const draft = (town: Town, account: Account, sent: Sent) => {
  const day = dayFrom(sent.day);
  // Splitting an empty field gives one empty string rather than an empty list, so a draft without
  // bands depends on `texts` to leave it out.
  const wish = wishFrom(town, sent, texts(text(sent.artistIds).split(',')));
  // The row is worked out again from the town as it is now, because a hold, a booking or a report
  // may have come in since the dates were compared.
  if (!rowOn(town, wish, day).canDraft) refuse(400, `${dayLabel(day)} is blocked now. Compare the dates again.`);
  const { inquiry, venueId, bands } = wish;
  // `canDraft` does not cover this. With a hold on Friday, a free Saturday within the inquiry's
  // range still passes it, and the draft would leave the held date behind. Another venue, or none,
  // counts as moving the hold too.
  const movesHold =
    inquiry &&
    inquiryState(town, inquiry) === 'held' &&
    (inquiry.holdDate !== day || inquiry.hold?.venueId !== venueId);
  if (movesHold)
    refuse(400, 'A room is held for this inquiry. Choose its date and venue, or have the hold released first.');
  const notes = bands.length ? `Lineup candidates: ${bands.map(({ name }) => name).join(', ')}.` : '';
  return {
    eventId: startShow(town, account, { title: text(sent.title), day, venueId, notes, lead: sent.lead }, inquiry),
  };
};

const router = (call: Call): Account => {
  const account = member(call);
  return reviewsInquiries(account)
    ? account
    : refuse(403, 'Booking routing is for content staff and operations leads.');
};

/**
 * Leaves the other fields of venues and bands out of the answer.
 */
const idAndName = ({ id, name }: { id: string; name: string }) => ({ id, name });

export const routes = new Hono<Env>()
  .get('/workspace/staff/routing', (call) => {
    const { town } = call.var;
    // The account is not needed here; the call is made for its refusal.
    router(call);
    return call.json({
      today: town.clock.day(),
      venues: venuesOf(town).map(idAndName),
      members: pickablePeople(town),
      inquiries: openInquiries(town).map(({ id, title, first, last }) => ({ id, data: { title, first, last } })),
      artists: rosterOf(town)
        .map(idAndName)
        .sort((one, other) => one.name.localeCompare(other.name)),
    } satisfies RoutingView);
  })
  .post('/workspace/staff/routing', async (call) => {
    const { town } = call.var;
    const account = router(call);
    const sent = await body(call);
    // Comparing changes nothing and runs directly. The two actions that write go through `once`,
    // each with an id from the form.
    const action = oneOf(['compare', 'availability', 'draft'], sent.action, 'Choose an action.');
    if (action === 'compare') return call.json(compare(town, sent));
    if (action === 'availability')
      return call.json(await once(town, account, sent.requestId, () => saveAvailability(town, sent)));
    // The id belongs to the form as it was loaded: sending it again, even with a new title, creates no second show.
    return call.json(await once(town, account, sent.operationId, () => draft(town, account, sent)));
  });
