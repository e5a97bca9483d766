/** Shared by the private pages of a member. They are open to everybody who is signed in, even before admission. */
import { messageOf } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';

/** Shown if such a page could not be loaded. */
export const privatePageFailed =
  (title: string, retry: string, href: string) =>
  (failure: unknown): Markup =>
    html`<h1 class="page-heading">${title}</h1>
  <div class="empty">
    <p role="alert">${messageOf(failure)}</p>
    <div class="actions"><a class="pill" href="${href}" data-action="page-retry">${retry}</a><a class="pill" href="#/me">Account status</a></div>
  </div>`;
