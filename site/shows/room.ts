/** The shows room: finding shows, keeping them, and what people feel about them. */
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
        // The shows page draws its badges as people search.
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
        // Once it is here nothing is waited for: a page that is drawn again has its counts from the start.
        bars ??= await import('../kit/widgets/reaction-bars.ts');
        await bars.mountPageReactions(shell.api, root);
      },
    },
    {
      // Back from a month that the empty calendar led to: the button that led there has the focus again.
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
      // The bare address of the community leads here; from now on it has a name that changes can build on.
      draw(visit) {
        if (!visit.hash.startsWith('#/shows')) return visit.redirect('#/shows');
        // The shows are asked for while the screen's code is still on its way.
        const catalog = shell.discoveryRequest<ShowDiscoveryCatalog>('/show-discovery');
        // Their failure is heard once the screen waits for them.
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
      // The only thing that can be wrong in them is a range of dates that ends before it starts.
      fieldOf: () => 'to',
    },
  ],
  actions: {
    save: async (button) => (await import('./toggles.ts')).toggleSave(shell, button),
    async follow(button) {
      // A page that opened without the catalogue does not know yet whom they follow.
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
