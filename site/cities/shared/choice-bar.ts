/** The one choice that a page of the staff desk is read by. It applies as it is made. */
import { html, type Markup } from '../../kit/markup.ts';
import { button, filterBar } from '../../kit/parts.ts';

/** The button is there for the keyboard, and seen once it has the focus. */
export const choiceBar = (choice: Markup, apply: string): Markup =>
  filterBar({
    filters: [choice, button(apply, { submit: true })],
    className: 'applies-itself',
    attributes: html`data-staff-ops-filter data-staff-ops-choice`,
  });
