/** The notice in place of a page that cannot be drawn, with links to other pages. */
import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import { messageOf, statusOf } from '../kit/answers.ts';
import { html, type Markup } from '../kit/markup.ts';
import { calendarReturn, pageBackLink } from '../kit/return-links.ts';
import type { Visit } from '../kit/room.ts';
import { isStaff } from '../kit/session.ts';
import { closedPage } from '../kit/small-markup.ts';
import type { Session } from '../records/session-records.ts';

export const notFound = (): Markup =>
  closedPage(
    'Page not found',
    'This link may be out of date.',
    html`<a class="pill" href="#/shows">Browse shows</a><a class="pill" href="#/search">Find people & places</a>`,
  );

interface RouteNoticeOptions {
  session: Session;
  /** The page in the member area from which Crew HQ was opened. */
  communityReturn: string;
  /** Whether the page was opened from the given address. */
  hasParent(href: string): boolean;
}

/**
 * Somebody who is not signed in gets the general notice even at an address of Crew HQ, as `crew`
 * also needs a user.
 */
export const routeNotice = (
  { page, hash }: Visit,
  failure: unknown,
  { session, communityReturn, hasParent }: RouteNoticeOptions,
): Markup => {
  // A failure without a status, such as a lost connection, becomes 0. It then counts neither as
  // refused nor as missing, so the notice offers another try.
  const status = statusOf(failure) ?? 0;
  const crew = isCrewHQ(page) && Boolean(session.user);
  const refused = status === 401 || status === 403;
  const calendar = calendarReturn(hash);
  // A calendar named in the address wins, also in Crew HQ. Otherwise Crew HQ leads back to the
  // community, with a link to the Admin Desk before it for staff who were refused, and all other
  // pages lead to the search.
  const back = calendar
    ? pageBackLink(calendar, 'Back to Calendar', { contextual: hasParent(calendar) })
    : crew
      ? html`${refused && isStaff(session) && html`<a class="pill" href="#/admin">Back to your available tools</a>`}<a class="pill" href="${communityReturn}">Back to Community</a>`
      : html`<a class="pill" href="#/search">Back to Search</a>`;
  const title = crew ? (refused ? 'Access required' : 'Tool unavailable') : 'Page unavailable';
  // Asking again would not change a refusal or a 404, so these get no button.
  const retry = !refused && status !== 404;
  const notice = closedPage(
    title,
    messageOf(failure),
    html`${back}${retry && html`<button type="button" class="pill" data-action="page-retry">Try again</button>`}`,
  );
  return crew ? html`<section class="work-space">${notice}</section>` : notice;
};
