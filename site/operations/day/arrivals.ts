/** Crew arrivals wait on the device until the server has them. All tabs share the queue of a member and a show. */
import { type Api, path } from '../../kit/answers.ts';
import { writeQueue } from '../../kit/sync/write-queue.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type { Arrival, DayShift } from '../../records/show-day-records.ts';
import { arrivalStore } from './kept-on-device.ts';

/** What a queue needs of the page that shows it. */
export interface Line {
  api: Api;
  user: string;
  show: string;
  /** The browser knows of a connection, and the member is still the same. */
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
  /** Accepted, and not yet shown by a day that was read. */
  const accepted = new Set<string>();
  let trouble = '';
  return {
    items: queue.items,
    remove: queue.remove,
    add: (id: string, shiftRevision: string, day: string): void =>
      queue.add({ type: 'arrival', id, shiftRevision, day, at: stampNow() }),
    isAccepted: (id: string): boolean => accepted.has(id),
    /** Why the last run stopped short. */
    trouble: (): string => trouble,

    /** Whether the server answered any of them, so that the day is worth reading again. */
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

    /** An arrival that the day shows is done, also when its answer was lost and its repeat refused. */
    settle(crew: readonly Partial<DayShift>[]): void {
      for (const { id = '' } of crew.filter(({ arrivedAt }) => arrivedAt)) {
        accepted.delete(id);
        if (queue.find(id)) queue.remove(id);
      }
    },
  };
};
