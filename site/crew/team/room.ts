/** The editors of a show, and which of them may assign its work. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowTeamUI } from './show-team.ts';

/**
 * Adds this screen to the shared list of screens, so that `shell.screen('showTeam')` has the right
 * type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    showTeam: ShowTeamUI;
  }
}

/**
 * Matches both forms of the page, since one handler sends them and both are guarded.
 */
const teamForms = '[data-team-add], [data-team-remove]';

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is asked for when it is used and not while the room opens. Its code
  // is imported on demand.
  const team = () => shell.screen('showTeam');
  return {
    name: 'show team',
    screens: { showTeam: async () => (await import('./show-team.ts')).createShowTeam(shell) },
    routes: [
      route({
        path: 'work/show-team/:show',
        screen: 'showTeam',
        catalogue: 'none',
        draw: (visit) => team().call('teamPage', visit),
      }),
    ],
    guarded: [teamForms],
    forms: [deferredForm(teamForms, async () => (await team().ready()).form)],
    listeners: [
      { on: 'input', hook: '[data-team-search]', run: (field) => team().call('find', field as HTMLInputElement) },
    ],
  };
};
