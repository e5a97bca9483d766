/** How a band, a venue or an organization lists its shows: day, flyer, title, when and where, and one way in. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { handbill } from '../../kit/small-markup.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { PageShow } from '../../records/venue-records.ts';
import './page-shows.css';

export const soonestFirst = (one: PageShow, other: PageShow): number => one.date.localeCompare(other.date);

interface ListedDate {
  title: string;
  date: string;
  status?: string | undefined;
  flyer?: { src?: string } | undefined;
  /** Its page, if it has one here. */
  page?: string | false;
  /** When and where, and below it what else there is to say. */
  words: Value;
  /** In place of the way to its page. */
  action?: Value;
}

/** The day as it is stamped on a ticket. */
const stub = (day: string): Markup =>
  validDay(day)
    ? html`<time class="page-show-day" datetime="${day}">${dayLabel(day, { as: 'Fri' })} <b>${Number(day.slice(8))}</b> ${dayLabel(day, { as: 'Mar' })} ${day.slice(0, 4)}</time>`
    : html`<span class="page-show-day">Date not provided</span>`;

export const dateRow = ({ title, date, status, flyer, page, words, action }: ListedDate): Markup => {
  const art = page && flyer?.src;
  return html`<li data-status="${status}" ${!art && handbill(title)}>
    ${stub(date)}
    ${art && html`<a class="page-show-flyer" href="${page}" tabindex="-1" aria-hidden="true"><img src="${art}" alt="" loading="lazy"></a>`}
    <div>
      ${page ? html`<a class="page-show-title" href="${page}"><strong>${title}</strong></a>` : html`<strong class="page-show-title">${title}</strong>`}
      ${words}
    </div>
    ${page ? html`<a class="pill small" href="${page}">Show info</a>` : action}
  </li>`;
};

interface Hours {
  time?: string | undefined;
  timeZone?: string | undefined;
  occurrence?: PageShow['occurrence'];
}

/** "9:00 PM at The Anvil Room"; a zone is named where it is not the scene's own. */
export const timeAndPlace = (
  { time, timeZone, occurrence }: Hours,
  venue?: string,
  ...more: (string | undefined)[]
): string => {
  const hour = occurrence?.state === 'postponed' ? 'Postponed, new date unconfirmed' : clockText(time);
  const zone = timeZone && timeZone !== sceneZone && eventLocalTimeLabel(timeZone);
  return [[hour, venue].filter(Boolean).join(' at '), ...more, zone].filter(Boolean).join(' · ');
};

export const pageShows = (shows: readonly PageShow[], words: (show: PageShow) => Value, empty: string): Markup =>
  shows.length
    ? html`<ul class="page-shows">${shows.map((show) => dateRow({ ...show, page: path`#/event/${show.id}`, words: words(show) }))}</ul>`
    : html`<p class="muted">${empty}</p>`;
