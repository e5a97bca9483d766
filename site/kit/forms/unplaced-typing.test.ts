/*
 * Redraws a page with unsaved text in its forms, and checks which of it a dialog then offers for
 * copying. Text is offered when its form is gone, but not when it was saved, was moved to a new
 * copy of the form, or was left behind in a closed dialog or on another page. `drawBeside` needs
 * the old forms, so it is called before they are replaced.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { formSaved, keepTyping, watchTyping } from './typing.ts';
import { drawBeside } from './unplaced-typing.ts';

test('what is written beside a form is there to be copied once that form’s write has closed its own', async () => {
  watchTyping();
  const page = document.body.appendChild(document.createElement('main'));
  const form = (name: string) =>
    html`<form data-key="${name}"><label>${name}<textarea name="text"></textarea></label></form>`;
  const draw = (...names: string[]) => {
    const typing = keepTyping(page);
    fill(page, html`${names.map(form)}`);
    typing.restore(page);
  };
  const copies = () => [...document.querySelectorAll('dialog.unplaced-typing')].map(({ textContent }) => textContent);
  draw('Reply', 'Note', 'Decision');
  for (const field of page.querySelectorAll('textarea')) await userEvent.fill(field, `My ${field.form?.dataset.key}`);
  // The first redraw leaves out this form, and nothing is offered because its text is saved.
  formSaved(page.querySelector('[data-key=Decision]') as Element);
  await drawBeside(page.querySelectorAll('form'), () => draw('Reply', 'Note'));
  expect(copies()).toEqual([]);
  await drawBeside(page.querySelectorAll('form'), async () => {
    // This is typed after `drawBeside` has noted the forms, so the copy must hold the text from
    // the end of the redraw, not from its start.
    await userEvent.type(page.querySelector('textarea') as Element, ', and more');
    draw('Note');
  });
  expect(copies()).toEqual([expect.stringContaining('What you wrote was not saved')]);
  expect(copies()[0]).toContain('My Reply, and more');
  expect(copies()[0]).not.toContain('Note');
  expect(page.querySelector('textarea')?.value).toBe('My Note');
});

test('what was written in a dialog is not offered once the dialog has been closed', async () => {
  watchTyping();
  fill(document.body, html`<dialog><form><input name="due" aria-label="Deadline"></form></dialog>`);
  const dialog = document.querySelector('dialog') as HTMLDialogElement;
  dialog.showModal();
  await userEvent.fill(dialog.querySelector('input') as Element, 'Friday');
  dialog.close();
  await drawBeside(document.forms, () => dialog.remove());
  expect(document.querySelector('dialog')).toBeNull();
});

test('what was written is not offered on another page that was opened before the redraw had ended', async () => {
  watchTyping();
  fill(document.body, html`<form><input name="note" aria-label="Note"></form>`);
  await userEvent.fill(document.querySelector('input') as Element, 'Two more chairs');
  // The callback must return nothing: with a result, `drawBeside` would offer the text in spite of
  // the new hash.
  await drawBeside(document.forms, () => {
    location.hash = '#/elsewhere';
    document.querySelector('form')?.remove();
  });
  expect(document.querySelector('dialog')).toBeNull();
});
