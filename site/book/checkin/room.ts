/** The member's side of the door: their check-in code, from whichever page offers it. */
import { copyText } from '../../kit/page/copy.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { createCheckinUI } from './community-checkin.ts';

export const openRoom: OpenRoom = (shell) => {
  const checkin = createCheckinUI(shell);
  return {
    name: 'check-in',
    actions: {
      'member-code': ({ dataset }, { isTrusted }) =>
        checkin.memberCode(dataset.id ?? '').catch((failure) => {
          // The check-in page presses its own button on arrival. If that fails, no error is needed: the button is still
          // there.
          if (isTrusted) throw failure;
        }),
      async 'copy-code'({ dataset }) {
        const isCopied = await copyText(dataset.code ?? '');
        shell.toast(isCopied ? 'Code copied.' : 'Could not copy the code. Read it out to the door instead.');
      },
    },
    listeners: [{ on: 'click', hook: '[data-checkin-done]', run: () => shell.dialog.close() }],
    steps: [{ at: 'dialogClosed', name: 'check-in code', run: checkin.closed }],
  };
};
