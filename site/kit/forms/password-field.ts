/** A password is only visible while the eye button beside it is held down. */
import { html, type Markup, nothing } from '../markup.ts';
import { clearInvalid } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';
import { labelWithNote, nameAndNote } from './form-controls.ts';

/**
 * `currentColor` gives the lines the text colour of the button around them.
 */
const pen = html`fill="none" stroke="currentColor" stroke-width="1.65" stroke-linecap="round" stroke-linejoin="round"`;

const eye = html`<svg viewBox="0 0 24 24" width="21" height="21" ${pen} aria-hidden="true"><path d="M2 12s4-6.5 10-6.5S22 12 22 12s-4 6.5-10 6.5S2 12 2 12z"/><circle cx="12" cy="12" r="3"/></svg>`;

/**
 * The field and its eye must stay together in one `.password-input`: `show` finds the field from
 * the button through it. Without `type="button"`, a press on the eye would send the form.
 */
export const passwordField = (name: string, label: string, attributes = nothing): Markup =>
  html`<div class="password-input">
    <label>${labelWithNote(label)}<input type="password" name="${name}" ${attributes}></label>
    <button type="button" class="password-eye" aria-label="Hold to show ${nameAndNote(label)[0]?.toLowerCase()}" aria-pressed="false">${eye}</button>
  </div>`;

/** For a new password. */
export const newPasswordField = (name: string, label: string, attributes = nothing): Markup =>
  passwordField(name, label, html`minlength="12" maxlength="200" autocomplete="new-password" ${attributes}`);

/** The same, with the password rule below it. */
export const ruledPasswordField = (name: string, label: string, attributes = nothing): Markup =>
  html`<div class="guide-field">
    ${newPasswordField(name, label, html`aria-describedby="${name}-rule" ${attributes}`)}
    <p class="hint" id="${name}-rule">At least 12 characters.</p>
  </div>`;

/** For repeating the password of the field `chosen`. */
export const repeatedPasswordField = (chosen: string, attributes = nothing): Markup =>
  newPasswordField('confirmPassword', 'Confirm new password', html`data-repeats="${chosen}" ${attributes}`);

/**
 * Needs a field with the name in `data-repeats` in the same form, as its value is read without a
 * check.
 */
const compare = (repeated: HTMLInputElement): void => {
  const chosen = repeated.form?.elements.namedItem(repeated.dataset.repeats ?? '') as HTMLInputElement;
  const isSame = repeated.value === chosen.value;
  // This alone stops the form from being sent, but displays nothing while someone is still typing.
  repeated.setCustomValidity(isSame ? '' : 'The passwords must match.');
  if (isSame) clearInvalid(repeated);
};

/**
 * Changes the field and `aria-pressed` together, because `hideAll` finds the visible passwords by
 * that attribute.
 */
const show = (button: Element, shown: boolean): void => {
  const field = button.closest('.password-input')?.querySelector('input');
  if (field) field.type = shown ? 'text' : 'password';
  button.setAttribute('aria-pressed', String(shown));
};

const hideAll = (): void => {
  for (const button of document.querySelectorAll('.password-eye[aria-pressed="true"]')) show(button, false);
};

/**
 * A press often lands on the drawing inside the button, so the button is looked for from there
 * upwards. Events on the document itself have no element as their target and give null.
 */
const eyeOf = (event: Event): HTMLElement | null =>
  event.target instanceof Element ? event.target.closest<HTMLElement>('.password-eye') : null;

/**
 * The listeners are on `document`, so one set serves fields that are drawn later too. A second
 * call would add them all again.
 */
let isServed = false;

/** Handles every password field of the page. */
export const mountPasswordControls = (): void => {
  if (isServed) return;
  isServed = true;
  // The press would otherwise take the focus from the field, and close a phone's keyboard.
  document.addEventListener('mousedown', (event) => {
    // `pointerdown` has shown the password just before. If the focus now left the field,
    // `focusout` would hide it at once.
    if (eyeOf(event)) event.preventDefault();
  });
  document.addEventListener('pointerdown', (event) => {
    const button = eyeOf(event);
    // Button 0 is the main mouse button, and also a finger or the tip of a pen.
    if (!button || event.button !== 0) return;
    // With the capture, the release is reported even if the pointer has left the button by then.
    button.setPointerCapture(event.pointerId);
    show(button, true);
  });
  document.addEventListener('keydown', (event) => {
    const button = eyeOf(event);
    // A held key repeats its `keydown`; showing the password again changes nothing.
    if (button && (event.key === ' ' || event.key === 'Enter')) show(button, true);
  });
  document.addEventListener('input', ({ target }) => {
    // Input outside a password field ends here without a form. Otherwise the whole form is
    // searched, so that a change to the first password also checks its repetition.
    const form = (target as Element).closest('.password-input')?.closest('form');
    for (const repeated of form?.querySelectorAll<HTMLInputElement>('[data-repeats]') ?? []) compare(repeated);
  });
  // Several events can end one press, and `hideAll` does nothing if no password is visible.
  // `focusout` is needed when the focus moves while a key is held, since `keyup` then goes to
  // another element.
  for (const release of ['pointerup', 'pointercancel', 'lostpointercapture', 'keyup', 'focusout', 'visibilitychange'])
    document.addEventListener(release, hideAll);
  // When the window loses the focus, the release may go to another window. This event reaches only
  // `window`, not `document`.
  addEventListener('blur', hideAll);
};

fieldMounts.add(mountPasswordControls);
