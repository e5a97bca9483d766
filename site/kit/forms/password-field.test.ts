/*
 * Mounts the password controls on the real page and drives them with events. The first test holds
 * the eye by key and by mouse, the second fills a password and its repetition. The listeners sit
 * on `document`, so they outlast the body that each test replaces.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { describeInvalid } from './field-messages.ts';
import { mountPasswordControls, passwordField, repeatedPasswordField } from './password-field.ts';

test('a password is shown while its eye is held, and never after', async () => {
  fill(document.body, passwordField('password', 'New password'));
  mountPasswordControls();
  const field = document.querySelector('input') as HTMLInputElement;
  const eye = document.querySelector('button') as HTMLButtonElement;
  const press = (type: string) => eye.dispatchEvent(new KeyboardEvent(type, { key: ' ', bubbles: true }));
  // Each of these ends a press on its own, so every round starts with a new `keydown`.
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
  // The click must leave the focus here, which works only because the eye's `mousedown` is
  // cancelled.
  field.focus();
  await userEvent.click(eye);
  expect([field.type, document.activeElement]).toEqual(['password', field]);
});

test('a new password that is repeated otherwise is wrong before anything is sent, until either is mended', async () => {
  fill(
    document.body,
    html`<form>${passwordField('newPassword', 'New password')}${repeatedPasswordField('newPassword')}</form>`,
  );
  mountPasswordControls();
  const [chosen, repeated] = document.querySelectorAll('input') as unknown as [HTMLInputElement, HTMLInputElement];
  // The repetition is still empty, which already counts as different.
  await userEvent.fill(chosen, 'a long new password');
  expect(repeated.validationMessage).toBe('The passwords must match.');
  await userEvent.fill(repeated, 'a long new passwort');
  // Marks the field as a refused form would, so that the last check can see the mark go.
  describeInvalid(repeated);
  // Only the first field changes here, yet the error of the second has to go: input in either one
  // starts the comparison.
  await userEvent.fill(chosen, 'a long new passwort');
  expect([repeated.validity.valid, repeated.ariaInvalid]).toEqual([true, null]);
});
