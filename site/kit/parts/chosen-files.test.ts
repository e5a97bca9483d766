/*
 * Runs a real form in a browser to check that the removal button follows the file field's state
 * through choosing, redrawing, removing and resetting. The form's markup holds only "Save", so a
 * "Remove file" button in it can only have been added by the field's behaviour.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openFields } from '../forms/field-rows.ts';
import { hasTyping } from '../forms/typing.ts';
import { html } from '../markup.ts';
import { fileLine } from '../parts.ts';
import { redraw } from '../redraw.ts';

test('a chosen file can be removed again, and the button for it goes with the choice', async () => {
  const made = madeUpShell({});
  made.open(openFields);
  made.registry.runSteps('start', undefined);
  const markup = html`<form>${fileLine('photo', 'Photo')}<button type="button">Save</button></form>`;
  await made.page(() => markup);
  const form = made.main.querySelector('form') as HTMLFormElement;
  const field = form.querySelector('input') as HTMLInputElement;
  // Reads the form anew on each call, because the button comes and goes.
  const buttons = () => [...form.querySelectorAll('button')].map(({ textContent }) => textContent);

  await userEvent.upload(field, new File(['x'], 'photo.heic'));
  expect(buttons()).toEqual(['Remove file', 'Save']);
  form.querySelector('button')?.focus();
  // The markup knows nothing of the added button, so this checks that it is put back with its
  // focus.
  redraw(made.main, markup);
  expect([buttons(), document.activeElement?.textContent]).toEqual([['Remove file', 'Save'], 'Remove file']);
  await userEvent.keyboard('{Enter}');
  expect([field.files?.length, hasTyping(form), document.activeElement]).toEqual([0, false, field]);
  expect(buttons()).toEqual(['Save']);

  await userEvent.upload(field, new File(['x'], 'one.png'));
  expect(buttons()).toEqual(['Remove file', 'Save']);
  form.reset();
  // The reset listener waits for a timeout, because its event precedes the emptying of the fields;
  // an immediate check would still find the button.
  await expect.poll(buttons).toEqual(['Save']);
});
