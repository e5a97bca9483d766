/** Numbers that can be read at a glance. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, isGiven, optional, outer } from './extras.ts';
import type { Tone } from './tones.ts';

export interface Figure extends Extras {
  label: Value;
  value: Value;
  /** What the number is a part of, or how it is counted. */
  line?: Value;
  /** Further content: a fold, a meter, a link. */
  body?: Value;
  tone?: Tone;
}

/** A text in place of a number ("Not recorded") is smaller. */
const isWords = (value: Value): boolean => typeof value === 'string' && /^\p{L}/u.test(value);

/** Three amounts like "$1,539.60" do not fit side by side on a phone. */
const isWide = (value: Value): boolean => typeof value === 'string' && !isWords(value) && value.length > 7;

/**
 * Tiles with a number each. The numbers are aligned, however long the labels are. Use `plain` for many small counts in
 * a panel: without boxes there are no large gaps between them.
 */
export const figures = (tiles: readonly Figure[], options: Extras & { plain?: boolean } = {}): Markup =>
  html`<ul ${outer(
    classes('figures', options.plain && 'plain', tiles.some(({ value }) => isWide(value)) && 'wide-values'),
    options,
  )}>${tiles.map(
    ({ label, value, line, body, tone, ...tile }) => html`<li ${outer('figure', tile)}>
      <span class="figure-label">${label}</span>
      <strong class="${classes('figure-value', isWords(value) && 'in-words')}"${optional('data-tone', tone)}>${value}</strong>
      ${isGiven([line, body]) && html`<div class="figure-line">${isGiven(line) && html`<p>${line}</p>`}${body}</div>`}
    </li>`,
  )}</ul>`;

interface Meter extends Extras {
  label: Value;
  value: number;
  max: number;
  /** The amount as text: "$420 of $600". */
  text?: Value;
  /** By default, a value above the maximum has the tone `stopped`. */
  tone?: Tone;
}

/** A bar for progress or a budget, with its text. */
export const meter = ({ label, value, max, text = `${value} of ${max}`, tone, ...extras }: Meter): Markup =>
  html`<label ${outer('meter', extras)}${optional('data-tone', tone ?? (value > max && 'stopped'))}>
    <span>${label}</span> <span>${text}</span>
    <progress class="thin" value="${value}" max="${max || 1}"></progress>
  </label>`;
