/** Where members are based. Members with work in Crew HQ are asked when they first open it. */
import { isCrewHQ } from '../../crew/shared/crew-routes.ts';
import { messageOf } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { html } from '../../kit/markup.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import { passableOffline } from '../shared/passed-gate.ts';
import { createBoroughStay } from './borough-stay.ts';
import looks from './geographical-intelligence.css?url';
import type { GeographyUI } from './geographical-intelligence.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    geography: GeographyUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const { state, screen } = shell;
  const stay = createBoroughStay(shell.api);
  /** Whether a member with work in Crew HQ is opening one of its pages. */
  const entersCrewHQ = ({ page }: Visit): boolean =>
    isCrewHQ(page) && Boolean(state.session.workspace?.available || state.session.user?.permissions.length);
  return {
    name: 'boroughs',
    screens: {
      geography: async () => (await import('./geographical-intelligence.ts')).createGeographyUI(shell, stay),
    },
    gates: [
      passableOffline({
        place: 20,
        async ask(visit) {
          const preference = entersCrewHQ(visit) && (await stay.unanswered(visit.actor));
          return preference ? screen('geography').call('question', preference) : undefined;
        },
        failed: (failure) =>
          html`<section class="kx-route-notice empty"><h1>Borough settings unavailable</h1><p role="alert">${messageOf(failure)}</p>
            <div class="actions"><button type="button" class="pill" data-action="page-retry">Try again</button><a class="pill" href="#/shows">Community</a></div></section>`,
      }),
    ],
    forms: [deferredForm('[data-borough-form]', async () => (await screen('geography').ready()).form)],
    steps: [
      {
        at: 'drawn',
        name: 'borough',
        run({ visit }) {
          // The question comes again the next time they open Crew HQ.
          if (!entersCrewHQ(visit)) stay.end();
        },
      },
    ],
    sheets: [{ href: looks }],
    guarded: ['#profile-borough-form'],
  };
};
