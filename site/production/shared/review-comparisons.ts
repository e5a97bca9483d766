/** Two parts that reviews often need: who hands over to whom next, and a table of differences between two versions. */
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import './review-comparisons.css';

interface Handoff {
  from?: string | undefined;
  to?: string | undefined;
  /** "from" or "to" marks that side as the next to act; any other value marks neither. */
  next?: string | undefined;
  due?: string | undefined;
  /**
   * Called only for the side that is next, and only if there is a due date.
   */
  formatDate?(due: string): string;
}

/**
 * Without `formatDate`, the due date is shown as it was passed.
 */
export const handoffPeople = ({ from, to, next, due = '', formatDate = (day) => day }: Handoff): Markup => {
  // Spreading the name splits it by code points, so an initial outside the basic range is not cut
  // in half. A missing or empty name gives a dash and "Unassigned".
  const side = (name: string | undefined, label: string, isNext: boolean): Markup =>
    html`<div class="handoff-person" ${isNext && html`data-handoff-current`}>
      <span class="handoff-initial" aria-hidden="true">${[...(name || '–')][0]?.toUpperCase()}</span>
      <div><small>${label}</small> <strong>${name || 'Unassigned'}</strong> ${isNext && due && html`<small>Due ${formatDate(due)}</small>`}</div>
    </div>`;
  return html`<div class="handoff-people" role="group" aria-label="Handoff progress">
    ${side(from, next === 'from' ? 'Up next · Deliver' : 'Deliver', next === 'from')}
    <span aria-hidden="true">→</span>
    ${side(to, next === 'to' ? 'Up next · Review' : 'Review or receive', next === 'to')}
  </div>`;
};

/**
 * The two values may be of any type, since they are compared and shown as text.
 */
export type Comparison = readonly [label: Value, before: unknown, after: unknown];

/**
 * Null and undefined become an empty text, but 0 and false keep theirs.
 */
const asText = (value: unknown): string => String(value ?? '');

/** A table of the values that differ; nothing if all are equal. */
export const compareValues = (
  rows: readonly Comparison[],
  { previous = 'Previous', current = 'Proposed', caption = 'Changed values' } = {},
): Markup => {
  // Compared as text, 5 and "5" are equal, and so are null and "". A change from null to 0 is
  // listed, as "—" and "0".
  const changed = rows.filter(([, before, after]) => asText(before) !== asText(after));
  if (!changed.length) return nothing;
  return html`<table class="value-comparison">
    <caption>${caption}</caption>
    <thead><tr><th scope="col">Field</th><th scope="col">${previous}</th><th scope="col">${current}</th></tr></thead>
    <tbody>${changed.map(
      ([label, before, after]) =>
        html`<tr><th scope="row">${label}</th><td>${asText(before) || '—'}</td><td>${asText(after) || '—'}</td></tr>`,
    )}</tbody>
  </table>`;
};

/**
 * The order of these keys is the order of the rows in the table.
 */
const showFacts = {
  date: 'Date',
  time: 'Start',
  venue: 'Venue',
  lineup: 'Lineup',
  age: 'Age policy',
  ticketUrl: 'Ticket link',
};

type ShowFact = keyof typeof showFacts;
type ShowFacts = { [Fact in ShowFact]?: string | undefined };

/** `more` has further rows for the same table. */
export const compareShowDetails = (
  before?: ShowFacts | null,
  after?: ShowFacts | null,
  more: readonly Comparison[] = [],
): Markup => {
  // With one side missing there is nothing to compare, and the rows in `more` are left out too.
  if (!before || !after) return nothing;
  // Times and dates are put into words before the comparison, so two notations that read the same
  // are not listed as a change.
  const read = (facts: ShowFacts, fact: ShowFact) =>
    fact === 'time' ? clockText(facts.time) : fact === 'date' ? dayLabel(facts.date) : facts[fact];
  const facts = (Object.keys(showFacts) as ShowFact[]).map(
    (fact) => [showFacts[fact], read(before, fact), read(after, fact)] as const,
  );
  return compareValues([...facts, ...more]);
};
