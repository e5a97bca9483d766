/** Lets a page that is drawn whole follow what other people change in it. */
import { built } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';

interface Followed<View> {
  /** What the page was drawn from. */
  shown: View;
  load(): Promise<View>;
  /** Whether somebody is in the middle of something there that is no typing. */
  busy?(): boolean;
}

/**
 * Draws the page again when `load` answers anything new, and offers that to whoever types there. Called when the page
 * is mounted, for each drawing; what it needs comes after that.
 */
export const followPage = async <View>(
  { render }: Pick<ScreenHelpers, 'render'>,
  root: HTMLElement,
  { shown, load, busy }: Followed<View>,
): Promise<void> => {
  const { isBeingEdited, liveLine, livePage } = await import('../../kit/sync/live-page.ts');
  if (!root.isConnected) return;
  root.prepend(built(liveLine()));
  livePage(root, {
    every: 10_000,
    shown,
    load,
    news: 'drawn',
    edited: () => busy?.() || isBeingEdited(root),
    draw: () => render({ preserveOnError: true }),
  });
};
