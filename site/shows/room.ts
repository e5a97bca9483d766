/** The shows room: finding, saving and reacting to shows. */
import { queryOf, scopedReturn } from '../kit/return-links.ts';
import type { OpenRoom, ScreenHelpers, Step } from '../kit/room.ts';
import type { ShowDiscoveryCatalog } from '../records/show-answers.ts';
import type { ShowsUI } from './discovery/community-shows.ts';

declare module '../kit/room.ts' {
  interface Screens {
    shows: ShowsUI;
  }
}

const steps = (shell: ScreenHelpers): Step[] => {
  let clockRuns = false;
  let bars: typeof import('../kit/widgets/reaction-bars.ts') | undefined;
  return [
    {
      at: 'drawn',
      name: 'show clocks',
      async run({ root }) {
        // On the shows page, the badges are drawn while people search.
        if (clockRuns || !root.querySelector('[data-public-show-clock], .discovery')) return;
        clockRuns = true;
        (await import('./shared/public-show-status.ts')).mountPublicShowClock();
      },
    },
    {
      at: 'drawn',
      name: 'reactions',
      async run({ root }) {
        if (!root.querySelector('[data-reaction-type]')) return;
        // Load the code only once: a page that is redrawn has its counts from the start.
        bars ??= await import('../kit/widgets/reaction-bars.ts');
        await bars.mountPageReactions(shell.api, root);
      },
    },
    {
      // After Back from a month that the empty calendar suggested, the suggesting button gets the focus again.
      at: 'placing',
      place: 20,
      name: 'month jump',
      run({ root, from, to, returning, scroll }) {
        if (!returning || !scopedReturn(from, '#/shows') || !scopedReturn(to, '#/shows')) return undefined;
        const jump = root.querySelector<HTMLElement>('[data-action="sd-match-month"]');
        if (!jump || jump.dataset.month !== queryOf(from).get('month')) return undefined;
        scroll();
        jump.focus({ preventScroll: true });
        return true;
      },
    },
    {
      at: 'status',
      name: 'saves and follows',
      async run(result) {
        if (!('online' in result) || !shell.userId()) return;
        const asked = shell.state.requested.size > 0;
        const saved = document.querySelector('[data-page="me"] [data-saved-event]');
        if (!asked && !saved) return;
        const marks = await import('./live-marks.ts');
        if (asked) void marks.refreshPendingFollows(shell);
        if (saved) void marks.refreshSavedMarks(shell);
      },
    },
  ];
};

export const openRoom: OpenRoom = (shell) => ({
  name: 'shows',
  screens: {
    shows: async () => (await import('./discovery/community-shows.ts')).createShowsUI(shell),
  },
  routes: [
    {
      path: 'shows',
      screen: 'shows',
      catalogue: 'none',
      // The bare address of the community opens this page. It gets its own address, to which filters can be added.
      draw(visit) {
        if (!visit.hash.startsWith('#/shows')) return visit.redirect('#/shows');
        // Request the shows while the screen's code is still loading.
        const catalog = shell.discoveryRequest<ShowDiscoveryCatalog>('/show-discovery');
        // A failure is handled when the screen awaits the catalogue.
        catalog.catch(() => {});
        return shell.screen('shows').call('page', visit, catalog);
      },
    },
  ],
  forms: [
    {
      form: '[id^="show-discovery-"]',
      staysUnsaved: true,
      send: (form, data) => shell.screen('shows').call('submit', form, data),
      // The only possible error is a date range that ends before it starts.
      fieldOf: () => 'to',
    },
  ],
  actions: {
    save: async (button) => (await import('./toggles.ts')).toggleSave(shell, button),
    async follow(button) {
      // If the page opened without the catalogue, it does not know yet whom the member follows.
      await shell.loadCatalog();
      await (await import('./toggles.ts')).toggleFollow(shell, button);
    },
  },
  listeners: [
    {
      on: 'click',
      hook: '[data-react]',
      run: async (button) => (await import('./toggles.ts')).toggleReaction(shell, button),
    },
    {
      on: 'click',
      hook: '[data-action^="sd-"]',
      run: (button) => shell.screen('shows').call('action', button),
    },
    {
      on: 'click',
      hook: '[data-sd-open]',
      run: (button) => shell.screen('shows').call('filter', button),
    },
  ],
  steps: steps(shell),
});
