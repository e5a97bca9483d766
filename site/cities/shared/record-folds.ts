/** The records of the staff desk as folds, with their state in the heading, and their facts and buttons inside. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { dotted, type FoldOptions, fold } from '../../kit/parts.ts';
import './record-folds.css';

/** The key keeps the fold open when its record moves or changes its title. */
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

/** Links and single-button forms, side by side. */
export const buttonRow = (...buttons: Value[]): Value =>
  isGiven(buttons) && html`<div class="actions ops-buttons">${buttons}</div>`;
