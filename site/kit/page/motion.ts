/**
 * Short animations that show what has changed. They are skipped for people who prefer reduced motion, and no code waits
 * for them.
 */
import './motion.css';

export const motionAllowed = (): boolean => !document.hidden && !matchMedia('(prefers-reduced-motion: reduce)').matches;

export const animateOnce = (
  element: Element | null | undefined,
  frames: Keyframe[],
  options: KeyframeAnimationOptions,
): Animation | undefined => (element && motionAllowed() ? element.animate(frames, options) : undefined);

const sliding = { duration: 160, easing: 'cubic-bezier(.2,.8,.2,1)' };

/** Puts the background under the current tab, and slides it there from the previous tab. */
export const moveTabIndicator = (nav: Element, previous: DOMRect | undefined): void => {
  const tab = nav.querySelector('[aria-current="page"]');
  if (!tab) return;
  const plate = document.createElement('i');
  plate.className = 'kx-nav-plate';
  plate.setAttribute('aria-hidden', 'true');
  tab.prepend(plate);
  // The first tab has no previous position. Returning here avoids a layout.
  if (!previous?.width) return;
  const now = plate.getBoundingClientRect();
  if (!now.width) return;
  const dx = previous.left - now.left;
  const dy = previous.top - now.top;
  if (!dx && !dy) return;
  const from = `translate(${dx}px, ${dy}px) scaleX(${previous.width / now.width})`;
  animateOnce(plate, [{ transform: from }, { transform: 'none' }], sliding);
  animateOnce(tab.querySelector('svg'), [{ strokeWidth: 1.65 }, { strokeWidth: 2 }], {
    duration: 160,
    easing: 'ease-out',
  });
};
