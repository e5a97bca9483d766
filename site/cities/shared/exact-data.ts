/** Data exactly as it is stored or sent, and plain lists of records. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { emptyLine } from '../../kit/parts.ts';
import './exact-data.css';

export const exactData = (text: string): Markup => html`<pre class="exact-data" tabindex="0">${text}</pre>`;

/** A list with one line per item, separated by thin lines. */
export const lines = (items: readonly Value[], empty?: string): Value =>
  items.length
    ? html`<ul class="plain-lines">${items.map((item) => html`<li>${item}</li>`)}</ul>`
    : empty && emptyLine(empty);
