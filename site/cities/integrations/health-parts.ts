/*
 * Builds the pieces that the Integration Health page and its import preview have in common:
 * buttons, decision forms and the comparison of saved with incoming data. Nothing here reacts to a
 * click or a submit; the verb, kind, index and page are written into data attributes for other
 * code to read. The page length and field labels are kept here too, so that the lists agree on
 * them.
 */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, formFrame } from '../../kit/parts.ts';
import { exactData } from '../shared/exact-data.ts';
import './integrations.css';

export const pageLength = 25;

/**
 * The caller's attributes are appended to the control's own; spreading the options alone would let
 * one set replace the other.
 */
export const control = (verb: string, label: Value, options: ButtonOptions = {}): Markup =>
  button(label, { ...options, attributes: html`data-integration="${verb}" data-key="${verb}" ${options.attributes}` });

export const pageControl = (verb: string, label: string, page: number): Markup =>
  control(verb, label, { attributes: html`data-page="${page}"` });

/** `index` is the record's position in the view. `key` identifies its typing after the list has changed. */
export const decisionForm = (kind: string, index: number, key: string, body: Value, actions: Value): Markup =>
  formFrame({
    body,
    actions,
    attributes: html`data-integration-form="${kind}" data-index="${index}" data-key="${kind} ${key}"`,
  });

/** The labels of the show fields that a source can supply. */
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

/**
 * `typeof null` is 'object', hence the second test. Arrays pass and are shown as JSON.
 */
const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

/**
 * Only null and undefined read 'Unknown'; 0 and false are shown as they are.
 */
export const shownText = (value: unknown): string =>
  isRecord(value) ? JSON.stringify(value, null, 2) : String(value ?? 'Unknown');

const shown = (value: unknown): Markup =>
  isRecord(value) ? exactData(shownText(value)) : html`<p class="as-typed">${shownText(value)}</p>`;

export const beforeAndAfter = (before: unknown, after: unknown): Markup =>
  html`<div class="before-after">
    <div><p class="eyebrow">Saved now</p>${shown(before)}</div>
    <div><p class="eyebrow">Incoming source</p>${shown(after)}</div>
  </div>`;
