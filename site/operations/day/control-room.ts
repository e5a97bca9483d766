/** The show-day control room: it reads the day, and keeps each night's queues for as long as the tab is open. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { workSpace } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { aboutShow } from '../shared/agency-markup.ts';
import { type DayWatch, watchDay } from './day-watch.ts';
import { pageOf, runControlRoom } from './live-day.ts';

/** The server may be out of reach although the browser knows of a connection. */
const pause = 5000;

/** How old the guestlist may be with which somebody comes to the door without a line. */
const freshFor = 60_000;

export type ControlRoom = ReturnType<typeof createControlRoom>;

export const createControlRoom = (shell: ScreenHelpers) => {
  /** By show. They wait through an expired sign-in, and go when somebody else comes. */
  const watches = new Map<string, DayWatch>();
  let life: AbortController | undefined;

  const station = () => shell.screen('door').current();
  const around = {
    api: shell.api,
    userId: shell.userId,
    changed: () => station()?.repaint(),
    atStation: () => station()?.waiting.items().length ?? 0,
  };

  const watchOf = (show: string): DayWatch => {
    if ([...watches.values()].some(({ user }) => user !== shell.userId())) watches.clear();
    const watch = watches.get(show) ?? watchDay(around, show);
    watches.set(show, watch);
    return watch;
  };

  const doors = () => [...watches.values()].map(({ door }) => door);
  const pendingAtDoors = (): number => doors().flatMap((door) => door.pending()).length;

  /** Whichever page stands, what waits goes out as soon as the line carries it. */
  const sendUnseen = (): void => {
    for (const watch of watches.values()) watch.sendUnseen();
  };
  addEventListener('online', sendUnseen);
  setInterval(sendUnseen, pause);
  setInterval(() => {
    for (const watch of watches.values()) if (watch.day()?.access.door) void watch.standBy();
  }, freshFor);

  // Also under a copy or another page: a member's code lives in this tab alone, and a closed tab sends nobody.
  addEventListener('beforeunload', (event) => pendingAtDoors() && event.preventDefault());

  return {
    pendingAtDoors,
    /** Members' codes, which the device does not keep. */
    codesAtDoors: (): number =>
      doors().flatMap((door) => door.pending().filter(({ type }) => type === 'member')).length,
    /** By show. */
    refusedAtDoors: () =>
      [...watches.values()]
        .map(({ show, door }) => ({ show, count: door.refused().length }))
        .filter(({ count }) => count),

    repaint(): void {
      for (const watch of watches.values()) watch.repaint();
    },

    /** After a reload, perhaps on another page. */
    sendFor(shows: readonly string[]): void {
      for (const show of shows) watchOf(show);
      around.changed();
      sendUnseen();
    },

    /** Whoever works a door lets its guests in also when the line drops before they first come to this page. */
    async standBy(shows: readonly string[]): Promise<void> {
      for (const show of shows) {
        await shell.getReady(path`#/show-day/${show}`).catch(() => {});
        await watchOf(show).standBy();
      }
    },

    /** A show whose guests can be let in on this page. */
    doorTonight: (): string =>
      [...watches.values()].find(({ user, day }) => user === shell.userId() && day()?.access.door)?.show ?? '',

    forget: (): void => watches.clear(),

    async page({ at: { show }, fresh }: Visit<{ show: string }>): Promise<Markup> {
      const watch = watchOf(show);
      watch.take(await fresh(watch.readDay().catch(watch.copyAfter)));
      return workSpace(pageOf(watch), {
        className: 'agency-space night-size toast-on-top',
        attributes: html`data-show-day="${show}" ${aboutShow(watch.day().event.title)}`,
      });
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector<HTMLElement>('[data-show-day]');
      const watch = watches.get(section?.dataset.showDay ?? '');
      if (!section || !watch) return;
      life = new AbortController();
      runControlRoom(shell, section, watch, life.signal);
    },

    stop: (): void => life?.abort(),
  };
};
