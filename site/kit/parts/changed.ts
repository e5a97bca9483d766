/** Two versions of a dotted line, such as the facts of a show before and after a change. */
import { html, type Markup } from '../markup.ts';
import { dotted } from './rows.ts';

/** The line with what the other version does not say standing out. */
export const changedFrom = (line: string, other: string): Markup => {
  const same = other.split(' · ');
  return dotted(...line.split(' · ').map((piece) => (same.includes(piece) ? piece : html`<strong>${piece}</strong>`)));
};
