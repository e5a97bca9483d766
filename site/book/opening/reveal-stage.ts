/** The stage on which a sticker comes out from under its seal, in one of the reveal styles. */
import { html, type Markup } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import './reveal-stage.css';

/** The object that hides the sticker until it breaks open. */
const props = new Map(
  Object.entries({
    footswitch: 'pedal',
    'flyer-tear': 'zine',
    'sleeve-slide': 'jacket',
    'letter-unfold': 'envelope',
    'scene-soft-focus': 'lens',
    'scene-feedback-burn': 'print',
    'scene-low-mass': 'weight',
    'scene-desert-prism': 'prism',
    'scene-concrete-echo': 'slabs',
    'scene-black-glass': 'window',
    'scene-trunk-rattle': 'woofer',
    'scene-overclock': 'tiles',
    'scene-candy-shell': 'shell',
    'scene-service-panel': 'hatch',
    'scene-side-door': 'flyer',
    'scene-deck-check': 'deck',
    'scene-all-ages': 'band',
    'scene-flash-test': 'shutter',
    'scene-merch-table': 'squeegee',
    'scene-late-slot': 'dial',
    'scene-generator-set': 'lamp',
    'scene-burn-folder': 'disc',
    'scene-patch-jacket': 'patch',
    'scene-pin-spell': 'beads',
    'scene-quarter-run': 'cart',
    'scene-tape-hiss': 'tape',
    'scene-buddy-exe': 'egg',
    'scene-night-circuit': 'chip',
  }),
);

const decorations = new Map(
  Object.entries({
    footswitch: 'switch',
    'scene-kx-tv-static': 'static',
    'scene-fight-club': 'fight',
    'scene-kx-tv-after-midnight': 'start-up',
  }),
);

/** Whether opening and filing are animated. */
export const revealMoves = (style: string): boolean =>
  style !== 'instant' && !matchMedia('(prefers-reduced-motion: reduce)').matches;

/** A style's sheet cuts its prop into as many of these pieces as it needs. */
const pieces = html`<i></i><i></i><i></i><i></i>`;

/** The animation starts as soon as the markup is on the page, so its style sheet must be loaded first. */
export const revealStage = (definition: StickerDefinition, style: string): Markup => {
  const prop = props.get(style);
  const decoration = decorations.get(style);
  const motion = revealMoves(style) ? 'on' : 'off';
  const staging = [scenePack(style) && html`data-scene-reveal `, prop && html`data-object-opening`];
  return html`<span class="kx-sticker-reveal" data-reveal-style="${style}" data-reveal-motion="${motion}" ${staging}>
    <span class="kx-reveal-sticker">${stickerArtMarkup(definition)}${stickerArtMarkup(definition, { sealed: true })}</span>
    ${decoration && html`<span class="kx-reveal-decoration" data-decoration="${decoration}" aria-hidden="true"></span>`}
    ${prop && html`<span class="kx-reveal-prop" data-prop="${prop}" aria-hidden="true">${pieces}</span>`}
  </span>`;
};
