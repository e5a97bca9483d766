/** A panel about a show that is added to another room's page once that page is shown. */
import { statusOf } from '../../kit/answers.ts';
import { forgetTyping, hasTyping, type KeptTyping, keepTyping } from '../../kit/forms/typing.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, type Markup, nothing } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { capturePagePosition, type PagePosition } from '../../kit/page/page-position.ts';
import { redraw } from '../../kit/redraw.ts';

interface Panel<View> {
  load(show: string): Promise<View>;
  markup(view: View, show: string): Markup;
  /** Runs after every drawing of the panel. */
  placed?(holder: HTMLElement): void;
  loading?: Markup;
  /** Markup with a button that tries again. After a refusal the panel stays empty. */
  failed(hasSlot: boolean): Markup;
}

export const latePanel = <View>({ load, markup, placed, loading, failed }: Panel<View>) => {
  const loads = loadGuard();
  let standing: { holder: HTMLElement; show: string; hash: string } | undefined;
  let left: { typing: KeptTyping; opened: PagePosition['disclosures']; hash: string } | undefined;

  /** Reads and redraws the panel, and keeps the typing in its forms. Returns nothing if the answer came too late. */
  const reload = async (arrived?: () => void): Promise<HTMLElement | undefined> => {
    if (!standing) return undefined;
    const { holder, show } = standing;
    const isNewest = loads.begin();
    const [read] = await Promise.allSettled([load(show)]);
    if (!isNewest() || !holder.isConnected) return undefined;
    if (read.status === 'rejected') throw read.reason;
    arrived?.();
    redraw(holder, markup(read.value, show));
    if (left?.hash === location.hash) {
      for (const find of left.opened) find(holder)?.setAttribute('open', '');
      left.typing.restore(holder);
      [...holder.querySelectorAll('form')].filter(hasTyping).forEach(unfold);
    }
    left = undefined;
    placed?.(holder);
    return holder;
  };

  const open = async (holder: HTMLElement, hasSlot: boolean): Promise<HTMLElement | undefined> => {
    if (loading) fill(holder, loading);
    try {
      return await reload();
    } catch (failure) {
      fill(holder, [403, 404].includes(statusOf(failure) ?? 0) ? nothing : failed(hasSlot));
      holder.querySelector('button')?.addEventListener('click', () => open(holder, hasSlot), { once: true });
      return undefined;
    }
  };

  return {
    reload,
    /** Fills the page's `slot` for the panel. Without one, the panel comes last in the logistics, or on the page. */
    mount(root: HTMLElement, show: string, slot?: HTMLElement | null): Promise<HTMLElement | undefined> {
      const holder = slot ?? document.createElement('div');
      if (!slot) (root.querySelector('[data-sheet-group="logistics"]') ?? root).append(holder);
      if (standing?.hash !== location.hash) left = undefined;
      standing = { holder, show, hash: location.hash };
      return open(holder, Boolean(slot));
    },
    /**
     * Call it before the page is redrawn. If the same page is drawn again, the panel's typing and open folds are
     * restored.
     */
    stop(): void {
      loads.drop();
      if (!standing?.holder.isConnected) left = undefined;
      else {
        const { holder, hash } = standing;
        const opened = capturePagePosition(holder, { anchor: false }).disclosures;
        left ??= { typing: keepTyping(holder), opened, hash };
        // It is kept here until the panel has loaded, so it must not be offered for copying.
        forgetTyping(holder);
      }
    },
  };
};
