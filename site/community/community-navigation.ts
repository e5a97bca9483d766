/**
 * Remembers how the member came to each page: which page they opened it from, which tab it belongs to, and where they
 * were on the pages they left. Links back lead there.
 */

import { type Markup, nothing } from '../kit/markup.ts';
import type { CardOrigin } from '../kit/page/card-origin.ts';
import { capturePagePosition, type PagePosition } from '../kit/page/page-position.ts';
import { calendarReturn, pageBackLink, pathOf, returnFrom } from '../kit/return-links.ts';
import { beginsWith, takeApart } from './addresses.ts';
import { backLabel, pageFacts, tabNames } from './pages.ts';

const pageKind = (hash: string): string => takeApart(hash).page;

/** Whether an address is the main page of a section tab, with or without filters. */
export const isCommunityTab = (hash: string): boolean =>
  pathOf(hash) === '#/search/content' || (tabNames.has(pageKind(hash)) && !beginsWith(hash, ':page/:record'));

interface Entry {
  hash: string;
  /** The tab that the page belongs to, or the empty text. */
  tab: string;
  /** The page it was opened from, or the empty text. */
  parent: string;
}

const entryInHistory = (): Entry | undefined => history.state?.kxCommunity;

const keepInHistory = (entry: Entry | undefined): void =>
  history.replaceState({ ...history.state, kxCommunity: entry }, '');

export type CommunityNavigation = ReturnType<typeof createCommunityNavigation>;

export const createCommunityNavigation = (main: HTMLElement, tabBar: HTMLElement) => {
  let actor: string | undefined;
  let current: Entry | undefined;
  const entries = new Map<string, Entry>();
  const places = new Map<string, PagePosition>();
  const tabRoutes = new Map<string, string>();
  /**
   * The card from which each page was last opened, by the addresses of both pages. `undefined` if no card was pressed,
   * as with the browser's Forward button.
   */
  const origins = new Map<string, CardOrigin | undefined>();
  const pair = (opened: string, from: string) => `${opened} ${from}`;
  const backTo = (hash: string) => pair('return', hash);
  /** The card with the link that was just followed. The address is about to change. */
  let leaving: { from: string; to: string; origin: CardOrigin | undefined } | undefined;
  /** The tab or link back that was just pressed. The address is about to change. */
  let pressed: { to: string; tab: string } | undefined;

  const keepEntry = (entry: Entry): void => {
    current = entry;
    entries.set(entry.hash, entry);
    keepInHistory(entry);
  };

  /** Remembers the position on the current page, and its address as the last one of its tab. */
  const record = (hash: string): void => {
    places.set(hash, capturePagePosition(main, { anchor: false }));
    const marked = tabBar.querySelector<HTMLElement>('[aria-current]')?.dataset.communityTab;
    if (marked === pageKind(hash) && isCommunityTab(hash)) tabRoutes.set(marked, hash);
  };

  const go = (to: string, tab = ''): void => {
    pressed = { to, tab };
    location.hash = to;
  };

  const keepOrigin = (hash: string, previous: string): void => {
    const origin = leaving?.from === previous && leaving.to === hash ? leaving.origin : undefined;
    origins.set(pair(hash, previous), origin);
    if (returnFrom(hash) === previous) origins.set(backTo(previous), origin);
    leaving = undefined;
  };

  return {
    /** Forgets everything when another member has signed in or out. */
    setActor(id: string): void {
      const changed = actor !== undefined && actor !== id;
      actor = id;
      if (!changed) return;
      current = leaving = pressed = undefined;
      for (const memory of [entries, places, tabRoutes, origins]) memory.clear();
      keepInHistory(undefined);
    },

    /** Called when the address has changed. Returns `true` when the member comes back to a page they had left. */
    route(hash: string, previous: string): boolean {
      keepOrigin(hash, previous);
      const asked = pressed?.to === hash ? pressed : undefined;
      pressed = undefined;
      const visited = entryInHistory();
      if (visited?.hash === hash) {
        current = visited;
        return true;
      }
      const from = current?.hash === previous && previous.startsWith('#/') ? current : undefined;
      const returning =
        places.has(hash) &&
        (asked !== undefined || origins.get(pair(previous, hash)) !== undefined || returnFrom(previous) === hash);
      // People return to a page from its editor, so the editor does not count as the place it was opened from.
      const wasEdited = previous.includes('-edit/');
      const seen = wasEdited && [...entries.values()].findLast((entry) => pathOf(entry.hash) === pathOf(hash));
      const known = returning ? entries.get(hash) : seen || undefined;
      const opened =
        !asked && !wasEdited && (pageFacts(pageKind(hash)).fallbackTab || calendarReturn(hash) === previous);
      const parent = known?.parent || (opened && from?.hash) || '';
      const tabOf = (entry: Entry) => {
        const kind = pageKind(entry.hash);
        return entry.tab || (tabNames.has(kind) ? kind : pageFacts(kind).fallbackTab);
      };
      const tab = asked?.tab || known?.tab || (parent && from && tabOf(from)) || '';
      keepEntry({ hash, tab, parent });
      return returning;
    },

    record,

    /** Changes the address of the current page. With `push`, this is a new step in the browser's history. */
    readdress(hash: string, push = false): void {
      if (push) record(location.hash);
      current = { tab: '', parent: '', ...current, hash };
      entries.set(hash, current);
      if (push) history.pushState({ kxCommunity: current }, '', hash);
      else history.replaceState({ ...history.state, kxCommunity: current }, '', hash);
    },

    /** Opens a section where the member left it. If they are already in it, its main page opens. */
    tab(key: string): void {
      const isThere = isCommunityTab(location.hash) && pageKind(location.hash) === key;
      go((!isThere && tabRoutes.get(key)) || `#/${key}`, key);
    },

    back(href: string): void {
      if (calendarReturn(location.hash) === href && current?.parent === href) history.back();
      else go(href);
    },

    /** The link back at the top of a page that was opened from another one. */
    breadcrumb(): Markup {
      const { hash } = location;
      const kind = pageKind(hash);
      const parent = current?.parent;
      const calendar = calendarReturn(hash);
      if (calendar && ['event', 'archive', 'staff-show'].includes(kind))
        return pageBackLink(calendar, 'Calendar', { contextual: parent === calendar });
      const tab = pageFacts(kind).fallbackTab;
      if (!tab) return nothing;
      if (parent) {
        const from = pageKind(parent);
        const name = backLabel(from) ?? (pageFacts(from).fallbackTab ? from : 'previous page');
        return pageBackLink(parent, name, { contextual: true });
      }
      return pageBackLink(`#/${tab}`, kind === 'event' ? 'All shows' : (tabNames.get(tab) as string));
    },

    currentTab: (): string | undefined => current?.tab || undefined,
    hasParent: (href: string): boolean => current?.parent === href,
    /** The position on a page that the member left. */
    position: (hash: string): PagePosition | undefined => places.get(hash),
    capture(from: string, to: string, origin: CardOrigin | undefined): void {
      leaving = { from, to, origin };
    },
    returnOrigin: (from: string, to: string): CardOrigin | undefined =>
      origins.get(pair(from, to)) ?? (returnFrom(from) === to ? origins.get(backTo(to)) : undefined),
  };
};
