/*
 * Swaps a number on the page and, where motion is allowed, slides the old one out as the new one
 * comes in. The last count stays in the element's `data-count`, which tells the next call whether
 * anything changed.
 */
import { built, fill, html } from '../../kit/markup.ts';
import { animateOnce, motionAllowed } from '../../kit/page/motion.ts';

/** Shows a new count. If both are numbers, the old one rolls away above it. */
export const rollCount = (element: HTMLElement | null | undefined, count: number): void => {
  const next = String(count);
  const old = element?.dataset.count;
  if (!element || old === next) return;
  element.dataset.count = next;
  fill(element, html`<span>${next}</span>`);
  // `Number` gives NaN for a missing old count, so a first count does not roll, and neither does a
  // change from or to zero: 2 to 3 rolls, 0 to 3 just appears.
  if (!Number(old) || !count || !motionAllowed()) return;
  element.append(built(html`<span class="kx-count-outgoing" aria-hidden="true">${old}</span>`));
  const [incoming, outgoing] = element.children;
  const here = { transform: 'none', opacity: 1 };
  const away = (by: string) => ({ transform: `translateY(${by})`, opacity: 0 });
  animateOnce(incoming, [away('100%'), here], { duration: 130 });
  const leaving = animateOnce(outgoing, [here, away('-100%')], { duration: 130 });
  // `finished` rejects if the animation is cancelled, so the old number is removed on both paths.
  const remove = () => outgoing?.remove();
  leaving?.finished.then(remove, remove);
};
