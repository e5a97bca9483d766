/** The stickers of one category, in groups. */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { date, reaction } from '../../kit/small-markup.ts';
import type { BookBrowsing } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { StickerCategory } from '../../records/sticker-records.ts';
import { accessOf } from '../bound/own-book.ts';
import { bookPicker } from '../customize/picker-ground.ts';
import { featuredFold } from '../featured/featured-fold.ts';
import { collectionLook } from '../looks/collection-look.ts';
import { bookChoices, views } from '../shared/book-design.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { categories, stickerCriteria, stickerThreshold } from '../shared/sticker-rules.ts';
import { attendanceTierMarkup, materialLabel } from './rank-panel.ts';
import { isChronological, type StickerRow, stickerGroups, stickerRows } from './sticker-groups.ts';
import './category-page.css';

/**
 * Builds the markup of one category page out of a profile and the viewer's choices. categoryPage
 * turns the profile into rows, has them grouped by the settings, and gives each group to group,
 * which draws its rows through stickerRow and stickerStatus. A search never reaches the grouping:
 * the query is only written into the search box, and each row carries its searchable words in an
 * attribute. The code in browsing.ts reads both once the page is mounted and hides what does not
 * match, so the class names and data attributes here must stay in step with its selectors.
 */
interface CategoryView {
  category: StickerCategory;
  owner: boolean;
  settings: BookBrowsing;
  /** The text in the search box. */
  query: string;
}

/**
 * The keys are the values of the choices and end up in the saved settings, so renaming one would
 * orphan what members have saved. The first key here and the first of the filters are also the
 * defaults that browsing.ts falls back on.
 */
const sorts = Object.entries({ newest: 'Newest first', oldest: 'Oldest first' });
const filters = Object.entries({ all: 'All', earned: 'Earned', progress: 'Unearned previews' });

/** With more stickers than this, the browser lays out only those near the window. */
const LONG = 60;

export const categoryPage = (state: State, profile: Profile, shown: CategoryView): Markup => {
  const { category, owner, settings, query } = shown;
  const { view, sort, filter } = settings;
  // A profile without a saved design gets the default one, so the paper of the category can be
  // read below without a check.
  const { papers } = profile.bookDesign ?? defaultBookDesign();
  // These rows are not limited to the category, which is applied only in the grouping. The
  // featured fold therefore depends on any earned sticker in the rows, and can appear on a
  // category page that has none of its own.
  const rows = stickerRows(profile, owner, state.catalogue);
  const groups = stickerGroups(rows, category, settings, state.catalogue);
  // Counts the stickers left after grouping and filtering, not the whole book. Exactly 60 is not
  // long yet, 61 is.
  const isLong = groups.reduce((sum, [, { length }]) => sum + length, 0) > LONG;
  // The names of the three lists, bookView, bookSort and bookFilter, are the keys by which
  // browsing.ts finds the setting to save, so they must change together. Only the owner gets the
  // filter. The tiers of the profile win over those of the catalogue, even when they are an empty
  // list, because only a missing value falls through. The query is written back into the box so
  // that a redraw keeps it and the mount can sift by it again.
  return html`<div class="kx-book-category${view === 'list' && ' kx-book-list'}${isLong && ' kx-book-long'}" ${collectionLook(papers[category], view)}>
    <h2 class="kx-book-category-title" tabindex="-1">${categories[category]}</h2>
    ${owner && rows.some(({ earned }) => earned) && featuredFold(state, profile)}
    ${category === 'attendance' && attendanceTierMarkup(profile, profile.attendanceTiers ?? state.catalogue?.achievements ?? [])}
    <div class="kx-book-controls">
      ${bookPicker('bookView', 'View', bookChoices(views, accessOf(state)), view)}
      <label>${isChronological(view) ? 'Archive order' : 'Earned date'}<select name="bookSort">${options(sorts, sort)}</select></label>
      ${owner && html`<label>Collection<select name="bookFilter">${options(filters, filter)}</select></label>`}
      <label>Search this collection<input type="search" value="${query}" autocomplete="off" data-book-live-search></label>
      <p role="status" data-book-search-status></p>
    </div>
    ${groups.length ? groups.map(([name, members]) => group(name, members, profile, shown)) : html`<p class="kx-book-blank">No stickers match this filter.</p>`}
  </div>`;
};

const group = (
  name: string,
  rows: StickerRow[],
  profile: Profile,
  { category, owner, settings }: CategoryView,
): Markup => {
  // Profile, category and group name together keep the key distinct, since groups in different
  // books can share a name such as a year.
  const key = `${profile.id}:${category}:${name}`;
  const stickers = rows.map((row) => stickerRow(row, profile, owner));
  // Only the album view gets a rail with buttons to step through it; the other views lay the same
  // stickers out in a grid. The rail has a tab stop so that it can be reached and scrolled by
  // keyboard.
  return html`<section class="book-subcategory">
    <h3>${name}</h3>
    ${
      settings.view === 'album'
        ? html`<div class="kx-rail-controls">
            <span data-rail-position></span>
            <button type="button" class="pill" data-action="sticker-prev" aria-label="Previous ${name} stickers">←</button>
            <button type="button" class="pill" data-action="sticker-next" aria-label="Next ${name} stickers">→</button>
          </div>
          <div class="sticker-rail" role="region" tabindex="0" aria-label="${name} stickers" data-rail-key="${key}">${stickers}</div>`
        : html`<div class="kx-sticker-grid" data-rail-key="${key}">${stickers}</div>`
    }
  </section>`;
};

const stickerStatus = ({ definition, earned, value }: StickerRow): Markup => {
  // An earned sticker shows its date even if it also has a progress value. The first ten
  // characters are the day: "2025-01-01T21:00" becomes "2025-01-01".
  if (earned) return html`<p class="kx-sticker-date">earned ${date(earned.slice(0, 10))}</p>`;
  // Only a missing value means that there is no progress to show. A value of 0 goes on and draws
  // an empty bar.
  if (value === undefined) return html`<p>not earned</p>`;
  const threshold = stickerThreshold(definition);
  // The bar stops at the threshold but the text does not: 12 of 10 gives a full bar beside "12 /
  // 10".
  return html`<p class="kx-sticker-progress"><progress class="thin" value="${Math.min(value, threshold)}" max="${threshold}" aria-label="${definition.name} progress"></progress>${value} / ${threshold}</p>`;
};

const stickerRow = (row: StickerRow, profile: Profile, owner: boolean): Markup => {
  const { id, definition, earned, value, creditLabel } = row;
  const { name, description = '', material, color } = definition;
  // The search covers the name and description only, not the material or the credit. Featuring
  // needs an earned sticker and its owner. Reactions are left out only when the book is explicitly
  // not public, so a profile without that setting still gets them.
  return html`<article class="kx-sticker-row${!earned && ' unearned'}" data-book-sticker="${id}" data-book-search-text="${`${name} ${description}`.toLowerCase()}">
    ${stickerArtMarkup(definition)}
    <div class="kx-sticker-copy">
      <h4 class="kx-sticker-name">${name}${material && html` • ${materialLabel(material, color)}`}</h4>
      ${stickerStatus(row)}
      ${!earned && html`<p class="kx-sticker-tag">Unearned preview</p>`}
      <p>${stickerCriteria(definition, value, Boolean(earned))}</p>
      ${creditLabel && html`<p class="kx-sticker-credit">${creditLabel} · retained in your collection</p>`}
      <button type="button" class="text-button" data-action="sticker-detail" data-id="${id}" aria-label="View sticker: ${name}">View sticker</button>
      ${earned && owner && html`<label class="checkbox-line"><input type="checkbox" value="${id}" data-featured-choice aria-label="feature on my page: ${name}">feature on my page</label>`}
      ${earned && profile.bookPublic !== false && reaction('achievement', `${profile.id}:${id}`)}
    </div>
  </article>`;
};
