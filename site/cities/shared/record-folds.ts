/** The records of the staff desk as folds: their state in the summary, what was typed below, their buttons in a row. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { dotted, type FoldOptions, fold } from '../../kit/parts.ts';
import './record-folds.css';

/** The key keeps a fold open while its record changes places or words. */
export const recordFold = (
  key: string,
  title: Value[],
  body: Value,
  options: Pick<FoldOptions, 'line' | 'due' | 'stamp' | 'state' | 'open' | 'attributes'> = {},
): Markup =>
  fold(dotted(...title), body, {
    ...options,
    className: 'agency-record ops-record',
    attributes: html`data-view-anchor="${key}" ${options.attributes}`,
  });

/** Forms that are one button each, and links, side by side. */
export const buttonRow = (...buttons: Value[]): Value =>
  isGiven(buttons) && html`<div class="actions ops-buttons">${buttons}</div>`;
