/** The first page of the Admin Desk: the dashboard, with polling, or the board of the review queues. */

import { statusOf } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { stack } from '../../kit/parts.ts';
import { readAddress } from '../../kit/places.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type LivePage, liveLine, livePage } from '../../kit/sync/live-page.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import { countsIn, leadsOnTo } from '../staff-desk-shell.ts';
import { dashboardContent } from './dashboard.ts';
import { rememberStaffProgress, updateReviewBoard } from './review-board.ts';
import './overview.css';

export type StaffOverview = ReturnType<typeof createStaffOverview>;

/**
 * The page, the comparison and the redraw share this function. If one of them built its markup
 * differently, the comparison would report changes that are not there or miss real ones.
 */
const contentOf = ({ deskOverview }: AdminOverview): Markup =>
  deskOverview ? dashboardContent(deskOverview) : nothing;

/**
 * `page` keeps the overview in `shown`, `mount` begins polling from it once the markup is in the
 * document, and `stop` ends that.
 */
export const createStaffOverview = (shell: ScreenHelpers) => {
  let shown: AdminOverview | undefined;
  let live: LivePage<AdminOverview> | undefined;

  // Registered once for the screen and not per visit. Away from the page it does nothing: there is
  // no board to update, and `live` is undefined after `stop`.
  document.addEventListener('kx-staff-queues-changed', () => {
    updateReviewBoard(document, shell.state.session.approvalCounts);
    void live?.check();
  });

  // Compares each answer with the one already drawn, starting from `first`, so the page is not
  // redrawn for an equal snapshot.
  const follow = (around: HTMLElement, dashboard: HTMLElement, first: AdminOverview) =>
    livePage(around, {
      every: 20_000,
      shown: first,
      async load() {
        const next = await shell.api<AdminOverview>('/admin/overview');
        // The answer may arrive after the reader has left, and must not then change the status of
        // another page.
        if (around.isConnected) shell.updateLiveStatus(countsIn(next));
        return next;
      },
      // Redraw for ages and the snapshot time only when their text changes.
      compare: (next) => `${contentOf(next)}`,
      // Without a desk overview the page has a different form, which the dashboard element cannot
      // hold, so the whole page is rendered.
      draw: (next) => (next.deskOverview ? redraw(dashboard, contentOf(next)) : shell.render({ again: 'read' })),
      news: 'drawn',
      // A lost session or missing permission will not mend by trying again. Other failures,
      // including those without a status, keep the last snapshot and the retry button.
      ends: (failure) => [401, 403].includes(statusOf(failure) ?? 0),
      async ended() {
        // A failed refresh is ignored, because the page must be rendered anew in either case.
        await shell.refresh().catch(() => {});
        await shell.render();
      },
      texts: {
        down: 'Could not refresh. Last successful snapshot stays visible. ',
        retry: 'Retry now',
        ended: nothing,
      },
    });

  return {
    async page(visit: Visit, asked: Promise<AdminOverview>): Promise<Markup> {
      const overview = await visit.fresh(asked);
      const tab = readAddress('admin/:tab', visit.segments)?.places.tab;
      const landing = leadsOnTo(overview, tab, visit.hash);
      if (landing) visit.redirect(landing);
      shown = overview;
      const dashboard = html`<div class="staff-dashboard" data-staff-dashboard>${contentOf(overview)}</div>`;
      return shell.staffFrame(
        'overview',
        overview.deskOverview
          ? stack([liveLine(), dashboard])
          : (await import('../console/older-overview.ts')).olderOverview(overview),
      );
    },

    // The older overview has no dashboard element, so it is remembered for the board but not
    // polled. The parent is watched because it also holds the live line.
    mount(root: HTMLElement): void {
      rememberStaffProgress(root, shell.userId());
      const dashboard = root.querySelector<HTMLElement>('[data-staff-dashboard]');
      if (dashboard?.parentElement && shown) live = follow(dashboard.parentElement, dashboard, shown);
    },

    stop(): void {
      live?.stop();
      // Cleared so that a later queue event does not check a page that has ended.
      live = undefined;
    },
  };
};
