/** Pages that visitors read too lead back to their own list when they fail: the rest of the site may be closed to them. */
import { messageOf, statusOf } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import type { Route, ScreenHelpers } from '../../kit/room.ts';
import { closedPage } from '../../kit/small-markup.ts';

export const leadingBack =
  ({ admitted, screen }: ScreenHelpers, href: string, label: string): NonNullable<Route['failed']> =>
  (failure, { hash }) => {
    const title = 'Page unavailable';
    const body = messageOf(failure);
    const back = html`<a class="pill" href="${href}" ${hash === href && html`data-action="page-retry"`}>${label}</a>`;
    const isClosed = statusOf(failure) === 404 && !admitted();
    return isClosed ? screen('entry').call('gate', { title, body, way: back }) : closedPage(title, body, back);
  };
