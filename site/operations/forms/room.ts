/** The desk's forms and download buttons, on any page or dialog. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { renderAround } from '../shared/desk-hosts.ts';

/** The run of show has an autosave, and forms marked `data-own-post` are sent by their own code. */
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
