/** The band advance panel, under the booking page of the operations desk and under the show day. */

import { showInContext } from '../../crew/shared/show-context.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { readAddress } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { ArtistShowTools } from './artist-show-tools.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    artistShowTools: ArtistShowTools;
  }
}

const forms = '[data-band-advance]';

/** The show of a page that needs this panel: a show's day, or two tabs of its operations desk. */
const showOf = ({ segments }: Visit): string | undefined => {
  const desk = readAddress('operations/:show/:tab?', segments)?.places;
  if (!desk) return readAddress('show-day/:show', segments)?.places.show;
  const { show, tab = 'booking' } = desk;
  return ['booking', 'production'].includes(tab) ? show : undefined;
};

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
          const show = showOf(visit);
          // Crew who only work the show may not see its bands' answers.
          if (!visit.actor || !show || showInContext(visit)?.rights?.manage === false || !navigator.onLine) return;
          const panel = await tools().ready();
          if (location.hash === visit.hash && !root.querySelector('[data-band-advance-slot]'))
            await panel.mountShow(root, show);
        },
      },
    ],
  };
};
