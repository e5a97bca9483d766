/** A time field: people can type a time in many ways, and a hidden input beside it contains the time to save. */

import { html, type Markup, nothing, type Value } from '../markup.ts';
import { type ClockTime, clockEntry, clockText, clockValue } from '../time/clock-display.ts';
import { clearInvalid } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';

/** An older note that is not a time ("8ish") is shown and stays stored until somebody changes it. */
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

/** By name, the earlier times that a time can follow. The first filled one in its row is used. */
const starts: Record<string, readonly string[]> = {
  in: ['call'],
  start: ['call'],
  out: ['in', 'call'],
  end: ['time', 'start', 'headliner', 'firstSet', 'doors'],
  firstSet: ['doors'],
  headliner: ['firstSet', 'doors'],
  leave: ['call'],
  endTime: ['startTime', 'doorsTime'],
  startTime: ['doorsTime'],
  showTime: ['doorsTime'],
  setTime: ['showTime', 'time', 'doorsTime'],
  setEnd: ['setTime'],
  builderCurfew: ['builderLoad'],
};

/**
 * How many minutes before that earlier time a start may be: some workers arrive before their call. A set hardly begins
 * before the doors, and the last one of a festival comes many hours after them.
 */
const earlyBy = (name = ''): number => {
  if (/^(?:firstSet|headliner|setTime)/.test(name)) return 60;
  return /^(?:in|start|showTime)/.test(name) ? 240 : 0;
};

const rows = '[data-staffing-row], [data-schedule-row], [data-door-row], [data-time-block]';

const startOf = (input: HTMLInputElement): HTMLInputElement | undefined => {
  const row = input.closest(rows) ?? input.form;
  // In forms for several records, a field's name ends with its record: "setEnd_marrow", "end2".
  const [, field = '', record = ''] = /^([^_\d]*)(.*)$/.exec(input.dataset.clockInput ?? '') ?? [];
  // The doors are one field for all sets, so their name has no record.
  for (const name of (starts[field] ?? []).flatMap((name) => [name + record, name])) {
    const start = row?.querySelector<HTMLInputElement>(`[data-clock-input="${CSS.escape(name)}"]`);
    if (start?.value.trim()) return start;
  }
  return undefined;
};

export const timeField = (name: string, label: Value, time = '', required = false): Markup =>
  html`<label>${label}${clockControl(name, time, required)}</label>`;

/** For an end whose start is no field of its form. */
export const clockAfter = (start: string): Markup => html`data-clock-after="${clockValue(start)}"`;

/** The time that was typed into a visible time input. */
export const clockFieldValue = (input: HTMLInputElement): ClockTime => {
  const start = startOf(input);
  // The row of an activity may say that it begins after midnight.
  const isNextDay = input.closest(rows)?.querySelector<HTMLSelectElement>('[name=dayOffset]')?.value === '1';
  const after = start ? clockFieldValue(start) : isNextDay ? '23:59' : input.dataset.clockAfter;
  return clockEntry(input.value, after, earlyBy(input.dataset.clockInput));
};

const partner = (element: Element, hook: string): HTMLInputElement | undefined =>
  [...(element.parentElement?.children ?? [])].find((other): other is HTMLInputElement => other.matches(hook));

/** The visible input beside a hidden one. */
export const clockInputFor = (element: Element): HTMLInputElement | undefined =>
  element.matches('input[type=hidden]') ? partner(element, '[data-clock-input]') : undefined;

/** The hidden input beside a visible one. */
export const clockStorageFor = (input: Element): HTMLInputElement | undefined => partner(input, 'input[type=hidden]');

/** Puts a time into a field, as if somebody had typed it. */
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

/** Handles all time fields of the page. */
export const bindClockControls = (): void => {
  for (const type of ['input', 'change', 'focusout', 'kx-typing-restored'])
    document.addEventListener(type, store, true);
};

fieldMounts.add(bindClockControls);
