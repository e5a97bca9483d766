/**
 * The pay fields of every form that makes an offer, with a live estimate. They are sent with their form. Importing the
 * editor also binds it, on a page, in a dialog and after a redraw.
 */

import { options } from '../../kit/forms/choices.ts';
import { clockFieldValue } from '../../kit/forms/clock-fields.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { bindMoneyControls, formatMoney } from '../../kit/forms/money.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { clockEntry } from '../../kit/time/clock-display.ts';
import type { PayoutTerms } from '../../records/payout-records.ts';
import { hourlyTerms, payoutLabel, typedCents, workedMinutes } from './payout-terms.ts';
import './expected-payout.css';

export { payChangeLink, payoutLabel } from './payout-terms.ts';

interface EditorOptions {
  /**
   * Hides the fieldset and also disables it, so its fields are neither sent nor validated until
   * `follow` turns it on.
   */
  hidden?: boolean;
  /** A pay type must be chosen. */
  explicit?: boolean;
  legend?: string;
}

const amountName = (hourly: boolean): string => (hourly ? 'Hourly rate' : 'Flat amount');

/** A `shift` editor computes the hours from the times around it; all others have a field for hours. */
export const payoutEditor = (
  terms: PayoutTerms = {},
  shift = false,
  { hidden, explicit, legend = 'Expected payout' }: EditorOptions = {},
): Markup => {
  // For hourly pay the field must show the rate, not the total. With a rate of 2500 and an
  // expected payout of 1875 it shows $25.00.
  const cents = terms.payoutRate ?? terms.expectedPayout;
  // Only a missing amount means that nothing is agreed. An amount of 0 is agreed unpaid work and
  // counts as flat unless the basis is hourly.
  const basis = cents == null ? '' : terms.payoutBasis === 'hourly' ? 'hourly' : 'flat';
  const hourly = basis === 'hourly';
  // Two decimals match the field's step and still give back whole minutes: 50 minutes becomes
  // 0.83, and 0.83 × 60 = 49.8 rounds to 50.
  const hours = terms.payoutMinutes ? Math.round((terms.payoutMinutes / 60) * 100) / 100 : '';
  const amount = cents != null && formatMoney((cents / 100).toFixed(2));
  const hoursField = html`<label data-payout-hours ${!hourly && html`hidden`}>
      Estimated hours<input type="number" name="payoutHours" min="0.02" max="999" step="0.01" inputmode="decimal" value="${hours}" ${!hourly && html`disabled`}>
    </label>`;
  return html`<fieldset class="payout-editor agency-wide" data-payout-editor="${shift ? 'shift' : 'job'}" ${hidden && html`hidden disabled`}>
    <legend>${legend}</legend>
    <label>Pay type<select name="payoutBasis" ${explicit && html`required`}>${options(
      [
        ['', explicit ? 'Choose pay type' : 'Not agreed yet'],
        ['flat', 'Flat rate'],
        ['hourly', 'Hourly'],
      ],
      basis,
    )}</select></label>
    <label>
      <span><span data-payout-rate-label>${amountName(hourly)}</span> (USD)</span>
      <input name="expectedPayout" data-money inputmode="decimal" autocomplete="off" value="${amount}" ${basis && html`required`}>
    </label>
    ${!shift && hoursField}
    <p data-payout-estimate aria-live="polite">${payoutLabel(terms)}</p>
  </fieldset>`;
};

/**
 * The row is tried first because several shift rows can share one form, and each must use its own
 * times.
 */
const scopeOf = (element: Element): Element | null => element.closest('[data-staffing-row]') ?? element.closest('form');

const named = (within: Element | null, name: string) => within?.querySelector<HTMLInputElement>(`[name="${name}"]`);

/**
 * Reads the start from the `call` clock or, without one, from `shootStart`; the end likewise comes
 * from `out` or `shootEnd`. A plain end time is read in relation to the start, so 9 and 1 are four
 * hours apart.
 */
const shiftMinutes = (scope: Element | null): number => {
  const clock = (name: string) => scope?.querySelector<HTMLInputElement>(`[data-clock-input="${name}"]`);
  const typed = (name: string) => (clock(name) ?? named(scope, name))?.value ?? '';
  const start = clockEntry(typed(clock('call') ? 'call' : 'shootStart'));
  const out = clock('out');
  return workedMinutes(start, out ? clockFieldValue(out) : clockEntry(typed('shootEnd'), start));
};

/**
 * The checks follow the order in which the member fills in the fields: type, amount, hours. A
 * required pay type marks an `explicit` editor and gets the stricter wording. For 2500 cents and
 * 90 minutes the result is $37.50.
 */
const estimateOf = ({ value: basis, required }: HTMLInputElement, amount: string, minutes: number): string => {
  if (!basis) return required ? 'Choose a pay type. Enter 0 for unpaid.' : 'Payout not agreed yet.';
  const cents = typedCents(amount);
  // Compared with `undefined`, as 0 cents is a valid amount.
  if (cents === undefined) return 'Enter the agreed amount.';
  if (basis !== 'hourly') return payoutLabel({ expectedPayout: cents });
  return minutes > 0 ? payoutLabel(hourlyTerms(cents, minutes)) : 'Add hours to estimate payout.';
};

/** Updates an editor's visible fields and its estimate. */
export const updatePayout = (editor?: HTMLFieldSetElement | null): void => {
  // A disabled editor is left as it is. `follow` therefore sets `disabled` before it calls this.
  if (!editor || editor.disabled) return;
  const [basis, amount, hours] = ['payoutBasis', 'expectedPayout', 'payoutHours'].map((name) => named(editor, name));
  if (!basis || !amount) return;
  const hourly = basis.value === 'hourly';
  // Type and amount depend on each other: a chosen type requires an amount, and an amount without
  // a type is refused below.
  amount.required = Boolean(basis.value);
  const hasNoType = !basis.value && amount.value.trim() !== '';
  // Clearing the amount also answers the message below the pay type.
  if (basis.validity.customError && !hasNoType) clearInvalid(basis);
  // Must come after the check above, which looks at the custom error that this line replaces. The
  // empty string lifts the error, and any other text stops the form from being submitted.
  basis.setCustomValidity(hasNoType ? 'Choose a pay type for this amount, or clear it.' : '');
  setText(editor.querySelector('[data-payout-rate-label]'), amountName(hourly));
  // Shift editors have no such field. In a job editor with flat pay it is disabled as well as
  // hidden, so hours typed earlier are not sent.
  if (hours) {
    hours.disabled = !hourly;
    hours.required = hourly && amount.value.trim() !== '';
    hours.closest('[data-payout-hours]')?.toggleAttribute('hidden', !hourly);
  }
  // Typed hours become whole minutes, so 1.5 gives 90. An empty field gives 0, for which the
  // estimate asks for hours.
  const minutes = hours ? Math.round(Number(hours.value) * 60) : shiftMinutes(scopeOf(editor));
  setText(editor.querySelector('[data-payout-estimate]'), estimateOf(basis, amount.value, minutes));
};

/** The kinds of work with this pay, by the name of the field that has the kind. */
const paidWork = { type: ['flyer_artist', 'photographer'], kind: ['flyer', 'coverage', 'promo'] };

const follow = (editor?: HTMLFieldSetElement | null): void => {
  const scope = editor && scopeOf(editor);
  if (!scope) return;
  // A field that the form lacks does not count against it, so a form with neither `type` nor
  // `kind` keeps its editor. With `kind` set to 'decision' the editor is hidden and disabled.
  const isPaid = Object.entries(paidWork).every(([name, kinds]) => {
    const field = named(scope, name);
    return !field || kinds.includes(field.value);
  });
  editor.hidden = !isPaid;
  editor.disabled = !isPaid;
  updatePayout(editor);
};

/**
 * Starts from whatever field changed, not just those inside the editor, because the kind of work
 * and the shift times lie outside it.
 */
const followField = ({ target }: Event): void => {
  if (target instanceof Element) follow(scopeOf(target)?.querySelector<HTMLFieldSetElement>('[data-payout-editor]'));
};

const followAll = (root: ParentNode): void => {
  for (const editor of root.querySelectorAll<HTMLFieldSetElement>('[data-payout-editor]')) follow(editor);
};

const followRedrawn = ({ target }: Event): void => followAll(target as Element);

/** Updates the editors under `root` when their forms change. Returns a function that updates all of them at once. */
export const bindPayoutEditors = (root: ParentNode): (() => void) => {
  // The handlers are module constants, so binding the same root twice does not run them twice.
  for (const type of ['input', 'change', 'kx-typing-restored']) root.addEventListener(type, followField);
  root.addEventListener('kx-redrawn', followRedrawn);
  return () => followAll(root);
};

// Listening on `document` also reaches editors that are drawn later, as their input events bubble
// up to it.
bindPayoutEditors(document);
bindMoneyControls();
fieldMounts.add(followAll);
