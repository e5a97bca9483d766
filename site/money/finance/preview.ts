/** The exact facts of a finance action, shown before it is confirmed. */

import { withoutNull } from '../../kit/answers.ts';
import { spaced, type Value } from '../../kit/markup.ts';
import { type Fact, facts, hint, note, recordList, recordRow } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinancePreview, Payee } from '../../records/finance-records.ts';
import { hoursLabel } from '../shared/line-terms.ts';
import { agreedMoney, doubtList, dueAfter, money, says, splitWords } from './finance-parts.ts';

/**
 * The loose null test catches null and undefined but lets zero through, so a recorded amount of 0
 * cents is still written out by money, while an amount nobody has recorded becomes empty text.
 */
const ifAny = (cents: number | null | undefined): string => (cents == null ? '' : money(cents));

/**
 * Follows the same null rule as ifAny, but passes the agreement's currency along with the cents.
 * Terms and amendments use it because they can be agreed in a currency of their own.
 */
const ifAgreed = (cents: number | null | undefined, currency: string | undefined): string =>
  cents == null ? '' : agreedMoney(cents, currency);

/**
 * Both the flat amount and the hourly rate get a row whatever the basis is; the one that is null
 * comes out as empty text. previewOf spreads these rows in only when the preview carries terms.
 */
const termFacts = (terms: NonNullable<FinancePreview['terms']>, currency: string | undefined): Fact[] => [
  ['Rate basis', capitalised(terms.basis)],
  ['Flat amount', ifAgreed(terms.amount, currency)],
  ['Hourly rate', ifAgreed(terms.rate, currency)],
  ['Planned hours', hoursLabel(terms.plannedMinutes)],
  ['Split', splitWords(terms)],
  ['Due', deviceLabel(terms.due)],
  ['Agreement evidence', terms.evidence],
];

/**
 * The fallbacks use || and not ??, so an empty string counts as missing too: a payee with formula
 * '' and basis 'hourly' is described by the capitalised basis, and an empty currency reads USD.
 */
const payeeRow = ({ payee, amount, currency, due, formula, basis }: Payee) =>
  recordRow({
    title: payee,
    line: formula || capitalised(basis),
    due: `${money(amount)} / ${currency || 'USD'} ${dueAfter(due)}`,
  });

/**
 * Rows that belong to an earlier payment or an accepted amendment are joined with &&, so without
 * that record the entry is a falsy value in place of a label and value pair. The payee list takes
 * payees first and falls back to rows only when payees is null or undefined; an empty payees array
 * therefore still wins.
 */
export const previewOf = (preview: FinancePreview): { title: string; body: Value } => {
  // A destructuring default replaces undefined but not null, so the empty list for unresolved
  // relies on nulls having been taken out first. Fields read from preview itself have not been
  // through that step, which is why ifAny and the ?? below still allow for null.
  const { terms, legacyPayment: earlier, source, projected, unresolved = [] } = withoutNull(preview);
  return {
    title: 'Confirm exact action',
    body: [
      facts([
        ['Action', preview.action ? capitalised(preview.action) : 'Private export'],
        ['Payee', preview.payee],
        ['Currency', preview.currency],
        ['Current calculated payable', ifAny(preview.amount)],
        ...(terms ? termFacts(terms, preview.currency) : []),
        ['Actual hours', hoursLabel(preview.minutes)],
        ['Work evidence', preview.evidence],
        ['Transaction direction', preview.direction],
        ['Actual transaction amount', ifAny(preview.paymentAmount)],
        ['Actual date', preview.paidOn && deviceLabel(preview.paidOn)],
        ['Actual reference', preview.reference],
        ['Agreed payable total', ifAny(preview.payable)],
        ['Net after obligations', ifAny(preview.variance)],
        ['Reason', preview.reason],
        ['Notice', preview.notice],
        earlier && ['Historical transaction amount', ifAny(earlier.amount)],
        earlier && ['Historical transaction date', earlier.paidOn && deviceLabel(earlier.paidOn)],
        earlier && ['Historical reference', earlier.reference],
        source && ['New accepted amendment', `${source.label} / ${source.version}`],
        source && ['Amended basis', spaced(source.terms.basis)],
        source && ['Amended amount/rate', ifAgreed(source.terms.amount ?? source.terms.rate, source.terms.currency)],
      ]),
      projected && says(`Projected: ${money(projected.amount)} / ${projected.formula}`),
      unresolved.length > 0 && note('warning', doubtList(unresolved)),
      recordList((preview.payees ?? preview.rows ?? []).map(payeeRow), { label: 'Payees' }),
      hint('This records reviewed facts only. No money is transferred.'),
    ],
  };
};
