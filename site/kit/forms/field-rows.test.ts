import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { html } from '../markup.ts';
import { openFields } from './field-rows.ts';

test('what is written ticks the box that it counts with, and emptying it ticks nothing', async () => {
  const made = madeUpShell({});
  made.open(openFields);
  await made.page(
    () =>
      html`<form><label><input type="checkbox" name="paid">Record cash</label><input aria-label="Cash" data-ticks="paid"></form>`,
  );
  const box = page.getByRole('checkbox', { name: 'Record cash' });
  await userEvent.fill(page.getByRole('textbox'), '20');
  await expect.element(box).toBeChecked();
  await box.click();
  await userEvent.fill(page.getByRole('textbox'), '');
  await expect.element(box).not.toBeChecked();
});
