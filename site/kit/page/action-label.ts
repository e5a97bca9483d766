/** The label of a button whose text changes when it is pressed. */
import { fill, html, type Markup } from '../markup.ts';
import { animateOnce } from './motion.ts';

/** The label, with a check mark if the button is switched on. */
export const actionLabel = (label: string, check = false): Markup =>
  html`<span class="kx-action-label">${label}</span>${check && html` <span class="kx-action-check" aria-hidden="true">✓</span>`}`;

/** Sets a button's label. `play` animates the change, for the pressed button but not for its copies on the page. */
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
