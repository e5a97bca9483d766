/** Pages that visitors read too lead back to their own list when they fail: the rest of the site may be closed to them. */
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
