/** The rows of a queue of cases. Their words stand in columns, and where there is no room for those, below the name. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { holdDots, priority, toned } from '../../kit/parts.ts';
import type { CasePriority } from '../../records/case-records.ts';
import './case-rows.css';

interface CaseLine {
  title: Value;
  /** What it is about, and whatever else is out of the ordinary. */
  kind: Value;
  level: CasePriority | undefined;
  age: Value;
  /** Who wrote, in a queue that tells. */
  from?: string;
  owner: { name: string } | null | undefined;
  /** How the queue calls a case that nobody has. */
  unowned: string;
  stamp: Markup;
}

/** What stands in a `case-row`. That most cases are routine is only read out. */
export const caseLine = ({ title, kind, level, age, from, owner, unowned, stamp }: CaseLine): Markup =>
  html`<strong>${holdDots(title)}</strong>
    <span class="case-facts">
      ${level && (level === 'routine' ? html`<small class="sr-only">Routine</small>` : html`<span class="case-level">${priority(level)}</span>`)}
      <span class="case-kind">${kind}</span>
      <span class="case-age">${age}</span>
      ${from && html`<span class="case-from"><small class="sr-only">From </small>${from}</span>`}
      ${owner ? html`<span class="case-owner"><i>Owner: </i>${owner.name}</span>` : html`<span class="case-owner is-free">${level === 'urgent' ? toned('attention', unowned) : unowned}</span>`}
    </span>
    ${stamp}`;

/** Every row says these words itself, to whoever hears it and where there are no columns. */
export const caseColumns = ({ from = '' } = {}): Markup =>
  html`<div class="case-columns" aria-hidden="true"><span>Case</span><span>${from}</span><span>Owner</span><span>Age</span><span>Priority</span><span>State</span></div>`;
