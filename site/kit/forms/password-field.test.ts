import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill } from '../markup.ts';
import { mountPasswordControls, passwordField } from './password-field.ts';

test('a password is shown while its eye is held, and never after', async () => {
  fill(document.body, passwordField('password', 'New password'));
  mountPasswordControls();
  const field = document.querySelector('input') as HTMLInputElement;
  const eye = document.querySelector('button') as HTMLButtonElement;
  const press = (type: string) => eye.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }));
  const hidings: (() => unknown)[] = [
    () => press('keyup'),
    () => eye.dispatchEvent(new FocusEvent('focusout', { bubbles: true })),
    () => dispatchEvent(new Event('blur')),
    () => document.dispatchEvent(new Event('visibilitychange')),
  ];
  for (const hide of hidings) {
    press('keydown');
    expect([field.type, eye.ariaPressed]).toEqual(['text', 'true']);
    hide();
    expect([field.type, eye.ariaPressed]).toEqual(['password', 'false']);
  }
  field.focus();
  await userEvent.click(eye);
  expect([field.type, document.activeElement]).toEqual(['password', field]);
});
