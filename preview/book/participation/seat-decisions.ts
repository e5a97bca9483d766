/** What one seat of a ticket report means for the ledger. Deciding writes nothing; the decision's `apply` does. */
import type { ProviderImport, ProviderImportRow } from '../../../site/records/participation-records.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isUnderReview } from './corrections.ts';
import { addEvidence, changeEvidence, type Evidence } from './ledger.ts';

export interface SeatDecision {
  /**
   * Tells staff in plain words what will happen to the seat, whether or not anything is written.
   */
  words: string;
  /** The member who gets attendance by it. */
  credited?: string | undefined;
  /**
   * Each name stands for one more in that total. It is a list because a single seat can be both a
   * new purchase and a new admission.
   */
  counts: (keyof NonNullable<ProviderImport['result']>)[];
  /**
   * Absent when the seat must be left alone, so a caller has to allow for that.
   */
  apply?(): void;
}

export interface Report {
  show: string;
  by: string;
  report: string;
  exportedAt: string;
}

/**
 * Encoding the parts as a JSON list keeps their borders: "1" and "23" give another key than "12"
 * and "3", which plain joining would confuse.
 */
export const seatKey = ({ externalEventId, ticketId, seatId }: ProviderImportRow): string =>
  JSON.stringify([externalEventId, ticketId, seatId]);

/**
 * The fields that decide whether a later import brings a change worth recording.
 */
type Wanted = Pick<Evidence, 'type' | 'status' | 'account' | 'orderState'>;

export const decideSeat = (
  town: Town,
  { show, by, report, exportedAt }: Report,
  row: ProviderImportRow,
): SeatDecision => {
  const seat = seatKey(row);
  const { orderState, scanAt, refundAt } = row;
  // One seat can hold two records under the same key, one for the ticket and one for the entry.
  const held = [...town.participation.values()].filter((record) => record.seat === seat);
  // One such record protects the whole seat, so neither its ticket nor its entry is rewritten.
  if (held.some((record) => record.decided || isUnderReview(town, record)))
    return {
      words: 'Staff decided about this seat, or are reviewing it. Their record is retained.',
      counts: ['protected'],
    };
  // The stamps are compared as text, so they must share one format. An export with the same stamp
  // is not newer and goes on.
  if (held.some((record) => (record.exportedAt ?? '') > exportedAt))
    return { words: 'A newer export already recorded this seat. Nothing changes.', counts: [] };

  // Adds a record, changes it, or only moves its export stamp forward. The last case matters:
  // without it, an older export could later pass the check above.
  const write = (record: Evidence | undefined, wanted: Wanted, observedAt: string): void => {
    const evidence = [report, `Ticket ${row.ticketId} / seat ${row.seatId}`, row.identityEvidence]
      .filter(Boolean)
      .join('\n');
    // Only the wanted fields are compared. An order state going from "valid" to "refunded" is
    // news, but different evidence text alone is not.
    const isNews = record && Object.entries(wanted).some(([key, value]) => record[key as keyof Wanted] !== value);
    const source = 'Ticket Tailor export';
    if (!record)
      addEvidence(town, {
        ...wanted,
        show,
        by,
        seat,
        exportedAt,
        source,
        evidence,
        observedAt,
        datePrecision: observedAt ? 'day' : 'unknown',
      });
    else if (isNews)
      changeEvidence(town, record, { ...wanted, evidence, exportedAt }, { action: 'imported_again', reason: report });
    else record.exportedAt = exportedAt;
  };
  const known = (account: string) => (town.accounts.has(account) ? account : undefined);
  const ticket = held.find(({ type }) => type !== 'verified_entry');
  const entry = held.find(({ type }) => type === 'verified_entry');
  const wasPurchased = ticket?.type === 'ticket_purchased';
  const writeTicket = () => {
    // A purchase once confirmed stays one, even if a later export lacks the confirmation.
    const type = row.purchaseConfirmed || wasPurchased ? 'ticket_purchased' : 'ticket_order';
    const status = orderState === 'valid' || orderState === 'transferred' ? 'accepted' : 'reversed';
    // The account first linked to the ticket is kept; the buyer is used only while there is none.
    write(ticket, { type, status, orderState, account: ticket?.account ?? known(row.buyerId) }, row.purchasedAt);
  };
  // The totals count only what is new: an issued ticket alone is not a purchase, and earlier imports add nothing.
  const purchases: SeatDecision['counts'] = row.purchaseConfirmed && !wasPurchased ? ['purchases'] : [];
  const ticketOnly = (words: string, ...more: SeatDecision['counts']): SeatDecision => ({
    words,
    counts: [...purchases, ...more],
    apply: writeTicket,
  });

  // The member matched in this report comes first, then the one from an earlier entry. An id
  // without an account counts as no match.
  const account = known(row.personId) ?? entry?.account;
  if (!row.admitted)
    return ticketOnly(
      entry ? 'Ticket record only. The admission recorded earlier stays.' : 'Ticket record only. No attendance.',
    );
  // An import never moves an admission from one member to another. The ticket is still written,
  // and the seat is counted for review.
  if (entry?.account && entry.account !== account)
    return ticketOnly(
      'This admission belongs to another member. Only a reviewed correction can transfer it.',
      'needsReview',
    );
  // Attendance that does not come from this seat's entry, such as a check-in at the door, must not
  // be doubled by the ticket.
  if (account && !entry?.account && town.attendance.has(keyOf(account, show)))
    return ticketOnly('This member’s attendance is already verified. No second admission is counted.');

  // A ticket that was refunded after its use still let somebody in.
  const isSound = orderState === 'valid' || Boolean(scanAt && refundAt && scanAt < refundAt);
  // Whoever imports a report cannot verify their own entry with it.
  const isAccepted = isSound && (account !== by || (entry?.account === by && entry.status === 'accepted'));
  // Importing the same seat again adds no admission. This covers anonymous entries too, as both
  // accounts are then undefined.
  const isKnown = entry?.status === 'accepted' && entry.account === account;
  const admissions: SeatDecision['counts'] = isKnown ? [] : ['admissions'];
  const doubt = isSound ? 'The match is your own account' : `The ticket is ${orderState} and was also checked in`;
  return {
    words: isAccepted
      ? `Verified entry${account ? ' for the matched member' : ', anonymous'}.`
      : `${doubt}. No credit until it is reviewed.`,
    credited: isAccepted ? account : undefined,
    counts: [...purchases, ...(isAccepted ? admissions : (['needsReview'] as const))],
    // Uses the ticket and entry found while deciding. Applying the same decision twice would add
    // new records twice, because the lookup is not repeated.
    apply() {
      writeTicket();
      const status = isAccepted ? 'accepted' : 'needs_review';
      write(
        entry,
        { type: 'verified_entry', status, orderState, account },
        scanAt || (town.shows.get(show)?.date ?? ''),
      );
    },
  };
};
