import { html, type Markup } from '../../kit/markup.ts';

/** "Cases / 4", with a number as quiet as every other count. */
export const countedTitle = (title: string, sign: '/' | '·', count: number): Markup =>
  html`${title} <span class="head-count">${sign} ${count}</span>`;
