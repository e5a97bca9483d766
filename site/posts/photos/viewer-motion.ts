/** The short motion from one photo to the next. */
import { animateOnce } from '../../kit/page/motion.ts';

const timing = { duration: 145, easing: 'ease-out' };

const partsOf = (dialog: HTMLElement) => ({
  image: dialog.querySelector<HTMLElement>('[data-viewed-photo]'),
  strip: dialog.querySelector('.kx-photo-strip'),
  thumbnail: dialog.querySelector('[data-photo-index][aria-pressed=true]'),
});

/**
 * Records the viewer's present state. Call the returned function once the next photo is drawn to play the animation.
 */
export const prepareMotion = (dialog: HTMLElement, direction: number): (() => void) => {
  // Read before the next photo is drawn, because the drawing may replace these elements and reset
  // the scroll positions.
  const before = partsOf(dialog);
  const copy = before.image?.cloneNode() as HTMLImageElement | undefined;
  const offset = before.strip?.scrollLeft ?? 0;
  const left = before.thumbnail?.getBoundingClientRect().left;
  const top = dialog.scrollTop;
  return () => {
    const { image, strip, thumbnail } = partsOf(dialog);
    const here = { opacity: 1, translate: '0' };
    // For direction 1 the new image comes in from 6px on the right while the old one leaves 5px to
    // the left; -1 mirrors this. If the image is not animated, no copy is added.
    if (animateOnce(image, [{ opacity: 0, translate: `${6 * direction}px` }, here], timing) && copy) {
      Object.assign(copy, { alt: '', ariaHidden: 'true', className: 'kx-photo-leaving' });
      // Otherwise a search for the viewed photo could find the leaving copy.
      delete copy.dataset.viewedPhoto;
      dialog.querySelector('.kx-photo-frame')?.append(copy);
      const leaving = copy.animate([here, { opacity: 0, translate: `${-5 * direction}px` }], timing);
      leaving.onfinish = leaving.oncancel = () => copy.remove();
    }
    if (strip && thumbnail) {
      strip.scrollLeft = offset;
      const frame = strip.getBoundingClientRect();
      const shown = thumbnail.getBoundingClientRect();
      // Scrolls just far enough: a thumbnail 40px beyond the right edge adds 40, one 30px before
      // the left edge subtracts 30, and one fully inside adds 0.
      strip.scrollLeft += Math.min(0, shown.left - frame.left) + Math.max(0, shown.right - frame.right);
      // Measured again after the scrolling. From 100 to 160 this is -60, so the marker starts at
      // its old place and slides to the new one.
      const away = left === undefined ? 0 : left - thumbnail.getBoundingClientRect().left;
      animateOnce(
        thumbnail.querySelector('.kx-photo-marker'),
        [{ translate: `${away}px` }, { translate: '0' }],
        timing,
      );
    }
    dialog.scrollTop = top;
  };
};
