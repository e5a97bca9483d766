/** A band's dates: which are to come and which are over, each by its own zone, and the rows that list them. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dotted } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { nightInZone } from '../../kit/time/scene-clock.ts';
import type { BandShow, TourDate } from '../../records/band-records.ts';
import { dateRow } from '../shared/page-shows.ts';
import { dateLabel, safeLink } from './band-words.ts';

export type BandDate = BandShow | TourDate;

/**
 * The presence of the key decides, not its value, so a show must never carry a `source`.
 */
const isShow = (date: BandDate): date is BandShow => !('source' in date);

/**
 * Compares the days as text, which is also their order in time when they are written like
 * 2027-05-09. A missing day sorts first.
 */
const earliestFirst = (one: BandDate, other: BandDate): number => (one.date ?? '').localeCompare(other.date ?? '');

export const sortDates = (shows: readonly BandShow[], tour: readonly TourDate[], scene: string, now: number) => {
  // A day is over once it is earlier than the current night in its own zone: 2027-05-09 is over
  // when that night is 2027-05-10, but not during the ninth unless the show is completed. A
  // missing day counts as over.
  const isOver = (one: BandDate) => (one.date ?? '') < nightInZone(now, one.timeZone) || (isShow(one) && one.completed);
  // `filter` makes a new array, so sorting leaves the caller's list alone. The swapped arguments
  // put the latest date first.
  const over = <Kind extends BandDate>(dates: readonly Kind[]) =>
    dates.filter(isOver).sort((one, other) => earliestFirst(other, one));
  // A cancelled show that is still to come is in none of the lists. Once its day has passed,
  // `over` includes it again.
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

/**
 * Cancellation is added to whichever wording was chosen, the verified one too. Tour dates are
 * answered first because they have neither field.
 */
const sourceOf = (date: BandDate, isPast: boolean): string => {
  if (!isShow(date))
    return isPast ? 'Artist-reported past performance / not K.X verified' : 'External date / artist supplied';
  const listed = isPast ? 'Listed K.X bill / performance not confirmed' : 'K.X show';
  return (
    (date.verified ? 'Verified performed appearance' : listed) + (date.status === 'cancelled' ? ' · Cancelled' : '')
  );
};

const bandDateRow = (date: BandDate, isPast: boolean): Markup => {
  const place = isShow(date) ? date.location?.municipality || date.location?.area : date.location;
  // The date's own fields are spread first, so that `page`, `words` and `action` win over any of
  // the same name.
  return dateRow({
    ...date,
    page: isShow(date) && path`#/event/${date.id}`,
    words: html`<p>${dotted(dateLabel(date.date), clockText(date.time))}</p>
      <small>${dotted(date.venue, place, date.timeZone && eventLocalTimeLabel(date.timeZone))}</small>
      <small>${sourceOf(date, isPast)}</small>`,
    action: !isShow(date) && safeLink(date.url, 'Event / tickets', 'pill small'),
  });
};

export const dateList = (dates: readonly BandDate[], isPast = false): Markup =>
  dates.length
    ? html`<ul class="page-shows band-dates" ${isPast && html`data-past`}>${dates.map((date) => bandDateRow(date, isPast))}</ul>`
    : html`<p class="muted">No dates in this section.</p>`;
