/** The shows room: finding shows, keeping them, and what people feel about them. */
import type { OpenRoom, ScreenHelpers, Step } from '../kit/room.ts';

const steps = (shell: ScreenHelpers): Step[] => {
  let clockRuns = false;
  return [
    {
      at: 'drawn',
      place: 20,
      name: 'show clocks',
      async run({ root }) {
        if (clockRuns || !root.querySelector('[data-public-show-clock]')) return;
        clockRuns = true;
        (await import('./public-show-status.ts')).mountPublicShowClock();
      },
    },
    {
      at: 'drawn',
      place: 90,
      name: 'reactions',
      async run({ root }) {
        if (root.querySelector('[data-reaction-type]'))
          await (await import('./reaction-bars.ts')).mountPageReactions(shell, root);
      },
    },
    {
      at: 'status',
      place: 20,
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

export const openShowsRoom: OpenRoom = (shell) => ({
  name: 'shows',
  actions: {
    save: async (button) => (await import('./toggles.ts')).toggleSave(shell, button),
    follow: async (button) => (await import('./toggles.ts')).toggleFollow(shell, button),
  },
  listeners: [
    {
      on: 'click',
      place: 20,
      hook: '[data-react]',
      run: async (button) => (await import('./toggles.ts')).toggleReaction(shell, button),
    },
  ],
  steps: steps(shell),
});
