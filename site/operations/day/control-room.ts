/** The show-day control room: loads the day, and keeps each night's queues until the tab is closed. */
import { html, type Markup } from '../../kit/markup.ts';
import { workSpace } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { aboutShow } from '../shared/desk-parts.ts';
import { type DayWatch, watchDay } from './day-watch.ts';
import { type DayDrawing, drawDay, runControlRoom } from './live-day.ts';

export type ControlRoom = ReturnType<typeof createControlRoom>;

export const createControlRoom = (shell: ScreenHelpers) => {
  /** By show. They survive an expired session, and are removed when another member signs in. */
  const watches = new Map<string, DayWatch>();
  let life: AbortController | undefined;
  let drawn: DayDrawing | undefined;

  const watchOf = (show: string): DayWatch => {
    if ([...watches.values()].some(({ user }) => user !== shell.userId())) watches.clear();
    const watch = watches.get(show) ?? watchDay(shell, show);
    watches.set(show, watch);
    return watch;
  };

  const pendingAtDoors = (): number => [...watches.values()].flatMap(({ door }) => door.pending()).length;

  // Warn on every page: entries waiting at a door exist only in this tab.
  addEventListener('beforeunload', (event) => pendingAtDoors() && event.preventDefault());

  return {
    pendingAtDoors,
    forget: (): void => watches.clear(),

    async page({ params: { show }, fresh }: Visit<{ show: string }>): Promise<Markup> {
      const watch = watchOf(show);
      watch.take(await fresh(watch.readDay().catch(watch.copyAfter)));
      drawn = drawDay(watch);
      return workSpace(drawn.whole(), {
        className: 'agency-space night-size toast-on-top',
        attributes: html`data-show-day="${show}" ${aboutShow(watch.day().event.title)}`,
      });
    },

    mount(root: HTMLElement): void {
      const section = root.querySelector<HTMLElement>('[data-show-day]');
      const watch = watches.get(section?.dataset.showDay ?? '');
      if (!section || !watch || !drawn) return;
      life = new AbortController();
      runControlRoom(shell, section, watch, drawn, life.signal);
    },

    stop: (): void => life?.abort(),
  };
};
