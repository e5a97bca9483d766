/** The frame around every page: the section tabs, the account area, and the skeleton of a page that is loading. */
import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import { fill, html, type Markup, nothing } from '../kit/markup.ts';
import { moveTabIndicator } from '../kit/page/motion.ts';
import { readAddress } from '../kit/places.ts';
import { queryOf, scopedReturn, tabIcon, withReturn } from '../kit/return-links.ts';
import type { State } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { badgeCount } from '../kit/widgets/badges.ts';
import { accountMarkup } from './account-menu.ts';
import { beginsWith, takeApart } from './addresses.ts';
import { communityDestinations, pageFacts, type Tab } from './pages.ts';

/** The elements of the account area that get the focus back after it was drawn again. */
const focusable = [
  '.active-scene',
  '.navigation-workspace summary',
  '.header-notifications',
  '.navigation-member summary',
];

/**
 * The functions are called again at every sync, and the session is read from `state` each time, so
 * replacing `state.session` is enough for the next sync to show it.
 */
interface PageFrameOptions {
  state: State;
  /** The tab that the current page was opened from. */
  currentTab(): string | undefined;
  communityReturn(): string;
  feedBadge(count: unknown): void;
}

/**
 * Looks up both containers once, so they must be in the document before this is called, and must
 * not be replaced later.
 */
export const createPageFrame = ({ state, currentTab, communityReturn, feedBadge }: PageFrameOptions) => {
  const account = document.getElementById('account-nav') as HTMLElement;
  const tabs = document.getElementById('community-nav') as HTMLElement;
  // The markup last filled in, as text. It stays old while a redraw is held back, so the next sync
  // still finds a difference and catches up.
  let drawnAccount = '';

  const syncCommunityShell = (): void => {
    const { hash } = location;
    const { page } = takeApart(hash);
    const savedHref = withReturn('#/saved', scopedReturn(hash, '#/shows'));
    const markup = accountMarkup(state.session, {
      entry: !pageFacts(page).signIn,
      savedHref,
      view: ['admin', 'integrations', 'records'].includes(page) ? 'admin' : isCrewHQ(page) ? 'production' : 'community',
      communityHref: communityReturn(),
      notificationActive: beginsWith(hash, 'notifications settings/notifications'),
    });
    const actor = state.session.user?.id ?? '';
    const text = markup.toString();
    // An open menu is kept only for the same person. When somebody else signs in or the member
    // signs out, the actor differs and the area is drawn again even with a menu open, so nobody
    // sees the menu of the member before.
    const inUse = account.dataset.actor === actor && account.querySelector('details[open]');
    if (text !== drawnAccount && !inUse) {
      const focused = focusable.find((place) => document.activeElement?.matches(place));
      fill(account, markup);
      account.parentElement?.classList.toggle('of-member', Boolean(state.session.user));
      drawnAccount = text;
      if (focused) account.querySelector<HTMLElement>(focused)?.focus({ preventScroll: true });
    }
    // Set after the comparison above. If it came earlier, every change of member would look like
    // the same person.
    account.dataset.actor = actor;
    // Needed when an open menu was left alone: its links to the saved shows still get the return
    // address of the current page.
    for (const link of account.querySelectorAll('a[href="#/saved"], a[href^="#/saved?"]'))
      link.setAttribute('href', savedHref);
  };

  const drawTabs = (active: string): void => {
    // Measured before the tabs are filled again, as that replaces the old active link. On the
    // first draw there is none, and this is undefined.
    const from = tabs.querySelector('.active')?.getBoundingClientRect();
    // Remembers the key of the tab, not its element, which does not survive the redraw. If the
    // focus is elsewhere, nothing is remembered and the redraw does not take it.
    const focused = tabs.contains(document.activeElement)
      ? (document.activeElement as HTMLElement).dataset.communityTab
      : undefined;
    const unread = badgeCount(state.session.unreadFollowPosts);
    // `header` compares with this to decide whether the tabs need drawing again.
    tabs.dataset.section = active;
    fill(
      tabs,
      html`${(Object.entries(communityDestinations) as [Tab, string][]).map(
        ([key, label]) =>
          html`<a href="#/${key}" data-community-tab="${key}"${key === active ? html` class="active" aria-current="page"` : nothing}>${tabIcon(key)}<span>${label}</span>${
            key === 'feed' &&
            html`<b class="feed-unread" data-feed-unread aria-hidden="true"${unread ? nothing : html` hidden`}>${unread}</b>`
          }</a>`,
      )}`,
    );
    moveTabIndicator(tabs, from);
    if (focused) tabs.querySelector<HTMLElement>(`[data-community-tab="${focused}"]`)?.focus({ preventScroll: true });
  };

  /** Updates the frame for the current address and session. */
  const header = (): void => {
    const admitted = isAdmitted(state.session);
    const { page, segments } = takeApart(location.hash);
    const member = readAddress('profile/:member', segments)?.places.member;
    document.body.classList.toggle('community-gated', !admitted);
    document.body.classList.toggle('crew-hq', admitted && isCrewHQ(page));
    syncCommunityShell();
    // The check for undefined matters: a visitor has no username, and on `#/shows` there is no
    // member in the address, so the two would be equal and "My page" would be highlighted.
    const own = member !== undefined && member === state.session.profile?.username;
    // The tab the page was opened from wins, then the reader's own profile, then the row of the
    // page, then Scene. For example, `#/profile/ines.k` without a current tab highlights "My page"
    // for ines.k and Scene for everybody else.
    const active = currentTab() ?? (own ? 'me' : (pageFacts(page).tab ?? 'search'));
    // Moving within one section keeps the tab elements as they are. The unread count can change
    // meanwhile, so the badge is updated separately on each call.
    if (tabs.dataset.section !== active) drawTabs(active);
    feedBadge(state.session.unreadFollowPosts);
  };

  return { header, syncCommunityShell };
};

/** Which skeleton is shown for which addresses, given by their first segments. */
const layouts: [layout: string, cells: number, at: string][] = [
  ['tiles', 6, 'feed search people bands galleries'],
  ['book', 1, 'book wallet benefit'],
  ['profile', 1, 'me profile'],
  ['sheet', 1, 'production work/:area/:show/sheet'],
];

/**
 * For shows, the query decides and not the path, which is why this is no row in `layouts`.
 */
const isCalendar = (hash: string): boolean =>
  beginsWith(hash, 'work/$') || (beginsWith(hash, 'shows') && queryOf(hash).get('view') === 'calendar');

/** The skeleton of a page that is loading. */
export const loadingPage = (hash: string): Markup => {
  const { page } = takeApart(hash);
  // The calendar is tried first, then the first matching row counts. `#/shows?view=calendar` gets
  // 14 cells, `#/wallet` gets the single cell of the book, and plain `#/shows` matches no row and
  // gets 4 rows.
  const [layout, cells] = isCalendar(hash)
    ? ['calendar', 14]
    : (layouts.find(([, , at]) => beginsWith(hash, at)) ?? ['rows', 4]);
  // Screen readers get only the sentence in the status; the empty shapes are hidden from them.
  return html`<div class="kx-loading-layout" role="status" data-loading-layout="${layout}"><span class="sr-only">Opening ${
    isCrewHQ(page) ? 'Crew HQ' : 'page'
  }…</span><div class="kx-loading-title" aria-hidden="true"></div><div class="kx-loading-body" aria-hidden="true">${Array.from(
    { length: cells },
    () => html`<i></i>`,
  )}</div></div>`;
};
