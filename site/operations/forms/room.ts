/** The desk's forms and download buttons, on whichever page or dialog they stand. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { renderAround } from '../shared/desk-hosts.ts';

/** The run of show saves itself, and so does a form marked `data-own-post`. */
const posted = '[data-agency-form]:not([data-own-post], [data-ros-id] *)';

export const openRoom: OpenRoom = (shell) => ({
  name: 'agency forms',
  guarded: [posted, '[data-new-roster-dialog]'],
  forms: [deferredForm(posted, async () => (await import('./desk-post.ts')).deskPost(shell))],
  listeners: [
    {
      on: 'click',
      hook: '[data-agency-asset], [data-agency-receipt]',
      run: async (button) => (await import('./downloads.ts')).fetchFile(shell.api, button as HTMLButtonElement),
    },
    {
      on: 'click',
      hook: '[data-agency-refresh]',
      run: (button) => (renderAround(button) ?? shell.render)({ again: 'read' }),
    },
  ],
});
