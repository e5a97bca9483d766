/** Short motions that show what changed. All of them are skipped for people who want none, and nothing waits for one. */
import './motion.css';

export const motionAllowed = (): boolean => !document.hidden && !matchMedia('(prefers-reduced-motion: reduce)').matches;

export const animateOnce = (
  element: Element | null | undefined,
  frames: Keyframe[],
  options: KeyframeAnimationOptions,
): Animation | undefined => (element && motionAllowed() ? element.animate(frames, options) : undefined);

const sliding = { duration: 160, easing: 'cubic-bezier(.2,.8,.2,1)' };

/** Lays the plate under the current tab and slides it there from the place of the old one. */
export const moveTabIndicator = (nav: Element, previous: DOMRect | undefined): void => {
  const tab = nav.querySelector('[aria-current="page"]');
  if (!tab) return;
  const plate = document.createElement('i');
  plate.className = 'kx-nav-plate';
  plate.setAttribute('aria-hidden', 'true');
  tab.prepend(plate);
  // Measuring lays the page out; a first tab has nowhere to come from.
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
