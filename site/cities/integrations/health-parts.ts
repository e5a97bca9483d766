import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { type ButtonLooks, button, facts, fold, formFrame, stamp } from '../../kit/parts.ts';
import { clockText, clockValue } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { exactData } from '../shared/exact-data.ts';
import './integrations.css';

export const pageLength = 25;

/** One mark for whatever only a person can settle, in all lists of the page. */
export const needsDecision = stamp('review', 'Needs decision');

export const willRetry = stamp('scheduled', 'Will retry');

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

/** What a source tells of a show, as people call it. */
export const fieldLabels: Record<string, string> = {
  title: 'Show title',
  date: 'Show date',
  time: 'Start time',
  venue: 'Venue',
  url: 'Ticket link',
  status: 'Ticket status',
  description: 'Description',
  flyer: 'Flyer',
};

/** As it is kept, but for days and times. */
const shownText = (value: unknown): string => {
  if (value == null) return 'Unknown';
  const text = String(value);
  return clockValue(text) ? clockText(text) : dayLabel(text);
};

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

const fieldsOf = (record: object): [label: string, value: string][] =>
  Object.entries(record).map(([field, value]) => [
    fieldLabels[field] ?? capitalised(spaced(field)),
    isRecord(value) ? shownValue(value) : shownText(value),
  ]);

/** In one line. */
export const shownValue = (value: unknown): string =>
  isRecord(value)
    ? fieldsOf(value)
        .map((field) => field.join(': '))
        .join(' · ')
    : shownText(value);

const shown = (value: unknown): Markup =>
  isRecord(value) ? facts(fieldsOf(value)) : html`<p class="as-typed">${shownText(value)}</p>`;

export const beforeAndAfter = (before: unknown, after: unknown): Markup =>
  html`<div class="before-after">
      <div><p class="eyebrow">Saved now</p>${shown(before)}</div>
      <div><p class="eyebrow">Incoming source</p>${shown(after)}</div>
    </div>
    ${
      (isRecord(before) || isRecord(after)) &&
      fold(
        'The exact data',
        [before, after].filter(isRecord).map((record) => exactData(JSON.stringify(record, null, 2))),
      )
    }`;
