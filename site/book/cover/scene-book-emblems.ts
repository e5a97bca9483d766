/** The emblems on covers and category cards, and what happens when one is pressed. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { coverToggleDefaults } from '../shared/book-paint.ts';
import { classicEmblems, sceneEmblems } from './emblem-objects.ts';
import './scene-book-emblems.css';

/**
 * Turns an emblem value into markup and handles a press on it. Classic emblems are looked up first
 * and stay plain pictures, while scene art becomes a button when the caller asks for it and this
 * map has a label. The button carries its value in a data attribute, which activateCoverEmblem
 * reads back to choose between flipping a toggle and playing a timed animation. A toggle's state
 * lives only in the button's attributes here.
 */
const actions = new Map(
  Object.entries({
    'scene-trunk-rattle': 'Pulse the speaker cones',
    'scene-service-panel': 'Flip the metal latch',
    'scene-side-door': 'Porch bulb power',
    'scene-flash-test': 'Cycle the camera aperture',
    'scene-late-slot': 'Extend radio antenna',
    'scene-kx-tv-after-midnight': 'K.X TV power',
    'scene-burn-folder': 'Spin the disc',
    'scene-pin-spell': 'Nudge the letter beads',
    'scene-quarter-run': 'Move the arcade joystick',
    'scene-tape-hiss': 'Play the cassette',
    'scene-buddy-exe': 'Wake the pocket pet',
    'scene-night-circuit': 'Power the fiber optic chip',
    'scene-kx-tv-static': 'Toggle the K.X TV pilot tube',
    'scene-fight-club': 'Press the soap emblem',
  }),
);

const isToggle = (value: string): boolean => Object.hasOwn(coverToggleDefaults, value);

export const sceneBookEmblem = (value: string, on?: boolean): Markup | undefined => {
  // The table's keys lack the prefix, so 'scene-tape-hiss' is looked up as 'tape-hiss'. A value
  // without the prefix gives undefined.
  const object = value.startsWith('scene-') ? sceneEmblems.get(value.slice('scene-'.length)) : undefined;
  return (
    object &&
    html`<span class="kx-scene-emblem" data-scene-emblem="${value}" aria-hidden="true" ${on === true && isToggle(value) && html`data-emblem-on`}>${object}</span>`
  );
};

interface EmblemOptions {
  /** An emblem that has an action becomes a button. */
  interactive?: boolean | undefined;
  on?: boolean | undefined;
  saveToggle?: boolean | undefined;
}

export const bookEmblemMarkup = (value = '', { interactive, on, saveToggle }: EmblemOptions = {}): Markup => {
  const classic = classicEmblems.get(value);
  if (classic) return html`<span class="kx-classic-emblem" data-emblem="${value}" aria-hidden="true">${classic}</span>`;
  const art = sceneBookEmblem(value, on) ?? nothing;
  const label = interactive && actions.get(value);
  if (!label) return art;
  // Stays false for an emblem that merely plays, so its button has no pressed state.
  const state =
    isToggle(value) && html`aria-pressed="${String(on === true)}" ${saveToggle && html`data-save-cover-toggle`}`;
  return html`<button type="button" class="kx-cover-emblem-control" data-cover-emblem-action="${value}" aria-label="${label}" title="${label}" ${state}>${art}</button>`;
};

const PLAY_MS = 900;
/**
 * Holds the pending end timer of each playing button, and being weak does not keep a removed
 * button alive.
 */
const endings = new WeakMap<HTMLElement, number>();

/** Flips a toggle emblem and gives its new state; plays any other from the beginning. */
export const activateCoverEmblem = (button: HTMLElement): boolean | undefined => {
  const value = button.dataset.coverEmblemAction ?? '';
  if (!actions.has(value)) return undefined;
  if (isToggle(value)) {
    // A missing aria-pressed counts as off, so the first press turns the emblem on.
    const on = button.ariaPressed !== 'true';
    button.ariaPressed = String(on);
    button.querySelector('[data-scene-emblem]')?.toggleAttribute('data-emblem-on', on);
    return on;
  }
  const playing = (now: boolean) => button.toggleAttribute('data-emblem-playing', now);
  // Without this, a second press at 600 ms would be cut off by the first timer 300 ms later.
  clearTimeout(endings.get(button));
  playing(false);
  // Forces a layout: without it, the browser would not start the animation again.
  button.getBoundingClientRect();
  playing(true);
  const end = () => {
    playing(false);
    endings.delete(button);
  };
  endings.set(button, window.setTimeout(end, PLAY_MS));
  return undefined;
};
