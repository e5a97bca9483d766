/** Messages below fields, from the browser and the server alike. */
import { fill, html, nothing } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import type { Control } from './form-values.ts';

let counter = 0;

/**
 * The element that takes the focus for a field. Formatted texts, times and searched choices have a visible control
 * beside the hidden field.
 */
export const focusTarget = (field: HTMLElement): HTMLElement =>
  field
    .closest('.formatted-field, .clock-field, .crew-picker')
    ?.querySelector<HTMLElement>('[data-rich-editor], [data-clock-input], [data-crew-query]') ?? field;

const freshId = (field: HTMLElement): string => {
  const form = (field as HTMLInputElement).form ?? field.closest('form');
  let id: string;
  do id = `${form?.getAttribute('id') || 'kx-dialog'}-error-${++counter}`;
  while (document.getElementById(id));
  return id;
};

const messageFor = ({ name, title, type, validity, validationMessage }: HTMLInputElement): string => {
  if (name === 'password' && validity?.tooShort) return 'Use a password with at least 12 characters.';
  if (type === 'url' && validity?.typeMismatch) return 'Enter the whole address, beginning with https://.';
  if (type === 'url' && validity?.patternMismatch && !title) return 'Enter one address, without words beside it.';
  if (type === 'email' && validity?.typeMismatch) return 'Enter only the address, like name@example.org.';
  // A field's `title` has the message for a pattern, for a checkbox, and for an empty required field.
  return ((validity?.patternMismatch || validity?.valueMissing || type === 'checkbox') && title) || validationMessage;
};

/** Shows a message below a field, and returns the element to focus. */
export const describeInvalid = (field: HTMLElement, serverMessage?: string): HTMLElement => {
  const target = focusTarget(field);
  const id = target.dataset.validationError ?? freshId(field);
  let message = document.getElementById(id);
  if (!message) {
    message = document.createElement('small');
    message.id = id;
    message.className = 'kx-field-error';
    // A checkbox has its label beside it, so the message goes below both.
    const whole =
      field.closest('.password-input') ?? (field.matches('[type=checkbox], [type=radio]') && field.closest('label'));
    (whole || target).after(message);
    if (message.closest('label')) message.ariaHidden = 'true';
  }
  message.textContent = serverMessage ?? messageFor(field as HTMLInputElement);
  target.dataset.validationError = id;
  target.setAttribute('aria-invalid', 'true');
  const described = new Set((target.getAttribute('aria-describedby') ?? '').split(/\s+/).filter(Boolean));
  target.setAttribute('aria-describedby', [...described.add(id)].join(' '));
  return target;
};

/** In a radio group, the message belongs to one of its buttons. */
const carrier = (field: HTMLElement): HTMLElement =>
  (field instanceof HTMLInputElement &&
    field.type === 'radio' &&
    field.form?.querySelector<HTMLElement>(`[name="${CSS.escape(field.name)}"][data-validation-error]`)) ||
  focusTarget(field);

/** Removes a field's message, because the person is correcting it. */
export const clearInvalid = (field: HTMLElement): void => {
  const target = carrier(field);
  target.removeAttribute('aria-invalid');
  const id = target.dataset.validationError;
  if (!id) return;
  document.getElementById(id)?.remove();
  delete target.dataset.validationError;
  const rest = (target.getAttribute('aria-describedby') ?? '').split(/\s+/).filter((other) => other && other !== id);
  if (rest.length) target.setAttribute('aria-describedby', rest.join(' '));
  else target.removeAttribute('aria-describedby');
  const summary = target.closest('form')?.querySelector<HTMLElement>('[data-error-summary]');
  if (summary) summary.hidden = true;
};

/* ---- Searches for something to choose ---- */

/** A name that was typed, but not chosen, holds up its form: it would be left out without a word. */
export const awaitChoice = (search: HTMLInputElement): void =>
  search.setCustomValidity(search.value.trim() && 'Choose from the results below, or clear this search.');

export const choiceMade = (search: HTMLInputElement): void => {
  search.setCustomValidity('');
  clearInvalid(search);
};

/* ---- The messages of a form that cannot be sent ---- */

/** The controls to correct, in form order. A group of radio buttons counts as one. */
const invalidFields = (form: HTMLFormElement): Control[] => {
  const groups = new Set<string>();
  return ([...form.elements] as Control[]).filter((field) => {
    if (!field.willValidate || field.validity.valid || (field.type === 'radio' && groups.has(field.name))) return false;
    groups.add(field.name);
    return true;
  });
};

/** The beginning of a label, without the mark for required fields and without notes beside the name. */
export const firstWords = (label: Element | null | undefined): string => {
  const texts = document.createTreeWalker(label ?? document.createElement('label'), NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim();
    if (text) return text.replace(/\s*\*$/, '');
  }
  return '';
};

/** A field that is no longer on the page has no `labels`. */
export const labelOf = (field: Control): string =>
  firstWords(field.labels?.[0] ?? field.closest('label')) ||
  focusTarget(field).ariaLabel ||
  field.ariaLabel ||
  field.name;

/** "Shift offer 2 · " for a field in the second row of several, which only differ in their number. */
const rowOf = (field: Element): string => {
  const row = field.parentElement?.closest('fieldset');
  if (!row) return '';
  const legendOf = (one: Element) => one.querySelector(':scope > legend')?.textContent ?? 'Row';
  const beside = [...(row.parentElement?.children ?? [])].filter(({ localName }) => localName === 'fieldset');
  const rows = beside.filter((one) => legendOf(one) === legendOf(row));
  return rows.length > 1 ? `${legendOf(row)} ${rows.indexOf(row) + 1} · ` : rowOf(row);
};

/** Moves the person to a field, and opens the folds around it. */
export const goToField = (target: HTMLElement): void => {
  // A form with tabs opens the field's tab when it receives this event.
  target.dispatchEvent(new CustomEvent('kx-field-wanted', { bubbles: true }));
  unfold(target);
  target.focus();
  // The browser does not scroll to a field that already has the focus, and in a dialog the message may be out of view.
  const message = document.getElementById(target.dataset.validationError ?? '');
  for (const part of [target.closest('label') ?? target, message])
    part?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};

const summaryOf = (form: HTMLFormElement): HTMLElement => {
  const known = form.querySelector<HTMLElement>('[data-error-summary]');
  if (known) return known;
  const summary = document.createElement('div');
  summary.dataset.errorSummary = '';
  summary.role = 'alert';
  summary.tabIndex = -1;
  // A dialog's form may include the dialog's heading, which must stay at the top.
  (form.querySelector('.dialog-content') ?? form).prepend(summary);
  return summary;
};

/** Longer names do not fit into half the width of a phone. */
const isLong = (name: string): boolean => name.length > 16;

const report = (form: HTMLFormElement): void => {
  const fields = form.isConnected ? invalidFields(form) : [];
  if (!fields.length) return;
  const targets = fields.map((field) => describeInvalid(field));
  const names = fields.map((field) => rowOf(field) + labelOf(field));
  const summary = summaryOf(form);
  summary.hidden = fields.length < 2;
  fill(
    summary,
    summary.hidden
      ? nothing
      : html`<strong>Check ${fields.length} fields</strong><ul>${names.map((name) => html`<li${isLong(name) && html` class="long-name"`}><button type="button" class="text-button">${name}</button></li>`)}</ul>`,
  );
  for (const [index, button] of summary.querySelectorAll('button').entries())
    button.addEventListener('click', () => goToField(targets[index] as HTMLElement));
  if (summary.hidden) goToField(targets[0] as HTMLElement);
  else summary.focus();
};

const queued = new WeakSet<HTMLFormElement>();

/** Shows a message for every invalid field of a form. Runs once for all `invalid` events of a check. */
export const reportInvalid = (form: HTMLFormElement): void => {
  if (queued.has(form)) return;
  queued.add(form);
  setTimeout(() => {
    queued.delete(form);
    report(form);
  });
};
