/** The one choice that a page of the staff desk is read by. */
import { html, type Markup } from '../../kit/markup.ts';
import { button, filterBar } from '../../kit/parts.ts';

export const choiceBar = (choice: Markup, apply: string): Markup =>
  filterBar({
    filters: [choice, button(apply, { submit: true })],
    attributes: html`data-staff-ops-filter`,
  });
