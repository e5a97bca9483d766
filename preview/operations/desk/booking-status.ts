/** How far a show's booking has come, and the approval to announce it. */

import { clockText } from '../../../site/kit/time/clock-display.ts';
import type { AnnouncementStatus, BookingStatus } from '../../../site/records/operations-records.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import { gapOf } from '../../booking/gaps.ts';
import { isOpenOffer } from '../../booking/offers.ts';
import { checksOf } from '../../booking/show-checks.ts';
import { lineupNames } from '../../production/guide/lineup.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { fieldsFrom, onlyRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { digest, refuse } from '../../server/http.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { askStaff, staffDecided } from '../desk-news.ts';
import { checkStillOn, factsBasis, showFactsOf } from '../show-facts.ts';

/**
 * The stored decision stays when the booking changes later. It only stops being current, because
 * `basis` no longer equals a freshly taken digest.
 */
interface Announcement extends ShowRow {
  status: AnnouncementStatus;
  note: string;
  /** Fingerprint of the booking that the decision was about. */
  basis: string;
}

/**
 * Rows are kept in a Map by id. The readers below ask `rowsOn` or `onlyRow` for the row of one
 * show.
 */
export const stores = () => ({ announcements: new Map<string, Announcement>() });

/** Bands on the bill with another show close by, unless staff have approved that. */
const openGaps = ({ town, show }: ShowAtWork): string[] => {
  const offers = rowsOn(town.offers, show.id);
  const asked = offers.filter((offer) => offer.slot === 'primary' && isOpenOffer(town, offer));
  // Bands on the bill without an offer on this show, in any slot or state. With a and b on the
  // bill and one open primary offer to a, `asked` gives a and `billed` gives b, so a is not named
  // twice.
  const billed = show.artistIds.filter((id) => !offers.some(({ artistId }) => artistId === id));
  return [...asked.map(({ artistId = '' }) => artistId), ...billed].flatMap((id) => {
    const gap = gapOf(town, show, id);
    // The empty array makes `flatMap` drop the band, so what remains is a list of names ready for
    // the label.
    return gap && gap.status !== 'approved' ? (town.bands.get(id)?.name ?? []) : [];
  });
};

/**
 * The order of the items is part of the contract. `stageOf` reads the first three by position
 * (date, venue, lineup), so a new item belongs after them.
 */
const checklistOf = (work: ShowAtWork): BookingStatus['checklist'] => {
  const { town, show, production } = work;
  const { time, age } = showFactsOf(town, show);
  const checks = checksOf(town, show);
  const hasOffers = rowsOn(town.offers, show.id).length > 0;
  // A lineup that was confirmed before any offer was made counts as settled.
  const isKept = checks.lineup === 'confirmed' && !hasOffers;
  const gaps = isKept ? [] : openGaps(work);
  // With one band the label ends in ": A plays again within a week", with two in ": A, B play
  // again within a week". Without gaps nothing is added. As the names are part of the label, they
  // also enter the digest of `basisOf`.
  const close = gaps.length ? `: ${gaps.join(', ')} ${gaps.length > 1 ? 'play' : 'plays'} again within a week` : '';
  const items: Record<string, unknown> = {
    'Date approved': production.dateRequest.status === 'approved',
    'Venue confirmed': checks.venue === 'confirmed',
    'Primary lineup confirmed': checks.lineup === 'confirmed',
    [`Booking gaps approved${close}`]: !gaps.length && (hasOffers || lineupNames(town, show).length > 0),
    'Start time set': time,
    'Age policy set': age,
  };
  return Object.entries(items).map(([label, done]) => ({ label, done: Boolean(done) }));
};

/**
 * Covers the facts of the show and the whole checklist, labels included. A tick that changes, or
 * another band with a gap, gives a different digest, and the earlier decision then no longer
 * counts as current.
 */
const basisOf = (work: ShowAtWork): string => digest([factsBasis(work.town, work.show.id), checklistOf(work)]);

/**
 * The first match wins, so a cancelled show reads as cancelled even if it was published, and a
 * decision shows only once the whole checklist is done.
 */
const stageOf = ({ town, show }: ShowAtWork, done: boolean[], decision?: AnnouncementStatus): string => {
  if (isOff(town, show.id)) return 'Cancelled';
  if (show.published) return 'Announced';
  if (!done[0] || !done[1]) return 'Finding a date and a room';
  // With date, venue and lineup done but the age policy missing, the result is "Settling the last
  // details". If the lineup is missing too, it is "Building the bill".
  if (done.includes(false)) return done[2] ? 'Settling the last details' : 'Building the bill';
  const stages = {
    review_requested: 'Waiting for announcement approval',
    approved: 'Approved to announce',
    changes_requested: 'Changes requested before announcing',
  };
  // The caller passes no decision when the stored one is outdated, so a finished checklist then
  // asks for a review again.
  return decision ? stages[decision] : 'Ready for announcement review';
};

/**
 * Plain text with one "Label: value" line for each known fact. Empty values leave out their line,
 * and so does a price of type `unknown`, which becomes `false` here.
 */
const ticketHandoffOf = ({ town, show, production }: ShowAtWork): string => {
  const { date, time, doorsTime, venue, lineup, age } = showFactsOf(town, show);
  const price = admissionPrice(show);
  const details = {
    Event: show.title,
    Date: date,
    Doors: clockText(doorsTime),
    Start: clockText(time),
    Venue: venue,
    Lineup: lineup,
    Ages: age,
    Price: price.type !== 'unknown' && price.label,
    Capacity: production.capacity,
    Description: show.description,
  };
  return Object.entries(details)
    .flatMap(([label, value]) => (value ? `${label}: ${value}` : []))
    .join('\n');
};

export const bookingStatusOf = (work: ShowAtWork): BookingStatus => {
  const checklist = checklistOf(work);
  const [held] = rowsOn(work.town.announcements, work.show.id);
  // Without a stored decision this compares `undefined` with a digest and gives `false`, so no
  // separate check is needed.
  const current = held?.basis === basisOf(work);
  const done = checklist.map((item) => item.done);
  return {
    checklist,
    stage: stageOf(work, done, current ? held?.status : undefined),
    announcement: held && {
      id: held.id,
      revision: held.revision,
      kind: 'announcement',
      data: { status: held.status, note: held.note, current },
    },
    ticketHandoff: ticketHandoffOf(work),
  };
};

/**
 * The checks come before the activity note, the messages and the save, so a refused decision
 * leaves none of them behind.
 */
export const decideAnnouncement = (work: ShowAtWork, sent: Sent): Announcement => {
  const { town, account, show, rights } = work;
  const before = onlyRow(town.announcements, show.id, sent);
  const { status, note } = fieldsFrom(sent, {
    status: read.choice(['review_requested', 'approved', 'changes_requested'], 'Choose a status.'),
    note: read.text,
  });
  checkStillOn(town, show.id);
  if (show.published) refuse(409, 'This show is announced already.');
  if (status !== 'review_requested' && !rights.admin) refuse(403, 'Only an administrator decides on an announcement.');
  // Collects the unfinished items with a small first letter, to fit into the sentence of the
  // refusal: "Start time set" becomes "start time set".
  const open = checklistOf(work).flatMap(({ label, done }) =>
    done ? [] : label.charAt(0).toLowerCase() + label.slice(1),
  );
  // Changes may be requested while items are still open. A review request and an approval need the
  // full checklist.
  if (status !== 'changes_requested' && open.length)
    refuse(400, `Finish the booking checklist first: ${open.join(', ')}.`);
  if (status === 'changes_requested' && !note) refuse(400, 'Say in the note what should change.');
  // One replacement is enough, as each of the three statuses holds a single underscore:
  // `changes_requested` gives "Announcement changes requested".
  const news = `Announcement ${status.replace('_', ' ')}`;
  noteActivity(town, show.id, account.id, news);
  if (status === 'review_requested') askStaff(work, 'the announcement waits for approval', 'booking');
  else staffDecided(work, 'announcement', news.toLowerCase(), 'booking', note);
  // The digest is taken at the moment of saving, so the decision applies to the booking as it
  // stands now.
  return saveRow(town.announcements, show.id, before, { status, note, basis: basisOf(work) });
};
