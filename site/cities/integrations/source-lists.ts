/** What a source could not update: unresolved records, conflicts of one field, and who controls which field. */
import { path } from '../../kit/answers.ts';
import { reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { fold, foldList, hint, linkButton, recordList, recordRow, section, submitButton } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { IntegrationHealthView, SourceConflict, SourceIssue } from '../../records/integration-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import { lines } from '../shared/exact-data.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { beforeAndAfter, decisionForm, needsDecision, shownValue, willRetry } from './health-parts.ts';

const nextStep = ({ resolution, retryable }: SourceIssue): string => {
  const retry = retryable
    ? 'Included in the next provider retry.'
    : 'Requires a record decision; retry alone will not resolve it.';
  return `${resolution || 'Review the source, then prepare a new import.'} ${retry}`;
};

/** What is to be done stands apart from what happened. */
const nextLine = (step: string): Markup => html` <span class="source-next"><b>Next:</b> ${step}</span>`;

const consequenceOf = ({ consequence }: SourceIssue): string =>
  consequence || 'Any saved version remains available; this field or record could not update.';

/** What several records have to say alike: it stands above them, once. */
const commonest = (texts: readonly string[]): string | undefined => {
  const [most] = [...Map.groupBy(texts, (text) => text)].toSorted(([, one], [, other]) => other.length - one.length);
  return most && most[1].length > 1 ? most[0] : undefined;
};

interface SaidAbove {
  consequence: string | undefined;
  next: string | undefined;
}

const issueRow = (issue: SourceIssue, above: SaidAbove, importsOff: boolean): Markup => {
  const { id, eventId, kind, title, cause, message } = issue;
  const consequence = consequenceOf(issue);
  const next = nextStep(issue);
  const isSaidAbove = next === above.next;
  return recordRow({
    title: title || eventId,
    line: html`${cause || message}${consequence !== above.consequence && html` ${consequence}`}${!importsOff && !isSaidAbove && nextLine(next)}`,
    stamp: !importsOff && (issue.retryable ? !isSaidAbove && willRetry : needsDecision),
    actions:
      id &&
      linkButton(kind === 'artist' ? path`#/band/${id}` : path`#/event/${id}`, 'Open saved record', { small: true }),
  });
};

/** For whoever looks a record up in the source itself. */
const sourceIds = (issues: readonly SourceIssue[]): Markup =>
  fold(
    'Find them in the source',
    lines(issues.map(({ id, eventId, title }) => html`<b>${title || eventId}</b> · Source ID: ${eventId || id}`)),
  );

const identities = linkButton('#/records', 'Review record identities', { small: true });

export const unresolvedRecords = ({ issues, issueTotal }: IntegrationHealthView, importsOff: boolean): Markup => {
  const above = {
    consequence: commonest(issues.map(consequenceOf)),
    next: importsOff ? undefined : commonest(issues.map(nextStep)),
  };
  return section(
    countedTitle(importsOff ? 'Previous import issues' : 'Unresolved source records', '·', issueTotal),
    [
      (above.consequence || above.next) &&
        hint(html`Unless a record says otherwise: ${above.consequence}${above.next && nextLine(above.next)}`),
      longList(
        recordList(
          issues.map((issue) => issueRow(issue, above, importsOff)),
          { empty: 'No unresolved source records on this page.', className: 'long-list' },
        ),
        issues.length,
      ),
      issues.length > 0 && sourceIds(issues),
    ],
    { attributes: html`data-source-lists tabindex="-1"`, actions: issues.length > 0 && identities },
  );
};

const choices = [
  ['', 'Choose a decision'],
  ['source', 'Use this source value'],
  ['manual', 'Keep the saved correction / current value'],
] as const;

const conflictFold = (conflict: SourceConflict, index: number): Markup => {
  const { id, title, field, provider, sourceAt, current, incoming, manual } = conflict;
  return fold(
    title,
    [
      hint(
        `${provider === 'ticket' ? 'Ticket Tailor' : 'Notion'} observed ${recordedAt(sourceAt)}. The current policy preserved the saved correction or higher-priority source.`,
      ),
      beforeAndAfter(current, incoming),
      html`<p class="as-typed"><b>Saved correction:</b> ${shownValue(manual)}</p>`,
      decisionForm(
        'conflict',
        index,
        `${id} ${field}`,
        [selectField('choice', 'Decision', choices, '', { attributes: html`required` }), reasonField('Reason', 2000)],
        submitButton('Resolve this field'),
      ),
    ],
    { line: capitalised(spaced(field)), stamp: needsDecision },
  );
};

export const sourceConflicts = ({ conflicts, conflictTotal }: IntegrationHealthView): Markup =>
  section(
    countedTitle('Source conflicts', '·', conflictTotal),
    foldList(conflicts.map(conflictFold), {
      className: 'in-columns',
      empty: 'No unresolved field conflicts on this page.',
    }),
  );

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
