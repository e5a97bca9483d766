/**
 * One member's night at one show: its newest data, live or from the offline copy, and the two queues. It is kept when
 * the page is left, so that a running request is never repeated. It does not touch the page itself.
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

/** Milliseconds after which a read counts as lost, and the offline copy is shown. */
const patience = 10_000;

interface DayWatchOptions {
  api: Api;
  userId(): string;
}

export const watchDay = ({ api, userId }: DayWatchOptions, show: string) => {
  const user = userId();
  let day: ShownDay | undefined;
  /** The difference between the server's clock and the device's. */
  let offset = sceneNow() - Date.now();
  /** Draws the page; absent while no page is open. */
  let paint: (() => void) | undefined;

  const isUp = () => navigator.onLine && userId() === user;
  const line: Line = { api, user, show, isUp, changed: () => paint?.() };
  const arrivals = arrivalQueue(line);
  const door = doorQueue(line);

  const read = async <View extends DayTimingView>(end: string): Promise<View> => {
    try {
      const view = await inTime(api<View>(`${path`/workspace/agency/show/${show}`}/${end}`), patience);
      // Such a day is shown, but must not be stored on the device.
      if (view.access.allowed === false) clearShowDayCache(user, show);
      if (view.timing) offset = view.timing.stamp - Date.now();
      return view;
    } catch (failure) {
      if (isRefusal(failure)) clearShowDayCache(user, show);
      throw failure;
    }
  };

  /** If the answer arrives after signing out, no copy is stored. */
  const keepCopy = (): void => {
    if (day && userId() === user) saveShowDay(user, show, day);
  };

  const take = (next: ShownDay): void => {
    // If nothing newer arrived, the copy keeps the time at which it was saved.
    if (next === day) return;
    day = next;
    keepCopy();
    arrivals.settle(next.crew);
  };

  /** Reads the whole day, or only its timing if the rest has not changed. */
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

    /** Returns the offline copy after a failed read. Without a copy, or after a refusal, throws the failure. */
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
