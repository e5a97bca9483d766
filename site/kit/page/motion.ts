/** Short motions that show what changed. All of them are skipped for people who want none, and nothing waits for one. */
import './motion.css';
import { built, fill, html, type Markup } from '../markup.ts';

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

/** Shows a new count; the old one rolls out above it when both are numbers of things. */
export const rollCount = (element: HTMLElement | null | undefined, count: number): void => {
  const next = String(count);
  const old = element?.dataset.count;
  if (!element || old === next) return;
  element.dataset.count = next;
  fill(element, html`<span>${next}</span>`);
  if (!Number(old) || !count || !motionAllowed()) return;
  element.append(built(html`<span class="kx-count-outgoing" aria-hidden="true">${old}</span>`));
  const [incoming, outgoing] = element.children;
  const here = { transform: 'none', opacity: 1 };
  const away = (by: string) => ({ transform: `translateY(${by})`, opacity: 0 });
  animateOnce(incoming, [away('100%'), here], { duration: 130 });
  const leaving = animateOnce(outgoing, [here, away('-100%')], { duration: 130 });
  const remove = () => outgoing?.remove();
  leaving?.finished.then(remove, remove);
};

/** What a button says, with a check mark for what is in force. */
export const actionLabel = (label: string, check = false): Markup =>
  html`<span class="kx-action-label">${label}</span>${check && html` <span class="kx-action-check" aria-hidden="true">✓</span>`}`;

/** Sets what a button says; `play` is for the button that was pressed, not for its copies on the page. */
export const setActionLabel = (button: HTMLElement, label: string, check = false, play = false): void => {
  fill(button, actionLabel(label, check));
  if (!play) return;
  if (check && button.dataset.action === 'save')
    animateOnce(
      button.querySelector('.kx-action-check'),
      [
        { transform: 'translateY(-4px) scale(1.7) rotate(-18deg)', opacity: 0 },
        { transform: 'scale(.9) rotate(4deg)', opacity: 1, offset: 0.72 },
        { transform: 'none', opacity: 1 },
      ],
      { duration: 155, easing: 'ease-out' },
    );
  else
    animateOnce(button.querySelector('.kx-action-label'), [{ opacity: 0.25 }, { opacity: 1 }], {
      duration: 150,
      easing: 'ease-out',
    });
};
