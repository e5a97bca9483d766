/** A month of shows as a sheet of days; the pages that draw one bring its days. */
import { html } from '../../kit/markup.ts';
import './month-sheet.css';

export const weekdays = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'].map(
  (name) => html`<span class="month-weekday" aria-hidden="true">${name}</span>`,
);
