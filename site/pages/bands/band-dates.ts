/** A band's dates: which are to come and which are over, each by its own zone, and the rows that list them. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { dayInZone } from '../../kit/time/scene-clock.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { BandShow, TourDate } from '../../records/band-records.ts';
import { dateLabel, safeLink } from './band-words.ts';

export type BandDate = BandShow | TourDate;

const isShow = (date: BandDate): date is BandShow => !('source' in date);

const earliestFirst = (one: BandDate, other: BandDate): number => one.date.localeCompare(other.date);

export const sortDates = (shows: readonly BandShow[], tour: readonly TourDate[], scene: string, now: number) => {
  const isOver = (one: BandDate) => one.date < dayInZone(now, one.timeZone) || (isShow(one) && one.completed);
  const over = <Kind extends BandDate>(dates: readonly Kind[]) =>
    dates.filter(isOver).sort((one, other) => earliestFirst(other, one));
  const coming = shows.filter((show) => !isOver(show) && show.status !== 'cancelled').sort(earliestFirst);
  const away = [...coming.filter(({ sceneId }) => sceneId !== scene), ...tour.filter((date) => !isOver(date))];
  return {
    local: coming.filter(({ sceneId }) => sceneId === scene),
    outside: away.sort(earliestFirst),
    verified: over(shows).filter(({ verified }) => verified),
    listed: over(shows).filter(({ verified }) => !verified),
    reported: over(tour),
  };
};

const sourceOf = (date: BandDate, isPast: boolean): string => {
  if (!isShow(date))
    return isPast ? 'Artist-reported past performance / not K.X verified' : 'External date / artist supplied';
  const listed = isPast ? 'Listed K.X bill / performance not confirmed' : 'K.X show';
  return (
    (date.verified ? 'Verified performed appearance' : listed) + (date.status === 'cancelled' ? ' · Cancelled' : '')
  );
};

/** The day as it is stamped on a ticket; the row says it in words as well. */
const stub = (day: string): Markup => {
  const isKnown = validDay(day);
  return html`<span class="band-date-stub" aria-hidden="true">
    <small>${isKnown && dayLabel(day, { as: 'Mar' })}</small>
    <b>${isKnown ? Number(day.slice(8)) : '?'}</b>
  </span>`;
};

const timeOf = (date: BandDate): string =>
  isShow(date) && date.occurrence?.state === 'postponed' ? 'Postponed, new date unconfirmed' : clockText(date.time);

const dateRow = (date: BandDate, isPast: boolean): Markup => {
  const place = isShow(date) ? date.location?.municipality || date.location?.area : date.location;
  return html`<li>
    ${stub(date.date)}
    <div>
      <strong>${date.title}</strong>
      <p>${[dateLabel(date.date), timeOf(date)].filter(Boolean).join(' · ')}</p>
      <small>${[date.venue, place, date.timeZone && eventLocalTimeLabel(date.timeZone)].filter(Boolean).join(' · ')}</small>
      <small class="band-date-source" ${isShow(date) && date.verified && html`data-verified`}>${sourceOf(date, isPast)}</small>
    </div>
    ${isShow(date) ? html`<a class="pill" href="${path`#/event/${date.id}`}">Show info</a>` : safeLink(date.url, 'Event / tickets', 'pill')}
  </li>`;
};

export const dateList = (dates: readonly BandDate[], isPast = false): Markup =>
  dates.length
    ? html`<ul class="band-dates" ${isPast && html`data-past`}>${dates.map((date) => dateRow(date, isPast))}</ul>`
    : html`<p class="muted">No dates in this section.</p>`;
