/** The facts of a title or line that is read as "one / two": what parts them looks like the dots of every other line. */
import { html, type Markup, type Value } from '../markup.ts';
import { joinedBy } from './extras.ts';

const stroke = html`<span class="stroke"> / </span>`;

export const parted = (...facts: Value[]): Markup => joinedBy(stroke, facts);

/** A date or a time that stays on one line. */
export const unbroken = (words: string): string => words.replaceAll(' ', '\u00a0');
