/** The forms of the crew flow, and the texts for days and values on its pages. */
import { area, type Item, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, dotted, facts, fold, formFrame, submitButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { Cue, DatedShow } from '../../records/flow-records.ts';

interface FormOptions {
  /** Its hidden fields. */
  data?: Record<string, string | number>;
  /** A mode ending in `filter` sends nothing. For a mode ending in `preview`, the answer is drawn in the outlet. */
  mode?: string;
  /** Distinguishes it from forms with the same action and id. */
  key?: string;
  /** The button is beside the fields. */
  inline?: boolean;
  /** The action cannot be undone. */
  danger?: boolean;
  attributes?: Markup;
}

/** `target` is its path under `/workspace/flow/`. */
export const form = (target: string, fields: Value, label: string, options: FormOptions = {}): Markup => {
  const { data = {}, mode = 'save', key = '', inline, danger, attributes } = options;
  const isFilter = mode.endsWith('filter');
  return formFrame({
    className: inline ? 'flow-inline' : undefined,
    attributes: html`data-flow-form="${target}" data-flow-mode="${mode}" data-key="${['flow', target, mode, data.action, data.id, key].join(':')}" ${!data.id && html`data-record="${target}"`} ${isFilter && html`role="search"`} ${attributes}`,
    body: [
      Object.entries(data).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`),
      fields,
    ],
    // A lookup needs no highlighted button.
    actions: isFilter ? button(label, { submit: true }) : submitButton(label, { kind: danger ? 'danger' : 'primary' }),
  });
};

export const outlet = (content?: Value): Markup =>
  html`<div class="flow-result" data-flow-result aria-live="polite">${content}</div>`;

export const words = (name: string, label: string, { value = '', longest = 1500, optional = false } = {}): Markup =>
  area(name, label, value, html`rows="3" maxlength="${longest}" ${!optional && required}`);

export const choice = (
  name: string,
  label: string,
  items: readonly Item[] | Record<string, string>,
  value = '',
  attributes = nothing,
): Markup => selectField(name, label, Array.isArray(items) ? items : Object.entries(items), value, { attributes });

/** With a `key` it stays open when its title changes. */
export const card = (title: Value, body: Value, { key, stamp }: { key?: string; stamp?: Value } = {}): Markup =>
  fold(title, body, { boxed: true, stamp, ...(key && { attributes: html`data-view-anchor="${key}"` }) });

export const muted = (text: Value): Value => text && html`<p class="muted as-typed">${text}</p>`;

export const list = (items: readonly Value[]): Value =>
  items.length > 0 && html`<ul class="flow-list">${items.map((item) => html`<li>${item}</li>`)}</ul>`;

/** Values with their labels; an empty one is shown as a dash. */
export const factRows = (rows: Record<string, string>): Markup =>
  facts(Object.entries(rows).map(([label, value]) => [label, value || '—']));

export const dateLabel = (day = ''): string => dayLabel(day.slice(0, 10), { empty: 'Date TBD', as: 'Mar 5' });

/** For lists that cover several years, so the date includes the year. */
export const datedLabel = (day = ''): string => dayLabel(day.slice(0, 10), { empty: 'Date TBD' });

export const cueLabel = ({ time, activity }: Cue): Markup => dotted(clockText(time), activity);

export const showChoices = (shows: readonly DatedShow[]): Item[] =>
  shows.map(({ id, title, date }) => [id, `${title} · ${dateLabel(date)}`]);
