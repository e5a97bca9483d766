/** The facts of a title or line that is read as "one / two": what parts them looks like the dots of every other line. */
import { html, type Markup, type Value } from '../markup.ts';
import { isGiven } from './extras.ts';

export const parted = (...facts: Value[]): Markup =>
  html`${facts.filter(isGiven).map((fact, at) => html`${at > 0 && html`<span class="stroke"> / </span>`}${fact}`)}`;
