import { html, type Markup } from '../kit/markup.ts';

interface EmptyQueue {
  /** The queue holds items, but none that match the filters. */
  filtered: boolean;
  /** The queue's items in the plural, such as "cases". */
  noun: string;
  /** The address of the queue without its filters. */
  resetHref: string;
  help: string;
  className?: string;
}

/** The text of an empty review queue. */
export const reviewQueueEmpty = ({ filtered, noun, resetHref, help, className = 'cc-empty' }: EmptyQueue): Markup =>
  html`<section class="${className}" aria-label="Queue state">${
    filtered
      ? html`<h3>No ${noun} match these filters</h3><p>Clear the filters or try a different search.</p><a class="pill" href="${resetHref}">Clear filters</a>`
      : html`<h3>No ${noun} in this queue</h3><p>${help}</p>`
  }</section>`;
