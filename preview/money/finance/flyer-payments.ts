/**
 * A commission's payment is recorded on the flyer desk until finance links it, and on its line from then on. What was
 * paid before comes onto the line as evidence to review, so that nobody pays it again.
 */
import type { Acting } from '../../operations/desk-news.ts';
import { changeTask, type Task } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { changeCommission } from '../../specialist/flyers/commissions.ts';
import type { PayLine } from '../pay-lines.ts';

export const isInFinance = (town: Town, { id, show }: Task, artist: string): boolean =>
  rowsOn(town.payLines, show).some(
    ({ terms, status }) => terms.sourceId === id && terms.payeeId === artist && status !== 'void',
  );

/** The payment that the flyer desk has recorded for a source: the fee of the version that it was made on. */
export const paidOnFlyerDesk = (town: Town, sourceId: string): PayLine['legacy'] => {
  const { payment, paidEarlier, accepted } = town.tasks.get(sourceId)?.commission ?? {};
  const paid = payment?.state === 'recorded_paid' ? payment : paidEarlier;
  const amount = accepted?.find(({ version }) => version === paid?.termsVersion)?.terms.fee;
  return amount ? { amount } : undefined;
};

/** Whether the flyer desk has a payment on record for a show, made or not, to an artist or for an ended claim. */
export const hasFlyerPayments = (town: Town, show: string): boolean =>
  rowsOn(town.tasks, show).some(
    ({ commission }) => commission?.payment || commission?.open?.attempts.some((one) => one.commission.payment),
  );

/** Brings a linked commission, or the ended claim of the line's payee, in step with its line after any write to that. */
export const followOnFlyer = ({ town, account }: Acting, { terms, status, reference, legacy }: PayLine): void => {
  const task = town.tasks.get(terms.sourceId);
  if (!task?.commission || legacy) return;
  const { commission } = task;
  const holds = task.assignee === terms.payeeId;
  const record = holds
    ? commission
    : commission.open?.attempts.find(({ artist }) => artist === terms.payeeId)?.commission;
  if (!record) return;
  const termsVersion = Number(terms.sourceVersion);
  const { payment } = record;
  // The line may stand on earlier terms than the record does.
  if (payment && payment.termsVersion > termsVersion) return;
  const isPaid = status === 'paid';
  const wasPaid = payment?.state === 'recorded_paid';
  const isApproved = holds && (isPaid || status === 'committed') && commission.terms.version === termsVersion;
  const approves = isApproved && commission.spendingApproval?.version !== termsVersion;
  const moves = isPaid !== wasPaid || (isPaid && payment?.termsVersion !== termsVersion);
  if (approves) commission.spendingApproval = { version: termsVersion };
  if (moves)
    record.payment = {
      state: isPaid ? 'recorded_paid' : 'due',
      termsVersion,
      note: 'Recorded in Pay & finance.',
      reference: reference || (payment?.reference ?? ''),
    };
  if (!approves && !moves) return;
  if (holds) changeCommission(town, task, account.id, moves ? 'Payment state recorded' : 'Quote approved');
  else changeTask(town, task, account.id, 'Prior-claim payment recorded');
};
