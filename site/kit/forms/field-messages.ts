/** Messages under fields: the browser's and the server's, in one place and one voice. */
import { fill, html, nothing } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import type { Control } from './form-values.ts';

let counter = 0;

/** What takes the focus for a field: a formatted text, a time and a searched choice are written in a visible one beside it. */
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
  // What a pattern asks for stands in the field's title, and so does what a box is ticked for or what an empty one lacks.
  return ((validity?.patternMismatch || validity?.valueMissing || type === 'checkbox') && title) || validationMessage;
};

/** Puts a message under a field and gives the element to focus. */
export const describeInvalid = (field: HTMLElement, serverMessage?: string): HTMLElement => {
  const target = focusTarget(field);
  const id = target.dataset.validationError ?? freshId(field);
  let message = document.getElementById(id);
  if (!message) {
    message = document.createElement('small');
    message.id = id;
    message.className = 'kx-field-error';
    // Beside a box stand its words; the message goes under both.
    const whole =
      field.closest('.password-input') ?? (field.matches('[type=checkbox], [type=radio]') && field.closest('label'));
    (whole || target).after(message);
  }
  message.textContent = serverMessage ?? messageFor(field as HTMLInputElement);
  target.dataset.validationError = id;
  target.setAttribute('aria-invalid', 'true');
  const described = new Set((target.getAttribute('aria-describedby') ?? '').split(/\s+/).filter(Boolean));
  target.setAttribute('aria-describedby', [...described.add(id)].join(' '));
  return target;
};

/** One button of a radio group carries the message of all. */
const carrier = (field: HTMLElement): HTMLElement =>
  (field instanceof HTMLInputElement &&
    field.type === 'radio' &&
    field.form?.querySelector<HTMLElement>(`[name="${CSS.escape(field.name)}"][data-validation-error]`)) ||
  focusTarget(field);

/** The person is mending the field: its message goes. */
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

/* ---- The report of a form that cannot be sent ---- */

/** The controls to mend, in form order; a group of radio buttons is one question. */
const invalidFields = (form: HTMLFormElement): Control[] => {
  const groups = new Set<string>();
  return ([...form.elements] as Control[]).filter((field) => {
    if (!field.willValidate || field.validity.valid || (field.type === 'radio' && groups.has(field.name))) return false;
    groups.add(field.name);
    return true;
  });
};

/** The first words of a label, without the mark of what is needed and what is said beside its name. */
export const firstWords = (label: Element | null | undefined): string => {
  const texts = document.createTreeWalker(label ?? document.createElement('label'), NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim();
    if (text) return text.replace(/\s*\*$/, '');
  }
  return '';
};

/** A field that has left the page has no `labels` any more. */
export const labelOf = (field: Control): string =>
  firstWords(field.labels?.[0] ?? field.closest('label')) ||
  focusTarget(field).ariaLabel ||
  field.ariaLabel ||
  field.name;

/** "Shift offer 2 · " before a field of the second such row: its number is all that tells it from the others. */
const rowOf = (field: Element): string => {
  const row = field.parentElement?.closest('fieldset');
  if (!row) return '';
  const legendOf = (one: Element) => one.querySelector(':scope > legend')?.textContent ?? 'Row';
  const beside = [...(row.parentElement?.children ?? [])].filter(({ localName }) => localName === 'fieldset');
  const rows = beside.filter((one) => legendOf(one) === legendOf(row));
  return rows.length > 1 ? `${legendOf(row)} ${rows.indexOf(row) + 1} · ` : rowOf(row);
};

/** Takes the person to a field, wherever it is folded away. */
export const goToField = (target: HTMLElement): void => {
  // A form with tabs turns to the field's own first.
  target.dispatchEvent(new CustomEvent('kx-field-wanted', { bubbles: true }));
  unfold(target);
  target.focus();
  // The browser scrolls to no field that has the focus already, and in a dialog the message may lie below the edge.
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
  // A dialog's form may hold the dialog's head, which stays on top.
  (form.querySelector('.dialog-content') ?? form).prepend(summary);
  return summary;
};

/** Wider than half a phone. */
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

/** Describes every invalid field of a form, once for all the `invalid` events of one check. */
export const reportInvalid = (form: HTMLFormElement): void => {
  if (queued.has(form)) return;
  queued.add(form);
  setTimeout(() => {
    queued.delete(form);
    report(form);
  });
};
