/** A long note whose first sentence says enough for most readers; the others open it. */
import { html, type Markup, type Value } from './markup.ts';

export const smallPrint = (first: string, rest: Value): Markup =>
  html`<details class="small-print"><summary>${first}</summary> <p>${rest}</p></details>`;
