/** The past shows of a page, year by year. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { isNightOver } from './show-hours.ts';
import './community-show-history.css';

/**
 * A year with more shows than this puts the others behind a nested fold.
 */
const shownAtOnce = 5;

/** Shows of one day are sorted by the text of their times. */
const dayAndTime = ({ date, time = '' }: CommunityEvent): string => `${date} ${time}`;

/**
 * Gives -1 if the first show is later, 1 if it is earlier and 0 for a tie, so later shows come
 * first.
 */
const newestFirst = (one: CommunityEvent, other: CommunityEvent): number =>
  Number(dayAndTime(one) < dayAndTime(other)) - Number(dayAndTime(one) > dayAndTime(other));

export const pageShowHistory = (events: readonly CommunityEvent[], venue: string): Markup => {
  // A show without a published flag counts as published. The filter makes a new array, so the sort
  // leaves the caller's list as it was.
  const past = events
    .filter((show) => show.published !== false && show.venueId === venue && isNightOver(show))
    .sort(newestFirst);
  // Groups keep the order in which their keys first appear, so the sorted shows already give the
  // newest year first.
  const years = [...Map.groupBy(past, ({ date }) => date.slice(0, 4))];
  return html`<section class="show-history"><h2>Show history</h2>${
    years.length ? years.map(yearMarkup) : html`<p class="muted">No past shows linked yet.</p>`
  }</section>`;
};

/**
 * Only the first year starts open. With eight shows, five rows are drawn at once and the inner
 * fold says "View 3 more".
 */
const yearMarkup = ([year, shows]: [string, CommunityEvent[]], at: number): Markup => {
  const rest = shows.slice(shownAtOnce);
  return html`<details ${at === 0 && html`open`}><summary>${year} · ${shows.length} ${shows.length === 1 ? 'show' : 'shows'}</summary>${shows.slice(0, shownAtOnce).map(row)}${
    rest.length > 0 && html`<details><summary>View ${rest.length} more</summary>${rest.map(row)}</details>`
  }</details>`;
};

const row = ({ id, title, date, venue = '', flyer }: CommunityEvent): Markup =>
  html`<a class="show-history-row" href="${path`#/event/${id}`}">${flyer?.src && html`<img src="${flyer.src}" alt="" loading="lazy">`}<span><strong>${title}</strong><small>${dayLabel(date)} • ${venue}</small></span><span aria-hidden="true">→</span></a>`;
