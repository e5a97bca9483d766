import { html, type Markup } from '../../kit/markup.ts';

/** "Cases / 4", with the number in the quiet style of all counts. */
export const countedTitle = (title: string, sign: '/' | '·', count: number): Markup =>
  html`${title} <span class="head-count">${sign} ${count}</span>`;
