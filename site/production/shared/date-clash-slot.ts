import { html, type Markup } from '../../kit/markup.ts';

/** What else is on at the date and venue of this form is said here. */
export const dateClashSlot = (show = ''): Markup =>
  html`<div class="agency-wide" data-date-clashes="${show}" data-keep="date-clashes" role="status"></div>`;
