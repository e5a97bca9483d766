/**
 * Pages that visitors can read too. If one fails, it links to its own list: the rest of the site may be closed to
 * visitors.
 */
import { messageOf } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import type { Route } from '../../kit/room.ts';
import { closedPage } from '../../kit/small-markup.ts';

export const leadingBack =
  (href: string, label: string): NonNullable<Route['failed']> =>
  (failure, { hash }) =>
    closedPage(
      'Page unavailable',
      messageOf(failure),
      html`<a class="pill" href="${href}" ${hash === href && html`data-action="page-retry"`}>${label}</a>`,
    );
