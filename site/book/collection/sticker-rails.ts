/** The sliding rails of the album view. Each keeps its scroll position until the site is reloaded. */
import { motionAllowed } from '../../kit/page/motion.ts';

/**
 * Kept outside `createStickerRails`, so that rails drawn anew, even by another instance, find the
 * position stored under their key.
 */
const offsets = new Map<string, number>();

/**
 * Brings the buttons, the position text and the remembered offset in line with where the rail is
 * now. Scrolling, a change of size and `refresh` all lead here.
 */
const update = (rail: HTMLElement): void => {
  const { scrollLeft, clientWidth, scrollWidth, parentElement: group } = rail;
  // A rail that is not displayed has no width and reports a scroll position of 0. Going on would
  // replace the remembered offset with that 0.
  if (!clientWidth || !group) return;
  // Hidden stickers are left out, so the numbers shown count what can be seen. This is why the
  // rail needs a `refresh` after filtering.
  const stickers = [...rail.querySelectorAll<HTMLElement>(':scope > :not([hidden])')];
  // `offsetLeft` is not measured from the rail's own edge, so the first sticker serves as the zero
  // point. With that sticker at 16 and the rail scrolled by 200, the visible part starts at 216.
  const start = (stickers[0]?.offsetLeft ?? 0) + scrollLeft;
  // A sticker that shows by two pixels or less does not count. With stickers 100 wide from 16 on,
  // a start of 216 and a rail 300 wide, those at 216, 316 and 416 are in view, while the one at
  // 516 is not below 514. Of ten stickers the text then says 3–5 / 10.
  const isInView = ({ offsetLeft, offsetWidth }: HTMLElement) =>
    offsetLeft + offsetWidth > start + 2 && offsetLeft < start + clientWidth - 2;
  const first = stickers.findIndex(isInView);
  const last = stickers.findLastIndex(isInView);
  // Found by their order in the page: the first button goes back, the second goes on.
  const [back, on] = group.querySelectorAll<HTMLButtonElement>('.kx-rail-controls button');
  const position = group.querySelector('[data-rail-position]');
  // A rail without its complete set of controls stops here, before its offset is stored.
  if (!back || !on || !position) return;
  // Looked up before the buttons change, because disabling a focused button can take the focus
  // from it.
  const pressed = [back, on].find((button) => button === document.activeElement);
  // Both ends allow three pixels, since scroll positions may be fractions and stop just short of
  // the end. With 1000 pixels of content in a rail of 300, the second button is disabled from 697
  // on.
  back.disabled = scrollLeft <= 3;
  on.disabled = scrollLeft >= scrollWidth - clientWidth - 3;
  // Someone who reached the end by keyboard stays at the rail instead of losing their place.
  // `preventScroll` keeps this from moving the page.
  if (pressed?.disabled) rail.focus({ preventScroll: true });
  // No sticker in view gives -1, and the text is cleared rather than showing 0.
  position.textContent = first < 0 ? '' : `${first + 1}–${last + 1} / ${stickers.length}`;
  offsets.set(rail.dataset.railKey ?? '', scrollLeft);
};

export const createStickerRails = () => {
  // Besides later changes of size, the observer reports an element with a size soon after it is
  // first observed. That gives a mounted rail its first `update`, so `mount` does not call it.
  const sizes = new ResizeObserver((entries) => {
    for (const { target } of entries) update(target as HTMLElement);
  });
  const railsIn = (root: ParentNode) => root.querySelectorAll<HTMLElement>('.sticker-rail[data-rail-key]');
  return {
    mount(root: ParentNode): void {
      for (const rail of railsIn(root)) {
        const offset = offsets.get(rail.dataset.railKey ?? '');
        // An offset of 0 or none needs no work, as a new rail is at its start already.
        if (offset) rail.scrollLeft = offset;
        // The listener is a new function on each call, so mounting the same rail again would add a
        // second one.
        rail.addEventListener('scroll', () => update(rail), { passive: true });
        sizes.observe(rail);
      }
    },
    // Ends the watching of sizes. The scroll listeners belong to the rail elements and remain on
    // them.
    stop: () => sizes.disconnect(),
    /** Call it after stickers were hidden or shown. */
    refresh: () => railsIn(document).forEach(update),
    // Moves by one visible width, back for -1 and on for 1; the browser stops at either end. The
    // scroll events that follow update the buttons and the text. A button outside a group with a
    // rail does nothing.
    slide(button: Element, direction: -1 | 1): void {
      const rail = button.closest('.book-subcategory')?.querySelector('.sticker-rail');
      rail?.scrollBy({ left: direction * rail.clientWidth, behavior: motionAllowed() ? 'smooth' : 'instant' });
    },
  };
};
