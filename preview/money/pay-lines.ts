/** What a show owes, line by line. An expense of the operations desk is such a line; no line moves any money. */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import { costCategories } from '../../site/operations/shared/channels.ts';
import type { CostData, CostRecord, CostStatus, ShowLedger } from '../../site/records/operations-records.ts';
import { askStaff, staffDecided } from '../operations/desk-news.ts';
import type { ShowAtWork } from '../production/productions.ts';
import {
  type Attached,
  attach,
  changeRow,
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
import { budgetOf, netRevenue, projectedRevenue } from './sales.ts';

export interface PayTerms extends Pick<CostData, 'payee' | 'category' | 'paymentPurpose' | 'due' | 'amount'> {
  basis: 'unknown' | 'flat' | 'hourly' | 'split' | 'flat_plus_split' | 'unpaid' | 'benefit';
  /** The payee's account, and the account that answers for the line. */
  payeeId: string;
  owner: string;
  currency: string;
  /** A share in hundredths of a percent. */
  percentBps: number | null;
  splitPool: '' | 'net' | 'gross' | 'custom';
  evidence: string;
}

export interface PayLine extends ShowRow, Pick<CostData, 'status' | 'paidOn' | 'reference'> {
  terms: PayTerms;
  payments: { id: string; direction: 'payout' | 'refund'; amount: number; paidOn: string; reference: string }[];
  receipt?: Attached | undefined;
  /** Both have the oldest first. */
  receiptHistory: (Attached & { created: string })[];
  history: { action: string; at: string; by: string; reason: string }[];
}

export const stores = () => ({ payLines: new Map<string, PayLine>() });

export const isOwed = ({ status }: Pick<PayLine, 'status'>): boolean => status === 'committed' || status === 'paid';

/** What terms come to, given the net revenue; nothing while that cannot be said. */
export const amountOf = ({ basis, amount, percentBps }: PayTerms, net: number | null): number | null => {
  if (basis !== 'split') return amount;
  return net === null || percentBps === null ? null : Math.round((Math.max(0, net) * percentBps) / 10_000);
};

export const paidOn = ({ payments }: PayLine): number =>
  payments.reduce((sum, { direction, amount }) => sum + (direction === 'payout' ? amount : -amount), 0);

/** A line that was paid comes to what was paid, whatever is reconciled afterwards. */
const payable = (line: PayLine, net: number | null): number | null =>
  line.status === 'paid' ? paidOn(line) : amountOf(line.terms, net);

const sumOf = (lines: PayLine[], net: number | null): number =>
  lines.reduce((sum, line) => sum + (payable(line, net) ?? 0), 0);

const costOf = ({ terms, status, paidOn, reference }: PayLine): CostData => ({
  ...{ payee: terms.payee, category: terms.category, paymentPurpose: terms.paymentPurpose, due: terms.due },
  ...{ status, paidOn, reference, amount: terms.amount, note: terms.evidence },
  basis: terms.basis === 'split' ? 'split' : 'fixed',
  percent: terms.percentBps === null ? null : terms.percentBps / 100,
});

/** The form takes whole numbers; a share that was agreed more exactly elsewhere comes back as it is. */
const share = (sent: unknown): number | null => (/^\d+\.\d\d?$/.test(String(sent)) ? Number(sent) : read.count(sent));

const costFields = {
  payee: read.needed(read.line, 'Name the payee.'),
  category: read.choice<string>(costCategories, 'Choose a category.'),
  paymentPurpose: read.choice(['direct', 'reimbursement'], 'Choose a payment purpose.'),
  basis: read.choice(['fixed', 'split'], 'Choose a payment type.'),
  status: read.choice<CostStatus>(['estimate', 'approval_requested', 'committed', 'paid', 'void'], 'Choose a status.'),
  ...{
    due: read.day,
    amount: read.cents,
    percent: share,
    paidOn: read.day,
    reference: read.line,
    note: read.text,
  },
};

const flat = { basis: 'flat', percentBps: null, splitPool: '' } as const;

const termsFrom = (cost: CostData, owner: string, before?: PayTerms): PayTerms => {
  const { payee, category, paymentPurpose, due, note: evidence } = cost;
  const isSplit = cost.basis === 'split';
  if (isSplit && cost.percent !== null && !(cost.percent > 0 && cost.percent <= 100))
    refuse(400, 'Enter a share from 1 to 100 percent.');
  if ((isSplit ? cost.percent : cost.amount) === null && !['estimate', 'void'].includes(cost.status))
    refuse(400, isSplit ? 'Enter the share percentage.' : 'Enter the fixed amount.');
  return {
    ...{ payeeId: '', owner, currency: 'USD', ...flat, ...before },
    ...{ payee, category, paymentPurpose, due, evidence },
    ...(isSplit
      ? {
          basis: 'split',
          amount: null,
          percentBps: cost.percent && Math.round(cost.percent * 100),
          splitPool: before?.splitPool || 'net',
        }
      : // The desk shows every basis but a share as a fixed amount, and leaves it what it is.
        { ...((!before || before.basis === 'split') && flat), amount: cost.amount }),
  };
};

/** Commitments stay within the approved budget, and shares within the whole. */
const checkCommitment = (town: Town, show: string, terms: PayTerms, before?: PayLine): void => {
  const others = rowsOn(town.payLines, show).filter((line) => line !== before && isOwed(line));
  const net = netRevenue(town, show) ?? projectedRevenue(town, show);
  const { cap = null } = budgetOf(town, show) ?? {};
  if (others.reduce((sum, line) => sum + (line.terms.percentBps ?? 0), terms.percentBps ?? 0) > 10_000)
    refuse(400, 'The committed shares would be more than 100% of net show revenue.');
  const [amount, held] = [amountOf(terms, net) ?? 0, before && isOwed(before) ? payable(before, net) : 0];
  if (cap !== null && amount > (held ?? 0) && sumOf(others, net) + amount > cap)
    refuse(400, `This would commit more than the approved budget of ${moneyLabel(cap)}. Raise the budget first.`);
};

const paymentOf = (town: Town, show: string, cost: CostData, terms: PayTerms, before?: PayLine) => {
  const { paidOn, reference } = cost;
  if (terms.paymentPurpose === 'reimbursement' && !before?.receipt)
    refuse(400, 'Receipt required before payment can be recorded.');
  if (!paidOn || !reference) refuse(400, 'Enter the day and the reference of the payment.');
  if (paidOn > town.clock.day()) refuse(400, 'A payment is recorded once it was made, not before.');
  const amount = amountOf(terms, netRevenue(town, show)) ?? refuse(400, 'Reconcile the sales before a share is paid.');
  return { id: crypto.randomUUID(), direction: 'payout' as const, amount, paidOn, reference };
};

const sumLabel = ({ basis, amount, percentBps }: PayTerms): string =>
  basis === 'split' ? `${(percentBps ?? 0) / 100}%` : moneyLabel(amount);

/** What an administrator's write decides about money that is owed or asked for; nothing for a mere edit. */
const decisionOn = (before: PayLine | undefined, line: Pick<PayLine, 'status' | 'terms'>): string => {
  const { status, terms } = line;
  const [was, is] = [before?.terms ?? terms, terms].map(sumLabel);
  const changed = [
    was !== is && `changed from ${was} to ${is}`,
    before && before.terms.payee !== terms.payee && `was owed to ${before.terms.payee} before`,
  ];
  const wasOwed = before !== undefined && isOwed(before);
  const isDecided = status !== before?.status && (isOwed(line) || wasOwed || before?.status === 'approval_requested');
  const state = { estimate: 'an estimate again', approval_requested: 'waiting for approval again' }[status as string];
  return [isDecided && `is ${state ?? status}`, ...(isOwed(line) ? changed : [])].filter(Boolean).join(' and ');
};

/** Every write of the desk's expense form. */
export const saveCost = (work: ShowAtWork, before: PayLine | undefined, sent: Sent): PayLine => {
  const { town, account, show, rights } = work;
  const cost = fieldsFrom(sent, costFields, before && costOf(before));
  const { status, paidOn, reference, payee } = cost;
  if (before?.status === 'paid') refuse(409, 'This line is paid, so its record stays as it is.');
  if (!rights.admin && (isOwed(cost) || (before && isOwed(before))))
    refuse(403, 'An administrator approves every commitment and records every payment.');
  const terms = termsFrom(cost, account.id, before?.terms);
  if (isOwed(cost)) checkCommitment(town, show.id, terms, before);
  const payments = [
    ...(before?.payments ?? []),
    ...(status === 'paid' ? [paymentOf(town, show.id, cost, terms, before)] : []),
  ];
  const isNewState = status !== before?.status;
  const decided = rights.admin && decisionOn(before, { status, terms });
  const step = { action: isNewState ? status : 'edit', at: town.clock.stamp(), by: account.id, reason: '' };
  const line = saveRow(town.payLines, show.id, before, {
    ...{ status, paidOn, reference, terms, payments },
    receiptHistory: before?.receiptHistory ?? [],
    history: [...(before?.history ?? []), step],
  });
  const place = `budget/cost-${line.id}`;
  if (isNewState && status === 'approval_requested')
    askStaff(work, `an expense for ${payee} waits for approval`, place);
  if (decided) staffDecided(work, 'cost', `the expense for ${payee} ${decided}`, place);
  return line;
};

export const attachReceipt = (town: Town, line: PayLine, sent: Sent): PayLine => {
  if (line.status === 'paid' || line.status === 'void')
    refuse(409, `This line is ${line.status}, so its receipt stays.`);
  const receipt = attach(town, fileFrom(sent) ?? refuse(400, 'Choose a file up to 4 MB.'));
  if (line.receipt) line.receiptHistory.push({ ...line.receipt, created: town.clock.stamp() });
  return changeRow(line, { receipt });
};

export const ledgerOf = (town: Town, show: string): ShowLedger => {
  const [all, budget, net] = [rowsOn(town.payLines, show), budgetOf(town, show), netRevenue(town, show)];
  const live = all.filter(({ status }) => status !== 'void');
  const revenue = net ?? projectedRevenue(town, show);
  const fixed = sumOf(live, null);
  const kept =
    1 - live.reduce((sum, line) => sum + (line.status === 'paid' ? 0 : (line.terms.percentBps ?? 0)), 0) / 10_000;
  const perTicket = (budget?.ticketNet ?? 0) * kept;
  return {
    budget: budget && {
      ...{ id: budget.id, revision: budget.revision, kind: 'budget' },
      data: { cap: budget.cap, ticketNet: budget.ticketNet, expected: budget.expected, note: budget.note },
    },
    lines: all.map(
      (line): CostRecord => ({
        ...{ id: line.id, revision: line.revision, kind: 'cost', data: costOf(line) },
        receipt: line.receipt && { name: line.receipt.name },
      }),
    ),
    payables: live.flatMap((line) => {
      const amount = payable(line, net);
      return amount === null ? [] : [{ id: line.id, status: line.status, amount }];
    }),
    projectedCost: sumOf(live, revenue),
    breakEven: perTicket > 0 ? Math.ceil(Number((fixed / perTicket).toFixed(6))) : null,
    netAfterCommitments: revenue === null ? null : revenue - sumOf(live.filter(isOwed), revenue),
  };
};
