/** One show on the shows page: a card of the list, or a flyer on the wall. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { withReturn } from '../../kit/return-links.ts';
import { handbill, date as longDate } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DiscoveryShow } from '../../records/show-records.ts';
import { publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { saveButton } from '../shared/save-button.ts';
import { dateBlock, showLines } from '../shared/show-rows.ts';
import type { Discovery } from './discovery.ts';
import './discovery-cards.css';

/**
 * The cards need only these three parts, so a caller can draw one without a complete `Discovery`.
 */
type Drawing = Pick<Discovery, 'hash' | 'state' | 'now'>;

/**
 * The link carries the page's own address along as the place to return to, with the filters that
 * the address holds.
 */
export const showHref = ({ hash }: Pick<Discovery, 'hash'>, { id }: Pick<DiscoveryShow, 'id'>): string =>
  withReturn(path`#/event/${id}`, hash);

/**
 * Number of shows that each step of `filters.page` adds.
 */
const batch = 24;

/** The first batches of a list, and the button that brings the next one. */
export const inBatches = (
  { filters }: Pick<Discovery, 'filters'>,
  shows: readonly DiscoveryShow[],
  more: (shown: number) => string,
  draw: (shown: readonly DiscoveryShow[]) => Value,
): Markup => {
  // The slice starts at the first show: page 2 draws shows 1 to 48, not 25 to 48, so earlier cards
  // stay when more are asked for.
  const shown = shows.slice(0, filters.page * batch);
  // The button is left out once all are drawn, as with 48 shows on page 2. It must share a parent
  // with the cards, because the landing of "more" searches that parent for the last
  // `data-show-id`.
  return html`${draw(shown)}${
    shown.length < shows.length &&
    html`<button type="button" class="pill discovery-more" data-action="sd-more">${more(shown.length)}</button>`
  }`;
};

/**
 * Shows without a flyer image fall back to `listCard`, so the wall can hold both kinds of card.
 */
export const flyerCard = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { title, date, venue, flyer } = show;
  if (!flyer?.src) return listCard(drawing, show);
  const href = showHref(drawing, show);
  return html`<article class="poster-wall-card" data-show-id="${show.id}" data-has-show-art="true">
    <a class="poster-wall-flyer" href="${href}" aria-label="Show info for ${title}"><img src="${flyer.src}" alt="${flyer.alt || `Flyer for ${title}`}" width="${flyer.width}" height="${flyer.height}" loading="lazy"></a>
    <div>
      <h3><a href="${href}" title="${title}">${title}</a></h3>
      <p class="muted">${dayLabel(date, { as: 'Mar 5' })}${venue && html` · ${venue}`}</p>
    </div>
    <div class="poster-wall-foot">${publicShowStatusMarkup(show, drawing.now)}${saveButton(drawing.state, show, { short: true })}</div>
  </article>`;
};

/**
 * Both forms keep `data-show-id` and a link inside `h3`, since the focus moves to that link after
 * "Show more".
 */
export const listCard = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { id, title, date, teaser, flyer } = show;
  const heading = html`<h3><a href="${showHref(drawing, show)}">${title}</a></h3>`;
  // A teaser gets only title, date and status. It has no save button, and its art flag is "false"
  // even if a flyer is present.
  if (teaser)
    return html`<article class="event-card discovery-card" data-show-id="${id}" data-has-show-art="false" ${handbill(title)}>
      ${dateBlock(date)}
      <div class="event-bill">${heading}<p>${longDate(date)}</p>${publicShowStatusMarkup(show, drawing.now)}</div>
    </article>`;
  // `handbill` supplies attributes only when there is no image, so it never competes with a real
  // flyer.
  return html`<article class="event-card discovery-card" data-show-id="${id}" data-has-show-art="${String(Boolean(flyer?.src))}" ${!flyer?.src && handbill(title)}>
    ${dateBlock(date)}
    <div class="event-bill">
      ${heading}
      ${showLines(drawing.state, show, drawing.now)}
    </div>
    ${flyerLink(drawing, show)}
    <div class="event-actions">${saveButton(drawing.state, show)}</div>
  </article>`;
};

/**
 * The image has an empty `alt` because the link's label already names the show.
 */
const flyerLink = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { title, flyer, flyerCredit } = show;
  if (!flyer?.src) return nothing;
  // `||` also skips an empty name, so the credit on the flyer itself is the second choice.
  const artist = flyerCredit?.name || flyer.credit;
  return html`<a class="event-thumb" href="${showHref(drawing, show)}" aria-label="Show info for ${title}"><img src="${flyer.src}" alt="" width="${flyer.width}" height="${flyer.height}" loading="lazy">${artist && html`<small class="flyer-credit">Flyer by ${artist}</small>`}</a>`;
};
