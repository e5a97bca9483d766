/** Private feedback to the staff, from any page with its button. Reports have a dialog of their own. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { PrivateFeedback } from './private-feedback.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    feedback: PrivateFeedback;
  }
}

export const openRoom: OpenRoom = (shell) => ({
  name: 'feedback',
  screens: { feedback: async () => (await import('./private-feedback.ts')).createPrivateFeedback(shell) },
  actions: {
    // The checks go in order: sign-in first, then reports, which belong to another screen. An
    // empty data-kind becomes undefined, so that feedback falls back to its default category,
    // suggestion.
    feedback({ dataset: { kind, id, body } }) {
      if (!shell.userId()) return shell.auth('signin');
      if (kind === 'report') return shell.screen('reports').call('report', id);
      return shell.screen('feedback').call('feedback', kind || undefined, id, body);
    },
  },
  forms: [deferredForm('#feedback-form', async () => (await shell.screen('feedback').ready()).form)],
  guarded: ['#feedback-form'],
  listeners: [
    {
      on: 'change',
      hook: '#feedback-form :is([name=kind], [name=target])',
      // Only category and target cause a redraw. Choosing a show or editing a credit does not,
      // since those fields are themselves what a redraw replaces.
      run: (field) => shell.screen('feedback').call('follow', field.closest('form') as HTMLFormElement),
    },
  ],
});
