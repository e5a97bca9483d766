/*
 * Types into fields that carry `chooses` and checks when the list or checkbox they name follows.
 * The choice is made in a timer after the event, so a test polls for a change that should come,
 * and waits 20 ms before it checks that none came.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { input, selectField } from './form-controls.ts';
import { chooses, fromRecord } from './implied-choice.ts';

test('a typed rate chooses “Paid”, unless another choice was made that it also counts beside', async () => {
  const pay = ['unpaid', 'paid', 'hourly'].map((value) => [value, value] as const);
  fill(
    document.body,
    html`<form>${selectField('pay', 'Pay', pay)}${input('rate', 'Rate', '', 'text', chooses('pay', 'paid', 'unpaid'))}</form>`,
  );
  const list = document.querySelector('select') as HTMLSelectElement;
  const rate = document.querySelector('input') as HTMLInputElement;
  rate.value = '60';
  rate.dispatchEvent(new CustomEvent('input', { bubbles: true, detail: fromRecord }));
  await new Promise((done) => setTimeout(done, 20));
  expect(list.value).toBe('unpaid');
  await userEvent.type(rate, '80');
  await expect.poll(() => list.value).toBe('paid');
  await userEvent.selectOptions(list, 'hourly');
  // The rate is still not zero, but `hourly` is not among the replaced choices, which are only
  // `unpaid`, so it stays.
  await userEvent.type(rate, '0');
  await new Promise((done) => setTimeout(done, 20));
  expect(list.value).toBe('hourly');
});

test('a tick that was made by typing can be taken back while the field is left', async () => {
  fill(
    document.body,
    html`<form><input type="checkbox" name="shared">${input('label', 'Label', '', 'text', chooses('shared'))}</form>`,
  );
  const tick = document.querySelector('[name=shared]') as HTMLInputElement;
  const label = document.querySelector('[name=label]') as HTMLInputElement;
  await userEvent.type(label, 'Posters');
  await expect.poll(() => tick.checked).toBe(true);
  // A phone sends both at once.
  label.dispatchEvent(new Event('change', { bubbles: true }));
  // The `change` event brought the same value as the last `input`, so it set no timer. Otherwise
  // that timer would run after this click and tick the box again.
  tick.click();
  await new Promise((done) => setTimeout(done, 20));
  expect(tick.checked).toBe(false);
});
