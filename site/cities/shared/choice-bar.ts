/** A bar with a single choice that filters a page of the staff desk. */
import { html, type Markup } from '../../kit/markup.ts';
import { button, filterBar } from '../../kit/parts.ts';

export const choiceBar = (choice: Markup, apply: string): Markup =>
  filterBar({
    filters: [choice, button(apply, { submit: true })],
    attributes: html`data-staff-ops-filter`,
  });
