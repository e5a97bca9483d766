/** Starts a catalogue sync from the Admin Desk, and reports when it has finished. */

import { isRefusal } from '../../kit/answers.ts';
import { drawAfterWrite, sendPress } from '../../kit/forms/after-write.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ProviderKey, RunAnswer, SyncStatus } from '../../records/integration-records.ts';

type Shell = Pick<ScreenHelpers, 'api' | 'render' | 'refresh' | 'toast'>;

export const runRoute = (kind: ProviderKey): string => `/admin/sync-${kind === 'ticket' ? 'shows' : kind}`;

const watches = loadGuard();

/**
 * Polls for about 15 minutes; after a failed poll it simply continues. It ends silently outside the Admin Desk, when
 * the right is gone, or when a newer one starts.
 */
export const watchCatalog = async (shell: Shell, kind: ProviderKey): Promise<void> => {
  const isNewest = watches.begin();
  const isWanted = () => isNewest() && location.hash.startsWith('#/admin');
  for (let checks = 0; checks < 225; checks++) {
    await new Promise((resolve) => setTimeout(resolve, 4000));
    if (!isWanted()) return;
    const status = await shell.api<SyncStatus>('/admin/sync-status').catch((failure: unknown) => {
      if (isRefusal(failure)) watches.drop();
      return undefined;
    });
    if (!isWanted()) return;
    const { job, message } = status?.[kind === 'ticket' ? 'ticketTailor' : kind] ?? {};
    if (!status || job?.running) continue;
    const finished =
      kind === 'instagram'
        ? 'Instagram refresh finished.'
        : 'Refresh finished. Check show + roster syncing for the result.';
    await drawAfterWrite(shell, { message: job?.lastError || message || finished, session: true });
    return;
  }
};

/** Handles buttons such as `sync-instagram`. */
export const requestSync = (shell: Shell, button: HTMLElement, kind: ProviderKey): Promise<void> =>
  sendPress(button, shell, {
    send: () => shell.api<RunAnswer>(runRoute(kind), 'POST', {}),
    saved({ message, queued }) {
      shell.toast(message);
      if (queued) void watchCatalog(shell, kind);
    },
  });
