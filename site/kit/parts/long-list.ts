import { html, type Markup } from '../markup.ts';

/** One or two rows are not worth a fold. */
const worthFolding = 10;

/** A list with the class `long-list` that shows its first rows until the fold below it is opened. */
export const longList = (list: Markup, length: number): Markup =>
  html`${list}${
    length > worthFolding &&
    html`<details class="show-all"><summary><span>Show all ${length}</span><span>Show fewer</span></summary></details>`
  }`;
