/** Recording an entry: once for each operation, however often and however late it is sent. */
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { typedCents } from '../../../site/money/shared/payout-terms.ts';
import type { AdmissionType, DoorAdmission, DoorVerdict } from '../../../site/records/door-records.ts';
import { redeemLate } from '../../book/benefits/reservations.ts';
import { admit } from '../../book/participation/admit.ts';
import { isCheckinOpen } from '../../book/participation/checkin-codes.ts';
import { addEvidence, type Evidence } from '../../book/participation/ledger.ts';
import { personOf } from '../../crew/crew-members.ts';
import { markGuest } from '../../operations/day/door.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { doneAt } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { digest, keyOf, oneOf, refuse, text, yesOrNo } from '../../server/http.ts';
import { type Arrival, arrivalAt, operationOf } from './arrivals.ts';
import { canCorrect } from './doors.ts';

/** The door's own facts about an entry. The rest is in the participation ledger. */
interface DoorEntry {
  show: string;
  /** Id of its record in the ledger. */
  entry: string;
  /** In cents. */
  cash: number | undefined;
  /** Digest of the request body, and the answer to it. */
  asked: string;
  answer: Pick<DoorVerdict, 'status' | 'message' | 'admittedAt' | 'label'>;
}

/** By worker and operation. */
export const stores = () => ({ doorEntries: new Map<string, DoorEntry>() });

const admissionTypes: AdmissionType[] = ['paid', 'cash', 'comp', 'free', 'voucher', 'guest', 'exception'];

const termsFrom = ({ town, account }: Acting, sent: Sent<DoorAdmission>, { reservation }: Arrival) => {
  const admission = oneOf(admissionTypes, sent.admission, 'Choose the verified admission type.');
  if (admission === 'exception' && !canCorrect(account))
    refuse(403, 'A manual exception needs attendance review access.');
  const verified = text(sent.evidence, 1000) || refuse(400, 'Say how the entry was verified.');
  if (sent.verifiedIdentity !== true || sent.confirmedAdmission !== true)
    refuse(400, 'Confirm that u verified this person and that they are entering.');
  const cash =
    yesOrNo(sent.moneyCollected, 'Say whether cash was collected.') || text(sent.amount)
      ? (typedCents(sent.amount) ?? refuse(400, 'Enter the cash collected in dollars, with up to two decimals.'))
      : undefined;
  const voucher =
    admission === 'voucher'
      ? (reservation ?? refuse(400, 'No confirmed reservation was found for this show. Choose another admission type.'))
      : undefined;
  const guests = voucher && sent.benefitGuests === '1' ? 1 : 0;
  if (voucher && guests > voucher.guests) refuse(400, 'This reservation is for the holder only.');
  const evidence = cash === undefined ? verified : `${verified}\nCash collected: ${moneyLabel(cash)}`;
  return { admission, evidence, cash, voucher, guests, at: doneAt(town.clock, sent.at) };
};

type Terms = ReturnType<typeof termsFrom>;

const letIn = ({ town, account, show }: Acting, { verdict, code }: Arrival, terms: Terms): Evidence => {
  const { admission, evidence, voucher } = terms;
  const { record } = admit(town, {
    show: show.id,
    account: verdict.person?.id,
    admission,
    evidence,
    by: account.id,
    at: terms.at,
    ...(code && { code }),
    // The whole reservation is used, also when its holder comes alone.
    ...(voucher && { reservation: { id: voucher.id, guests: voucher.guests } }),
  });
  if (voucher) record.guests = terms.guests;
  return record;
};

/** Stores an entry that was sent after the door had closed. It earns nothing until somebody has reviewed it. */
const holdForReview = (
  { town, account, show }: Acting,
  { verdict, seat }: Arrival,
  { admission, evidence, guests }: Terms,
): Evidence => {
  // The show may have been moved to a later date after this person came in.
  const today = town.clock.day(0, show.timeZone);
  const isAhead = show.date > today;
  const observedAt = isAhead ? today : show.date;
  const earlier = [...town.participation.values()].find(
    (held) =>
      held.show === show.id &&
      held.type === 'verified_entry' &&
      held.status === 'needs_review' &&
      (seat ? held.seat === seat : verdict.person && held.account === verdict.person.id),
  );
  return (
    earlier ??
    addEvidence(town, {
      type: 'verified_entry',
      status: 'needs_review',
      source: 'Door entry sent after the door closed',
      account: verdict.person?.id,
      show: show.id,
      observedAt,
      admission,
      guests,
      by: account.id,
      evidence: [verdict.label, evidence].filter(Boolean).join('\n'),
    }).record
  );
};

export const recordEntry = (door: Acting, sent: Sent<DoorAdmission>): DoorVerdict => {
  const { town, account, show } = door;
  const key = keyOf(account.id, operationOf(sent));
  // A repeated press has another time, but is the same entry.
  const asked = digest({ ...sent, at: undefined });
  const answerOf = ({ answer, entry }: DoorEntry): DoorVerdict => ({
    ...answer,
    person: personOf(town, town.participation.get(entry)?.account),
  });
  const known = town.doorEntries.get(key);
  if (known && known.asked !== asked) refuse(409, 'This entry was already recorded with its earlier details.');
  if (known) return answerOf(known);

  const arrival = arrivalAt(door, sent);
  if (arrival.verdict.status !== 'valid') return arrival.verdict;
  const terms = termsFrom(door, sent, arrival);
  const isOpen = isCheckinOpen(town, show);
  const record = (isOpen ? letIn : holdForReview)(door, arrival, terms);
  if (terms.voucher && !isOpen) redeemLate(town, terms.voucher, account.id);
  if (arrival.guest) markGuest(town, show.id, arrival.guest, record.id);
  // With the seat stored, a later ticket report finds this entry and adds no second one.
  if (arrival.seat) record.seat = arrival.seat;
  const outcome: DoorEntry['answer'] = isOpen
    ? { status: 'admitted', message: 'They can come in.', admittedAt: record.observedAt }
    : { status: 'needs_review', message: 'The door had closed. This entry is kept for attendance review.' };
  const answer = { ...outcome, label: arrival.verdict.label };
  const made = { show: show.id, entry: record.id, cash: terms.cash, asked, answer };
  town.doorEntries.set(key, made);
  return answerOf(made);
};
