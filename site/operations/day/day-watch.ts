/**
 * One member's night at one show: the newest day that is known, live or as its copy, and the two queues. It outlives
 * the page, so that a send that is under way is never begun twice. It touches no element.
 */
import { type Api, isRefusal, path } from '../../kit/answers.ts';
import { inTime } from '../../kit/sync/poller.ts';
import { isFinalRefusal } from '../../kit/sync/write-queue.ts';
import { now as sceneNow } from '../../kit/time/scene-clock.ts';
import type { DayTimingView, ShowDayView } from '../../records/show-day-records.ts';
import { arrivalQueue, type Line } from './arrivals.ts';
import { readShowDay, type ShownDay, saveShowDay } from './day-copy.ts';
import { doorQueue } from './door-queue.ts';
import { clearShowDayCache } from './kept-on-device.ts';

export type DayWatch = ReturnType<typeof watchDay>;

/** After this long a read counts as lost, and the copy is of more use than waiting. */
const patience = 10_000;

interface DayWatchOptions {
  api: Api;
  userId(): string;
}

export const watchDay = ({ api, userId }: DayWatchOptions, show: string) => {
  const user = userId();
  let day: ShownDay | undefined;
  /** The server's clock less the device's. */
  let offset = sceneNow() - Date.now();
  /** Draws the page, while one stands. */
  let paint: (() => void) | undefined;

  const isUp = () => navigator.onLine && userId() === user;
  const line: Line = { api, user, show, isUp, changed: () => paint?.() };
  const arrivals = arrivalQueue(line);
  const door = doorQueue(line);

  const read = async <View extends DayTimingView>(end: string): Promise<View> => {
    try {
      const view = await inTime(api<View>(`${path`/workspace/agency/show/${show}`}/${end}`), patience);
      // Shown, but not kept on the device.
      if (view.access.allowed === false) clearShowDayCache(user, show);
      if (view.timing) offset = view.timing.stamp - Date.now();
      return view;
    } catch (failure) {
      if (isRefusal(failure)) clearShowDayCache(user, show);
      throw failure;
    }
  };

  /** An answer that comes after signing out leaves no copy behind. */
  const keepCopy = (): void => {
    if (day && userId() === user) saveShowDay(user, show, day);
  };

  const take = (next: ShownDay): void => {
    // Nothing newer came: its copy keeps the time at which it was saved.
    if (next === day) return;
    day = next;
    keepCopy();
    arrivals.settle(next.crew);
  };

  /** The whole day as it is now; only its timing is read while the rest is as it was. */
  const readNews = async (): Promise<ShownDay> => {
    const known = day;
    if (!known || known.offline) return read<ShowDayView>('day');
    const { event, access, ...timing } = await read<DayTimingView>('day-timing');
    if (timing.basis !== known.basis) return read<ShowDayView>('day');
    return {
      ...known,
      ...timing,
      access: { ...known.access, ...access },
      event: { ...known.event, date: event.date },
    };
  };

  return {
    user,
    show,
    arrivals,
    door,
    take,
    keepCopy,
    day: () => day as ShownDay,
    now: (): number => Date.now() + offset,
    readDay: () => read<ShowDayView>('day'),
    readNews,

    /** What stands in for a day that could not be read; without a copy, or after a refusal, the failure is raised. */
    copyAfter(failure: unknown): ShownDay {
      const copy = !isFinalRefusal(failure) && readShowDay(user, show);
      if (!copy) throw failure;
      return copy;
    },

    shownBy(painter: () => void, signal: AbortSignal): void {
      paint = painter;
      signal.addEventListener('abort', () => {
        paint = undefined;
      });
    },
  };
};
