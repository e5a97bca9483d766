/** One version of a shared statement, as both organizers see it. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { facts, fold, note, stack, stamp } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { Side, StatementVersion } from '../../records/partner-settlement-records.ts';
import { expenseFacts, sideNames, sides, statementFacts } from '../shared/statement-facts.ts';

/**
 * Lookup from stored state to its wording. A state without an entry is shown under its raw key,
 * because the reader falls back with ??.
 */
const stateLabels: Record<string, string> = {
  awaiting_organizers: 'Waiting for organizer approval',
  changes_requested: 'Changes requested',
  released: 'Released',
};

/**
 * An absent or empty timestamp yields a sentence instead of an invalid date. Other times are
 * labelled in the zone of the reader's device, so two organizers may see different clock times for
 * the same instant.
 */
const timeLabel = (at?: string): string => (at ? instantLabel(at, { zone: 'device' }) : 'Time unrecorded');

/**
 * The caller here uses this once the state is released. A released version without releasedAt
 * still gets its line, ending in "Time unrecorded".
 */
export const releaseLine = ({ releasedAt }: StatementVersion): string => `K.X. Finance · ${timeLabel(releasedAt)}`;

/**
 * Three outcomes for one side: no approval entry means it is still awaited, a current entry shows
 * its time, and an entry that is no longer current asks for an update and drops the old time.
 */
const approvalLine = ({ approvals }: StatementVersion, side: Side): string => {
  const approval = approvals[side];
  if (!approval) return 'Awaiting approval';
  return approval.current ? `Approved · ${timeLabel(approval.at)}` : 'Approval needs updating';
};

const statusParts = (version: StatementVersion): Value => {
  const { state, statement, sourceVersion, stale, response } = version;
  // Two defaults work together: a version without sourceVersion, and a sourceVersion without
  // expenseTerms, both end up with an empty list, so the length test further down can't fail.
  const { expenseTerms = [] } = sourceVersion ?? {};
  return [
    html`<p role="status">${stamp(state === 'released' ? 'recorded' : 'review', stateLabels[state] ?? state)}</p>`,
    facts([
      ...sides.map((side) => [`${sideNames(statement)[side]} organizer`, approvalLine(version, side)] as const),
      ['Release', state === 'released' ? releaseLine(version) : 'Not released'],
      [
        'Source revision',
        sourceVersion ? `Recorded revenue ${sourceVersion.revenue}` : 'Earlier receipt / source revision not recorded',
      ],
    ]),
    expenseTerms.length > 0 &&
      fold(
        'Expense source revisions',
        html`<ul>${expenseTerms.map(({ label, revision }) => html`<li>${label} · ${revision}</li>`)}</ul>`,
      ),
    stale &&
      note(
        'warning',
        'The finance source or who can approve changed. Finance needs to submit a current version before release.',
      ),
    response && note('warning', response, { className: 'statement-words' }),
  ];
};

/**
 * The status comes first, then the terms, the three groups of sums side by side, what remains and
 * the evidence. The expense section depends on the statement having at least one line, so its
 * heading can't stand over nothing.
 */
export const statementView = (version: StatementVersion): Markup => {
  const { statement } = version;
  const { terms, result, kx, partner, remaining, evidence } = statementFacts(statement);
  const words = { className: 'statement-words' };
  const sums = { className: 'statement-sums sums' };
  return stack([
    statusParts(version),
    facts(terms, words),
    html`<div class="statement-columns">${[result, kx, partner].map((group) => facts(group, sums))}</div>`,
    facts(remaining, { className: 'statement-remaining' }),
    facts(evidence, words),
    statement.lines.length > 0 &&
      html`<h3>Shared expenses</h3>
        <div class="statement-columns">${statement.lines.map(
          (line) =>
            html`<div class="statement-sums sums"><h4>${line.label}</h4>${facts(expenseFacts(statement, line), words)}</div>`,
        )}</div>`,
  ]);
};
