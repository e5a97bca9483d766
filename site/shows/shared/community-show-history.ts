/** The past shows of a page, year by year. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dateRow } from '../../pages/shared/page-shows.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { hasEnded } from './event-admission.ts';
import './community-show-history.css';

const shownAtOnce = 5;

/** Shows of one day stand by their listed times, as text. */
const dayAndTime = ({ date, time = '' }: CommunityEvent): string => `${date} ${time}`;

const newestFirst = (one: CommunityEvent, other: CommunityEvent): number =>
  Number(dayAndTime(one) < dayAndTime(other)) - Number(dayAndTime(one) > dayAndTime(other));

export const pageShowHistory = (events: readonly CommunityEvent[], venue: string): Markup => {
  const past = events.filter((show) => show.published && show.venueId === venue && hasEnded(show)).sort(newestFirst);
  const years = [...Map.groupBy(past, ({ date }) => date.slice(0, 4))];
  return html`<section class="show-history past-shows"><h2>Show history</h2>${
    years.length ? years.map(yearMarkup) : html`<p class="muted">No past shows linked yet.</p>`
  }</section>`;
};

const rows = (shows: readonly CommunityEvent[]): Markup => html`<ul class="page-shows">${shows.map(row)}</ul>`;

const yearMarkup = ([year, shows]: [string, CommunityEvent[]], at: number): Markup => {
  const rest = shows.slice(shownAtOnce);
  return html`<details ${at === 0 && html`open`}><summary>${year} · ${shows.length} ${shows.length === 1 ? 'show' : 'shows'}</summary>${rows(shows.slice(0, shownAtOnce))}${
    rest.length > 0 && html`<details><summary>View ${rest.length} more</summary>${rows(rest)}</details>`
  }</details>`;
};

/** The page has said where all of them were. */
const row = ({ id, title, date, venue, flyer, status }: CommunityEvent): Markup =>
  dateRow({ title, date, status, flyer, page: path`#/event/${id}`, words: html`<p class="sr-only">${venue}</p>` });
