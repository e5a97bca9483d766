/** The large size for pages that are used on a phone in the dark: give the `workSpace` the class `night-size`. */
import { html, type Markup } from '../markup.ts';
import { deviceStore } from '../sync/device-store.ts';
import { button } from './buttons.ts';
import '../../look/night.css';

const choice = deviceStore('kx-show-day-low-light', { plain: true });

export const lowLightButton = (): Markup =>
  button('Low light', { pressed: false, className: 'showday-light-toggle', attributes: html`data-showday-light` });

/** The choice is stored on the device, and applies to the work area around the button. */
export const mountLowLight = (root: Element, signal: AbortSignal): void => {
  const show = (): void => {
    const toggle = root.querySelector('[data-showday-light]');
    const isOn = choice.get() === 'on';
    toggle?.setAttribute('aria-pressed', String(isOn));
    toggle?.closest('.work-space')?.classList.toggle('showday-low-light', isOn);
  };
  const flip = ({ target }: Event): void => {
    const toggle = (target as Element).closest('[data-showday-light]');
    if (!toggle) return;
    choice.set('', toggle.ariaPressed === 'true' ? 'off' : 'on');
    show();
  };
  root.addEventListener('click', flip, { signal });
  root.addEventListener('kx-redrawn', show, { signal });
  show();
};
