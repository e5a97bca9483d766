/** Records that a source could not update, conflicts in single fields, and which source controls which field. */

import { path } from '../../kit/answers.ts';
import { reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { joinedBy } from '../../kit/parts/extras.ts';
import {
  dotted,
  fold,
  foldList,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  submitButton,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { IntegrationHealthView, SourceConflict, SourceIssue } from '../../records/integration-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import { lines } from '../shared/exact-data.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { beforeAndAfter, decisionForm, fieldLabels, shownText } from './health-parts.ts';

/**
 * With an empty `resolution` and `retryable` false the line reads "Next: Review the source, then
 * prepare a new import. Requires a record decision; retry alone will not resolve it."
 */
const nextStep = ({ resolution, retryable }: SourceIssue): string => {
  const retry = retryable
    ? 'Included in the next provider retry.'
    : 'Requires a record decision; retry alone will not resolve it.';
  return `Next: ${resolution || 'Review the source, then prepare a new import.'} ${retry}`;
};

/**
 * Each text has a fallback, because a source record may lack a title, a cause or a saved
 * counterpart. With imports off the next step is left out, since it speaks of retries and new
 * imports.
 */
const issueRow = (issue: SourceIssue, importsOff: boolean): Markup => {
  // `id` leads to the saved record and `eventId` names it at the source. Without `id` there is
  // nothing to open, so that link is dropped and only the identity link remains.
  const { id, eventId, kind, title, cause, message, consequence } = issue;
  return recordRow({
    title: title || eventId,
    line: joinedBy(html`<br>`, [
      `Source ID: ${eventId || id}`,
      `${cause || message} ${consequence || 'Any saved version remains available; this field or record could not update.'}`,
      !importsOff && nextStep(issue),
    ]),
    actions: [
      id &&
        linkButton(kind === 'artist' ? path`#/band/${id}` : path`#/event/${id}`, 'Open saved record', { small: true }),
      linkButton('#/records', 'Review record identities', { small: true }),
    ],
  });
};

/**
 * The title counts all issues, while the rows are those of the current page. With an `issueTotal`
 * of 40 and 10 issues in the view, the title says 40 above 10 rows. The `data-source-lists` hook
 * and its `tabindex` let the paging button move the focus here after a redraw.
 */
export const unresolvedRecords = ({ issues, issueTotal }: IntegrationHealthView, importsOff: boolean): Markup =>
  section(
    countedTitle(importsOff ? 'Previous import issues' : 'Unresolved source records', '·', issueTotal),
    recordList(
      issues.map((issue) => issueRow(issue, importsOff)),
      { empty: 'No unresolved source records on this page.' },
    ),
    { attributes: html`data-source-lists tabindex="-1"` },
  );

/**
 * The first value is empty on purpose: with `required` the browser refuses to submit it, and the
 * screen does not take it for a decision already begun.
 */
const choices = [
  ['', 'Choose a decision'],
  ['source', 'Use this source value'],
  ['manual', 'Keep the saved correction / current value'],
] as const;

/**
 * `index` is the conflict's position in the view's list, and goes into the form so that the
 * decision can be matched to its record later. The list must therefore be drawn unsorted and
 * unfiltered. The `id` and `field` together tell apart two conflicts on the same record.
 */
const conflictFold = (conflict: SourceConflict, index: number): Markup => {
  // The three values stay separate: what is saved now, what the source sent, and the correction
  // made by hand.
  const { id, title, field, provider, sourceAt, current, incoming, manual } = conflict;
  return fold(dotted(title, fieldLabels[field] ?? capitalised(spaced(field))), [
    hint(
      `${provider === 'ticket' ? 'Ticket Tailor' : 'Notion'} observed ${recordedAt(sourceAt)}. The current policy preserved the saved correction or higher-priority source.`,
    ),
    beforeAndAfter(current, incoming),
    html`<p class="as-typed"><b>Saved correction:</b> ${shownText(manual)}</p>`,
    decisionForm(
      'conflict',
      index,
      `${id} ${field}`,
      [selectField('choice', 'Decision', choices, '', { attributes: html`required` }), reasonField('Reason', 2000)],
      submitButton('Resolve this field'),
    ),
  ]);
};

/**
 * Like the issues, the total covers all pages while the folds cover this one, so an empty page can
 * appear under a count above zero.
 */
export const sourceConflicts = ({ conflicts, conflictTotal }: IntegrationHealthView): Markup =>
  section(
    countedTitle('Source conflicts', '·', conflictTotal),
    foldList(conflicts.map(conflictFold), { empty: 'No unresolved field conflicts on this page.' }),
  );

/**
 * The inner `authority` is the text for one field and hides the outer list of the same name.
 */
export const fieldAuthority = ({ authority }: IntegrationHealthView): Markup =>
  fold(
    'Which source controls each field?',
    [
      lines(authority.map(({ field, authority }) => html`<b>${field}</b> · ${authority}`)),
      hint(
        'Private/draft/hidden Ticket Tailor listings stay hidden. Explicit manual corrections survive refreshes. Provider cancellations take priority until an admin reviews them. Missing records retain their history.',
      ),
    ],
    { boxed: true },
  );
