/** The artwork of a sticker, wherever one is shown. */
import { html, type Markup } from '../../kit/markup.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { stickerShapes } from './sticker-shapes.ts';
import './sticker-art.css';

/**
 * Full match on fixed names. The SVG files have to be listed here, as `localImage` takes no `.svg`
 * ending.
 */
const siteArt =
  /^\/assets\/(?:kx-attendance-(?:iron|copper|steel|bronze|silver|gold|diamond|ruby|sapphire|obsidian)\.svg|kx-tv-sticker\.jpg)$/;
/**
 * The character class lets dots and slashes through, so `/assets/../x.png` matches too;
 * `localFlyer` turns such an address down with its own test for `..`.
 */
const localImage = /^\/(?:assets\/[\w./-]+|event-media\/[\da-f]{40})\.(?:jpe?g|png|webp)$/i;

/** A picture that this site serves itself; empty for any other address. */
export const localFlyer = (address: string): string =>
  localImage.test(address) && !address.includes('..') ? address : '';

/** The address of a sticker's art; empty when it has none. */
export const stickerArtwork = ({ artwork = '' }: StickerDefinition): string => {
  if (siteArt.test(artwork)) return artwork;
  // A bare name of word characters and hyphens is a media id: `ab-12` becomes
  // `/community/media/ab-12`. A name with a dot or a slash that is no local picture gives an empty
  // string.
  return localFlyer(artwork) || (/^[\w-]+$/.test(artwork) ? `/community/media/${artwork}` : '');
};

const isShowSticker = (definition: StickerDefinition): boolean => definition.criteria?.kind === 'event';

/**
 * The first rule that fits wins: attendance stickers of the series stay square even if they name a
 * shape, then a listed shape counts, and an unknown one falls back to portrait for shows and
 * square for the rest.
 */
export const stickerShape = (definition: StickerDefinition): string => {
  if (definition.series === 'kx-attendance' && definition.criteria?.kind === 'attendance') return 'square';
  if (definition.shape && stickerShapes.includes(definition.shape)) return definition.shape;
  return isShowSticker(definition) ? 'portrait' : 'square';
};

/**
 * Without an address the words stand in, so the face is not left blank.
 */
const face = (definition: StickerDefinition): Markup => {
  const address = stickerArtwork(definition);
  if (address)
    return html`<img src="${address}" alt="${definition.name || 'Sticker artwork'}" loading="lazy" decoding="async">`;
  return definition.placeholder || isShowSticker(definition)
    ? html`<span>ARTWORK<br>PLACEHOLDER</span>`
    : html`<span>K.X</span>`;
};

/** A sealed sticker shows neither its art nor its colour. */
export const stickerArtMarkup = (definition: StickerDefinition, { sealed = false } = {}): Markup => {
  const kind = isShowSticker(definition) ? 'flyer-sticker-art' : 'achievement-sticker-art';
  // The colour goes into a style attribute, so only `#` with six hex digits is let in; `#fff` or a
  // colour name leaves the rim out.
  const rim = !sealed && /^#[\da-f]{6}$/i.test(definition.color) ? `--sticker-rim:${definition.color}` : '';
  const seal = sealed && html`aria-hidden="true"`;
  const shown = html`<span class="kx-sticker-face">${!sealed && face(definition)}</span>`;
  return html`<span class="kx-sticker-art ${kind}${sealed && ' kx-sticker-sealed'}" data-sticker-shape="${stickerShape(definition)}" style="${rim}" ${seal}>${shown}</span>`;
};
