/*
 * Presses Escape in a dialog with typed text, and counts how often `confirm` is asked before the
 * person agrees to discard it.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { built, html } from '../markup.ts';
import { watchTyping } from './typing.ts';
import { askBeforeClosing } from './unsaved-dialog.ts';

test('Escape asks about what is typed, unless it closes a list in the dialog; closing a file chooser does not', async () => {
  watchTyping();
  document.body.append(built(html`<dialog><form><input name="q"><input name="note"></form></dialog>`));
  const dialog = document.querySelector('dialog') as HTMLDialogElement;
  const [search, note] = [...dialog.querySelectorAll('input')] as [HTMLInputElement, HTMLInputElement];
  dialog.showModal();
  askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, 'Discard it?');
  // One listener handles the lists of the whole page.
  document.addEventListener('keydown', (event) => event.target === search && event.preventDefault());
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false);

  await userEvent.fill(search, 'pu');
  // The listener on the document has prevented this key before it reaches the window, so nobody is
  // asked although the field has changed.
  await userEvent.keyboard('{Escape}');
  // The target is the field, as with a file chooser, so this does not count as closing the dialog.
  note.dispatchEvent(new Event('cancel', { bubbles: true }));
  expect([ask.mock.calls.length, dialog.open]).toEqual([0, true]);
  await userEvent.fill(note, 'Half a thought');
  await userEvent.keyboard('{Escape}');
  expect([ask.mock.calls.length, dialog.open]).toEqual([1, true]);
  ask.mockReturnValue(true);
  await userEvent.keyboard('{Escape}');
  expect(dialog.open).toBe(false);
});
