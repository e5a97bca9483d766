/*
 * Opens the field behaviour in a made-up shell and works it with real keys and clicks, so the
 * listeners are tested together with the markup they are bound to. A page must be drawn after
 * `openFields` is opened and before anything is pressed.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { html } from '../markup.ts';
import { openFields } from './field-rows.ts';
import { choiceField } from './form-controls.ts';

test('Escape closes an open list of choices from any of its boxes, and not the dialog around it', async () => {
  const made = madeUpShell({});
  made.open(openFields);
  await made.page(() => html`<dialog>${choiceField('genres', 'Genres', [{ value: 'punk', label: 'Punk' }])}</dialog>`);
  const dialog = made.main.querySelector('dialog') as HTMLDialogElement;
  dialog.showModal();
  await userEvent.click(page.getByText('0 selected'));
  await userEvent.click(page.getByRole('checkbox', { name: 'Punk' }));
  // The focus is on the checkbox, not on the search or the summary. The list takes this key, and
  // the next one finds no open list and reaches the dialog.
  await userEvent.keyboard('{Escape}');
  expect([dialog.open, dialog.querySelector('details')?.open]).toEqual([true, false]);
  expect(document.activeElement).toBe(dialog.querySelector('summary'));
  await userEvent.keyboard('{Escape}');
  expect(dialog.open).toBe(false);
});

test('a name that was typed into a list of choices, but not ticked, holds up its form', async () => {
  const made = madeUpShell({});
  made.open(openFields);
  const genres = ['Punk', 'Folk'].map((label) => ({ value: label, label }));
  await made.page(
    () => html`<form>${choiceField('genres', 'Genres', genres, { open: true })}<input name="note"></form>`,
  );
  const form = made.main.querySelector('form') as HTMLFormElement;
  await userEvent.fill(page.getByRole('searchbox'), 'punk');
  // Going on to another field must not release the form.
  await userEvent.click(page.getByRole('textbox'));
  expect(form.checkValidity()).toBe(false);
  await userEvent.click(page.getByRole('checkbox', { name: 'Punk' }));
  // Polled, because the listener awaits its modules before it clears the message.
  await expect.poll(() => form.checkValidity()).toBe(true);
});
