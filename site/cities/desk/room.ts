/** The frame of the production desk and of a show's staff tools. The tools themselves are routes of other rooms. */
import { apiError } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { copyText } from '../../kit/page/copy.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { StaffOpsUI } from './staff-ops.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    staffOps: StaffOpsUI;
  }
}

/**
 * Draws the addresses below the desk's two prefixes that no tool's route has taken, such as
 * work/staff/nope. It throws before anything is requested.
 */
const unavailable = (): never => {
  throw apiError('This workspace link points to a tool that is unavailable.', 404);
};

/**
 * If copying fails, the status line shows the text itself, so that it can still be selected by
 * hand.
 */
const copy = async (button: HTMLElement): Promise<void> => {
  const text = button.dataset.cycleCopy ?? '';
  const said = (await copyText(text)) ? 'Copied.' : text;
  const line = button.parentElement?.querySelector('[role=status]');
  if (line) line.textContent = said;
};

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('staffOps');
  const controls = () => import('./tool-controls.ts');
  return {
    name: 'staff desk',
    screens: { staffOps: async () => (await import('./staff-ops.ts')).createStaffOpsUI(shell) },
    routes: ['work/staff', 'staff-show'].map((path) => ({ path, catalogue: 'none', draw: unavailable })),
    forms: [
      { form: '[data-staff-ops-filter]', staysUnsaved: true, send: (_, data) => desk().call('filter', data) },
      deferredForm('[data-staff-ops-form]', async () => (await desk().ready()).form),
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-staff-preview]',
        run: async (pressed) => (await controls()).showPreview(pressed as HTMLButtonElement, shell.api),
      },
      {
        on: 'click',
        hook: '[data-packet]',
        async run(pressed) {
          // This must stay ahead of the first await: loading the module takes time, and the press
          // would no longer count for the browser. A blocked window gives null, which
          // `printPacket` answers with a message.
          const sheet = window.open('', '_blank');
          try {
            await (await import('./print-packet.ts')).printPacket(pressed as HTMLButtonElement, sheet, shell.api);
          } catch (failure) {
            // `printPacket` closes the window after a failed request of its own. This covers a
            // module that could not be loaded, which would otherwise leave an empty window open.
            sheet?.close();
            throw failure;
          }
        },
      },
      { on: 'click', hook: '[data-cycle-copy]', run: copy },
    ],
    guarded: ['[data-staff-ops-form]'],
  };
};
