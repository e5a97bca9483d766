/** The account area of the top bar: links to sign in for a visitor, and the menu of a member. */

import { html, type Markup, nothing, type Value } from '../kit/markup.ts';
import { opensAdminDesk } from '../kit/session.ts';
import { approvalBadge, badgeCount } from '../kit/widgets/badges.ts';
import type { Session } from '../records/session-records.ts';

/**
 * The sections that the workspace switcher can mark as current; the value is compared with the key
 * of each link.
 */
export type View = 'community' | 'admin' | 'production';

/**
 * Options of accountMarkup, which has a default for each. Entry matters just for visitors, and the
 * others just for members.
 */
interface Menu {
  /** The page itself offers to sign people in, so the bar does not. */
  entry?: boolean;
  savedHref?: string;
  view?: View;
  communityHref?: string;
  notificationActive?: boolean;
}

/**
 * One of the three workspace flags is enough for work. The Boolean turns a missing workspace into
 * false. The switcher and the member menu both ask here, so their links to work agree.
 */
export const shellAccess = (session: Session): { staff: boolean; work: boolean } => ({
  staff: opensAdminDesk(session),
  work: Boolean(session.workspace?.available || session.workspace?.canManage || session.workspace?.canStart),
});

const shellCount = (value: unknown): Markup => {
  const count = badgeCount(value);
  // A count of zero draws no badge at all.
  return count ? html`<b class="navigation-count">${count}</b>` : nothing;
};

/**
 * The leading space belongs to the result, as it is placed directly after a closing quote. Without
 * it the two attributes would run together.
 */
const current = (held: boolean): Markup => (held ? html` aria-current="page"` : nothing);

const bell = html`<svg viewBox="0 0 24 24" width="21" height="21" fill="none" stroke="currentColor" stroke-width="1.65" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M6 16V11a6 6 0 0 1 12 0v5l2 2H4zM10 21h4"/></svg>`;

/**
 * Draws the links between workspaces for members who can use more than the community. Admin Desk
 * needs staff access and Production needs work access, while Community is there for both.
 */
const switcher = (session: Session, view: View, communityHref: string): Markup => {
  const { staff, work } = shellAccess(session);
  if (!staff && !work) return nothing;
  const unread = badgeCount(session.workspace?.unread);
  // Unlike the helper of the same name in memberMenu, this one marks the current view and gives
  // the production link its data-work-link hook.
  const place = (key: View, label: string, href: string, count: Markup = nothing) =>
    html`<a href="${href}"${current(key === view)}${key === 'production' && html` data-work-link`}>${label}${count}</a>`;
  // The community link is used if it starts with "#/" and a letter and has no control characters,
  // so "#/shows/12" passes. A full web address or a bare "#/" falls back to "#/shows". The unread
  // count of Production stays in the markup at zero and is just hidden, so its hook can still be
  // found.
  return html`<details class="navigation-account navigation-workspace"><summary>Crew HQ</summary>
    <nav class="navigation-panel" aria-label="Switch workspace">
      ${place('community', 'Community', /^#\/[a-z]\P{Cc}*$/iu.test(communityHref) ? communityHref : '#/shows')}
      ${staff && place('admin', 'Admin Desk', '#/admin', approvalBadge(session, { inline: true }))}
      ${
        work &&
        place(
          'production',
          'Production',
          session.workspace?.home ?? '#/work/home',
          html`<b class="navigation-count" data-work-unread${unread ? nothing : html` hidden`}>${unread}</b>`,
        )
      }
    </nav></details>`;
};

/**
 * Draws the member's own menu: who they act as, a choice of identity, and grouped links. Some
 * links depend on the session, and a condition that is not met puts a false or empty value in the
 * group.
 */
const memberMenu = (session: Session, savedHref: string): Markup => {
  const { navigation, profile } = session;
  const identities = navigation?.identities ?? [];
  // Stays undefined if no identity matches. The heading then falls back to the display name, then
  // to the username, and the line below reads "Personal account".
  const acting = identities.find(({ value }) => value === navigation?.actingAs);
  const place = (label: string, href: string, count: Markup = nothing) => html`<a href="${href}">${label}${count}</a>`;
  const group = (title: string, ...places: Value[]) => html`<section><h3>${title}</h3>${places}</section>`;
  // The select appears from two identities on, as a single one leaves nothing to choose. Its error
  // line comes with it, so code that reports a failed switch finds that line just when the select
  // is there.
  return html`<details class="navigation-account navigation-member"><summary>Account @${profile?.username}</summary>
    <div class="navigation-panel">
      <p class="navigation-identity">Acting as <strong>${acting?.name ?? profile?.display_name ?? profile?.username}</strong>
        <small>${acting?.authority ?? 'Personal account'}</small></p>
      ${
        identities.length > 1 &&
        html`<label>Publishing identity<select data-navigation-identity>${identities.map(
          ({ value, name }) =>
            html`<option value="${value}"${value === navigation?.actingAs ? html` selected` : nothing}>${name}</option>`,
        )}</select></label><p class="form-error" data-navigation-error role="alert"></p>`
      }
      ${group(
        'Your activity',
        place('Saved shows', savedHref),
        place('Your participation', '#/participation', shellCount(session.participationChanges)),
      )}
      ${group(
        'Work',
        place('Apply for open work', '#/work/opportunities'),
        place('Work inquiries', '#/inquiries'),
        shellAccess(session).work && place('Show results', '#/work/measurements?tab=shows'),
        (navigation?.cityOperations || navigation?.cityPending) && place('Cities & operators', '#/work/cities'),
      )}
      ${group(
        'Settings & support',
        place('Account & settings', '#/settings'),
        place('Scene & publishing identity', '#/context'),
        place('Access & invitations', '#/access'),
        place('Your private cases', '#/cases'),
        place('Your private reviews', '#/reviews'),
        place('Measurement & page feedback', '#/measurements/preferences'),
      )}
      <button type="button" class="text-button" data-action="logout">Sign out</button>
    </div></details>`;
};

/**
 * Puts the account area together from the session: sign-in links for a visitor; scene, switcher,
 * notifications and menu for a member. It returns markup and binds nothing, so the buttons rely on
 * a handler for their data-action.
 */
export const accountMarkup = (
  session: Session,
  {
    entry = false,
    savedHref = '#/saved',
    view = 'community',
    communityHref = '#/shows',
    notificationActive = false,
  }: Menu = {},
): Markup => {
  // Comes before anything about a member is read. On a page with its own sign-in, entry leaves the
  // area empty.
  if (!session.user)
    return entry
      ? nothing
      : html`<button type="button" class="text-button" data-action="signin">Sign in</button><a class="pill primary" href="#/join">Join K.X</a>`;
  // At zero the count is hidden but stays in the markup, and the word "unread" for screen readers
  // is left out. With 3 unread, they hear the number followed by that word.
  const unread = badgeCount(session.notificationCounts?.unread);
  return html`<a class="active-scene" href="#/context">${session.navigation?.sceneName ?? 'Morvane Valley'}</a>
    ${switcher(session, view, communityHref)}
    <a class="header-notifications" href="#/notifications" title="Notifications"${current(notificationActive)}>${bell}<span>Notifications</span>
      <b data-notification-count${unread ? nothing : html` hidden`}>${unread}</b>${unread > 0 && html`<span class="sr-only"> unread</span>`}</a>
    ${memberMenu(session, savedHref)}`;
};
