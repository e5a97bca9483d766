/** A band with another show less than a week away is flagged, and staff decide whether it may be booked. */
import type { BookingGap } from '../../site/records/operations-records.ts';
import { type Acting, staffDecided } from '../operations/desk-news.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { checkRow, fieldsFrom, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse, text } from '../server/http.ts';
import { opensShow, runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { billsOf, rosterArtistOf } from './roster.ts';

/**
 * Keeps the two dates in `basis` and the gap in `days` as they were when staff decided, so that
 * `gapOf` can tell whether the decision still applies.
 */
interface GapDecision extends ShowRow {
  artistId: string;
  status: 'approved' | 'declined';
  basis: string;
  days: number;
  reason: string;
}

export const stores = () => ({ gapDecisions: new Map<string, GapDecision>() });

const leastDays = 7;

/**
 * Expects one decision for each show and band, which `decideGap` keeps up by saving over the
 * earlier one.
 */
const decisionOn = (town: Town, show: string, artistId: string): GapDecision | undefined =>
  rowsOn(town.gapDecisions, show).find((decision) => decision.artistId === artistId);

/**
 * A decision is valid for the two dates that it was made about. An approval also holds while the other show is no
 * closer.
 */
export const gapOf = (town: Town, show: ShowRecord, artistId = ''): BookingGap | undefined => {
  const band = town.bands.get(artistId);
  const nearest = band && rosterArtistOf(town, band, show).nearest;
  // Six days apart is flagged and seven is not. A band with no other show has no gap.
  if (!nearest || nearest.days >= leastDays) return undefined;
  // Moving either show changes this text, and a decision made on the old dates no longer matches
  // it.
  const basis = `${show.date} ${nearest.date}`;
  const decision = decisionOn(town, show.id, artistId);
  // An approval at 4 days still holds when the other show moves to 5 days away, but at 3 it is
  // pending again. A refusal holds only for the same two dates.
  const stillHolds = decision?.basis === basis || (decision?.status === 'approved' && nearest.days >= decision.days);
  const status = decision && stillHolds ? decision.status : 'pending';
  // The stored revision is passed on even when the decision has lapsed, because the next one
  // replaces that same row.
  return { ...nearest, basis, status, revision: decision?.revision ?? 0 };
};

/** The band's other shows that are too close, named only if the reader may know of them. */
export const gapShows = (
  { town, account, show }: Acting,
  artistId: string,
  { date }: Pick<BookingGap, 'date'>,
): string[] =>
  billsOf(town, artistId)
    .filter((other) => other.id !== show.id && other.date === date)
    .map((other) => {
      const { id, title, venue, addressPrivate, teaser } = other;
      const runsIt = runsShow(town, account, id);
      // A teaser stays unnamed even for somebody who may open it. Only those who run the show get
      // its title.
      if (!runsIt && (teaser || !opensShow(town, account, other))) return 'a show that is not announced yet';
      // The venue is left out when the address is private, unless the reader runs the show.
      return venue && (runsIt || !addressPrivate) ? `${title} at ${venue}` : title;
    });

export const decideGap = (work: ShowAtWork, sent: Sent): GapDecision => {
  const { town, show } = work;
  const artistId = text(sent.artistId);
  const { status, reason } = fieldsFrom(sent, {
    status: read.choice(['approved', 'declined'], 'Choose a decision.'),
    reason: read.needed(read.text, 'Give the reason for the decision.'),
  });
  // The gap is worked out again from the current dates and not taken from the form. If it is gone
  // or its dates differ from those the form showed, the decision is refused.
  const gap = gapOf(town, show, artistId);
  const before = decisionOn(town, show.id, artistId);
  if (!gap || gap.basis !== sent.basis) return refuse(409, 'The dates of this band changed. Look at the gap again.');
  // Both refusals come before `staffDecided`, so a decision that is turned down is not reported.
  checkRow(before, sent);
  staffDecided(work, 'gap', `the booking gap of ${town.bands.get(artistId)?.name} is ${status}`, 'booking', reason);
  return saveRow(town.gapDecisions, show.id, before, { artistId, status, reason, basis: gap.basis, days: gap.days });
};
