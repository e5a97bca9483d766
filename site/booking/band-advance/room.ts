/** The band advance panel, under the booking page of the operations desk and under the show day. */

import { showInContext } from '../../crew/shared/show-context.ts';
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ArtistShowTools } from './artist-show-tools.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    artistShowTools: ArtistShowTools;
  }
}

const forms = '[data-band-advance]';

export const openRoom: OpenRoom = (shell) => {
  const tools = () => shell.screen('artistShowTools');
  return {
    name: 'band advance',
    screens: { artistShowTools: async () => (await import('./artist-show-tools.ts')).createArtistShowTools(shell) },
    guarded: [forms],
    forms: [deferredForm(forms, async () => (await tools().ready()).form)],
    steps: [
      { at: 'leaving', name: 'band advance', run: () => tools().current()?.leave() },
      {
        at: 'drawn',
        name: 'band advance',
        async run({ root, visit }) {
          const { page, id, section = 'booking', hash } = visit;
          const isWanted =
            page === 'show-day' || (page === 'operations' && ['booking', 'production'].includes(section));
          // Crew who only work the show are not asked about its bands.
          if (!visit.actor || !id || !isWanted || showInContext(visit)?.rights?.manage === false) return;
          const panel = await tools().ready();
          if (location.hash === hash && !root.querySelector('[data-band-advance-slot]'))
            await panel.mountShow(root, id);
        },
      },
    ],
  };
};
