/** What is recorded on a line after a preview: its approval, its hours, its payments and their corrections. */
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import { spaced } from '../../../site/kit/markup.ts';
import { hoursLabel } from '../../../site/money/shared/line-terms.ts';
import type { FinancePreview, Payment } from '../../../site/records/finance-records.ts';
import { type Acting, holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { changeRow, checkRow, fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import type { Plan } from '../../server/two-steps.ts';
import { reasonFrom } from '../closeouts.ts';
import { agreedOf } from '../line-amounts.ts';
import { checkCommitment, checkOwnPay, checkPayment, isOwed, type PayLine, paidSoFar } from '../pay-lines.ts';
import { auditLine } from './audit-line.ts';
import { lineHref, type ReckonedLine, reckoningOf } from './figures.ts';
import { followOnFlyer, paidOnFlyerDesk } from './flyer-payments.ts';
import { checkCap, freeSource, linkTo, minutesFrom } from './line-terms.ts';
import { type FinanceRights, financeRights } from './rights.ts';
import { sourcesOf } from './sources.ts';

/**
 * Turns one requested action on a pay line into a plan: a preview, an audit entry and a write that
 * waits for `apply`. `plannedLineAction` picks a step by `sent.intent`, checks rights and
 * revision, reckons the line and hands it to the step. The step refuses, or returns partial
 * changes, what to show and a piece of news, and writes nothing itself. The changed line is then
 * reckoned again, which gives the projected amount and the new status. `apply` saves the changes
 * with that status and a history entry, passes the row to `followOnFlyer` and sends the news.
 */
type Shown = Omit<FinancePreview, 'signature'>;

/** Without the currency, which the preview shows separately. */
const termsOf = ({ terms }: PayLine): Pick<Shown, 'terms'> => {
  // The fields are named one by one, so a new field of the terms stays out of the preview until it
  // is added here.
  const { basis, amount, rate, plannedMinutes, percentBps, splitNote, due, evidence } = terms;
  return { terms: agreedOf({ basis, amount, rate, plannedMinutes, percentBps, splitNote, due, evidence }) };
};

/**
 * Checks an action without changing anything. Returns the changes, the part of them to preview, and the notification.
 */
type Step = (
  acting: Acting,
  reckoned: ReckonedLine,
  sent: Sent,
) => { changes: Partial<PayLine>; shown: Shown; news: string };

/**
 * `commit`, and `payment` for payouts, call this. Refunds, corrections and voiding do not, so they
 * still work on a line whose source has changed.
 */
const checkSource = ({ sourceChanged }: ReckonedLine): void => {
  if (sourceChanged) refuse(400, 'The accepted source changed. Adopt its amendment, or record the line as manual.');
};

/**
 * The status set here is provisional. `apply` spreads `newStatusOf` over the changes, and that
 * decides between `paid` and `committed` for an owed line.
 */
const commit: Step = ({ town, show }, reckoned) => {
  const { line } = reckoned;
  if (isOwed(line)) refuse(400, 'This spending is approved already.');
  checkSource(reckoned);
  checkCommitment(town, show.id, line.terms, line);
  const { amount, formula } = reckoned.projection;
  return {
    changes: { status: 'committed' },
    shown: { ...termsOf(line), projected: { amount, formula } },
    news: 'the spending is approved',
  };
};

/**
 * Shared by `payment` and `importLegacy`, so that both read the day and the reference in the same
 * way.
 */
const transactionFields = { paidOn: read.day, reference: read.line };

/**
 * Builds a new array, so the stored line stays as it is until `apply`. The random id and the time
 * go into the changes and not into `shown`. The plan's `revision` is made from `shown`, so
 * planning the same payment twice does not alter it.
 */
const withPayment = ({ town }: Acting, { payments }: PayLine, made: Omit<Payment, 'id'>): Partial<PayLine> => ({
  payments: [...payments, { ...made, id: crypto.randomUUID(), at: town.clock.stamp() }],
  status: 'committed',
});

/** A deposit, and the flat part beside a split, may be paid before the revenue is known. */
const payableAhead = ({ town, show }: Acting, { terms }: PayLine): number | null => {
  // Without a matching source the deposit is undefined and counts as 0 below.
  const { deposit } = sourcesOf(town, show).find(({ key }) => key === terms.sourceKey) ?? {};
  // Takes the larger of the two, not their sum: a flat part of 20_000 with a deposit of 5_000
  // allows 20_000. A result of 0 becomes null, as does another currency, and `payment` then
  // refuses because nothing is known to be owed.
  return (terms.currency === 'USD' && Math.max(terms.amount ?? 0, deposit ?? 0)) || null;
};

/**
 * Refunds and payouts share the field checks and the search for a duplicate, then part. A refund
 * is limited by what is paid, a payout by what is owed less what is paid.
 */
const payment: Step = (acting, reckoned, sent) => {
  const { line, paid, calculation } = reckoned;
  const made = fieldsFrom(sent, {
    direction: read.choice(['payout', 'refund'], 'Choose a payment direction.'),
    // `||` refuses an amount of 0 as well as an empty one.
    amount: (typed: unknown) => read.cents(typed) || refuse(400, 'Enter the amount of the transaction.'),
    ...transactionFields,
  });
  const { direction, amount, paidOn: day, reference } = made;
  // Compares direction, amount, day and reference, the four fields just read. The id and the time
  // are left out, as they differ even between equal payments.
  const isSame = (other: Payment) => Object.entries(made).every(([name, value]) => Reflect.get(other, name) === value);
  checkPayment(acting.town, line, made);
  // Reversed records are passed over, so a corrected transaction can be entered again with the
  // same details.
  if (line.payments.some((other) => !other.reversed && isSame(other)))
    refuse(400, 'This exact transaction is recorded already. A second one needs its own reference.');
  if (direction === 'refund' && amount > paid) refuse(400, `Only ${moneyLabel(paid)} is recorded as paid.`);
  if (direction === 'payout') {
    checkSource(reckoned);
    // `??` keeps a calculated 0, so a line that is known to owe nothing does not fall back to the
    // amount payable ahead.
    const known = calculation.amount ?? payableAhead(acting, line);
    // With 50_000 known and 20_000 paid, 30_000 is left, and a payout of 30_001 is refused. `left`
    // is negative when more was paid than is owed now, which the message shows as zero.
    const left = (known ?? refuse(400, `What is owed is not resolved. ${calculation.missing.join(' ')}`)) - paid;
    if (amount > left) refuse(400, `Only ${moneyLabel(Math.max(0, left))} is outstanding on this line.`);
    // `withPayment` sets the status to `committed`, so a line that is not owed yet has to pass the
    // same check as in `commit`.
    if (!isOwed(line)) checkCommitment(acting.town, line.show, line.terms, line);
  }
  return {
    changes: withPayment(acting, line, made),
    shown: {
      direction,
      paymentAmount: amount,
      paidOn: day,
      reference,
      ...(!isOwed(line) && { notice: 'Recording this also approves the spending commitment.' }),
    },
    news: `a ${direction} of ${moneyLabel(amount)} is recorded`,
  };
};

/**
 * The record is marked and kept, not removed. Its direction, amount, day and own reference stay,
 * the new reference goes into `correction`, and `at` becomes the time of the correction.
 */
const reverse: Step = ({ town }, { line }, sent) => {
  // A record that is reversed already is not found, so it cannot be corrected twice.
  const wrong =
    line.payments.find(({ id, reversed }) => id === sent.paymentId && !reversed) ??
    refuse(400, 'Choose the record to correct.');
  const reference = read.needed(read.line, 'Enter the reference of the correction.')(sent.reference);
  const corrected = { reversed: true, correction: { reason: reasonFrom(sent), reference }, at: town.clock.stamp() };
  // Comparing by identity works because `wrong` was found in this same array.
  const payments = line.payments.map((one) => (one === wrong ? { ...one, ...corrected } : one));
  // With a payout of 10_000 and a refund of 4_000, reversing the payout would leave -4_000 paid.
  // The refund has to be reversed first.
  if (paidSoFar({ payments }) < 0) refuse(400, 'A refund of this payout is recorded. Correct the refund first.');
  const { direction, amount, paidOn: day } = wrong;
  const notice = `The record “${wrong.reference}” stays, marked as corrected, and no longer counts.`;
  return {
    changes: { payments },
    shown: { direction, paymentAmount: amount, paidOn: day, reference, notice },
    news: `the record of a ${direction} of ${moneyLabel(amount)} is corrected`,
  };
};

/**
 * An earlier payment in `legacy` blocks this too, even before it is reviewed. There is no way back
 * here: `plannedLineAction` and `saveLine` both refuse a void line.
 */
const voidLine: Step = (_, { line, paid }) => {
  if (paid || line.legacy) refuse(400, 'Only an unpaid line can be voided. Record a refund or a correction first.');
  const notice = 'The line stays on the show’s list, and nothing is owed on it.';
  return { changes: { status: 'void' }, shown: { ...termsOf(line), notice }, news: 'the line is void' };
};

/**
 * Moves a line to another accepted version of the same commitment, or links a line that had none.
 * Recorded payments stay, and hours are dropped if the new basis is not hourly.
 */
const adopt: Step = (acting, { line, paid }, sent) => {
  const { terms: before } = line;
  // Passing the line lets `freeSource` accept a source that this same line already holds.
  const source = freeSource(acting, text(sent.sourceKey) || refuse(400, 'Choose the exact source.'), line);
  if (source.key === before.sourceKey) refuse(400, 'This accepted version is linked already.');
  // An empty payee may be filled in by the source, but a different one means another commitment.
  // Artists are exempt from this comparison.
  const isOtherPayee = source.kind !== 'artist' && before.payeeId !== '' && before.payeeId !== source.payeeId;
  if (isOtherPayee || (before.sourceId && before.sourceId !== source.id))
    refuse(400, 'This is another commitment, not an amendment of this one. It needs a line of its own.');
  const { basis, due, currency, amount, rate } = source.terms;
  // Later entries win. The accepted terms replace those of the line, and the entries after them
  // put back what the line keeps: its payee, its due day if the source has none, its pool for a
  // split, and its own amount where the source sets only a cap.
  const terms = {
    ...before,
    ...source.terms,
    ...linkTo(source),
    due: due || before.due,
    evidence: source.evidence,
    payeeId: before.payeeId || source.payeeId,
    ...(basis.endsWith('split') && { splitPool: before.splitPool, customPool: before.customPool }),
    ...(source.cap && { amount: before.amount }),
  };
  checkCap(source, terms.amount);
  // A split without a chosen pool loses its approval. It can be approved again once the pool is chosen.
  const staysOwed = isOwed(line) && (paid > 0 || !basis.endsWith('split') || terms.splitPool !== '');
  // A line with payments stays owed even without a pool, so it gets `net` here. This has to come
  // before `checkCommitment`, which receives these terms.
  if (basis.endsWith('split') && paid > 0) terms.splitPool ||= 'net';
  if (staysOwed) checkCommitment(acting.town, line.show, terms, line);
  // Earlier flyer payments are looked up only on a first link with nothing paid. Otherwise the
  // line keeps the `legacy` that it has.
  const earlier = before.sourceId || paid ? line.legacy : paidOnFlyerDesk(acting.town, source.id);
  return {
    changes: {
      terms,
      legacy: earlier,
      hours: basis === 'hourly' ? line.hours : undefined,
      ...(isOwed(line) && !staysOwed && { status: 'approval_requested' }),
    },
    shown: {
      source: {
        label: source.label,
        version: source.version,
        terms: agreedOf({ basis, amount, rate, currency }),
      },
      ...(terms.splitPool && { notice: `The split is taken of the ${terms.splitPool} base.` }),
    },
    news: `accepted version ${source.version} is adopted`,
  };
};

/**
 * Turns the earlier payment into an ordinary payout and clears `legacy` in the same change, so
 * that the amount does not stand on the line twice.
 */
const importLegacy: Step = (acting, { line }, sent) => {
  // The amount comes from the line and not from the form, which adds only the day and the
  // reference.
  const { amount } = line.legacy ?? refuse(400, 'This line has no earlier payment to review.');
  if (line.terms.currency !== 'USD') refuse(400, 'Only payments in US dollars are recorded here.');
  const legacyPayment = { amount, ...fieldsFrom(sent, transactionFields) };
  // Checked as if `legacy` were gone already, since this step replaces it with the payment.
  checkPayment(acting.town, { ...line, legacy: undefined }, legacyPayment);
  const evidence = read.needed(read.passage, 'Say what proves this payment.')(sent.evidence);
  return {
    changes: { ...withPayment(acting, line, { direction: 'payout', ...legacyPayment }), legacy: undefined },
    shown: { ...termsOf(line), legacyPayment, evidence },
    news: `the earlier payment of ${moneyLabel(amount)} is reviewed`,
  };
};

/**
 * Makes both steps. Approval does not require an earlier submission, and it stores the approver's
 * own figure, which may differ from the submitted one.
 */
const hours =
  (status: 'submitted' | 'approved'): Step =>
  (_, { line, paid }, sent) => {
    if (line.terms.basis !== 'hourly') refuse(400, 'This line is not paid by the hour.');
    if (status === 'submitted' && paid > 0)
      refuse(400, 'These hours are approved and a payment is recorded. Ask the show’s lead to correct them.');
    // `??` refuses only an empty field. Zero hours are a valid answer.
    const minutes = minutesFrom(sent.hours) ?? refuse(400, 'Enter the actual hours.');
    // An approver who leaves the evidence empty keeps what was given with the earlier hours.
    const evidence =
      read.passage(sent.evidence) || line.hours?.evidence || refuse(400, 'Add the record of the actual work.');
    return {
      changes: { hours: { minutes, status, evidence } },
      shown: { minutes, evidence },
      news: `${hoursLabel(minutes)} actual hours are ${status}`,
    };
  };

/**
 * The steps, each with the right that it needs. Payees may submit their own hours, but decide nothing about their own
 * pay.
 */
const steps = {
  commit: ['admin', commit],
  payment: ['admin', payment],
  reverse_payment: ['admin', reverse],
  void: ['admin', voidLine],
  adopt_source: ['admin', adopt],
  import_legacy: ['admin', importLegacy],
  submit_hours: ['edit', hours('submitted')],
  approve_hours: ['hours', hours('approved')],
} satisfies Record<string, [keyof FinanceRights, Step]>;

/** The new status of a line: an approved one is paid once nothing is outstanding. The desk shows its last payment. */
const newStatusOf = ({ line, calculation, paid }: ReckonedLine): Partial<PayLine> => {
  // The last one in order of recording, not by day. If no payment stands any more, the empty
  // defaults clear the day and the reference.
  const { paidOn = '', reference = '' } = line.payments.findLast(({ reversed }) => !reversed) ?? {};
  // A line of 8_000 with 6_000 paid is `committed`, and with 8_000 it is `paid`. A later refund
  // takes it back to `committed`. If nothing is paid or the amount is unknown, it does not become
  // `paid`.
  const isPaid = paid > 0 && calculation.amount !== null && paid >= calculation.amount;
  return { paidOn, reference, status: isOwed(line) ? (isPaid ? 'paid' : 'committed') : line.status };
};

/**
 * The plan's `revision` joins that of the line with the reckoned amount and what is shown. It
 * therefore also changes when the amount moves while the line itself stays the same.
 */
export const plannedLineAction = (acting: Acting, line: PayLine, sent: Sent): Plan<Shown, object> => {
  const { town, account, show } = acting;
  const action = oneOf(Object.keys(steps) as (keyof typeof steps)[], sent.intent, 'Choose an action.');
  const [right, step] = steps[action];
  const { payee, payeeId, currency } = line.terms;
  const submits = action === 'submit_hours';
  if (!submits) checkOwnPay(account, line);
  // The payee is let past the rights here. This relies on the line above, which runs `checkOwnPay`
  // for each action except `submit_hours`.
  if (payeeId !== account.id && !financeRights(town, account, show.id)[right])
    refuse(403, 'You cannot record this action.');
  checkRow(line, sent);
  if (line.status === 'void') refuse(400, 'This line is void, so its record stays as it is.');
  const { reckon } = reckoningOf(town, show);
  const reckoned = reckon(line);
  const { changes, shown, news } = step(acting, reckoned, sent);
  const reason = reasonFrom(sent);
  // A key that is present but undefined, such as `legacy` or `hours`, clears the field. Leaving
  // the key out would keep the old value.
  const after = { ...line, ...changes };
  // Calculated as if unpaid, so that the amount follows from the terms.
  const next = reckon({ ...after, status: after.status === 'paid' ? 'committed' : after.status });
  const projected = { amount: next.projection.amount, formula: next.projection.formula };
  return {
    revision: [line.revision, reckoned.amount, shown],
    preview: {
      action,
      payee,
      currency,
      amount: reckoned.calculation.amount,
      reason,
      ...shown,
      ...((changes.hours || changes.terms) && { projected }),
    },
    audit: auditLine(show, action, `recorded “${spaced(action)}” on the line for ${payee}`, reason),
    apply() {
      const history = [...line.history, { action, at: town.clock.stamp(), by: account.id, reason }];
      // The order of the spreads matters: the status from `newStatusOf` has to win over the one
      // that the step proposed.
      followOnFlyer(acting, changeRow(line, { ...changes, ...newStatusOf(next), history }));
      const { lead } = town.productions.get(show.id) ?? {};
      // Submitted hours go to the show's lead for review. If there is no lead, or the lead is the
      // payee, they go to the administrators instead.
      const reviewers = lead && lead !== payeeId ? [lead] : holdersOf(town, 'admin');
      tellPeople(acting, submits ? [payeeId, ...reviewers] : [payeeId, lead], `${payee}: ${news}`, lineHref(line));
      return {};
    },
  };
};
