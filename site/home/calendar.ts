/** The public calendar: the grid of a month, the shows of the chosen day, and a list of the whole month. */
import './calendar.css';
import { html, type Markup, nothing } from '../kit/markup.ts';
import { setTurnButtons } from '../kit/page/turn-buttons.ts';
import { localToday } from '../kit/time/scene-clock.ts';
import type { Day, PublicShow } from '../records/show-records.ts';
import { communityAdmission } from '../shows/shared/event-admission.ts';
import { walkDays, weekdays } from '../shows/shared/month-sheet.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatus, publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { filterShows, listedDay, type MonthCell, monthGrid, monthName } from '../shows/shared/show-utils.ts';
import { isLive, landing, part, redraw } from './landing.ts';
import { chosenFilters } from './show-controls.ts';
import { listedTimes, showPage } from './show-row.ts';

// Key events bubble up from the day buttons, so this one listener on the grid also serves cells
// that are drawn later.
part('calendar-grid').addEventListener('keydown', walkDays);

/**
 * Draws the calendar from the month and day in landing and the chosen filters. The month's shows
 * are worked out once and handed to the grid, the chosen day, the agenda and the count, so these
 * four agree.
 */
export const renderCalendar = (): void => {
  const { month, months } = landing;
  const place = months.indexOf(month);
  part('calendar-month').textContent = monthName(month);
  // indexOf gives -1 for a month outside the list, and `<=` then treats it as the first. With an
  // empty list, -1 also equals length - 1, so both ends are reported.
  setTurnButtons(part('previous-month'), part('next-month'), {
    isFirst: place <= 0,
    isLast: place === months.length - 1,
  });

  // The month filter is left out because the calendar has a month of its own, and the status
  // filter is blanked. Matches from other months stay in the list, as offerNearestMonth needs
  // them.
  const { month: _, ...filters } = chosenFilters();
  const matching = filterShows(landing.shows, { ...filters, status: '', isLive });
  const shows = matching.filter(({ date }) => date.startsWith(month));
  // An empty list hides the offer, which is wanted as soon as this month has a show.
  offerNearestMonth(shows.length ? [] : matching);

  // The chosen day must lie in the drawn month, and dayCell reads it, so this comes before the
  // grid. Going from 2027-03-12 to 2027-04 picks the date of the first available show in April, or
  // else 2027-04-01.
  if (!landing.day.startsWith(month))
    landing.day = shows.find(({ status }) => status === 'available')?.date ?? `${month}-01`;
  const grid = part('calendar-grid');
  grid.setAttribute('aria-label', `${monthName(month)} show calendar`);
  redraw(grid, html`${weekdays}${monthGrid(month).map((cell) => dayCell(cell, showsOn(shows, cell.date)))}`);
  redraw(part('calendar-selection'), chosenDay(showsOn(shows, landing.day)));
  redraw(part('calendar-month-agenda'), agenda(shows));
  part('result-count').textContent = `${countOf(shows)} in ${monthName(month)}`;
};

const countOf = ({ length }: readonly PublicShow[]): string => `${length} ${length === 1 ? 'show' : 'shows'}`;
const showsOn = (shows: readonly PublicShow[], day: Day): PublicShow[] => shows.filter(({ date }) => date === day);

/** When a month has no match, offers the nearest month with one. If two are equally near, it is the earlier one. */
const offerNearestMonth = (matching: readonly PublicShow[]): void => {
  const { month, months } = landing;
  const place = months.indexOf(month);
  // Distance counts places in the list of months, not calendar months.
  const distance = (other: string): number => Math.abs(months.indexOf(other) - place);
  // Months outside the calendar's range are dropped, since their place of -1 would give a false
  // distance. From April, with matches in March and May, both distances are 1 and the text
  // comparison picks March.
  const nearest = [...new Set(matching.map(({ date }) => date.slice(0, 7)))]
    .filter((other) => months.includes(other))
    .sort((one, other) => distance(one) - distance(other) || (one < other ? -1 : 1))[0];
  const jump = part('calendar-match-jump');
  jump.hidden = !nearest;
  redraw(
    jump,
    nearest
      ? html`No matches in ${monthName(month)}. <button type="button" class="pill" data-matching-month="${nearest}">Go to ${monthName(nearest)}</button>`
      : nothing,
  );
};

/**
 * Days of the neighbouring months are plain text without a button, hidden from screen readers. The
 * others get a day button and one button for each show.
 */
const dayCell = ({ date, day, inMonth }: MonthCell, shows: PublicShow[]): Markup => {
  if (!inMonth) return html`<div class="month-day" data-outside aria-hidden="true">${day}</div>`;
  const selected = date === landing.day;
  const label = `${listedDay(date, 'Friday, March 5')}, ${countOf(shows)}`;
  // The chosen day alone keeps its place in the tab order, so Tab enters the grid at one button
  // instead of some thirty.
  const state = html`${date === localToday() && html` aria-current="date"`}${!selected && html` tabindex="-1"`}`;
  const dots = shows.map(({ status }) => html`<i class="${status}"></i>`);
  return html`<div class="month-day">
    <button type="button" data-date="${date}" aria-label="${label}" aria-pressed="${String(selected)}"${state}><span>${day}</span>${dots}</button>
    ${shows.map(dayShow)}
  </div>`;
};

const dayShow = (show: PublicShow): Markup => {
  const { id, title, date, status, featured } = show;
  const { label, state } = publicShowStatus(show);
  // The aria-label replaces the button's text for screen readers, so the status has to be in it
  // too. An empty status is filtered out together with its comma.
  const name = [`${title}, ${listedDay(date, 'March 5')}`, label].filter(Boolean).join(', ');
  return html`<button type="button" class="month-show ${status}${featured && ' featured'}" data-show="${id}" aria-label="${name}">${title}${label && html` <small class="${state}">${label}</small>`}</button>`;
};

const chosenDay = (shows: PublicShow[]): Markup => {
  const lines = shows.map((show) => {
    // A teaser gets no venue, times or age here, just its title and status.
    const facts = show.teaser ? [] : [publicVenue(show), ...listedTimes(show), show.age].filter(Boolean);
    return html`<p class="calendar-line"><button type="button" data-show="${show.id}"><b>${show.title}</b> <span class="dotted-facts">${facts.map((fact) => html`<span>${fact}</span> `)}</span><span aria-hidden="true"> ↗</span></button> ${publicShowStatusMarkup(show)}</p>`;
  });
  const day = listedDay(landing.day, 'Fri, March 5');
  return html`<h4>${day}</h4>${lines.length ? lines : html`<p>no shows on this date.</p>`}`;
};

const agenda = (shows: PublicShow[]): Markup => {
  if (!shows.length) return html`<p>No matching shows this month. Change the date or filters.</p>`;
  // The Set keeps the order of first appearance, so the days follow the order of the shows passed
  // in.
  const days = [...new Set(shows.map(({ date }) => date))];
  return html`${days.map(
    (day) =>
      html`<section class="kx-agenda-group"><h4>${listedDay(day, 'Fri, Mar 5')}</h4>${showsOn(shows, day).map(agendaRow)}</section>`,
  )}`;
};

const agendaRow = (show: PublicShow): Markup => {
  const { state } = communityAdmission(show);
  // The old times of a postponed or cancelled show would mislead, so they are left out.
  const times = state === 'postponed' || state === 'cancelled' ? [] : listedTimes(show);
  // The no-break space ties the dot to the fact before it, so a line can break after the dot but
  // not before it.
  const facts = [publicVenue(show), ...times].filter(Boolean).join('\u00A0· ');
  return html`<p class="kx-agenda-row"><a href="${showPage(show.id)}" data-landing-show="${show.id}"><b>${show.title}</b> ${facts}</a> ${publicShowStatusMarkup(show)}</p>`;
};
