/**
 * Crew arrivals are stored on the device until the server has them. All tabs share the queue of a member and a show.
 */
import { type Api, path } from '../../kit/answers.ts';
import { writeQueue } from '../../kit/sync/write-queue.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type { Arrival, DayShift } from '../../records/show-day-records.ts';
import { arrivalStore } from './kept-on-device.ts';

/** Functions that a queue needs from the page that shows it. */
export interface Line {
  api: Api;
  user: string;
  show: string;
  /** Whether the browser has a connection and the member is still signed in. */
  isUp(): boolean;
  changed(): void;
}

export type ArrivalQueue = ReturnType<typeof arrivalQueue>;

export const arrivalQueue = ({ api, user, show, isUp, changed }: Line) => {
  const queue = writeQueue<Arrival>({
    store: arrivalStore(user, show),
    keyOf: ({ id }) => id,
    changed,
    limit: 50,
    full: 'Reconnect before recording more arrivals.',
    refused: 'marked',
  });
  /** Arrivals that the server has accepted, but that the page's data does not contain yet. */
  const accepted = new Set<string>();
  let trouble = '';
  return {
    items: queue.items,
    remove: queue.remove,
    add: (id: string, shiftRevision: string, day: string): void =>
      queue.add({ type: 'arrival', id, shiftRevision, day, at: stampNow() }),
    isAccepted: (id: string): boolean => accepted.has(id),
    /** Why the last attempt stopped early. */
    trouble: (): string => trouble,

    /** Sends the queue. Returns whether the server answered any entry, so that the day should be read again. */
    async flush(): Promise<boolean> {
      let isAnswered = false;
      const answered = (): void => {
        [isAnswered, trouble] = [true, ''];
      };
      await queue.flush({
        goesOn: isUp,
        send: (arrival) => api(path`/workspace/agency/show/${show}/day-progress`, 'POST', arrival),
        accepted({ id }) {
          accepted.add(id);
          answered();
        },
        refused: answered,
        waits(message) {
          trouble = message;
        },
      });
      return isAnswered;
    },

    /** An arrival that the day contains is done, even if its answer was lost and the retry refused. */
    settle(crew: readonly Partial<DayShift>[]): void {
      for (const { id = '' } of crew.filter(({ arrivedAt }) => arrivedAt)) {
        accepted.delete(id);
        if (queue.find(id)) queue.remove(id);
      }
    },
  };
};
