/** Adds the frame to the pages of Crew HQ, and finds the show that each is about. */
import { decoded, path } from '../../kit/answers.ts';
import { built, type Markup } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import { inTime } from '../../kit/sync/poller.ts';
import { crewPageStyle } from '../crew-page-style.ts';
import type { DeskShow } from '../shared/crew-links.ts';
import { showRouteId } from '../shared/crew-pages.ts';
import { isCrewHQ } from '../shared/crew-routes.ts';
import { showInContext } from '../shared/show-context.ts';
import { mountWorkspaceChrome } from './crew-chrome.ts';
import { type CrewChromeOptions, isStaffPage, workspaceChrome } from './header.ts';

/**
 * The part of the site that a page takes its colour from. For members with a single section of the Admin Desk, such as
 * the crew at the door, that section belongs to their own work.
 */
const areaOf = (visit: Visit, root: HTMLElement): string => {
  if (!isCrewHQ(visit.page)) return '';
  return isStaffPage(visit) && !root.querySelector('[data-staff-single-route]') ? 'admin' : 'crew';
};

export const openChromeRoom: OpenRoom = ({ api, state, render }) => {
  let live: { root: HTMLElement; visit: Visit; life: AbortController } | undefined;

  const learnShow = async (visit: Visit, id: string | undefined): Promise<void> => {
    if (!id || showInContext(visit)) return;
    try {
      // The page waits for this, and may have a stored copy to show if there is no connection.
      showInContext(visit, await inTime(api<DeskShow>(path`/workspace/desk/show/${id}/navigation`), 15_000));
    } catch {
      // Without the show's rights, the page gets the tabs that every show has.
    }
  };

  const withShow = async (visit: Visit, page: Promise<Markup>): Promise<Markup> => {
    const named = showRouteId(visit, visit.query);
    // A show's own desk loads these facts itself. On other pages they are loaded in parallel with the page's records.
    const isOwnDesk = readAddress('work/show/:show', visit.segments) !== undefined;
    const beside = learnShow(visit, isOwnDesk ? undefined : named);
    const markup = await page.finally(() => beside);
    if (!named || isOwnDesk) await learnShow(visit, named || /data-work-event="([^"&]+)"/.exec(String(markup))?.[1]);
    return markup;
  };

  const optionsOf = (visit: Visit): CrewChromeOptions => {
    const { workspace, benefitsStaff, user } = state.session;
    const named = showRouteId(visit, visit.query);
    return {
      ...visit,
      ...(workspace && { desk: workspace }),
      benefitsStaff: Boolean(benefitsStaff),
      permissions: user?.permissions ?? [],
      show: showInContext(visit) ?? (named ? { id: named } : undefined),
    };
  };

  const sync = async (): Promise<void> => {
    if (!live) return;
    // If the code does not load, the next status update tries again.
    const links = await import('./access-links.ts').catch(() => undefined);
    if (live) links?.syncCrewAccess(live.root, built(workspaceChrome(optionsOf(live.visit))));
  };

  /** The desktop edition has sent or discarded edits of these shows, so the current page is outdated. */
  const follow = (shows: string[]): void => {
    if (!live || !shows.map(decoded).includes(showRouteId(live.visit))) return;
    void render({ again: 'read' });
  };

  return {
    name: 'crew chrome',
    pageStyle: crewPageStyle,
    steps: [
      {
        at: 'composing',
        place: 'last',
        name: 'show in context',
        run: ({ visit, page }) => (isCrewHQ(visit.page) ? withShow(visit, page) : undefined),
      },
      {
        at: 'leaving',
        name: 'crew chrome',
        run() {
          live?.life.abort();
          live = undefined;
        },
      },
      {
        at: 'framing',
        name: 'crew chrome',
        run({ root, visit }) {
          document.body.dataset.area = areaOf(visit, root);
          if (!isCrewHQ(visit.page) || !visit.actor) return;
          live = { root, visit, life: new AbortController() };
          mountWorkspaceChrome(root, optionsOf(visit), live.life.signal);
        },
      },
      {
        at: 'start',
        name: 'offline edits',
        run: () => document.addEventListener('kx-offline-synced', ({ detail }) => follow(detail)),
      },
      { at: 'status', name: 'crew access', run: sync },
      { at: 'session', name: 'crew access', run: ({ newActor }) => newActor || sync() },
    ],
  };
};
