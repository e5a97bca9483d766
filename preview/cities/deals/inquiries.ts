/** Booking inquiries: a date window for a band, a tour or an agent, and what the staff decide about it. */
import { webLink } from '../../../site/cities/shared/web-link.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type {
  InquiriesView,
  InquiryRequest,
  InquiryReview,
  InquiryStatus,
} from '../../../site/records/deal-records.ts';
import type { Account } from '../../account/people.ts';
import { holdState, isTaken, venueName } from '../../booking/holds.ts';
import { venuesOf } from '../../booking/workspace/venue-dates.ts';
import { changeLead } from '../../crew/calendar/assign-promoter.ts';
import { personOf } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { showAtWork } from '../../production/productions.ts';
import { createDraft } from '../../production/work/drafts.ts';
import { checkRow, fieldsFrom, read, type Sent, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { holds, isAdministrator, isDeleted } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { crewFrom, pickablePeople } from '../../specialist/flow/flow-fields.ts';
import { audit } from '../../staff/audit.ts';

/**
 * An inquiry as it is stored. The status “hold expired” cannot be stored: inquiryState works it
 * out from the hold at each read, so no write is needed when a hold lapses.
 */
export interface BookingInquiry extends InquiryRequest, InquiryReview {
  id: string;
  revision: number;
  by: string;
  status: Exclude<InquiryStatus, 'hold expired'>;
}

export const stores = () => ({ bookingInquiries: new Map<string, BookingInquiry>() });

const href = '#/work/staff/booking';

export const reviewsInquiries = (account: Account): boolean =>
  holds(account, 'content') || holds(account, 'operations_lead');

/**
 * Code that asks whether a date is really held must compare this result with “held”, as the stored
 * status stays “held” after the hold has expired.
 */
export const inquiryState = (town: Town, { status, hold }: BookingInquiry): InquiryStatus =>
  status === 'held' && hold && holdState(town, { status, ...hold }) === 'expired' ? 'hold expired' : status;

/** Whether an inquiry's show still exists. If it was deleted, the inquiry can be decided again. */
const stands = (town: Town, show = ''): boolean => town.shows.has(show) && !isDeleted(town, show);

/** Inquiries that can still become a show. */
export const openInquiries = (town: Town): BookingInquiry[] =>
  [...town.bookingInquiries.values()].filter(
    ({ status, showId = '', last }) => status !== 'declined' && !stands(town, showId) && last >= town.clock.day(),
  );

/**
 * An empty link passes. Otherwise webLink must accept the text, with an empty fallback that counts
 * as a refusal, and the text itself is kept, not webLink's result.
 */
const link = (sent: unknown): string =>
  !text(sent) || webLink(text(sent), '')
    ? text(sent, 2048)
    : refuse(400, 'A link must begin with https:// or http://.');

const requestFields = {
  type: read.choice(['local band', 'touring act', 'agent'], 'Choose an inquiry type.'),
  title: read.needed(read.upTo(140), 'Name the artist or the tour.'),
  first: read.needed(read.day, 'Enter the first date.'),
  last: read.needed(read.day, 'Enter the last date.'),
  city: read.line,
  music: link,
  website: link,
  routing: read.upTo(1600),
  needs: read.upTo(1600),
};

const tellOf = (town: Town, actor: Account, people: string[], text: string): void => {
  for (const account of people)
    if (town.accounts.has(account)) tell(town, { account, actor: actor.id, kind: 'work', text, href });
};

export const submitInquiry = (town: Town, account: Account, sent: Sent): BookingInquiry => {
  const request = fieldsFrom(sent, requestFields);
  if (request.last < request.first) refuse(400, 'The last date cannot be before the first.');
  // A window that has begun but not ended is still accepted, as just its last day is compared with
  // today.
  if (request.last < town.clock.day()) refuse(400, 'These dates have passed. Choose upcoming ones.');
  const inquiry: BookingInquiry = {
    ...request,
    id: crypto.randomUUID(),
    revision: 1,
    by: account.id,
    status: 'new',
    staffNotes: '',
    holdDate: '',
    followUp: '',
  };
  town.bookingInquiries.set(inquiry.id, inquiry);
  const reviewers = [...town.accounts.values()].filter(reviewsInquiries).map(({ id }) => id);
  tellOf(town, account, reviewers, `New booking inquiry: ${inquiry.title}`);
  return inquiry;
};

/**
 * The old status is read before Object.assign, which changes the stored inquiry in place. The
 * revision comes last, so changes cannot override it, and it grows even when just a note was
 * saved. The audit entry and the notice to the sender follow a change of status and nothing else,
 * so saving a note stays quiet.
 */
const changeInquiry = (town: Town, account: Account, inquiry: BookingInquiry, changes: Partial<BookingInquiry>) => {
  const before = inquiry.status;
  const { id, title, status } = Object.assign(inquiry, changes, { revision: inquiry.revision + 1 });
  if (status === before) return;
  const did = `marked the booking inquiry ${title} as “${status}”`;
  audit(town, { actor: account, action: 'booking.inquiry', did, object: { id, name: title, href }, reason: did });
  tellOf(town, account, [inquiry.by], `Your booking inquiry for ${title}: ${status}.`);
};

/** Links an inquiry to the show that was requested from it. A venue hold for the same date passes to the show. */
const linkInquiry = (town: Town, account: Account, inquiry: BookingInquiry, showId: string): void => {
  const { hold, holdDate: date } = inquiry;
  // The hold has to be live and for the date of the show, or it ends with the link and is not
  // passed on. This must run before changeInquiry below, which clears the hold and replaces the
  // status “held”.
  if (hold && inquiryState(town, inquiry) === 'held' && date === town.shows.get(showId)?.date)
    saveRow(town.holds, showId, undefined, {
      ...hold,
      date,
      status: 'held',
      proof: '',
      note: 'Held for the booking inquiry.',
      contactName: '',
      contactMethod: '',
      queuePosition: null,
      by: account.id,
    });
  changeInquiry(town, account, inquiry, { status: 'show requested', showId, hold: undefined });
};

interface Start extends Partial<Record<'title' | 'notes', string>> {
  day: string;
  venueId: string;
  lead: unknown;
}

/** Creates a private draft for one day. A member who starts it for another lead joins its team. */
export const startShow = (town: Town, account: Account, start: Start, inquiry?: BookingInquiry): string => {
  const { day, venueId, title = '' } = start;
  const lead = crewFrom(town, start.lead);
  const sceneId = town.venues.get(venueId)?.sceneId;
  // Spreading an undefined or empty sceneId adds no key, so a draft without a known venue has no
  // scene in its wish.
  const wish = { preferredDates: [day], requestedVenueIds: venueId ? [venueId] : [], ...(sceneId && { sceneId }) };
  const { eventId } = createDraft(town, account, { title: inquiry?.title ?? title, ...wish });
  const work = showAtWork(town, account, eventId);
  const { production, rights } = work;
  // filter(Boolean) drops the empty parts, so blank lines stand only between notes that exist.
  production.notes = [start.notes, inquiry?.routing, inquiry?.needs, production.notes].filter(Boolean).join('\n\n');
  if (lead && lead !== account.id && !rights.global) production.team = [account.id];
  if (lead) changeLead(work, lead, 'Chosen when the draft was started.');
  if (inquiry) linkInquiry(town, account, inquiry, eventId);
  return eventId;
};

/**
 * Both ends of the window count. For days 100 to 106, day 106 passes and day 107 is refused.
 */
const checkDay = (town: Town, { first, last }: BookingInquiry, day: string): void => {
  if (!day) refuse(400, 'Choose the date to hold or request.');
  if (day < first || day > last) refuse(400, `Choose a date from ${dayLabel(first)} to ${dayLabel(last)}.`);
  if (day < town.clock.day()) refuse(400, 'This date has passed. Choose an upcoming one.');
};

const holdFrom = (town: Town, inquiry: BookingInquiry, date: string, sent: Sent) => {
  const venueId = read.line(sent.venueId);
  const expires = read.day(sent.expires);
  checkDay(town, inquiry, date);
  if (!town.venues.has(venueId)) refuse(400, 'Choose a venue for the hold.');
  if (expires < town.clock.day() || expires > date)
    refuse(400, 'Choose an expiry between today and the date of the hold.');
  // The inquiry's id takes the place of a show's id, as no show exists yet.
  if (isTaken(town, { show: inquiry.id, venueId, date }))
    refuse(409, `${venueName(town, venueId)} is reserved for another show on that date.`);
  return { venueId, expires };
};

/**
 * Checks the right, the inquiry, its revision and its show before the decision is read. The create
 * action then hands over to startShow, while the others work out a hold and a status and store
 * them through changeInquiry.
 */
export const decideInquiry = (town: Town, account: Account, sent: Sent): BookingInquiry => {
  if (!reviewsInquiries(account)) refuse(403, 'Booking inquiries are decided by the staff.');
  const inquiry = town.bookingInquiries.get(String(sent.id)) ?? refuse(404, 'This inquiry is no longer available.');
  checkRow(inquiry, sent);
  if (stands(town, inquiry.showId)) refuse(409, 'A show was already requested from this inquiry.');
  const action = oneOf(['reviewing', 'hold', 'declined', 'create'], sent.action, 'Choose a decision.');
  const readers = { holdDate: read.day, followUp: read.day, staffNotes: read.upTo(1600) };
  const review = fieldsFrom({ ...sent, holdDate: sent.day }, readers, inquiry);
  const day = review.holdDate;
  // An expired hold does not count, so a reviewer who is not an administrator can decide such an
  // inquiry again.
  const isHeld = inquiryState(town, inquiry) === 'held';
  const admin = isAdministrator(account);
  // Administrators choose "Reviewing" to release a hold, as their form starts on it. Others use it to save a note.
  const letsGo = action === 'declined' || (admin && action === 'reviewing');
  // A hold survives when its date is sent unchanged and the action does not release it. A
  // reviewer's note for day 103 keeps a hold on day 103; the same note with day 104 is refused
  // below, unless an administrator sends it.
  const keepsHold = isHeld && !letsGo && day === inquiry.holdDate;
  if (!admin && (action === 'hold' || (isHeld && !keepsHold)))
    refuse(403, 'Only an administrator holds a date, or lets a held one go.');

  if (action === 'create') {
    checkDay(town, inquiry, day);
    const chosen = read.line(sent.venueId);
    // A known venue from the form wins, then the venue of a hold that is kept, then none.
    const venueId = (town.venues.has(chosen) && chosen) || (keepsHold && inquiry.hold?.venueId) || '';
    startShow(town, account, { day, venueId, lead: sent.lead }, inquiry);
    // The review is stored after startShow, because linkInquiry compares the old holdDate with the
    // show's date. With a hold on day 103 and a show on day 104, storing it earlier would make the
    // dates match and pass on a hold for the wrong day.
    Object.assign(inquiry, review);
    return inquiry;
  }
  const hold = action === 'hold' ? holdFrom(town, inquiry, day, sent) : keepsHold ? inquiry.hold : undefined;
  // A hold, new or kept, gives “held”. A reviewer's note on a live hold therefore stays “held”,
  // and releasing it as an administrator gives “reviewing”.
  const status = hold ? 'held' : action === 'declined' ? action : 'reviewing';
  changeInquiry(town, account, inquiry, { ...review, hold, status });
  return inquiry;
};

/** The newest first. */
export const inquiriesOf = (town: Town, account: Account): InquiriesView => {
  const staff = reviewsInquiries(account);
  const records = [...town.bookingInquiries.values()].filter(({ by }) => staff || by === account.id).reverse();
  return {
    staff,
    admin: isAdministrator(account),
    venues: staff ? venuesOf(town).map(({ id, name }) => ({ id, name })) : [],
    members: staff ? pickablePeople(town) : [],
    records: records.map((inquiry) => {
      // The staff's fields are taken out by name, so they cannot slip into request, which goes to
      // the sender too. A new private field on BookingInquiry must be added here, or the sender
      // would see it.
      const { id, revision, by, staffNotes, holdDate, followUp, hold, showId = '', ...request } = inquiry;
      // A deleted show is left out, in line with decideInquiry, which then allows a new decision.
      const review = { staffNotes, holdDate, followUp, hold, showId: stands(town, showId) ? showId : undefined };
      const username = staff ? personOf(town, by)?.username : undefined;
      return {
        id,
        revision,
        submitter: username ? { username } : undefined,
        data: { ...request, ...(staff && review), status: inquiryState(town, inquiry) },
      };
    }),
  };
};
