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
  formSaved(page.querySelector('[data-key=Decision]') as Element);
  await drawBeside(page.querySelectorAll('form'), () => draw('Reply', 'Note'));
  expect(copies()).toEqual([]);
  await drawBeside(page.querySelectorAll('form'), () => draw('Note'));
  expect(copies()).toEqual([expect.stringContaining('What you wrote was not saved')]);
  expect(copies()[0]).toContain('Reply');
  expect(copies()[0]).not.toContain('Note');
  expect(page.querySelector('textarea')?.value).toBe('My Note');
});
