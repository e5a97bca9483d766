/** How a band, a venue or an organization lists its shows: the day, the title, when and where, and one way in. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { PageShow } from '../../records/venue-records.ts';
import './page-shows.css';

export const soonestFirst = (one: PageShow, other: PageShow): number =>
  (one.date ?? '').localeCompare(other.date ?? '');

interface ListedDate {
  title: string;
  date?: string | undefined;
  status?: string | undefined;
  /** The address of its page, if it has one here. */
  page?: string | false;
  /** Date, time and place, and below them any further text. */
  words: Value;
  /** Replaces the link to its page. */
  action?: Value;
}

const daySlip = (date: string | undefined): Markup =>
  date && validDay(date)
    ? html`<span>${dayLabel(date, { as: 'Mar' })} <b>${Number(date.slice(8))}</b></span>`
    : html`<span><b>?</b></span>`;

export const dateRow = ({ title, date, status, page, words, action }: ListedDate): Markup =>
  html`<li data-status="${status}">
    <div class="page-show-day" aria-hidden="true">${daySlip(date)}</div>
    <div>
      ${page ? html`<a class="page-show-title" href="${page}"><strong>${title}</strong></a>` : html`<strong class="page-show-title">${title}</strong>`}
      ${words}
    </div>
    ${page ? html`<a class="pill small" href="${page}">Show info</a>` : action}
  </li>`;

export const pageShows = <Show extends PageShow>(
  shows: readonly Show[],
  words: (show: Show) => Value,
  empty: string,
): Markup =>
  shows.length
    ? html`<ul class="page-shows">${shows.map((show) => dateRow({ ...show, page: path`#/event/${show.id}`, words: words(show) }))}</ul>`
    : html`<p class="muted">${empty}</p>`;
