/** Work in columns, side by side. */
import { html, type Markup, type Value } from '../markup.ts';
import { type Extras, type HeadingLevel, isGiven, optional, outer } from './extras.ts';
import { sectionHead } from './layout.ts';
import { emptyLine } from './notes.ts';
import { dotted } from './rows.ts';
import type { Tone } from './tones.ts';

/**
 * Extras such as `className` go on the lane's own `section`, not on the board around it.
 */
export interface Lane extends Extras {
  title: Value;
  cards: readonly Markup[];
  /** Set it if the lane has more records than are shown. */
  count?: number;
  tone?: Tone;
  /**
   * Shown in place of the list when `cards` is empty. Without it, such a lane has only its
   * heading.
   */
  empty?: Value;
}

/**
 * `count` falls back to the number of cards: 3 cards give 3, but 3 cards with `count: 12` give 12.
 * One `level` serves the headings of the whole board, 2 unless set.
 */
export const board = (lanes: readonly Lane[], options: Extras & { level?: HeadingLevel } = {}): Markup =>
  html`<div ${outer('board', options)}>${lanes.map(
    ({ title, cards, count = cards.length, tone = 'quiet', empty, ...lane }) =>
      html`<section ${outer('lane', lane)} data-tone="${tone}">
        ${sectionHead(title, { count, level: options.level ?? 2 })}
        ${cards.length ? html`<ul>${cards}</ul>` : empty && emptyLine(empty)}
      </section>`,
  )}</div>`;

interface Card extends Extras {
  title: Value;
  /**
   * Only the title becomes the link, so buttons in `foot` are not nested inside it.
   */
  href?: string | undefined;
  /** An array is joined with dots. */
  line?: Value;
  /** A stamp, a date, a button. */
  foot?: Value;
  /**
   * Becomes `data-row-state="selected"`; when false or left out, the attribute is absent.
   */
  selected?: boolean;
}

export const boardCard = ({ title, href, line, foot, selected, ...extras }: Card): Markup =>
  html`<li ${outer('board-card', extras)}${optional('data-row-state', selected && 'selected')}>
    <strong>${href ? html`<a href="${href}">${title}</a>` : title}</strong>
    ${isGiven(line) && html`<small>${Array.isArray(line) ? dotted(...line) : line}</small>`}
    ${isGiven(foot) && html`<div class="cluster apart">${foot}</div>`}
  </li>`;
