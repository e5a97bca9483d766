import { html, type Markup, type Value } from '../markup.ts';
import { button } from './buttons.ts';
import { type Extras, outer } from './extras.ts';
import { statusLine } from './notes.ts';

/** A text with a button that copies it. */
export const copyBox = (label: Value, text: string, options: Extras & { button?: string } = {}): Markup =>
  html`<div ${outer('copy-box agency-wide', options)}>
    <label>${label}<textarea readonly rows="1" data-handoff-text>${'\n'}${text}</textarea></label>
    <div class="cluster">${button(options.button ?? 'Copy', { small: true, attributes: html`data-copy-box` })}${statusLine()}</div>
  </div>`;
