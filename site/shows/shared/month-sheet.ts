/** A month of shows as a grid of days. The pages that show one supply its days. */
import { html } from '../../kit/markup.ts';
import './month-sheet.css';

export const weekdays = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'].map(
  (name) => html`<span class="month-weekday" aria-hidden="true">${name}</span>`,
);

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Handles the keys of the grid: Tab stops at the chosen day only, and arrow keys move to the others. */
export const walkDays = (event: KeyboardEvent): void => {
  const day = event.target as HTMLElement;
  const step = steps[event.key];
  if (!step || !day.matches('.month-day > [aria-pressed]')) return;
  event.preventDefault();
  const days = [
    ...(day.closest('.month-sheet')?.querySelectorAll<HTMLElement>('.month-day > [aria-pressed]:enabled') ?? []),
  ];
  days[days.indexOf(day) + step]?.focus();
};
