/** The drawing of a spread: its stickers, their credits and the member's notes. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import type { SpreadNote, StickerPlacement } from '../../records/book-design-records.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { noteFont, notePaperShape } from '../shared/book-design.ts';
import { spreadPlacement } from '../shared/spread-placement.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import type { Award } from '../shared/sticker-rules.ts';
import './spread-artwork.css';

type Note = Omit<SpreadNote, 'shared'>;

/** A saved spread, or as little of one as a sample needs. */
interface DrawnSpread {
  layout: string;
  arranged?: boolean;
  entries: readonly { sticker: string; placement?: Partial<StickerPlacement>; note?: Note }[];
  captions?: readonly Note[];
}

/** An entry whose sticker is not among the awards is left out, with its note. */
export const spreadArtwork = (
  { layout, arranged, entries, captions = [] }: DrawnSpread,
  awards: readonly Award[],
): Markup => {
  const definitions = new Map(awards.map(({ id, definition }) => [id, definition]));
  const figures = entries.map(({ sticker, placement, note }, index) => {
    const definition = definitions.get(sticker);
    if (!definition) return nothing;
    return html`<figure data-spread-position="${index}" style="${placementStyle(spreadPlacement(placement, index))}">
      ${stickerArtMarkup(definition)}
      <figcaption>${definition.name}${definition.artistCredit?.name && html`<small>Art: ${artistCredit(definition.artistCredit)}</small>`}</figcaption>
      ${spreadNote(note)}
    </figure>`;
  });
  const pack = scenePack(layout);
  return html`<div class="kx-spread-art${arranged && ' kx-arranged-spread'}" data-spread-layout="${layout}" ${pack && html`data-scene-spread data-spread-shape="${pack.spreadShape}"`}>${figures}</div>
    ${captions.length > 0 && html`<div class="kx-spread-captions">${captions.map(spreadNote)}</div>`}`;
};

export const placementStyle = ({ x, y, rotation, size }: StickerPlacement): string =>
  `--spread-x:${x}%;--spread-y:${y}%;--spread-rotation:${rotation}deg;--spread-size:${size}`;

/** The artist's name; a link only when the credit holds a web address. */
export const artistCredit = ({ name, url = '' }: NonNullable<StickerDefinition['artistCredit']>): Markup =>
  /^https?:\/\//i.test(url)
    ? html`<a href="${url}" target="_blank" rel="noopener noreferrer">${name}</a>`
    : html`${name}`;

export const noteLook = (style: string, font?: string): Markup =>
  html`data-note-style="${style}" data-note-paper-shape="${notePaperShape(style)}" data-font="${noteFont(font, style)}"`;

export const spreadNote = (note?: Note): Markup =>
  note?.text ? html`<p class="kx-spread-note" ${noteLook(note.style, note.font)}>${note.text}</p>` : nothing;
