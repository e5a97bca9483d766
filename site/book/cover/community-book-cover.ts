/** The cover of a sticker book, drawn from its design: closed, swinging open, or as a preview. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { BookCover, CoverControls, CoverToggles, PedalControl } from '../../records/book-design-records.ts';
import { packFont } from '../looks/book-sheets.ts';
import {
  bookCoverPaint,
  coverToggleValues,
  defaultMaterialColor,
  pedalFaders,
  pedalKnobs,
  pedalValues,
} from '../shared/book-paint.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import type { Award } from '../shared/sticker-rules.ts';
import { bookEmblemMarkup } from './scene-book-emblems.ts';
import './community-book-cover.css';
import './pedal-hardware.css';

/**
 * Everything is optional. With no options the cover is a picture: `coverMarkup` adds no link and
 * no inputs for knobs or faders.
 */
export interface CoverOptions {
  /** The address of the book's contents; with it the cover can be opened. */
  openHref?: string;
  /** Draws the footswitch lit. With `openHref` it is a link instead. */
  powered?: boolean;
  /**
   * May name just some of the controls, as `pedalValues` makes the set of numbers that is drawn.
   */
  controls?: CoverControls | undefined;
  /**
   * The state of the emblems that switch on and off, looked up by the name of the emblem.
   */
  toggles?: CoverToggles | undefined;
  /** Knobs and faders can be moved. */
  editable?: boolean;
  /**
   * Makes the emblem a button where it can play or be switched.
   */
  playEmblem?: boolean;
  /**
   * Marks the button of a toggle emblem as one whose state is to be saved.
   */
  saveEmblemToggle?: boolean;
  /** The number of sealed stickers. */
  waiting?: number;
  /**
   * Extra markup, placed in a box of its own before the title.
   */
  utility?: Markup;
  /**
   * Sets an attribute on the cover and changes nothing else in the markup.
   */
  bound?: boolean;
  /**
   * Adds the arrow that hints at turning the cover, hidden from screen readers.
   */
  hinge?: boolean;
  /** Without a sticker, shows where one would be. */
  sampleSticker?: boolean;
}

/**
 * Puts the cover together from its design. It does not look at whether a sticker is sealed:
 * `awards` must hold just those that may be shown, and a chosen sticker that is not among them is
 * left off. Parts joined with `&&` are left out of the markup when their condition is falsy.
 */
export const coverMarkup = (cover: BookCover, awards: readonly Award[], options: CoverOptions = {}): Markup => {
  const { openHref = '', editable = false, waiting = 0 } = options;
  const values = pedalValues(options.controls);
  const chosen = awards.find(({ id }) => id === cover.sticker);
  // A real sticker wins over the sample. Without either, `art` is falsy and the mount is left out
  // too.
  const art = chosen ? stickerArtMarkup(chosen.definition) : options.sampleSticker && sampleStickerArt;
  // The EQ emblem is drawn from the current control values, and can be moved, on a cover of any
  // material. The knobs below need the stompbox. The other emblems are fixed drawings that at most
  // play or switch.
  const emblem =
    cover.emblem === 'eq'
      ? liveEq(values, editable)
      : bookEmblemMarkup(cover.emblem, {
          interactive: options.playEmblem,
          on: coverToggleValues(options.toggles)[cover.emblem],
          saveToggle: options.saveEmblemToggle,
        });
  return html`<div class="kx-book-cover" ${coverLook(cover)} ${options.bound && html`data-bound-cover`}>
    ${options.utility && html`<div class="kx-cover-utility">${options.utility}</div>`}
    <div class="kx-cover-mark" data-font="${titleFonts.get(cover.material) ?? packFont(cover.material)}">
      <img src="/assets/kx-logo-still.webp" alt="K.X" width="96" height="96"><span>Sticker Book</span>
    </div>
    ${cover.material === 'stompbox' && [knobs(values, editable), footswitch(openHref, options.powered)]}
    ${emblem}
    ${art && stickerMount(art)}
    ${options.hinge && html`<span class="kx-cover-turn" aria-hidden="true">↶</span>`}
    ${openHref && edgeLink(openHref, waiting)}
  </div>`;
};

/** A cover as small as a thumb, for lists of options. */
export const miniatureCover = (cover: Partial<BookCover>, { sampleSticker = false } = {}): Markup => {
  // The given fields come last and replace these defaults, so a list of options can pass just the
  // field it is about. The emblem is drawn without options, which makes even the EQ a still
  // picture here. The whole miniature is hidden from screen readers, so the option needs a name of
  // its own.
  const look = coverLook({ material: 'vinyl', spine: 'charcoal', placement: 'center', ...cover });
  const sticker = sampleSticker && stickerMount(sampleStickerArt);
  return html`<span class="kx-book-cover" ${look} aria-hidden="true">${bookEmblemMarkup(cover.emblem)}${sticker}</span>`;
};

/**
 * Materials with a title font of their own; the others get theirs from `packFont`. The functions
 * above read this when they are called, not while the module loads, so it may stand below them.
 */
const titleFonts = new Map(Object.entries({ kraft: 'typewriter', clear: 'scene', stompbox: 'rudire' }));

/**
 * Returns attributes, not an element, so it has to be placed inside an opening tag. The style
 * sheet can select by the data attributes, while the inline style carries the paint worked out
 * from the colour and the spine.
 */
const coverLook = ({ material, materialColor, spine, placement }: Omit<BookCover, 'sticker' | 'emblem'>): Markup => {
  // An empty colour counts as none chosen and gives the default of the material.
  const color = materialColor || defaultMaterialColor(material);
  return html`data-material="${material}" data-spine="${spine}" data-placement="${placement}" data-material-color="${color}" style="${bookCoverPaint(color, spine)}"`;
};

/**
 * Built once and shared by full covers and miniatures.
 */
const sampleStickerArt = html`<span class="kx-sticker-art achievement-sticker-art" data-sticker-shape="square"><span class="kx-sticker-face"><span>K.X</span></span></span>`;

const stickerMount = (art: Markup): Markup => html`<span class="kx-cover-mount">${art}</span>`;

/**
 * With sealed stickers waiting, the visible text already names the link, for example "3 ready to
 * open". Otherwise the short visible word is hidden from screen readers and the label says what
 * opens.
 */
const edgeLink = (href: string, waiting: number): Markup =>
  waiting > 0
    ? html`<a class="kx-cover-edge" href="${href}" data-book-open-waiting><span>${waiting} ready to open</span></a>`
    : html`<a class="kx-cover-edge" href="${href}" aria-label="Open Sticker Book"><span aria-hidden="true">Open</span></a>`;

/* ---- Pedal hardware ---- */

type Values = Record<PedalControl, number>;

/**
 * Attributes for the box around the hardware. With inputs inside it must be a named group, since
 * hiding it would hide controls that can take the focus. Without them it is decoration.
 */
const groupOf = (label: string, editable: boolean): Markup =>
  editable ? html`role="group" aria-label="${label}"` : html`aria-hidden="true"`;

/** The input is for the keyboard; pointers use the area after it. */
const range = (control: string, type: 'knob' | 'fader', label: string, value: number): Markup => {
  // The order of input and hit area is a contract with `createPedalControls`, which finds the
  // input as the sibling before the area and the drawn part as the input's parent. Putting an
  // element between or around them breaks dragging. The limits and the step match the rounding
  // there.
  const input = html`<input type="range" min="0" max="100" step="1" value="${value}" data-pedal-control="${control}" data-pedal-type="${type}" aria-label="${label}">`;
  return html`${input}<span class="kx-pedal-hit" aria-hidden="true"></span>`;
};

/**
 * The value goes into the style as a number from 0 to 100, and turning the knob is left to the
 * style sheet. While dragging, the same property is rewritten in place, with no need to draw the
 * cover again.
 */
const knobs = (values: Values, editable: boolean): Markup =>
  html`<div class="kx-pedal-knobs" ${groupOf('Pedal knobs', editable)}>${Object.entries(pedalKnobs).map(
    ([control, label]) => {
      const value = values[control as PedalControl];
      return html`<span class="kx-pedal-knob" style="--knob-value:${value}"><i></i><b>${label}</b>${editable && range(control, 'knob', label, value)}</span>`;
    },
  )}</div>`;

/**
 * The labels count from 1 while the index counts from 0, so the first fader is "EQ band 1".
 */
const liveEq = (values: Values, editable: boolean): Markup =>
  html`<div class="kx-pedal-eq" ${groupOf('Graphic EQ', editable)}>${pedalFaders.map(
    (control, index) =>
      html`<span class="kx-pedal-fader" style="--fader-value:${values[control]}"><i></i>${editable && range(control, 'fader', `EQ band ${index + 1}`, values[control])}</span>`,
  )}</div>`;

/**
 * Without an address there is nothing to press, so the switch becomes a picture hidden from screen
 * readers, and `powered` decides whether it is marked as engaged. Lamp and cap are the same in
 * both forms.
 */
const footswitch = (href: string, powered = false): Markup => {
  const parts = html`<i class="kx-pedal-led"></i><i class="kx-pedal-cap"></i>`;
  return href
    ? html`<a class="kx-pedal-footswitch" href="${href}" data-book-footswitch aria-label="Open book with footswitch">${parts}</a>`
    : html`<span class="kx-pedal-footswitch" aria-hidden="true" ${powered ? html`data-engaged` : nothing}>${parts}</span>`;
};
