/**
 * Payments for flyer commissions. The flyer desk records them until finance links the commission to a line, then the
 * line does. Earlier payments appear on the line as evidence to review, so that nobody pays twice.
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

/** The payment that the flyer desk has recorded for a source. The amount is the fee of the version that was paid. */
export const paidOnFlyerDesk = (town: Town, sourceId: string): PayLine['legacy'] => {
  const { payment, paidEarlier, accepted } = town.tasks.get(sourceId)?.commission ?? {};
  const paid = payment?.state === 'recorded_paid' ? payment : paidEarlier;
  const amount = accepted?.find(({ version }) => version === paid?.termsVersion)?.terms.fee;
  return amount ? { amount } : undefined;
};

/** Whether the flyer desk has any payment record for a show, also unpaid ones and those of ended claims. */
export const hasFlyerPayments = (town: Town, show: string): boolean =>
  rowsOn(town.tasks, show).some(
    ({ commission }) => commission?.payment || commission?.open?.attempts.some((one) => one.commission.payment),
  );

/**
 * Copies the payment state of a line to its commission, or to the payee's ended claim, after any change of the line.
 */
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
  // The payment was made on newer terms than the line has.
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
