/** The row of a pair on the pages of duplicate shows, bands and venues. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { toned } from '../../kit/parts.ts';
import './duplicate-pairs.css';

interface Pair {
  names: string;
  /** The location and other names. */
  line: Value;
  /** The date, for shows only. */
  day?: Value;
  /** Why they look alike. */
  reason: Value;
  /** Reasons against a merge. */
  caution: string | false;
  /** The button that compares them. It covers the whole row. */
  compare: Markup;
  isCompared: boolean;
  attributes?: Markup;
}

export const duplicatePair = (pair: Pair): Markup => {
  const { names, line, day, reason, caution, compare, isCompared, attributes } = pair;
  return html`<li class="duplicate-pair" ${isCompared && html`aria-current="true"`} ${attributes}>
    ${day}
    <p class="duplicate-both"><strong class="duplicate-name">${names}</strong> <span class="small">${line}</span></p>
    <div class="duplicate-evidence small">
      <p class="muted">${reason}</p>
      ${caution && html`<p>${toned('attention', caution)}</p>`}
    </div>
    ${compare}
  </li>`;
};
