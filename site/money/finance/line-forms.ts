/** The two forms of a line: its terms, and the actions recorded on it. Each shows only the fields that apply. */

import { hiddenField, input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { isControl } from '../../kit/forms/form-values.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formGrid, wide } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { costCategories } from '../../operations/shared/channels.ts';
import type { FinanceLine, FinanceShowView, FinanceSource, LineTerms } from '../../records/finance-records.ts';
import { basisFields, countsFor, hoursLabel, lineBases } from '../shared/line-terms.ts';
import { checkedReason, decimalField, dollarField, frame, inDollars, money, textField } from './finance-parts.ts';

const sourceChoices = (sources: FinanceSource[]): PickerItem[] =>
  sources.map(({ key, label, evidence }) => [key, `${label} / ${evidence}`]);

/* ---- The terms ---- */

/** Values that a source does not have are cleared, as another source may have filled the form before. */
const noTerms = { currency: 'USD', splitPool: '', splitNote: '', benefits: '', due: '' } as const;

/**
 * The order of the spreads matters: the source's own terms replace the defaults, and the fields of
 * the source itself replace both. A source without a currency thus gives USD, and one without a
 * payee account gives an empty payeeId, which clears the account of the source chosen before.
 */
const termsOfSource = ({ terms, label, payeeId = '', evidence, kind, key }: FinanceSource): Partial<LineTerms> => ({
  ...noTerms,
  ...terms,
  payee: label,
  payeeId,
  evidence,
  category: kind,
  sourceKey: key,
});

/** Terms as the values of their form's fields. */
const entriesOf = ({ amount, rate, customPool, plannedMinutes, percentBps, ...texts }: Partial<LineTerms>) => ({
  ...texts,
  amount: inDollars(amount),
  rate: inDollars(rate),
  customPool: inDollars(customPool),
  plannedHours: hoursLabel(plannedMinutes),
  percent: percentBps == null ? '' : String(percentBps / 100),
});

const bases = lineBases.map(
  (basis): PickerItem => [basis, basis === 'unknown' ? 'Not agreed / unknown' : capitalised(basis)],
);

const pools: PickerItem[] = [
  ['', 'Choose actual basis'],
  ['net', 'Reconciled net revenue'],
  ['gross', 'Recorded gross revenue'],
  ['custom', 'Explicitly reconciled custom base'],
];

/**
 * On 'reimbursement' the line page adds its receipt panel.
 */
const purposes: PickerItem[] = [
  ['direct', 'Direct payment'],
  ['reimbursement', 'Receipt-backed reimbursement'],
];

/** Keeps a stored choice that is no longer offered, so that saving does not drop it. */
const keeping = (choices: PickerItem[], value: string | undefined, label: string): PickerItem[] =>
  !value || choices.some(([key]) => key === value) ? choices : [...choices, [value, label]];

/** A new line starts with the source named in its address. Typing is stored separately for each source. */
export const termsForm = (
  { sources, people }: FinanceShowView,
  line: FinanceLine | undefined,
  source: string,
): Markup => {
  const preset = sources.find(({ key }) => key === source);
  // Saved terms win over those of the source, and a line with neither starts blank. Stored numbers
  // become what people type: 12050 cents is 120.50, 330 minutes is 5.5 hours and 1250 basis points
  // is 12.5 percent.
  const terms = entriesOf(line?.terms ?? (preset ? termsOfSource(preset) : {}));
  const sourceKey = preset?.key ?? terms.sourceKey;
  const changed = ['Linked version', terms.sourceVersion, '/ since changed'].filter(Boolean).join(' ');
  const linkable = keeping(sourceChoices(sources), sourceKey, changed);
  // Without the added choice the select could not show a payee whose account is missing from
  // people, and a save would send another value in its place.
  const accounts = keeping(
    people.map(({ id, name }) => [id, name]),
    terms.payeeId,
    'Former or inaccessible account',
  );
  // All fields are built whatever the basis is, and followChoices hides those that do not apply. A
  // saved line without a currency gets an empty field, since filling in USD there would record a
  // currency that nobody stated; only a new line starts with USD.
  const fields = [
    select(
      'sourceKey',
      'Accepted source version / optional',
      [['', 'Manually recorded agreement'], ...linkable],
      sourceKey,
    ),
    input('payee', 'Payee', terms.payee, 'text', html`required maxlength="200"`),
    select(
      'payeeId',
      'Payee account / only this person sees their record',
      [['', 'No personal account linked'], ...accounts],
      terms.payeeId,
    ),
    select(
      'category',
      'Category',
      costCategories.map((name): PickerItem => [name, capitalised(name)]),
      terms.category ?? 'other',
    ),
    select('basis', 'Agreed rate basis', bases, terms.basis),
    input(
      'currency',
      'Currency',
      terms.currency ?? (line ? '' : 'USD'),
      'text',
      html`maxlength="3" autocapitalize="characters"`,
    ),
    decimalField('amount', 'Flat amount / USD', terms.amount),
    decimalField('rate', 'Hourly rate / USD', terms.rate),
    decimalField('plannedHours', 'Planned hours', terms.plannedHours),
    decimalField('percent', 'Split percentage', terms.percent),
    select('splitPool', 'Recorded split base', pools, terms.splitPool),
    decimalField('customPool', 'Custom split base / USD', terms.customPool),
    input('due', 'Payment due date', terms.due, 'date'),
    select('paymentPurpose', 'Payment purpose', purposes, terms.paymentPurpose),
    textField('splitNote', 'Exactly what the split is calculated on', terms.splitNote),
    textField('benefits', 'Comp benefit / if applicable', terms.benefits),
    textField('evidence', 'Actual agreement/source evidence', terms.evidence),
    input('adjustmentOf', 'Adjustment of cost ID / optional', terms.adjustmentOf),
    checkedReason(),
  ];
  // The form sends the revision that it was built from; a line that is not saved yet sends 0.
  const body = [hiddenField('revision', line?.revision ?? 0), formGrid(fields, { short: true })];
  return frame.form('save', body, 'Save draft terms', { key: line ? '' : source, quiet: Boolean(line), long: !line });
};

/** On a new line, choosing a source fills the form as if the member had typed it. */
export const fillFromSource = (section: HTMLElement, sources: FinanceSource[]): void =>
  section.addEventListener('change', ({ target }) => {
    // Changes of the other fields arrive here too. The events sent below are of type input, so
    // they cannot start this listener again.
    if (!(target instanceof HTMLSelectElement && target.name === 'sourceKey')) return;
    const source = sources.find(({ key }) => key === target.value);
    // 'Manually recorded agreement' has an empty value that matches no source, so choosing it
    // leaves the form as it is.
    for (const [name, value] of source ? Object.entries(entriesOf(termsOfSource(source))) : []) {
      const field = target.form?.elements.namedItem(name) as EventTarget | null;
      if (!isControl(field)) continue;
      field.value = String(value ?? '');
      // Setting a value from a script fires no event, so without this one the visible fields would
      // still follow the old basis.
      field.dispatchEvent(new Event('input', { bubbles: true }));
    }
  });

/* ---- The actions ---- */

const actionFields = {
  commit: ['Approve spending commitment'],
  payment: ['Record actual payout / refund', 'direction', 'amount', 'paidOn', 'reference'],
  reverse_payment: ['Correct a payment record', 'paymentId', 'reference'],
  void: ['Void an unpaid line'],
  adopt_source: ['Adopt a new accepted source amendment', 'sourceKey'],
  import_legacy: ['Review existing ledger terms & historical payment evidence', 'evidence', 'paidOn', 'reference'],
  submit_hours: ['Submit actual hours', 'hours', 'evidence'],
  approve_hours: ['Approve actual hours', 'hours', 'evidence'],
} satisfies Record<string, [label: string, ...fields: string[]]>;

export type LineIntent = keyof typeof actionFields;

/**
 * One form serves every offered action and holds the fields of all of them; the chosen intent
 * decides which are visible. The first offered action is selected at the start, so the order that
 * the caller gives matters.
 */
export const lineActionForm = (line: FinanceLine, offered: LineIntent[], sources: FinanceSource[] = []): Value => {
  const correctable = line.payments.flatMap(({ id, direction, amount, paidOn, reversed }): PickerItem[] =>
    reversed ? [] : [[id, `${direction} / ${money(amount)} / ${deviceLabel(paidOn)}`]],
  );
  // Hours start from the recorded minutes, if there are any. Amount, date, reference and reason
  // start empty even when something is outstanding, as they have to state what really happened.
  const fields = [
    wide(
      select(
        'intent',
        'Exact action',
        offered.map((intent): PickerItem => [intent, actionFields[intent][0]]),
      ),
    ),
    select('sourceKey', 'New accepted source version / amendment only', [
      ['', 'Choose exact source'],
      ...sourceChoices(sources),
    ]),
    decimalField('hours', 'Actual hours', hoursLabel(line.hours?.minutes)),
    select('direction', 'Payment direction', [
      ['payout', 'Actual payout'],
      ['refund', 'Actual refund received'],
    ]),
    dollarField('amount', 'Actual transaction amount / USD'),
    input('paidOn', 'Actual transaction date', '', 'date'),
    select('paymentId', 'Record to correct', [['', 'Choose a record'], ...correctable]),
    textField('evidence', 'Actual work record / for hourly review'),
    textField('reference', 'Actual transaction or correction reference / for payment'),
    checkedReason(),
  ];
  const body = [hiddenField('revision', line.revision), formGrid(fields, { short: true })];
  return frame.form('lineAction', body, 'Preview exact action');
};

/* ---- Visible fields ---- */

const byBasis = new Set(Object.values(basisFields).flat());
/**
 * Each entry starts with its label, which is skipped here. A field that no action names, such as
 * the intent or the reason, is not in the set and therefore never hidden in the action form.
 */
const byIntent = new Set<string>(Object.values(actionFields).flatMap(([, ...fields]) => fields));

/** Shows the fields that apply. A hidden field keeps its value. */
const showFields = (form: HTMLFormElement): void => {
  // A form without the named field gives empty text. The terms form has no intent, and that is how
  // the two forms are told apart below.
  const said = (name: string) => (form.elements.namedItem(name) as HTMLSelectElement | null)?.value ?? '';
  const intent = said('intent') as LineIntent | '';
  const basis = said('basis');
  const pool = said('splitPool');
  // With the intent 'payment', amount and paidOn show while hours and paymentId are hidden. In the
  // terms form, sourceKey and evidence are not judged by the actions' lists, although actions name
  // them too.
  const shows = (name: string): boolean =>
    intent
      ? !byIntent.has(name) || (actionFields[intent] as string[]).includes(name)
      : !byBasis.has(name) || countsFor(name, basis, pool);
  // The label is hidden so that its words go with the control. Nothing is disabled, so a hidden
  // field is still part of the form when it is sent.
  for (const control of [...form.elements].filter(isControl))
    control.closest('label')?.toggleAttribute('hidden', !shows(control.name));
};

export const followChoices = (section: HTMLElement): void => {
  const follow = () => section.querySelectorAll<HTMLFormElement>('[data-finance-action]').forEach(showFields);
  for (const type of ['input', 'change', 'kx-typing-restored']) section.addEventListener(type, follow);
  // No event has happened yet when the page appears, so the first choice has to be applied by
  // hand.
  follow();
};
