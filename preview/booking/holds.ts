/** Date requests and venue holds. A request reserves nothing; administrators hold and confirm. */
import { dayLabel } from '../../site/kit/time/labels.ts';
import type { AgencyRecord, HoldData, HoldStatus } from '../../site/records/operations-records.ts';
import { askStaff, staffDecided } from '../operations/desk-news.ts';
import { checkStillOn } from '../operations/show-facts.ts';
import { changeProduction, type ShowAtWork } from '../production/productions.ts';
import {
  type Attached,
  attach,
  fieldsFrom,
  fileFrom,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../server/desk-records.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { recordEdit } from '../shows/show-edits.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isOff } from '../staffing/shifts/shifts.ts';

export interface Hold extends ShowRow, Omit<HoldData, 'venue'> {
  contactName: string;
  contactMethod: string;
  queuePosition: number | null;
  /** The ended request that this one repeats. */
  priorRequestId?: string;
  confirmation?: Attached | undefined;
  by: string;
  /** Whether the show planned this date and venue when the hold was requested. */
  wasPlanned?: boolean | undefined;
}

export const stores = () => ({ holds: new Map<string, Hold>() });

export const isReserved = ({ status }: Pick<Hold, 'status'>): boolean => status === 'held' || status === 'confirmed';

/** A request or a tentative hold lapses after its last day. */
export const holdState = (town: Town, { status, expires }: Pick<Hold, 'status' | 'expires'>): HoldStatus | 'expired' =>
  (status === 'requested' || status === 'held') && expires && expires < town.clock.day() ? 'expired' : status;

type Claim = Pick<Hold, 'show' | 'venueId' | 'date' | 'status' | 'expires'>;

/** The rooms held for booking inquiries, with the inquiry's id as their `show`. */
const inquiryHolds = (town: Town): Claim[] =>
  [...town.bookingInquiries.values()].flatMap(({ id, hold, holdDate }) =>
    hold ? { ...hold, show: id, date: holdDate, status: 'held' as const } : [],
  );

/** The hold of another show, or of an inquiry, that has the room on that day. */
const rivalOf = (town: Town, hold: Pick<Hold, 'show' | 'venueId' | 'date'>): Claim | undefined =>
  [...town.holds.values(), ...inquiryHolds(town)].find(
    (other) =>
      other.show !== hold.show &&
      other.venueId === hold.venueId &&
      other.date === hold.date &&
      isReserved(other) &&
      holdState(town, other) !== 'expired' &&
      (town.bookingInquiries.has(other.show) || !isOff(town, other.show)),
  );

/** Whether a show has that day for its own: it is listed, or its date is approved. */
const isSettledOn = (town: Town, { id, date, published }: ShowRecord, day: string): boolean =>
  date === day && (published || town.productions.get(id)?.dateRequest.status === 'approved');

/** Whether another show has a hold on the room for that day, or takes place in it. */
export const isTaken = (town: Town, place: Pick<Hold, 'show' | 'venueId' | 'date'>): boolean =>
  Boolean(rivalOf(town, place)) ||
  [...town.shows.values()].some(
    (other) =>
      other.id !== place.show &&
      other.venueId === place.venueId &&
      isSettledOn(town, other, place.date) &&
      !other.mergedInto &&
      !isOff(town, other.id),
  );

export const venueName = (town: Town, id: string): string => town.venues.get(id)?.name ?? 'Unavailable venue';

const holdFields = {
  venueId: read.needed(read.line, 'Choose a venue.'),
  date: read.needed(read.day, 'Enter the show date.'),
  status: read.choice(['requested', 'held', 'confirmed', 'released'], 'Choose a status.'),
  expires: read.day,
  proof: read.link,
  note: read.text,
  contactName: read.line,
  contactMethod: read.line,
  queuePosition: read.count,
};

const isPlanned = ({ show, production }: ShowAtWork, { venueId, date }: Pick<Hold, 'venueId' | 'date'>): boolean =>
  [show.date, ...production.dateRequest.dates].includes(date) && (!show.venueId || show.venueId === venueId);

/** A confirmed hold sets the date and venue of a draft. Once these are approved, only a change request moves them. */
const followHold = (work: ShowAtWork, hold: Hold): void => {
  const { town, account, show, production } = work;
  const { venueId, date } = hold;
  const request = production.dateRequest;
  // The lead has corrected the date or the venue since, so the old one must not come back.
  if (hold.wasPlanned && !isPlanned(work, hold)) return;
  const isOpen = !show.published && (request.status !== 'approved' || (date === show.date && !show.venueId));
  const venue = town.venues.get(venueId);
  if (isOpen && venue) {
    const dated = { ...show, date };
    recordEdit(
      town,
      dated,
      { ...dated, venueId, venue: venue.name, addressPrivate: venue.addressPrivate ?? false },
      account.id,
    );
    Object.assign(request, { status: 'approved', dates: [...new Set([date, ...request.dates])].slice(0, 3) });
  }
  if (isOpen || (date === show.date && venueId === show.venueId)) production.checks.venue = 'confirmed';
};

/** Every write to a hold. A field that was not sent keeps its value. */
export const saveHold = (work: ShowAtWork, before: Hold | undefined, sent: Sent): Hold => {
  const { town, account, show, production, rights } = work;
  const fields = fieldsFrom(sent, holdFields, before);
  const file = fileFrom(sent);
  const { venueId, date, status, expires } = fields;
  const was = before && { ...before };
  if (fields.queuePosition !== null && !(fields.queuePosition >= 1 && fields.queuePosition <= 999))
    refuse(400, 'A queue position is a whole number from 1 to 999.');
  if (!rights.admin && (isReserved(fields) || (was && isReserved(was))))
    refuse(403, 'Only an administrator holds, confirms or releases a room.');
  if (status !== 'released') {
    checkStillOn(town, show.id);
    if (!town.venues.has(venueId)) refuse(400, 'This venue is no longer available.');
    if (date !== was?.date && date < town.clock.day()) refuse(400, 'This date has passed. Choose an upcoming one.');
    if (expires > date) refuse(400, 'A hold cannot expire after its show date.');
    if (holdState(town, fields) === 'expired')
      refuse(400, 'This expiry has passed. Choose a later one, or release it.');
    const isTwice = rowsOn(town.holds, show.id).some(
      (other) =>
        other !== before &&
        other.venueId === venueId &&
        other.date === date &&
        !['released', 'expired'].includes(holdState(town, other)),
    );
    if (isTwice) refuse(409, 'This show already has a request or hold for that venue and date.');
  }
  if (isReserved(fields) && rivalOf(town, { ...fields, show: show.id }))
    refuse(409, `${venueName(town, venueId)} is reserved for another show on that date.`);
  if (status === 'confirmed' && !(fields.proof || fields.note || file || was?.confirmation))
    refuse(400, 'Add the venue’s written confirmation: a link, a file or a note.');

  const confirmation = file ? attach(town, file) : was?.confirmation;
  const wasPlanned = date === was?.date && venueId === was.venueId ? was.wasPlanned : isPlanned(work, fields);
  const hold = saveRow(town.holds, show.id, before, { ...fields, confirmation, by: was?.by ?? account.id, wasPlanned });
  const place = `${venueName(town, venueId)}, ${dayLabel(date)}`;
  if (was?.status === 'confirmed' && was.date === show.date && was.venueId === show.venueId)
    production.checks.venue = 'needed';
  if (status === 'confirmed') followHold(work, hold);
  const isNews = status !== was?.status || date !== was.date || venueId !== was.venueId;
  changeProduction(town, show.id, account.id, isNews ? `Date ${status}: ${place}` : '');
  if (isNews && status === 'requested') askStaff(work, `a date is requested at ${place}`, 'booking');
  else if (isNews && rights.admin) staffDecided(work, 'hold', `${place} is ${status}`, 'booking');
  return hold;
};

export const holdRecord = (town: Town, hold: Hold): AgencyRecord<HoldData> => {
  const { id, revision, venueId, date, expires, status, proof, note, confirmation } = hold;
  return {
    id,
    revision,
    kind: 'hold',
    displayStatus: holdState(town, hold),
    data: { venueId, venue: venueName(town, venueId), date, expires, status, proof, note },
    confirmation: confirmation && { name: confirmation.name },
  };
};
