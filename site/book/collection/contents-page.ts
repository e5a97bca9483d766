/** The whole collection at a glance. */
import { html, type Markup } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { BookDesign } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { EarnedSticker, StickerCategory } from '../../records/sticker-records.ts';
import { bookEmblemMarkup } from '../cover/scene-book-emblems.ts';
import { featuredFold } from '../featured/featured-fold.ts';
import { sealShelf } from '../opening/seal-shelf.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { categories, categoryKeys, stickerCategory } from '../shared/sticker-rules.ts';
import { customSpreads } from '../spreads/spread-shelf.ts';
import { openedStickers } from './sticker-groups.ts';
import './contents-page.css';

/**
 * Draws the contents page of a sticker book: notices for the owner, a cover for every category,
 * and the latest stickers. contentsPage works out the opened stickers once and passes them on, so
 * the covers and the recent list agree on what may be seen. A visitor gets the same covers without
 * the notices, the buttons to change them, the recent stickers or the featured fold.
 */
const firstPage = html`<section class="kx-book-start">
  <h2>Start your Sticker Book</h2>
  <p>Check in with door staff at your next show to start recording attendance.</p>
  <a class="pill primary" href="#/shows">Find a show</a>
</section>`;

/**
 * The negative tabindex lets a script move the focus to this line without making it a tab stop.
 */
const caughtUp = html`<p role="status" tabindex="-1" data-book-complete>✓ All caught up. Your new stickers are filed.</p>`;

export const contentsPage = (state: State, profile: Profile, owner: boolean): Markup => {
  // Every part has a default, so a profile without a book or design still draws a full page of
  // empty covers.
  const { book = [], unopenedStickers = [], bookDesign = defaultBookDesign() } = profile;
  // The recent list takes the first five of these and a cover falls back on the first of its
  // category, so the order that openedStickers returns decides both. The heading counts the whole
  // book instead, so it can exceed the sum of the covers.
  const opened = openedStickers(profile);
  // The start section needs an empty book. The completion line needs both the mark in the state
  // for this very profile and no unopened stickers, so it goes away as soon as a new one arrives.
  return html`${
    owner && [
      !book.length && firstPage,
      state.bookCompletion === profile.id && !unopenedStickers.length && caughtUp,
      sealShelf(profile, state.bookSealLimit),
    ]
  }
    <section class="kx-book-collection">
      <h2><b>${book.length}</b> collected</h2>
      <ul class="kx-category-covers">${categoryKeys.map((category) => categoryCover(category, opened, bookDesign, owner))}</ul>
    </section>
    ${owner && opened.length > 0 && [recent(opened.slice(0, 5)), featuredFold(state, profile)]}
    ${customSpreads(profile, owner)}`;
};

const categoryCover = (
  category: StickerCategory,
  opened: EarnedSticker[],
  design: BookDesign,
  owner: boolean,
): Markup => {
  const stickers = opened.filter(({ definition }) => stickerCategory(definition) === category);
  // The chosen cover counts only while it is among the opened stickers of this category. Otherwise
  // the first one stands in, and a category without stickers gets the empty frame and no name.
  const art = (stickers.find(({ id }) => id === design.categoryCovers[category]) ?? stickers[0])?.definition;
  const title = categories[category];
  // Placed beside the cover and not inside it, because the cover is itself a button and buttons
  // cannot be nested.
  const change = html`<button type="button" class="text-button" data-action="book-category-cover" data-category="${category}" aria-label="Change ${title} cover">
    <span><span class="kx-wide-only">Change </span>Cover</span>
  </button>`;
  return html`<li>
    <button type="button" class="kx-category-cover" data-action="book-category" data-category="${category}" data-paper="${design.papers[category]}">
      <span class="kx-category-art" aria-hidden="true">${art ? stickerArtMarkup(art) : html`<span class="kx-empty-frame"></span>`}</span>
      <strong>${title}</strong>
      <span>${stickers.length} earned</span>
      ${art && html`<small>${art.name}</small>`}
      ${bookEmblemMarkup(design.categoryEmblems[category])}
      <i aria-hidden="true">→</i>
    </button>
    ${owner && change}
  </li>`;
};

/**
 * Draws whatever it is given, heading included. The caller limits the list to five and leaves the
 * section out when nothing is opened.
 */
const recent = (stickers: EarnedSticker[]): Markup =>
  html`<section class="kx-sticker-recent">
    <h2>Recently earned</h2>
    <div>${stickers.map(
      ({ id, definition }) =>
        html`<button type="button" class="kx-sticker-button" data-action="sticker-detail" data-id="${id}"><span aria-hidden="true">${stickerArtMarkup(definition)}</span>${definition.name}</button>`,
    )}</div>
  </section>`;
