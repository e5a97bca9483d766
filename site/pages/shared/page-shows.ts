/** The shows of a venue or an organization, each with its flyer. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PageShow } from '../../records/venue-records.ts';
import './page-shows.css';

export const soonestFirst = (one: PageShow, other: PageShow): number => one.date.localeCompare(other.date);

export const dayAndTime = ({ date, time, occurrence }: PageShow, noDate: string): string => {
  const isPostponed = occurrence?.state === 'postponed';
  const hour = isPostponed ? 'Postponed, new date unconfirmed' : clockText(time) || 'Time not provided';
  return `${dayLabel(date, { empty: noDate })} · ${hour}`;
};

/** Without a flyer, the day stands on a slip of paper. */
const picture = ({ flyer, date }: PageShow): Markup =>
  flyer?.src
    ? html`<img src="${flyer.src}" alt="" loading="lazy">`
    : html`<span>${dayLabel(date, { as: 'Mar 5' })}</span>`;

export const pageShows = (shows: readonly PageShow[], lines: (show: PageShow) => Value, empty: string): Markup =>
  shows.length
    ? html`<ul class="page-shows">${shows.map((show) => {
        const page = path`#/event/${show.id}`;
        return html`<li data-status="${show.status}">
          <a class="page-show-flyer" href="${page}" tabindex="-1" aria-hidden="true">${picture(show)}</a>
          <div>
            <a class="page-show-title" href="${page}"><strong>${show.title}</strong></a>
            ${lines(show)}
          </div>
          <a class="pill small" href="${page}">Show info</a>
        </li>`;
      })}</ul>`
    : html`<p class="muted">${empty}</p>`;
