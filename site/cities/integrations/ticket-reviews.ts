/** Decisions about the ticket seller's records that need a person: duplicate identities, and proposed show updates. */

import { path } from '../../kit/answers.ts';
import { consent, hiddenField, options, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  badge,
  button,
  cluster,
  dotted,
  facts,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  section,
  stamp,
  submitButton,
  table,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type {
  FieldComparison,
  IdentityConflict,
  IntegrationHealthView,
  ProposalMatch,
  ShowFacts,
  SourceField,
  TicketShowProposal,
} from '../../records/integration-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { decisionForm, fieldLabels } from './health-parts.ts';

/**
 * The venue may be blank, so it has a text of its own.
 */
const whenAndWhere = ({ date, venue }: ShowFacts): string => `${dayLabel(date)} · ${venue || 'Venue unrecorded'}`;
/**
 * Title, day and venue together tell apart shows that share a title, which matters where this text
 * is an option to choose from.
 */
const named = (show: ShowFacts): string => `${show.title} · ${whenAndWhere(show)}`;

/* ---- Identities ---- */

const identityFold = ({ id, owners }: IdentityConflict, index: number, open: boolean): Markup =>
  fold(
    dotted(id, counted(owners.length, 'linked occurrence')),
    [
      facts(owners.map((owner) => [owner.title, whenAndWhere(owner)])),
      decisionForm(
        'ticket-identity',
        index,
        id,
        [
          selectField(
            'target',
            'Occurrence that retains the identity',
            [['', 'Select the exact show'], ...owners.map((owner) => [owner.id, named(owner)] as const)],
            '',
            { attributes: html`required` },
          ),
          reasonField('Decision reason', 1400),
          consent('confirm', 'I confirmed the occurrence that keeps this provider identity.'),
        ],
        submitButton('Record identity decision'),
      ),
    ],
    { open },
  );

/**
 * `Boolean` turns a missing or empty list into false, so the section is left out. A bare length
 * would hand the number 0 to the markup. The position of each conflict goes into its form as the
 * index.
 */
export const identityConflicts = (conflicts: IdentityConflict[] | undefined, open: boolean): Value =>
  Boolean(conflicts?.length) &&
  section(
    'Ticket Tailor identity conflicts',
    foldList((conflicts ?? []).map((one, at) => identityFold(one, at, open))),
    {
      line: 'Review the exact occurrence that should retain the provider identity. The other shows keep their own records and prior accounting. A checkout pointing to this provider identity is removed from a show that gives up the mapping.',
    },
  );

/* ---- Proposals ---- */

const inWords: Partial<Record<SourceField, (value: string) => string>> = {
  date: (day) => dayLabel(day),
  time: clockText,
};
/**
 * An empty value is marked as unrecorded before any formatter sees it. A date goes through
 * `dayLabel`, a time through `clockText`, and other fields are shown as they are.
 */
const recorded = (field: SourceField, value: string): Value =>
  value ? (inWords[field]?.(value) ?? value) : html`<span class="muted">Unrecorded</span>`;
/**
 * A field without a label appears under its raw name, so a new field is still readable.
 */
const labelOf = (field: SourceField): string => fieldLabels[field] ?? field;

/**
 * The values that a field's select can send. The comparison's `mode` picks the one that is
 * selected at first.
 */
const decisions = [
  ['keep', 'Keep saved value'],
  ['incoming', 'Use incoming value'],
] as const;

/**
 * Each eligible field gets its own select, so the form carries one decision per field: for `date`
 * the name is `field.date`. A field that is not eligible shows the proposed value as text and
 * sends nothing. The effect stands below in both cases.
 */
const proposedCell = ({ field, eligible, mode, proposed, effect }: FieldComparison): Markup =>
  html`${
    eligible
      ? html`<select name="field.${field}" aria-label="${labelOf(field)} decision">${options(decisions, mode)}</select>`
      : recorded(field, proposed)
  }${hint(effect)}`;

/**
 * Rows with neither a saved nor an incoming value are dropped, and their selects with them, so the
 * form sends no decision for such a field. A row with just one of the two stays, because filling
 * or clearing a value is a change to review.
 */
const comparisonTable = (comparison: FieldComparison[]): Markup =>
  table({
    label: 'Saved and incoming values',
    className: 'source-comparison',
    rows: comparison.filter(({ saved, incoming }) => saved || incoming),
    columns: [
      { label: 'Field', cell: ({ field }) => labelOf(field) },
      { label: 'Saved now', kind: 'text', cell: ({ field, saved }) => recorded(field, saved) },
      { label: 'Incoming', kind: 'text', cell: ({ field, incoming }) => recorded(field, incoming) },
      { label: 'Proposed and effect', kind: 'text', cell: proposedCell },
    ],
  });

/**
 * `index` is the position of the proposal, not of the match. Forms of the same proposal share it,
 * and the hidden `target` says which saved show is meant. For a proposal at index 2 with two
 * matches, both match forms and the separate-show form carry 2.
 */
const matchFold = ({ id, incoming, withdrawn }: TicketShowProposal, index: number, match: ProposalMatch): Markup => {
  // `alreadyLinked` turns a link into a remap: it adds the warning with both identities, asks for
  // a confirmation, and changes the button's choice from `link` to `remap`. A withdrawn listing
  // disables the remap button.
  const { alreadyLinked, providerId, evidence } = match;
  return fold(
    `${match.facts.title} · ${evidence.join(', ')}`,
    [
      facts([
        ['Saved show', named(match.facts)],
        ['Incoming occurrence', dotted(named(incoming), id)],
      ]),
      alreadyLinked &&
        note(
          'warning',
          `This show already has a different Ticket Tailor identity. Saved: ${providerId} · proposed: ${id}. A remap preserves association history and removes a checkout only when it points to the replaced provider identity. Both show records retain their own schedules.`,
        ),
      decisionForm(
        'ticket-show',
        index,
        `${id} ${match.id}`,
        [
          hiddenField('target', match.id),
          comparisonTable(match.comparison),
          reasonField('Review reason', 1400),
          alreadyLinked && consent('confirm', 'I confirmed these exact provider and K.X. occurrences.'),
        ],
        [
          alreadyLinked
            ? submitButton('Confirm exact remap', { name: 'choice', value: 'remap', disabled: withdrawn })
            : submitButton('Link selected intake', { name: 'choice', value: 'link' }),
          linkButton(path`#/work/show/${match.id}/sheet`, 'Open saved Show Sheet'),
        ],
      ),
    ],
    { boxed: true },
  );
};

/**
 * Draws one form for each possible match and a last one for none of them. Each sends its own
 * `choice`, so the person answers a proposal by submitting one of these forms.
 */
const proposalFold = (proposal: TicketShowProposal, index: number, open: boolean): Markup => {
  // `late` only changes how the deadline looks: the badge's wording and colour, and the stamp in
  // the title. The forms stay the same.
  const { id, incoming, at, withdrawn, late, dueAt, matches } = proposal;
  // The button itself carries the choice. This form has no fields to fill in and no `target`,
  // since no saved show is involved.
  const separate = button('Confirm separate show', { submit: true, name: 'choice', value: 'separate' });
  return fold(
    dotted(incoming.title, dayLabel(incoming.date)),
    [
      cluster([
        hint(
          `Latest Ticket Tailor observation ${recordedAt(at)} · ${withdrawn ? 'Restricted source' : 'Public provider listing'}`,
        ),
        // The deadline has the same colour here as in the title.
        dueAt &&
          badge(
            late ? 'review' : 'recorded',
            `Review due ${recordedAt(dueAt)} · original deadline`,
            late ? 'overdue' : 'recorded',
          ),
      ]),
      matches.map((match) => matchFold(proposal, index, match)),
      decisionForm('ticket-show', index, id, '', separate),
    ],
    { open, stamp: late && stamp('overdue', 'Overdue') },
  );
};

/**
 * A `proposalId` means that one review was opened directly. The section is then drawn even with a
 * total of 0, so that a link to a settled review says it is no longer pending instead of showing
 * nothing. The folds start open, and a link leads back to the full list. With neither a total nor
 * an id the section is left out.
 */
export const proposedUpdates = ({ proposals, proposalTotal, proposalId }: IntegrationHealthView): Value =>
  Boolean(proposalTotal || proposalId) &&
  section(
    countedTitle('Proposed show updates', '·', proposalTotal),
    foldList(
      proposals.map((proposal, index) => proposalFold(proposal, index, Boolean(proposalId))),
      { empty: 'This review is no longer pending.' },
    ),
    {
      line: 'Review the Ticket Tailor intake by field. Use the Show Sheet or Promo to publish its ticket link.',
      actions: proposalId && linkButton('#/integrations/ticket', 'See all proposed show updates', { small: true }),
    },
  );
