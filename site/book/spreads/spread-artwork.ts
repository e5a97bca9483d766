/** The drawing of a spread: its stickers, their credits and the member's notes. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { scenePack } from '../../kit/widgets/scene-cosmetics.ts';
import type { SpreadNote, StickerPlacement } from '../../records/book-design-records.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { noteFont, notePaperShape } from '../shared/note-looks.ts';
import { spreadPlacement } from '../shared/spread-placement.ts';
import { stickerArtMarkup, stickerShape } from '../shared/sticker-art.ts';
import type { Award } from '../shared/sticker-rules.ts';
import './spread-artwork.css';

type Note = Omit<SpreadNote, 'shared'>;

/** A saved spread, or the few fields that a sample needs. */
interface DrawnSpread {
  layout: string;
  arranged?: boolean;
  entries: readonly { sticker: string; placement?: Partial<StickerPlacement>; note?: Note }[];
  captions?: readonly Note[];
}

/** Whether name and note would reach below the page. Heights are estimates, in percent of the page's height. */
const hangsOver = ({ y, size }: StickerPlacement, definition: StickerDefinition, note?: Note): boolean => {
  const shape = stickerShape(definition);
  const half = shape.endsWith('portrait') ? 13 : shape.endsWith('landscape') ? 7 : 10;
  return y > 50 && y + size * (half + 7 + (note?.text ? 7 + note.text.length / 8 : 0)) > 100;
};

/** How far a note, which is wider than its sticker, must move inwards near a side of the page. */
const noteShift = ({ x, size }: StickerPlacement): string => {
  const over = (room: number) => Math.max(0, 21 - room / size);
  const shift = Math.round(over(x) - over(100 - x));
  return shift ? `;--note-shift:${shift}cqw` : '';
};

/** An entry whose sticker is not among the awards is left out, with its note. */
export const spreadArtwork = (
  { layout, arranged, entries, captions = [] }: DrawnSpread,
  awards: readonly Award[],
): Markup => {
  const definitions = new Map(awards.map(({ id, definition }) => [id, definition]));
  const figures = entries.map(({ sticker, placement, note }, index) => {
    const definition = definitions.get(sticker);
    if (!definition) return nothing;
    const place = spreadPlacement(placement, index);
    return html`<figure data-spread-position="${index}" style="${placementStyle(place)}${noteShift(place)}" ${arranged && hangsOver(place, definition, note) && html`data-words-above`}>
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

const spreadNote = (note?: Note): Markup =>
  note?.text ? html`<p class="kx-spread-note" ${noteLook(note.style, note.font)}>${note.text}</p>` : nothing;
