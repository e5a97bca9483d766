/** A panel about a show that is put into another room's page once that page stands. */
import { statusOf } from '../../kit/answers.ts';
import { hasTyping, type KeptTyping, keepTyping } from '../../kit/forms/typing.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, type Markup, nothing } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { capturePagePosition, type PagePosition } from '../../kit/page/page-position.ts';
import { redraw } from '../../kit/redraw.ts';

interface Panel<View> {
  load(show: string): Promise<View>;
  markup(view: View, show: string): Markup;
  /** Runs whenever the panel was drawn. */
  placed?(holder: HTMLElement): void;
  loading?: Markup;
  /** A button in it tries again. A refusal draws nothing at all. */
  failed(hasSlot: boolean): Markup;
}

export const latePanel = <View>({ load, markup, placed, loading, failed }: Panel<View>) => {
  const loads = loadGuard();
  let standing: { holder: HTMLElement; show: string; hash: string } | undefined;
  let left: { typing: KeptTyping; opened: PagePosition['disclosures']; hash: string } | undefined;

  /** Reads and draws it in place, which keeps what is typed in its forms. Nothing when the answer came too late. */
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
    /** Fills the `slot` that the page keeps for it; without one it stands last among the logistics, or on the page. */
    mount(root: HTMLElement, show: string, slot?: HTMLElement | null): Promise<HTMLElement | undefined> {
      const holder = slot ?? document.createElement('div');
      if (!slot) (root.querySelector('[data-sheet-group="logistics"]') ?? root).append(holder);
      if (standing?.hash !== location.hash) left = undefined;
      standing = { holder, show, hash: location.hash };
      return open(holder, Boolean(slot));
    },
    /** The page is about to be drawn anew: if it is the same one again, what was typed and opened comes back with the panel. */
    stop(): void {
      loads.drop();
      if (!standing?.holder.isConnected) left = undefined;
      else {
        const { holder, hash } = standing;
        const opened = capturePagePosition(holder, { anchor: false }).disclosures;
        left ??= { typing: keepTyping(holder), opened, hash };
      }
    },
  };
};
