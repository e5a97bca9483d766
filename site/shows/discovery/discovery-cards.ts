/** How one show stands on the shows page: a card of the list, or a flyer on the wall. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { withReturn } from '../../kit/return-links.ts';
import { date as longDate } from '../../kit/small-markup.ts';
import { eventLocalTimeLabel, showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DiscoveryShow } from '../../records/show-records.ts';
import { otherZoneLabel } from '../shared/event-admission.ts';
import { publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { saveButton } from '../shared/save-button.ts';
import { dateBlock, followedBill } from '../shared/show-rows.ts';
import type { Discovery } from './discovery.ts';
import './discovery-cards.css';

type Drawing = Pick<Discovery, 'hash' | 'state' | 'now'>;

export const showHref = ({ hash }: Pick<Discovery, 'hash'>, { id }: Pick<DiscoveryShow, 'id'>): string =>
  withReturn(path`#/event/${id}`, hash);

export const hasMoved = ({ previousDate, date }: DiscoveryShow): boolean =>
  Boolean(previousDate) && previousDate !== date;

const batch = 24;

/** The first batches of a list, and the button that brings the next one. */
export const inBatches = (
  { filters }: Pick<Discovery, 'filters'>,
  shows: readonly DiscoveryShow[],
  more: (shown: number) => string,
  draw: (shown: readonly DiscoveryShow[]) => Value,
): Markup => {
  const shown = shows.slice(0, filters.page * batch);
  return html`${draw(shown)}${
    shown.length < shows.length &&
    html`<button type="button" class="pill discovery-more" data-action="sd-more">${more(shown.length)}</button>`
  }`;
};

export const flyerCard = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { title, date, venue, flyer } = show;
  if (!flyer?.src) return listCard(drawing, show);
  const href = showHref(drawing, show);
  return html`<article class="poster-wall-card" data-show-id="${show.id}" data-has-show-art="true">
    <a class="poster-wall-flyer" href="${href}" aria-label="Show info for ${title}"><img src="${flyer.src}" alt="${flyer.alt || `Flyer for ${title}`}" width="${flyer.width}" height="${flyer.height}" loading="lazy"></a>
    <h3><a href="${href}" title="${title}">${title}</a></h3>
    <p class="muted">${dayLabel(date, { as: 'Mar 5' })}${venue && html` · ${venue}`}</p>
    <div class="poster-wall-foot">${publicShowStatusMarkup(show, drawing.now)}${saveButton(drawing.state, show.id, { short: true })}</div>
  </article>`;
};

export const listCard = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { id, title, date, teaser, flyer } = show;
  const badge = publicShowStatusMarkup(show, drawing.now);
  const heading = html`<h3><a href="${showHref(drawing, show)}">${title}</a></h3>`;
  if (teaser)
    return html`<article class="event-card discovery-card" data-show-id="${id}" data-has-show-art="false">
      ${dateBlock(date)}
      <div class="event-bill">${heading}<p>${longDate(date)}</p>${badge}</div>
    </article>`;
  return html`<article class="event-card discovery-card" data-show-id="${id}" data-has-show-art="${String(Boolean(flyer?.src))}">
    ${dateBlock(date)}
    <div class="event-bill">
      ${heading}
      <p class="muted">${names(show.lineup) || 'Lineup unconfirmed'}</p>
      <div class="discovery-facts"><p>${place(show)}</p><p>${schedule(show)}</p></div>
      <p class="discovery-door"><span>${show.age || 'Age policy unconfirmed'} · ${show.priceInfo.label}</span> ${badge}</p>
      ${hasMoved(show) && html`<p>Moved from ${longDate(show.previousDate as string)}</p>`}
      ${followedBill(drawing.state, show)}
      ${origins(show)}
    </div>
    ${flyerLink(drawing, show)}
    <div class="event-actions">${saveButton(drawing.state, id)}</div>
  </article>`;
};

const names = (list: readonly { name: string }[]): string => list.map(({ name }) => name).join(' / ');

const place = ({ venue, boroughs, neighborhood, municipality }: DiscoveryShow): string =>
  [venue || 'Venue unconfirmed', boroughs[0] || neighborhood || municipality].filter(Boolean).join(' · ');

const schedule = (show: DiscoveryShow): Markup =>
  show.occurrence?.state === 'postponed'
    ? html`Original date: ${longDate(show.date)} · New date unconfirmed`
    : html`<span class="discovery-times">${showTimeLabels(show).join(' · ') || 'Times unconfirmed'}</span> <small${!otherZoneLabel(show) && html` hidden`}>${eventLocalTimeLabel(show.timeZone)}</small>`;

/** The sound of a show, who puts it on, and who made its flyer. */
const origins = ({ genres, organizers, flyer, flyerCredit }: DiscoveryShow): Markup => {
  const words = [genres.join(' / '), names(organizers)].filter(Boolean).join(' · ');
  const artist = flyer?.src && (flyerCredit?.name || flyer.credit);
  if (!words && !artist) return nothing;
  return html`<p class="discovery-origins">${words && html`<span>${words}</span> `}${artist && html`<span>Flyer by ${artist}</span>`}</p>`;
};

const flyerLink = (drawing: Drawing, show: DiscoveryShow): Markup => {
  const { title, flyer } = show;
  if (!flyer?.src) return nothing;
  return html`<a class="event-thumb" href="${showHref(drawing, show)}" aria-label="Show info for ${title}"><img src="${flyer.src}" alt="" width="${flyer.width}" height="${flyer.height}" loading="lazy"></a>`;
};
