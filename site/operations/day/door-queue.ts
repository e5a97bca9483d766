/**
 * What the door does waits until the server has it: guests on the device, so that no reload loses them, and members in
 * this tab alone, since a code is never written to the device.
 */
import { messageOf, path } from '../../kit/answers.ts';
import { type Queued, type QueueStore, writeQueue } from '../../kit/sync/write-queue.ts';
import type { DoorAnswer, DoorPanelAction, GuestAdmission } from '../../records/show-day-records.ts';
import type { Line } from './arrivals.ts';
import { keptGuests } from './kept-on-device.ts';

export const doorKey = (action: DoorPanelAction): string =>
  action.type === 'guest' ? `guest:${action.guest}` : action.operationId;

const receiptOf = ({ creditStatus, alreadyCheckedIn, already }: DoorAnswer): string => {
  if (creditStatus === 'reversed') return 'Original entry received; staff has since reversed its credit.';
  return alreadyCheckedIn || already ? 'Already admitted.' : 'Door activity synced.';
};

const isGuest = (action: Queued<DoorPanelAction>): action is Queued<GuestAdmission> => action.type === 'guest';

const storeOf = ({ user, show }: Line): QueueStore<DoorPanelAction> => {
  const guests = keptGuests.storeOf(user, show);
  let members: Queued<DoorPanelAction>[] = [];
  return {
    read: () => [...guests.read(), ...members].sort((one, other) => one.at.localeCompare(other.at)),
    write(items) {
      guests.write(items.filter(isGuest));
      members = items.filter((item) => !isGuest(item));
    },
  };
};

export type DoorQueue = ReturnType<typeof doorQueue>;

export const doorQueue = (line: Line) => {
  const { api, show, isUp, changed } = line;
  const queue = writeQueue<DoorPanelAction>({
    store: storeOf(line),
    keyOf: doorKey,
    changed,
    // It stands there until somebody has seen to it: the status line moves on with the next guest.
    refused: 'marked',
    limit: 100,
    full: 'Sync or remove pending activity before adding more.',
  });
  const confirmed = new Set<string>();
  let said = '';
  /** Of the last action that arrived: old news as soon as the line drops. */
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
    /** The line is back. What stands behind a refused action waits for a person. */
    resume: (): Promise<void> | undefined => (isHeld ? undefined : sync()),

    /** `false` when the queue is full. */
    add(action: DoorPanelAction): boolean {
      try {
        said = navigator.onLine ? '' : 'Queued on this tab.';
        // Whoever was refused may be tried again.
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
