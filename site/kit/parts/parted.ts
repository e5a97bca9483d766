/**
 * Joins the facts of a title or line. Screen readers and copied text get "one / two"; on the page the stroke looks like
 * the dots between facts elsewhere.
 */
import { html, type Markup, type Value } from '../markup.ts';
import { joinedBy } from './extras.ts';

const stroke = html`<span class="stroke"> / </span>`;

export const parted = (...facts: Value[]): Markup => joinedBy(stroke, facts);

/** Keeps a date or a time on one line. */
export const unbroken = (words: string): string => words.replaceAll(' ', '\u00a0');
