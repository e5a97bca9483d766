/** Pages that visitors read too lead back to their own list when they fail: the rest of the site may be closed to them. */
import { messageOf } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import type { Route } from '../../kit/room.ts';

export const leadingBack =
  (href: string, label: string): NonNullable<Route['failed']> =>
  (failure, { hash }) =>
    html`<h1 class="page-heading">Page unavailable</h1>
      <div class="empty">
        <p role="alert">${messageOf(failure)}</p>
        <div class="actions"><a class="pill" href="${href}" ${hash === href && html`data-action="page-retry"`}>${label}</a></div>
      </div>`;
