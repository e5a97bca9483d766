/*
 * Runs the pay editor in a real page and reads back its estimates, its validation messages and
 * what its form would send. A table first fixes the wording of `payoutLabel`. The two later tests
 * cover a job, where hours are typed, and shifts, where they come from the times nearby.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import { bindPayoutEditors, payoutEditor, payoutLabel } from './expected-payout.ts';

const field = (selector: string) => document.querySelector(selector) as HTMLInputElement;
const estimates = () => [...document.querySelectorAll('[data-payout-estimate]')].map((line) => line.textContent);
/**
 * `FormData` leaves out disabled controls, so this also shows whether the editor takes part in the
 * form.
 */
const sent = () => Object.fromEntries(new FormData(document.forms[0]));

// Amounts are in cents. In the last case 2500 an hour for 45 minutes is 2500 × 45 / 60 = 1875, or
// $18.75. An hourly basis without rate and minutes reads as flat.
test.each([
  [{}, ''],
  [{ expectedPayout: 0 }, '$0.00 flat'],
  [{ expectedPayout: 123450, payoutBasis: 'hourly' }, '$1,234.50 flat'],
  [{ expectedPayout: 5000, payoutCurrency: 'EUR', commission: { schema: 1 } }, '€50.00 flat'],
  [{ expectedPayout: 1250, commission: { schema: 1 } }, '12.50 · currency unconfirmed'],
  [
    { expectedPayout: 1875, payoutBasis: 'hourly', payoutRate: 2500, payoutMinutes: 45 },
    '$18.75 estimated · $25.00/hr × 0 hr 45 min',
  ],
])('%j reads "%s"', (terms, label) => expect(payoutLabel(terms)).toBe(label));

test('a job is paid only for some kinds of work, and its estimate outlives a redraw', async () => {
  watchTyping();
  const form = html`<form>${selectField('kind', 'Kind', [
    ['decision', 'General'],
    ['flyer', 'Flyer'],
  ])}${payoutEditor({}, false, { hidden: true })}</form>`;
  fill(document.body, form);
  expect(sent()).toEqual({ kind: 'decision' });
  await userEvent.selectOptions(field('[name=kind]'), 'flyer');
  expect(estimates()).toEqual(['Payout not agreed yet.']);
  await userEvent.fill(field('[name=expectedPayout]'), '25.005');
  // An amount without a pay type is an error on the pay type. Once a type is chosen that error
  // goes, but 25.005 has a fraction of a cent and does not count as an amount.
  expect(field('[name=payoutBasis]').validationMessage).toMatch('Choose a pay type');
  await userEvent.selectOptions(field('[name=payoutBasis]'), 'hourly');
  expect(field('[name=payoutBasis]').validationMessage).toBe('');
  expect(estimates()).toEqual(['Enter the agreed amount.']);
  await userEvent.fill(field('[name=expectedPayout]'), '25');
  expect(estimates()).toEqual(['Add hours to estimate payout.']);
  // With an hourly rate entered, the empty hours field is required and holds the form back.
  expect(document.forms[0]?.checkValidity()).toBe(false);
  await userEvent.fill(field('[name=payoutHours]'), '1.5');
  // The same markup is drawn again, with its editor hidden and empty, yet the typed values, the
  // estimate and the focus must survive.
  redraw(document.body, form);
  expect(estimates()).toEqual(['$37.50 estimated · $25.00/hr × 1 hr 30 min']);
  expect(document.activeElement).toBe(field('[name=payoutHours]'));
  expect(sent()).toEqual({ kind: 'flyer', payoutBasis: 'hourly', expectedPayout: '$25.00', payoutHours: '1.5' });
});

test('each shift row takes its hours from its own times, past midnight too', async () => {
  const editor = payoutEditor({ payoutBasis: 'hourly', payoutRate: 2500 }, true);
  const row = (call: string, out: string) =>
    html`<div data-staffing-row>${clockControl('call', call)}${clockControl('out', out)}${editor}</div>`;
  fill(
    document.body,
    html`<form>${row('22:00', '02:00')}${row('19:00', '19:00')}</form>
      <form><input name="shootStart" value="9"><input name="shootEnd" value="1">${editor}</form>`,
  );
  // Importing the module has already bound `document`, and adding the same listeners again has no
  // effect. The call is here for the returned function, which updates the three editors at once.
  bindPayoutEditors(document)();
  const fourHours = '$100.00 estimated · $25.00/hr × 4 hr';
  // From 22:00 to 02:00 is four hours, as is 9 to 1 in the plain fields. Equal times give no
  // hours.
  expect(estimates()).toEqual([fourHours, 'Add hours to estimate payout.', fourHours]);
  // After a 19:00 call, a typed 11 is taken as 23:00, which makes four hours.
  await userEvent.fill(field('[data-staffing-row]:nth-child(2) [data-clock-input=out]'), '11');
  expect(estimates()[1]).toBe(fourHours);
});
