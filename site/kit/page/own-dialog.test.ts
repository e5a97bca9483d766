/*
 * Opens a dialog over the page #/tasks and follows two links to that same address, which causes no
 * hashchange, so the dialog's own click handler has to decide.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { html } from '../markup.ts';
import { openOwnDialog } from './own-dialog.ts';

test('a link to the page behind a dialog closes it, unless the page opens in another tab', async () => {
  history.replaceState(null, '', '#/tasks');
  const body = html`<a href="#/tasks" target="_blank">Look</a><a href="#/tasks">Back</a>`;
  const { dialog } = openOwnDialog({ name: 'task', title: 'Task', body });
  const [look, back] = dialog.querySelectorAll('a');
  // The event reaches the window after the dialog has handled it, so this stops the new tab
  // without affecting the result.
  addEventListener('click', (event) => event.preventDefault(), { once: true });
  await userEvent.click(look as Element);
  expect(dialog.open).toBe(true);
  await userEvent.click(back as Element);
  expect(dialog.open).toBe(false);
});
