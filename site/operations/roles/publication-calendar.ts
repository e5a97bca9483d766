/** A month of a show's publication items: a button for each day, with how many are due on it. */

import { html, type Markup } from '../../kit/markup.ts';
import { daysOfMonth } from '../../kit/parts/month-grid.ts';
import { pathOf, queryOf } from '../../kit/return-links.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type { PublicationItem } from '../../records/role-records.ts';
import { smallLink } from '../shared/desk-words.ts';

/**
 * Draws a month as a grid of day buttons, each with the number of items due that day, and settles
 * which month to show. The month and the pressed day are read from the address, so the grid keeps
 * no state of its own. The items need no more than a due date. The link under the grid leads to
 * the path without its query, which clears the chosen month and day.
 */
type Items = Pick<PublicationItem, 'due'>[];

/**
 * The asked month wins, then the month of the first item whose due date begins with a year and
 * month, then that of the show. An asked month such as "2030-13" fails the check and gives the
 * current month in UTC, taken from the scene clock. The result therefore always has the form
 * YYYY-MM, which the grid relies on.
 */
export const monthShown = (asked: string | null, items: Items, showDate: string): string => {
  const month = asked || (items.find(({ due }) => /^\d{4}-\d\d/.test(due))?.due ?? showDate).slice(0, 7);
  return /^[1-9]\d{3}-(?:0[1-9]|1[0-2])$/.test(month) ? month : new Date(now()).toISOString().slice(0, 7);
};

export const publicationCalendar = (items: Items, showDate: string, hash: string): Markup => {
  const query = queryOf(hash);
  const month = monthShown(query.get('month'), items, showDate);
  const day = (date: string): Markup => {
    // Compares whole strings, so a due date that carries a time as well is not counted.
    const count = items.filter(({ due }) => due === date).length;
    const label = `${deviceLabel(date)} / ${count} publication items`;
    return html`<button type="button" data-role-day="${date}" aria-label="${label}" aria-pressed="${String(date === query.get('day'))}">
      ${Number(date.slice(8))}${count > 0 && html` <b>${count}</b>`}
    </button>`;
  };
  // Empty cells push the first day under its weekday. A month that starts on a Wednesday gives
  // getUTCDay 3 and so three blanks after the row of names. Noon in UTC keeps the weekday free of
  // the device's time zone.
  return html`<div class="stack tight">
    <label>Publication month<input type="month" data-role-month value="${month}" placeholder="YYYY-MM"></label>
    <div class="role-calendar" role="group" aria-label="Publication dates">
      ${['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'].map((name) => html`<span aria-hidden="true">${name}</span>`)}
      ${Array.from({ length: new Date(`${month}-01T12:00Z`).getUTCDay() }, () => html`<i></i>`)}
      ${daysOfMonth(month).map(day)}
    </div>
    <div class="actions">${smallLink(pathOf(hash), 'Show all dates')}</div>
  </div>`;
};
