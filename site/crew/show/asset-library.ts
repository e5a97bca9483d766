/** The files and handoffs of a show. */
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { emptyLine, filterBar, recordList, recordRow, statusLine } from '../../kit/parts.ts';
import type { ShowAsset } from '../../records/desk-records.ts';
import { card, chip, link } from '../shared/desk-markup.ts';
import { calendarFlyer, isPicture, safeAddress } from '../shared/workspace-flyers.ts';

/**
 * Types without an entry get '▧' in `assetRow`.
 */
const marks = new Map([
  ['Stage plot', '▤'],
  ['Delivery link', '↗'],
]);

/** Members type these addresses, so only pages of this site and `https` addresses become links. */
const titleOf = ({ href = '', title }: ShowAsset): Value =>
  href.startsWith('#/') || safeAddress(href).startsWith('/') ? link(href, title) : outsideLink(href, title);

/**
 * Builds one row of the library. A private picture is added only when the asset has a file and its
 * mime type is a picture; otherwise the mark stays visible alone.
 */
const assetRow = (asset: ShowAsset): Markup => {
  const { title, type, format, status, version, fileId, mime, credit } = asset;
  const numbered = version ? `v${version}` : '';
  // The lower-case text that the filter searches, kept on the row as `data-desk-asset`. Empty
  // parts are dropped, and version 2 is written "v2", so it can be found in the form in which it
  // is shown.
  const key = [title, type, format, status, credit?.name, numbered].filter(Boolean).join(' ').toLowerCase();
  // The picture covers its placeholder once it has loaded.
  const picture = html`<span class="show-asset-picture" data-asset-format="${format || type}">
    <span class="show-asset-mark" data-kind="${type}" aria-hidden="true">${marks.get(type) ?? '▧'}</span>
    ${fileId && isPicture(mime) && calendarFlyer(null, fileId)}
  </span>`;
  return recordRow({
    lead: picture,
    title: titleOf(asset),
    line: [
      html`<strong>${format || type}</strong>`,
      numbered,
      credit?.name && html`Flyer artist: ${outsideLink(credit.url, credit.name)}`,
    ],
    stamp: chip(status),
    attributes: html`data-desk-asset="${key}"`,
  });
};

/**
 * `mountAssetFilter` depends on this order: it finds the list by the class `show-assets` and takes
 * the element right after it as the status line. An empty library has neither, only the search
 * field and a sentence.
 */
export const assetMarkup = (assets: readonly ShowAsset[]): Markup =>
  card('Asset library', [
    filterBar({
      attributes: html`data-desk-asset-filter`,
      search: input(
        'q',
        'Find files',
        '',
        'search',
        html`data-desk-assets placeholder="Flyer, caption, stage plot or credit"`,
      ),
    }),
    assets.length
      ? [recordList(assets.map(assetRow), { className: 'show-assets' }), statusLine()]
      : emptyLine('No files or handoffs are visible here yet.'),
  ]);

export const mountAssetFilter = (root: HTMLElement, signal: AbortSignal): void => {
  const field = root.querySelector<HTMLInputElement>('[data-desk-assets]');
  const list = root.querySelector('.show-assets');
  // Bound before the early return below, so that Enter in the search field is also caught when the
  // library is empty.
  field?.form?.addEventListener('submit', keepHere, { signal });
  if (!field || !list?.nextElementSibling) return;
  // The rows are read once, so the filter must be mounted again after the list is redrawn.
  const rows = [...list.children] as HTMLElement[];
  const status = list.nextElementSibling;
  const filter = () => {
    const isAny = narrow(rows, field.value, ({ dataset }) => dataset.deskAsset);
    status.textContent = isAny ? '' : 'No files match your search.';
  };
  field.addEventListener('input', filter, { signal });
  // Runs once at the start, so that text already in the field narrows the list without waiting for
  // an input event.
  filter();
};

/**
 * Stops the form from loading a page, and keeps the submit event from listeners further up the
 * document.
 */
const keepHere = (event: Event): void => {
  event.preventDefault();
  event.stopPropagation();
};
