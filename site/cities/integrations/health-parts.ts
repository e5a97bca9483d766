import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonLooks, button, formFrame } from '../../kit/parts.ts';
import { clockText, clockValue } from '../../kit/time/clock-display.ts';
import { exactData } from '../shared/exact-data.ts';
import './integrations.css';

export const pageLength = 25;

export const control = (verb: string, label: Value, looks: ButtonLooks = {}): Markup =>
  button(label, { ...looks, attributes: html`data-integration="${verb}" data-key="${verb}" ${looks.attributes}` });

export const pageControl = (verb: string, label: string, page: number): Markup =>
  control(verb, label, { attributes: html`data-page="${page}"` });

/** The `index` is the record's place in the view; the `key` tells whose typing it holds after the list has moved. */
export const decisionForm = (kind: string, index: number, key: string, body: Value, actions: Value): Markup =>
  formFrame({
    body,
    actions,
    attributes: html`data-integration-form="${kind}" data-index="${index}" data-key="${kind} ${key}"`,
  });

/** As it is kept, but for a time of day. */
export const shownValue = (value: unknown): string => {
  if (value == null) return 'Unknown';
  if (typeof value === 'object') return JSON.stringify(value, null, 2);
  const text = String(value);
  return clockValue(text) ? clockText(text) : text;
};

/** Only a whole record is shown letter by letter. */
const exactly = (value: unknown): Markup =>
  typeof value === 'object' && value
    ? exactData(shownValue(value))
    : html`<p class="as-typed">${shownValue(value)}</p>`;

export const beforeAndAfter = (before: unknown, after: unknown): Markup =>
  html`<div class="before-after">
    <div><p class="eyebrow">Saved now</p>${exactly(before)}</div>
    <div><p class="eyebrow">Incoming source</p>${exactly(after)}</div>
  </div>`;
