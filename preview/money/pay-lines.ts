/**
 * Everything that a show owes, line by line. The operations desk's expenses are such lines too. A line only records
 * payments; it moves no money.
 */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import { costCategories } from '../../site/operations/shared/channels.ts';
import type { Payment, WorkedHours } from '../../site/records/finance-records.ts';
import type { CostData, CostRecord, CostStatus, ShowLedger } from '../../site/records/operations-records.ts';
import type { Account } from '../account/people.ts';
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
import { followOnFlyer } from './finance/flyer-payments.ts';
import {
  amountsOf,
  calculate,
  type KeptPay,
  type KeptTerms,
  type Pools,
  paidSoFar,
  revenueShareOf,
  totalOf,
} from './line-amounts.ts';
import { budgetOf, netRevenue, poolsOf, projectedPools, reconciledPools, type Sales, saveSales } from './sales.ts';

export { paidSoFar };

/**
 * The status and the payments are separate facts. A committed line can hold part payments, so what
 * is still open always needs `paidSoFar` as well.
 */
export interface PayLine extends ShowRow, Pick<CostData, 'status' | 'paidOn' | 'reference'> {
  terms: KeptTerms;
  hours?: (WorkedHours & { evidence: string }) | undefined;
  /** `at` is the time of recording or correcting. */
  payments: (Payment & { at: string })[];
  /** A payment that was recorded elsewhere before this line existed. Removed once it is reviewed. */
  legacy?: { amount: number } | undefined;
  /**
   * The current one. `attachReceipt` moves it to the history when a new file replaces it.
   */
  receipt?: Attached | undefined;
  /** Both lists are sorted from old to new. */
  receiptHistory: (Attached & { created: string })[];
  /**
   * `saveCost` adds a step with every save, named after the new status, or `edit` if the status
   * stays.
   */
  history: { action: string; at: string; by: string; reason: string }[];
}

export const stores = () => ({ payLines: new Map<string, PayLine>() });

/**
 * Terms with nothing agreed. `termsFrom` spreads them first, so a new line has every field. A null
 * amount means not known yet, which is different from 0.
 */
export const noPay: KeptPay = {
  basis: 'unknown',
  currency: 'USD',
  amount: null,
  rate: null,
  plannedMinutes: null,
  percentBps: null,
  splitPool: '',
  customPool: null,
  splitNote: '',
  benefits: '',
  due: '',
};

/**
 * Defaults for a new line. On an edit the line's own values are spread over them, so an existing
 * link survives the desk's form.
 */
export const unlinked = { sourceKey: '', sourceId: '', sourceVersion: '' };

/**
 * A paid line still counts, because totals of commitments and the budget include what has been
 * paid.
 */
export const isOwed = ({ status }: Pick<PayLine, 'status'>): boolean => status === 'committed' || status === 'paid';

/**
 * The amount of a line on the operations desk. A paid line keeps the amount paid, even if sales are reconciled later.
 */
const payable = (line: PayLine, pools: Pools): number | null =>
  line.status === 'paid' ? paidSoFar(line) : calculate(line, pools).amount;

/** Returns a function that projects the cost of one of the show's lines. */
const projectionOn = (town: Town, show: string) => {
  // Both pools are read once and shared by all lines that the returned function is used on.
  const reconciled = reconciledPools(town, show);
  const expected = projectedPools(town, show);
  return (line: PayLine): number | null => amountsOf(line, reconciled, expected).projection.amount;
};

/**
 * Zero and not null: revenue of nothing makes a share cost nothing, while null would stand for
 * revenue that is not known.
 */
const nothingTaken = { net: 0, gross: 0 };

/** The part of a line's cost that does not depend on the revenue. */
const fixedCostOf = (line: PayLine): number => amountsOf(line, nothingTaken, nothingTaken).projection.amount ?? 0;

const projectedSum = (town: Town, show: string, lines: PayLine[]): number => {
  const projectionOf = projectionOn(town, show);
  // A line that cannot be projected counts with its fixed part, so this sum is always a number.
  // `committedOf` gives null in that case.
  return lines.reduce((sum, line) => sum + (projectionOf(line) ?? fixedCostOf(line)), 0);
};

/** The cost of all commitments, paid or not. `null` if one of them cannot even be estimated. */
export const committedOf = (town: Town, show: string): number | null =>
  totalOf(rowsOn(town.payLines, show).filter(isOwed).map(projectionOn(town, show)));

/**
 * Whether the desk's form can show the terms: a fixed amount, or a share of net revenue. Others are edited in finance.
 */
export const isDeskTerms = ({ basis, splitPool, currency, sourceKey }: KeptTerms): boolean =>
  !sourceKey &&
  currency === 'USD' &&
  (['unknown', 'flat'].includes(basis) || (basis === 'split' && splitPool === 'net'));

/**
 * The line as the desk's form sees it. Everything but a split appears as `fixed`, and 1250 basis
 * points appear as 12.5 percent.
 */
const costOf = ({ terms, status, paidOn, reference }: PayLine): CostData => ({
  payee: terms.payee,
  category: terms.category,
  paymentPurpose: terms.paymentPurpose,
  due: terms.due,
  status,
  paidOn,
  reference,
  amount: terms.amount,
  note: terms.evidence,
  basis: terms.basis === 'split' ? 'split' : 'fixed',
  percent: terms.percentBps === null ? null : terms.percentBps / 100,
});

/** The form only takes whole numbers. A more exact share that was agreed elsewhere is sent back unchanged. */
const share = (sent: unknown): number | null => (/^\d+\.\d\d?$/.test(String(sent)) ? Number(sent) : read.count(sent));

const costFields = {
  payee: read.needed(read.line, 'Name the payee.'),
  category: read.choice<string>(costCategories, 'Choose a category.'),
  paymentPurpose: read.choice(['direct', 'reimbursement'], 'Choose a payment purpose.'),
  basis: read.choice(['fixed', 'split'], 'Choose a payment type.'),
  status: read.choice<CostStatus>(['estimate', 'approval_requested', 'committed', 'paid', 'void'], 'Choose a status.'),
  due: read.day,
  amount: read.cents,
  percent: share,
  paidOn: read.day,
  reference: read.line,
  note: read.text,
};

/**
 * Builds the terms to store from the desk's form, on top of the earlier ones if there are any.
 */
const termsFrom = (cost: CostData, owner: string, before?: KeptTerms): KeptTerms => {
  const { payee, category, paymentPurpose, due, note: evidence } = cost;
  const named = { payee, category, paymentPurpose, due, evidence };
  // For terms edited in finance the form changes only the names, the due day and the note. Basis
  // and amounts stay as agreed.
  if (before && !isDeskTerms(before)) return { ...before, ...named };
  const isSplit = cost.basis === 'split';
  // A missing percentage passes here. The next check refuses it unless the line is an estimate or
  // void, which may be incomplete.
  if (isSplit && cost.percent !== null && !(cost.percent > 0 && cost.percent <= 100))
    refuse(400, 'Enter a share from 1 to 100 percent.');
  if ((isSplit ? cost.percent : cost.amount) === null && !['estimate', 'void'].includes(cost.status))
    refuse(400, isSplit ? 'Enter the share percentage.' : 'Enter the fixed amount.');
  // Pay that was never settled stays unknown while no amount is entered. Otherwise a mere edit
  // would turn it into a flat amount.
  const isOpen = before?.basis === 'unknown' && cost.amount === null;
  // The order of the spreads matters: defaults, then the earlier terms, then the form. The first
  // owner therefore stays when somebody else edits. Percent becomes basis points, 12.5 to 1250,
  // rounded because a product like 1.1 * 100 is not exact.
  return {
    ...noPay,
    ...unlinked,
    payeeId: '',
    owner,
    adjustmentOf: '',
    ...before,
    ...named,
    ...(isSplit
      ? { basis: 'split', amount: null, percentBps: cost.percent && Math.round(cost.percent * 100), splitPool: 'net' }
      : { basis: isOpen ? 'unknown' : 'flat', amount: cost.amount, percentBps: null, splitPool: '', splitNote: '' }),
  };
};

/** Terms that are edited in finance only appear in the desk's form, so a new amount there would be dropped. */
const checkFinanceAmount = (before: PayLine, { basis, percent, amount }: CostData, pools: Pools): void => {
  const agreed = costOf(before);
  // Two amounts count as unchanged: the one in the terms, and the resulting one, which `ledgerOf`
  // sends to the form for these lines.
  const isSame =
    basis === 'split' ? percent === agreed.percent : [agreed.amount, payable(before, pools)].includes(amount);
  if (basis !== agreed.basis || !isSame)
    refuse(400, 'The amount of this line is set in Pay & finance. Change it there.');
};

/** Commitments stay within the approved budget, and shares within the whole. */
export const checkCommitment = (town: Town, show: string, terms: KeptTerms, before?: PayLine): void => {
  // The line's own earlier terms are left out, since the new ones replace them.
  const others = rowsOn(town.payLines, show).filter((line) => line !== before && isOwed(line));
  const pools = projectedPools(town, show);
  const { cap = null } = budgetOf(town, show) ?? {};
  // Minutes and revenue are filled in with zeros, so they are not reported as missing. What
  // remains are gaps in the agreement itself.
  const lacking = calculate({ terms: { ...terms, plannedMinutes: 0 } }, nothingTaken, true).missing;
  if (lacking.length) refuse(400, `These terms are not complete. ${lacking.join(' ')}`);
  // In basis points, so 10,000 is the whole. If others hold 8500, a new share of 1500 still passes
  // and 1501 does not.
  if (others.reduce((sum, line) => sum + revenueShareOf(line.terms), revenueShareOf(terms)) > 10_000)
    refuse(400, 'The committed shares would be more than 100% of net show revenue.');
  const amount = calculate({ terms, hours: before?.hours }, pools, true).amount ?? terms.amount ?? 0;
  // What the line takes from the budget already. The limit below applies only to an increase, so a
  // commitment can be lowered while the show is over budget. With a cap of 1000, others at 900 and
  // 200 held, 150 passes although the sum is 1050, and 250 is refused.
  const held = before && isOwed(before) ? projectedSum(town, show, [before]) : 0;
  if (cap !== null && amount > held && projectedSum(town, show, others) + amount > cap)
    refuse(400, `This would commit more than the approved budget of ${moneyLabel(cap)}. Raise the budget first.`);
};

export const checkOwnPay = (account: Account, line?: PayLine): void => {
  // Compares the member's id, not the payee's name. A line that does not exist yet passes.
  if (line?.terms.payeeId === account.id) refuse(403, 'Somebody else decides on your own pay.');
};

/** The rules for every payment, whichever page records it. */
export const checkPayment = (
  town: Town,
  line: Partial<Pick<PayLine, 'receipt' | 'legacy'>> & Pick<PayLine, 'terms'>,
  { paidOn, reference }: Pick<Payment, 'paidOn' | 'reference'>,
): void => {
  if (line.legacy) refuse(400, 'This commission is recorded as paid already. Review its payment evidence in finance.');
  // A direct payment needs no receipt.
  if (line.terms.paymentPurpose === 'reimbursement' && !line.receipt)
    refuse(400, 'Receipt required before payment can be recorded.');
  if (!paidOn || !reference) refuse(400, 'Enter the day and the reference of the payment.');
  // A payment made today passes.
  if (paidOn > town.clock.day()) refuse(400, 'Record a payment once it has been made, not before.');
};

/** The payment that the operations desk records: always the whole outstanding amount. */
const paymentOf = (
  town: Town,
  show: string,
  { paidOn: day, reference }: CostData,
  terms: KeptTerms,
  before?: PayLine,
) => {
  // The new terms are checked together with the receipt and the earlier payment record of the
  // existing line.
  checkPayment(town, { ...before, terms }, { paidOn: day, reference });
  const { amount: owed, missing } = calculate({ ...before, terms }, poolsOf(town, show));
  const lacking = terms.basis === 'hourly' ? missing.join(' ') : 'Reconcile the sales before a share is paid.';
  // With 50000 owed and 20000 paid before, this records 30000. Without reconciled sales a share
  // has no amount, so it cannot be paid.
  const amount = (owed ?? refuse(400, lacking)) - (before ? paidSoFar(before) : 0);
  // Zero passes: the line was then paid in full by parts, and this entry only closes it.
  if (amount < 0) refuse(400, 'More than this was paid already. Record the refund in finance.');
  const at = town.clock.stamp();
  return { id: crypto.randomUUID(), direction: 'payout' as const, amount, paidOn: day, reference, at };
};

const sumLabel = (terms: KeptTerms): string => {
  // Without any revenue passed in, the formula describes the terms and not a result.
  if (!isDeskTerms(terms)) return calculate({ terms }, { net: null, gross: null }).formula;
  return terms.basis === 'split' ? `${(terms.percentBps ?? 0) / 100}%` : moneyLabel(terms.amount);
};

/** Describes an administrator's decision about money that is owed or requested. Empty for a mere edit. */
const decisionOn = (before: PayLine | undefined, line: Pick<PayLine, 'status' | 'terms'>): string => {
  const { status, terms } = line;
  // A new line is compared with itself, so it never reports a changed amount.
  const [was, is] = [before?.terms ?? terms, terms].map(sumLabel);
  const changed = [
    was !== is && `changed from ${was} to ${is}`,
    before && before.terms.payee !== terms.payee && `was owed to ${before.terms.payee} before`,
  ];
  const wasOwed = before !== undefined && isOwed(before);
  // Counts a change into or out of a commitment, and any answer to a request for approval. Voiding
  // a plain estimate is no decision.
  const isDecided = status !== before?.status && (isOwed(line) || wasOwed || before?.status === 'approval_requested');
  // Other statuses have no entry here and are named as they are, as in "is committed".
  const state = { estimate: 'an estimate again', approval_requested: 'waiting for approval again' }[status as string];
  // Raising a committed share gives "changed from 10% to 15%". If the same save also commits it,
  // "is committed and" comes first. Changes to a line that is not owed are left out.
  return [isDecided && `is ${state ?? status}`, ...(isOwed(line) ? changed : [])].filter(Boolean).join(' and ');
};

/**
 * The statuses before a commitment. `saveCost` uses them to stop a committed line with payments
 * from falling back.
 */
const undecided = ['estimate', 'approval_requested'];

/** Saves the desk's expense form. */
export const saveCost = (work: ShowAtWork, before: PayLine | undefined, sent: Sent): PayLine => {
  // All checks come before `saveRow`, so a refused form changes nothing.
  const { town, account, show, rights } = work;
  const cost = fieldsFrom(sent, costFields, before && costOf(before));
  const { status, reference, payee } = cost;
  if (before?.status === 'paid') refuse(409, 'This line is paid, so its record stays as it is.');
  // Looks at the old and the new status: others can neither commit a line nor change one that is
  // committed.
  if (!rights.admin && (isOwed(cost) || (before && isOwed(before))))
    refuse(403, 'An administrator approves every commitment and records every payment.');
  // A line with payments cannot be voided, and once committed it cannot become an estimate or a
  // request again. The payments would otherwise belong to nothing that is owed.
  if (before && (paidSoFar(before) || before.legacy) && ['void', ...(isOwed(before) ? undecided : [])].includes(status))
    refuse(400, 'Payments are recorded on this line. Correct them in finance first.');
  if (before && !isDeskTerms(before.terms)) checkFinanceAmount(before, cost, poolsOf(town, show.id));
  const terms = termsFrom(cost, account.id, before?.terms);
  if (isOwed(cost)) checkOwnPay(account, before);
  if (isOwed(cost)) checkCommitment(town, show.id, terms, before);
  // A paid line was refused above, so a save adds at most this one settling payment to the earlier
  // ones.
  const payments = [
    ...(before?.payments ?? []),
    ...(status === 'paid' ? [paymentOf(town, show.id, cost, terms, before)] : []),
  ];
  const isNewState = status !== before?.status;
  // False for others and empty for a mere edit. Neither sends news.
  const decided = rights.admin && decisionOn(before, { status, terms });
  const step = { action: isNewState ? status : 'edit', at: town.clock.stamp(), by: account.id, reason: '' };
  const line = saveRow(town.payLines, show.id, before, {
    status,
    paidOn: cost.paidOn,
    reference,
    terms,
    payments,
    receiptHistory: before?.receiptHistory ?? [],
    history: [...(before?.history ?? []), step],
  });
  followOnFlyer(work, line);
  // Built after saving, because a new line has no id before.
  const place = `budget/cost-${line.id}`;
  if (isNewState && status === 'approval_requested')
    askStaff(work, `an expense for ${payee} waits for approval`, place);
  if (decided) staffDecided(work, 'cost', `the expense for ${payee} ${decided}`, place);
  return line;
};

/**
 * Saves the sales and updates the status of shares: new totals can make a paid one too low, or an unpaid one complete.
 */
export const reconcileSales = (work: ShowAtWork, sent: Sent): Sales => {
  const { town, show } = work;
  // Comes first, so that the loop works out each share from the new totals.
  const sales = saveSales(work, sent);
  for (const line of rowsOn(town.payLines, show.id).filter(isOwed)) {
    const { amount } = calculate(line, poolsOf(town, show.id));
    const paid = paidSoFar(line);
    const status = paid >= (amount ?? 0) ? 'paid' : 'committed';
    // With 30000 paid, a share that grows to 36000 becomes committed again, and one of 30000 or
    // less becomes paid. Lines without payments or without a known amount keep their status.
    if (paid > 0 && amount !== null && status !== line.status) changeRow(line, { status });
  }
  return sales;
};

export const attachReceipt = (town: Town, line: PayLine, sent: Sent): PayLine => {
  if (line.status === 'paid' || line.status === 'void')
    refuse(409, `This line is ${line.status}, so its receipt stays.`);
  // The new file is read and attached before the old receipt moves, so a refused file leaves the
  // line as it was.
  const receipt = attach(town, fileFrom(sent) ?? refuse(400, 'Choose a file up to 4 MB.'));
  if (line.receipt) line.receiptHistory.push({ ...line.receipt, created: town.clock.stamp() });
  return changeRow(line, { receipt });
};

/**
 * Gathers the budget, lines and totals of a show for the operations desk. It only reads, and works
 * everything out anew on each call.
 */
export const ledgerOf = (town: Town, show: string): ShowLedger => {
  const all = rowsOn(town.payLines, show);
  const budget = budgetOf(town, show);
  const pools = poolsOf(town, show);
  // Void lines stay in the list of lines but count in none of the sums. Estimates do count.
  const live = all.filter(({ status }) => status !== 'void');
  const fixed = live.reduce((sum, line) => sum + fixedCostOf(line), 0);
  // The part of net revenue that the show keeps: shares of 2500 basis points in total leave 0.75.
  const kept = 1 - live.reduce((sum, { terms }) => sum + revenueShareOf(terms), 0) / 10_000;
  const { net } = projectedPools(town, show);
  // Null if one commitment cannot be estimated. The net after commitments is then null too, as
  // leaving that line out would make it look too high.
  const committed = committedOf(town, show);
  // With 2000 net per ticket and 0.75 kept, a ticket brings 1500, so fixed costs of 100000 need 67
  // tickets. The quotient is rounded to six decimals first, so a tiny remainder does not add a
  // ticket. If nothing is left per ticket, there is no break-even.
  const perTicket = (budget?.ticketNet ?? 0) * kept;
  return {
    budget: budget && {
      id: budget.id,
      revision: budget.revision,
      kind: 'budget',
      data: { cap: budget.cap, ticketNet: budget.ticketNet, expected: budget.expected, note: budget.note },
    },
    lines: all.map(
      (line): CostRecord => ({
        id: line.id,
        revision: line.revision,
        kind: 'cost',
        // The desk's form only has amounts, so other terms are sent as the amount they result in.
        data: { ...costOf(line), ...(!isDeskTerms(line.terms) && { amount: payable(line, pools) }) },
        receipt: line.receipt && { name: line.receipt.name },
      }),
    ),
    payables: live.flatMap((line) => {
      const { id, status } = line;
      const amount = payable(line, pools);
      // A line without a known amount is no payable yet, though its fixed part still counts in the
      // projected cost.
      if (amount === null) return [];
      // A committed line that is partly paid becomes two entries: of 50000 with 20000 paid, 20000
      // show as paid and 30000 as committed. For a paid line the amount is already what was paid,
      // so nothing is split off.
      const paid = status === 'committed' ? paidSoFar(line) : 0;
      const rest = { id, status, amount: amount - paid };
      return paid ? [{ id, status: 'paid' as const, amount: paid }, rest] : [rest];
    }),
    projectedCost: projectedSum(town, show, live),
    breakEven: perTicket > 0 ? Math.ceil(Number((fixed / perTicket).toFixed(6))) : null,
    netAfterCommitments: net === null || committed === null ? null : net - committed,
  };
};

/** The revenue left after all commitments. `null` until revenue is recorded. */
export const remainingOf = (town: Town, show: string): number | null =>
  netRevenue(town, show) === null ? null : ledgerOf(town, show).netAfterCommitments;
