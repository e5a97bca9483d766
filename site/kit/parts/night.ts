/** The night size, for pages that are worked on a phone in the dark: give the `workSpace` the class `night-size`. */
import { built, html, type Markup } from '../markup.ts';
import { deviceStore } from '../sync/device-store.ts';
import { button } from './buttons.ts';
import '../../look/night.css';

const choice = deviceStore('kx-show-day-low-light', { plain: true });

export const lowLightButton = (): Markup =>
  button('Low light', { pressed: false, className: 'showday-light-toggle', attributes: html`data-showday-light` });

/** The choice belongs to the device, and holds for the work area around the button. */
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

/** A page without a button of its own stays as dark as the one before it, and is given the button to end that. */
export const keepLowLight = (root: Element): void => {
  const space = root.closest('.work-space') ?? root.querySelector('.work-space');
  if (!space || choice.get() !== 'on' || space.querySelector('[data-showday-light]')) return;
  space.append(built(lowLightButton()));
  mountLowLight(space, new AbortController().signal);
};
