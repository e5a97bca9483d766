/** Redraws pages that name today's date after midnight. */
import type { ScreenHelpers } from '../../kit/room.ts';
import { localToday } from '../../kit/time/scene-clock.ts';

let renderedFor = '';

/** Draws the page again, once for each day, when the scene's day is no longer the one that the page was drawn for. */
export const followDay = ({ render }: Pick<ScreenHelpers, 'render'>, drawnFor: string, signal: AbortSignal): void => {
  const follow = async (): Promise<void> => {
    const day = localToday();
    if (document.hidden || day === drawnFor || day === renderedFor) return;
    renderedFor = day;
    if (!(await render({ again: 'saved' }).catch(() => false))) renderedFor = '';
  };
  const timer = setInterval(follow, 60_000);
  signal.addEventListener('abort', () => clearInterval(timer));
  document.addEventListener('visibilitychange', follow, { signal });
};
