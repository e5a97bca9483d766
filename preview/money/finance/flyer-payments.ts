/**
 * A commission's payment is recorded on the flyer desk until finance links it, and on its line from then on. What was
 * paid before comes onto the line as evidence to review, so that nobody pays it again.
 */
import type { Acting } from '../../operations/desk-news.ts';
import type { Task } from '../../production/tasks/tasks.ts';
import { rowsOn } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { changeCommission } from '../../specialist/flyers/commissions.ts';
import type { PayLine } from '../pay-lines.ts';

export const isInFinance = (town: Town, { id, show, assignee }: Task): boolean =>
  rowsOn(town.payLines, show).some(
    ({ terms, status }) => terms.sourceId === id && terms.payeeId === assignee && status !== 'void',
  );

/** The payment that the flyer desk has recorded for a source: the fee of the version that it was made on. */
export const paidOnFlyerDesk = (town: Town, sourceId: string): PayLine['legacy'] => {
  const { payment, accepted } = town.tasks.get(sourceId)?.commission ?? {};
  const amount = accepted?.find(({ version }) => version === payment?.termsVersion)?.terms.fee;
  return payment?.state === 'recorded_paid' && amount ? { amount } : undefined;
};

/** Brings a linked commission in step with its line, after any write to that. */
export const followOnFlyer = ({ town, account }: Acting, { terms, status, reference, legacy }: PayLine): void => {
  const task = town.tasks.get(terms.sourceId);
  const commission = task?.commission;
  const termsVersion = Number(terms.sourceVersion);
  if (task?.assignee !== terms.payeeId || commission?.acceptedVersion !== termsVersion || legacy) return;
  const { payment, spendingApproval, terms: newest } = commission;
  const [isPaid, wasPaid] = [status === 'paid', payment?.state === 'recorded_paid'];
  const approves =
    (isPaid || status === 'committed') && newest.version === termsVersion && spendingApproval?.version !== termsVersion;
  const moves = isPaid !== wasPaid || (isPaid && payment?.termsVersion !== termsVersion);
  if (approves) commission.spendingApproval = { version: termsVersion };
  if (moves)
    commission.payment = {
      ...{ state: isPaid ? 'recorded_paid' : 'due', termsVersion, note: 'Recorded in Pay & finance.' },
      reference: reference || (payment?.reference ?? ''),
    };
  if (approves || moves) changeCommission(town, task, account.id, moves ? 'Payment state recorded' : 'Quote approved');
};
