/** Page addresses: takes them apart, finds their route, and replaces old ones. */
import { decoded, path } from '../kit/answers.ts';
import { readAddress } from '../kit/places.ts';
import { calendarShowRoute, pathOf, queryOf, sceneShowSearchRedirect } from '../kit/return-links.ts';
import type { Route, RouteParts } from '../kit/room.ts';
import type { Session } from '../records/session-records.ts';

export interface Address extends RouteParts {
  segments: string[];
  query: URLSearchParams;
}

/** Splits an address into its decoded segments and its query. */
export const takeApart = (hash: string): Address => {
  const at = hash.indexOf('?');
  const way = (at < 0 ? hash : hash.slice(0, at)).replace(/^#?\/?/, '');
  const segments = way.split('/').map(decoded);
  const page = segments[0] || 'shows';
  return {
    page,
    segments: segments[0] ? segments : [page],
    query: new URLSearchParams(at < 0 ? '' : hash.slice(at + 1)),
  };
};

/** The page of the show that is named by a shareable address, `/community/show/<id>`. */
export const sharedPage = (): string | undefined => {
  const show = /^\/community\/show\/([^/]+)$/.exec(location.pathname)?.[1];
  return show && path`#/event/${decoded(show)}`;
};

/** Whether an address starts with one of these beginnings, which are separated by spaces. `*` matches every address. */
export const beginsWith = (hash: string, beginnings = ''): boolean => {
  const { segments } = takeApart(hash);
  return beginnings.split(' ').some((path) => path === '*' || (path && readAddress(path, segments) !== undefined));
};

/** The route that matches an address most closely, among those that `serves` allows. */
export const findRoute = (
  routes: readonly Route[],
  segments: readonly string[],
  serves: (route: Route) => boolean,
): Route | undefined => {
  let found: Route | undefined;
  let best = -1;
  for (const route of routes) {
    const score = readAddress(route.path, segments)?.score;
    if (score === undefined || score <= best || !serves(route)) continue;
    found = route;
    best = score;
  }
  return found;
};

/* ---- Addresses that moved ---- */

const everyShowAdmin = (session: Session): boolean =>
  (session.user?.permissions ?? []).some(({ capability, event_id }) => capability === 'admin' && event_id === '*');

/** Tabs of a show's sheet that are separate pages now. */
const sheetTabs = new Map<string, (show: string) => string>([
  ['run-of-show', (show) => path`#/operations/${show}/schedule`],
  ['logistics', (show) => path`#/operations/${show}/crew`],
  ['closeout', (show) => path`#/work/closeout/show/${show}`],
  ['week', (show) => path`#/show-day/${show}`],
]);

const exactly = (from: string, to: string) => (hash: string) =>
  hash === from || hash.startsWith(`${from}?`) ? to + hash.slice(from.length) : undefined;
const beginning = (from: string, to: string) => (hash: string) =>
  hash.startsWith(from) ? to + hash.slice(from.length) : undefined;

interface Moved {
  to(hash: string, session: Session): string | undefined;
  /** Deletes what the history entry remembers about the old page. */
  forgets?: boolean;
}

/** The rules apply in this order, each to the address that the ones before it have produced. */
export const moved: readonly Moved[] = [
  { to: (hash) => sceneShowSearchRedirect(hash) || undefined },
  { to: calendarShowRoute },
  {
    to(hash) {
      if (pathOf(hash) !== '#/assignments') return undefined;
      const search = queryOf(hash);
      search.set('offers', '1');
      return `#/work/assignments?${search}`;
    },
  },
  { to: exactly('#/work/closeout/archive', '#/archive') },
  { to: exactly('#/work/door', '#/admin/door') },
  { to: (hash) => (hash.startsWith('#/admin/members/staff-access') ? '#/admin/access' : undefined) },
  {
    to: (hash, session) =>
      hash.split('?')[0] === '#/admin/access' && !everyShowAdmin(session) ? '#/admin/members' : undefined,
  },
  { to: beginning('#/work/cases', '#/admin/inbox'), forgets: true },
  { to: beginning('#/feedback', '#/cases'), forgets: true },
  {
    to: (hash) => {
      const band = /^#\/work\/staff\/reference-band\/([^/]+)$/.exec(hash)?.[1];
      return band && `#/work/directory/band/${band}`;
    },
    forgets: true,
  },
  {
    to(hash) {
      const { segments } = takeApart(hash);
      const budget = readAddress('work/show/:show/budget', segments)?.places;
      if (budget) return path`#/operations/${budget.show}/budget`;
      const sheet = readAddress('work/show/:show/sheet/:tab', segments)?.places;
      return sheet && sheetTabs.get(sheet.tab)?.(sheet.show);
    },
    forgets: true,
  },
];
