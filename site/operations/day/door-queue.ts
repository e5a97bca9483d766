/** Entries from the door wait in this tab until the server has them. */
import { messageOf, path } from '../../kit/answers.ts';
import { writeQueue } from '../../kit/sync/write-queue.ts';
import type { DoorAnswer, DoorPanelAction } from '../../records/show-day-records.ts';
import type { Line } from './arrivals.ts';

export const doorKey = (action: DoorPanelAction): string =>
  action.type === 'guest' ? `guest:${action.guest}` : action.operationId;

const receiptOf = ({ creditStatus, alreadyCheckedIn, already }: DoorAnswer): string => {
  if (creditStatus === 'reversed') return 'Original entry received; staff has since reversed its credit.';
  return alreadyCheckedIn || already ? 'Already admitted.' : 'Door activity synced.';
};

export type DoorQueue = ReturnType<typeof doorQueue>;

export const doorQueue = ({ api, show, isUp, changed }: Line) => {
  const queue = writeQueue<DoorPanelAction>({
    keyOf: doorKey,
    changed,
    // Keep a refused entry in the list: the status line soon shows the next guest.
    refused: 'marked',
    limit: 100,
    full: 'Sync or remove pending activity before adding more.',
  });
  const confirmed = new Set<string>();
  let said = '';
  /** The message for the last entry that arrived. It is cleared when the connection is lost. */
  let receipt = '';
  let isHeld = false;

  const say = (message: string): void => {
    [said, receipt] = [message, ''];
    changed();
  };

  const sync = async (): Promise<void> => {
    isHeld = false;
    await queue.flush({
      goesOn: () => !isHeld && isUp(),
      send: (action) => api<DoorAnswer>(path`/workspace/agency/show/${show}/door`, 'POST', action),
      accepted(action, answer) {
        if (action.type === 'guest') confirmed.add(action.guest);
        [said, receipt] = ['', receiptOf(answer)];
      },
      refused(_, message) {
        [said, isHeld] = [`One action needs review. ${message}`, true];
      },
      waits(message) {
        said = `Waiting to retry. ${message}`;
      },
    });
  };

  return {
    pending: () => queue.items().filter(({ error }) => error === undefined),
    refused: () => queue.items().filter(({ error }) => error !== undefined),
    isRunning: queue.isRunning,
    say,
    sync,
    isConfirmed: (guest: string): boolean => confirmed.has(guest),
    message: (): string =>
      queue.isRunning() ? 'Sending pending activity…' : said || (navigator.onLine ? receipt : ''),
    /** Call it when the connection is back. Entries behind a refused one wait until somebody has dealt with it. */
    resume: (): Promise<void> | undefined => (isHeld ? undefined : sync()),

    /** Returns `false` if the queue is full. */
    add(action: DoorPanelAction): boolean {
      try {
        said = navigator.onLine ? '' : 'Queued on this tab.';
        // A refused guest can be tried again.
        if (queue.find(doorKey(action))?.error) queue.remove(doorKey(action));
        queue.add(action);
      } catch (full) {
        say(messageOf(full));
        return false;
      }
      void sync();
      return true;
    },
    remove(key: string): void {
      if (queue.isRunning()) return;
      said = 'Removed pending action.';
      queue.remove(key);
    },
    dismiss(key: string): void {
      queue.remove(key);
      say('');
    },
  };
};
