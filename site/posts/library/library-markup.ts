/** The library page: its search, the cards of its files and the bar for the selected ones. */
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actionBar, type ButtonOptions, button, deskHead, filterBar, fold, type Tone, toned } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import { empty } from '../../kit/small-markup.ts';
import type { MediaBulkAction, MediaItem, MediaLibraryResult } from '../../records/media-records.ts';
import './community-media-library.css';

/**
 * Any attributes the caller passes are kept and follow `data-media-action`. The click listener in
 * room.ts finds buttons by that attribute, so a button made here needs no listener of its own.
 */
export const mediaButton = (action: string, label: string, options: ButtonOptions = {}): Markup =>
  button(label, { ...options, attributes: html`data-media-action="${action}" ${options.attributes}` });

const filters = [
  ['all', 'All uploads'],
  ['private', 'Private'],
  ['public', 'Publication allowed'],
  ['hidden', 'Hidden'],
  ['permission_pending', 'Permission unconfirmed'],
] as const;

/**
 * An absent filter, an empty one and `all` count the same. `q=&filter=all`, which the untouched
 * form sends, is therefore no search, while `filter=hidden` is one even without words.
 */
const isSearch = (query: URLSearchParams): boolean =>
  Boolean(query.get('q')) || (query.get('filter') || 'all') !== 'all';

/**
 * `return` comes from the address, so anyone can write anything into it. It becomes a link just
 * when it is the photography page or something below it: `#/work/photography?x=1` passes, while
 * `#/work/photographyx` and a missing value lead to the profile.
 */
const wayBack = (query: URLSearchParams): WayBack => {
  const href = query.get('return') ?? '';
  return /^#\/work\/photography(?:$|[/?])/.test(href)
    ? { href, label: 'Back to Photography' }
    : { href: '#/me', label: 'Back to Your Profile' };
};

/**
 * The order of the checks decides. A photo that is both hidden and public reads "Hidden
 * everywhere", and `legacy` matters just for photos that are neither.
 */
const statusOf = ({ state, visibility, legacy }: MediaItem): [Tone, string] => {
  if (state === 'hidden') return ['stopped', 'Hidden everywhere'];
  if (visibility === 'public') return ['good', 'Portfolio publication allowed'];
  return legacy ? ['attention', 'Existing upload · permission unconfirmed'] : ['quiet', 'Portfolio / gallery private'];
};

/**
 * `||` rather than `??`, so that an empty text also falls through to the next choice and the
 * checkbox, picture and details button always have a spoken name.
 */
const nameOf = ({ alt, caption, creatorName }: MediaItem): string =>
  alt || caption || creatorName || 'Your uploaded image';

/**
 * Returns the cards without the grid around them, which `resultsMarkup` adds. Ticks are drawn from
 * `selected`, so redrawing the cards keeps the selection as long as the caller passes the current
 * set.
 */
export const mediaCards = (items: readonly MediaItem[], selected: ReadonlySet<string>): Markup =>
  html`${items.map(
    (item) => html`<article class="media-card" data-id="${item.id}" data-state="${item.state}">
      <label class="photo-pick" title="Select photo">
        <input type="checkbox" aria-label="Select photo: ${nameOf(item)}" data-media-select value="${item.id}" ${selected.has(item.id) && html`checked`}>
      </label>
      <img src="${item.preview}" alt="${nameOf(item)}" loading="lazy" decoding="async">
      <strong>${item.creatorName || 'Creator unconfirmed'}</strong>
      <p>${item.caption || 'No caption'}</p>
      <p class="small">${toned(...statusOf(item))}</p>
      ${mediaButton('details', 'Details & permissions', { kind: 'text', small: true, id: item.id, attributes: html`aria-label="Details & permissions: ${nameOf(item)}"` })}
    </article>`,
  )}`;

/**
 * `next` is compared with `null` and not tested for truth, so a cursor such as 0 or an empty text
 * would still give the "more" button. An empty result never shows that button, and its title
 * depends on whether the member searched.
 */
export const resultsMarkup = (
  { items, next }: MediaLibraryResult,
  selected: ReadonlySet<string>,
  query: URLSearchParams,
): Markup =>
  items.length
    ? html`<div class="media-grid">${mediaCards(items, selected)}</div>
      ${next !== null && mediaButton('more', 'Load more photos')}`
    : empty(
        isSearch(query) ? 'No matching photos' : 'Your media library is empty',
        'Upload images privately, then choose where each one may appear.',
      );

/**
 * The `Record` type makes the compiler demand a label for each bulk action. The order here is also
 * the order of the buttons.
 */
const bulkLabels: Record<MediaBulkAction, string> = {
  associate: 'Link to shows / credits',
  publish: 'Publish to portfolio',
  hide: 'Hide everywhere',
  restore: 'Restore availability',
};

/**
 * The bar is drawn hidden even if photos are selected, so whoever draws the page must reveal it.
 * Its bulk buttons share the action `bulk` and differ by `value`; "publish" is left out for
 * members who are not photographers.
 */
const selectionBar = (isPhotographer: boolean): Markup =>
  actionBar(
    [
      Object.entries(bulkLabels).map(
        ([action, label]) =>
          (isPhotographer || action !== 'publish') && mediaButton('bulk', label, { small: true, value: action }),
      ),
      mediaButton('clear-selection', 'Clear selection', { small: true, kind: 'text' }),
    ],
    { className: 'media-selection', attributes: html`hidden` },
  );

/**
 * Counts the matches, not the cards on the page: with 60 matches and 20 cards loaded it says 60.
 */
export const countLine = ({ total }: MediaLibraryResult): string => `${total} matching photos`;

interface Library {
  query: URLSearchParams;
  result: MediaLibraryResult;
  selected: ReadonlySet<string>;
  isPhotographer: boolean;
  uploads: Markup;
}

/**
 * The filters start open during a search, so that the member sees why photos are missing, and on
 * windows at least 700 pixels wide. The width is read once, while drawing; a later resize does not
 * change the fold. The id `media-library-filter` ties the form to its handler in room.ts.
 */
export const libraryMarkup = ({ query, result, selected, isPhotographer, uploads }: Library): Markup =>
  html`<section class="media-library">
    ${deskHead({
      back: wayBack(query),
      title: 'Your Media',
      line: 'Upload privately. Keep one credited photo across your approved pages.',
    })}
    ${uploads}
    ${fold(
      'Search & filters',
      filterBar({
        attributes: html`id="media-library-filter"`,
        search: input('q', 'Search your photos', query.get('q') ?? '', 'search', html`maxlength="120"`),
        filters: [
          selectField('filter', 'Show', filters, query.get('filter') ?? 'all'),
          button('Find photos', { submit: true }),
        ],
      }),
      { open: isSearch(query) || innerWidth >= 700, className: 'media-filters' },
    )}
    <div class="media-shelf">
      <h2 class="sr-only">Your photos</h2>
      <p class="media-count muted" role="status" tabindex="-1">${countLine(result)}</p>
      ${selectionBar(isPhotographer)}
      <div class="media-results">${resultsMarkup(result, selected, query)}</div>
    </div>
  </section>`;
