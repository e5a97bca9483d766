/** The sealed stickers that wait on the contents page. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { StickerBook } from '../../records/sticker-records.ts';
import { sortedBook } from '../collection/sticker-groups.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';

declare module '../../kit/room.ts' {
  interface State {
    /** How many seals the shelf shows. */
    bookSealLimit?: number;
  }
}

/**
 * This is both the length of the shelf at first and the step by which it grows, so the button can
 * name in advance how many seals the next press adds.
 */
export const SEALS_AT_ONCE = 8;

export const stickerWord = (count: number): string => (count === 1 ? 'sticker' : 'stickers');

/**
 * An undefined limit falls back to 8. The section has the id that links can point at, and it is
 * missing altogether when nothing is sealed.
 */
export const sealShelf = ({ book, unopenedStickers = [] }: StickerBook, limit = SEALS_AT_ONCE): Markup => {
  // The rows of the book decide the count, so an unopened id that has no row is neither shown nor
  // counted in the heading.
  const sealed = sortedBook(book?.filter(({ id }) => unopenedStickers.includes(id)));
  if (!sealed.length) return nothing;
  // With 20 sealed, a limit of 8 offers 8 more, 16 offers the last 4, and 24 gives -4, which hides
  // the button.
  const more = Math.min(SEALS_AT_ONCE, sealed.length - limit);
  return html`<section class="kx-sticker-opening" id="book-ready">
    <header>
      <div>
        <h2 tabindex="-1">Ready to open</h2>
        <p>${sealed.length} unopened ${stickerWord(sealed.length)}</p>
      </div>
      <details class="kx-book-menu">
        <summary>More</summary>
        <div><button type="button" data-action="sticker-open-all">Open all…</button></div>
      </details>
    </header>
    <div class="kx-seal-rail">${sealed.slice(0, limit).map(
      ({ id, definition }) =>
        html`<button type="button" class="kx-sticker-button" data-action="sticker-open" data-id="${id}" aria-label="Open sealed sticker">
            <span>${stickerArtMarkup(definition, { sealed: true })}</span>Tap to open
          </button>`,
    )}</div>
    ${more > 0 && html`<button type="button" class="text-button" data-action="sticker-seal-more">Show ${more} more unopened</button>`}
  </section>`;
};
