import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { submitButton } from '../parts/buttons.ts';
import { sentByButton } from './enter-key.ts';
import { area, input } from './form-controls.ts';

test('Enter leads from field to field, and only the button sends', async () => {
  let sent = 0;
  const fields = [input('title', 'Title'), area('text', 'Text'), input('last', 'Last')];
  fill(document.body, html`<form ${sentByButton}>${fields}${submitButton('Send')}</form>`);
  const form = document.querySelector('form') as HTMLFormElement;
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    sent++;
  });
  const press = async (name: string) => {
    (form.elements.namedItem(name) as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    return document.activeElement;
  };
  expect(await press('title')).toBe(form.elements.namedItem('text'));
  expect(await press('last')).toBe(form.querySelector('button'));
  expect(sent).toBe(0);
  await userEvent.keyboard('{Enter}');
  expect(sent).toBe(1);
});
