/** A time field: people type as they like, and the hidden input beside it holds the time that is saved. */

import { html, type Markup, nothing, type Value } from '../markup.ts';
import { type ClockTime, clockEntry, clockText, clockValue } from '../time/clock-display.ts';
import { clearInvalid } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';

/** An older note that is no time ("8ish") shows as it is, and stays stored until someone changes it. */
export const clockControl = (
  name: string,
  value: string | null | undefined = '',
  required = false,
  attributes = nothing,
  storageAttributes = nothing,
): Markup => {
  const time = clockValue(value);
  const own = html`${required && html`required`} ${!time && value && html`data-clock-note="${value}"`} ${attributes}`;
  return html`<span class="clock-field">
    <input type="hidden" name="${name}" value="${time || value}" ${storageAttributes}>
    <input type="text" data-clock-input="${name}" value="${clockText(value)}" placeholder="7:00 PM" autocomplete="off" ${own}>
  </span>`;
};

/** The start that an end is read after: the first of these that its row has filled. */
const starts: Record<string, readonly string[]> = {
  in: ['call'],
  out: ['in', 'call'],
  end: ['time', 'start'],
  setEnd: ['setTime'],
  builderCurfew: ['builderLoad'],
};

const rows = '[data-staffing-row], [data-schedule-row], [data-door-row]';

const startOf = (input: HTMLInputElement): HTMLInputElement | undefined => {
  const row = input.closest(rows) ?? input.form;
  // Where a form asks for the times of several records, their names end with the record: "setEnd_marrow", "end2".
  const [, field = '', record = ''] = /^([^_\d]*)(.*)$/.exec(input.dataset.clockInput ?? '') ?? [];
  for (const name of starts[field] ?? []) {
    const start = row?.querySelector<HTMLInputElement>(`[data-clock-input="${CSS.escape(name + record)}"]`);
    if (start?.value.trim()) return start;
  }
  return undefined;
};

export const timeField = (name: string, label: Value, time = '', required = false): Markup =>
  html`<label>${label}${clockControl(name, time, required)}</label>`;

/** The time that a visible time input stands for. */
export const clockFieldValue = (input: HTMLInputElement): ClockTime => {
  const start = startOf(input);
  return clockEntry(input.value, start && clockFieldValue(start));
};

const partner = (element: Element, hook: string): HTMLInputElement | undefined =>
  [...(element.parentElement?.children ?? [])].find((other): other is HTMLInputElement => other.matches(hook));

/** The visible input beside a hidden one. */
export const clockInputFor = (element: Element): HTMLInputElement | undefined =>
  element.matches('input[type=hidden]') ? partner(element, '[data-clock-input]') : undefined;

/** The hidden input beside a visible one. */
export const clockStorageFor = (input: Element): HTMLInputElement | undefined => partner(input, 'input[type=hidden]');

/** Puts a time into a field, as if someone had typed it there. */
export const setClockField = (input: HTMLInputElement, time: ClockTime): void => {
  const storage = clockStorageFor(input);
  if (storage) storage.value = time;
  input.value = clockText(time);
  input.setCustomValidity('');
  clearInvalid(input);
};

const store = ({ target, type }: Event): void => {
  if (!(target instanceof HTMLInputElement) || !('clockInput' in target.dataset)) return;
  const { clockNote } = target.dataset;
  const isUntouched = clockNote !== undefined && target.value === clockText(clockNote);
  const time = isUntouched ? clockNote : clockFieldValue(target);
  const isWrong = Boolean(target.value.trim()) && !time;
  target.setCustomValidity(isWrong ? 'Enter a time like 7:00 PM.' : '');
  if (isWrong) return;
  const storage = clockStorageFor(target);
  if (storage) storage.value = time;
  if (type === 'focusout') target.value = clockText(time);
};

/** Serves every time field of the page. */
export const bindClockControls = (): void => {
  for (const type of ['input', 'change', 'focusout', 'kx-typing-restored'])
    document.addEventListener(type, store, true);
};

fieldMounts.add(bindClockControls);
