/** A prepared import: its changes, the records that it leaves alone, and the form that applies it. */

import { consent, reasonField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, dotted, emptyLine, fold, foldList, formFrame, note, panel, submitButton } from '../../kit/parts.ts';
import { counted } from '../../kit/words.ts';
import type { ImportPlan, PlanRow } from '../../records/integration-records.ts';
import { lines } from '../shared/exact-data.ts';
import { recordedAt } from '../shared/health-overview.ts';
import { beforeAndAfter, control, pageControl, pageLength } from './health-parts.ts';

/**
 * Takes the title from the incoming record, then the saved one, then the row, so a new show is
 * named although it has no `before`. Each side falls back separately from fields to a count: a row
 * without `before` and with a `beforeCount` of 12 shows 12 under 'Saved now'. If the count is
 * missing too, that side reads 'Unknown'.
 */
const rowFold = ({ action, title, before, after, beforeCount, afterCount }: PlanRow): Markup =>
  fold(
    dotted(action, after?.title ?? before?.title ?? title),
    beforeAndAfter(before?.fields ?? beforeCount, after?.fields ?? afterCount),
  );

/**
 * The plan's id sits on the form, so that a submit names the very plan that was previewed. The
 * form asks for a reason and a ticked consent.
 */
const applyForm = (id: string, close: Markup): Markup =>
  formFrame({
    attributes: html`data-integration-form="apply" data-plan-id="${id}" data-key="apply"`,
    body: [
      reasonField('Reason for applying this import', 2000),
      consent('confirm', 'I reviewed the changes and unresolved records.'),
    ],
    actions: [submitButton('Apply reviewed import'), close],
  });

/**
 * Shows a prepared plan and, while its state is 'preview', the form that applies it. In any other
 * state a note takes the form's place, so the same plan isn't offered twice.
 */
export const importPreview = (plan: ImportPlan, page: number): Markup => {
  const { counts, proposed = 0, rows, removed, issues, mappings } = plan;
  // Cuts the same page out of each list. With 30 rows and 10 issues, page 1 takes positions 25 to
  // 49: five rows and no issues. The headings test the full lists, so 'Skipped / needs review'
  // still stands there with nothing under it.
  const cut = <Item>(all: Item[]) => all.slice(page * pageLength, (page + 1) * pageLength);
  // The longest list decides whether there is a next page. Exactly 25 entries fit on page 0, since
  // 25 is not above 25.
  const hasMore = Math.max(rows.length, removed.length, issues.length) > (page + 1) * pageLength;
  // Made once, because it is needed in both states: beside the submit button or alone under the
  // note.
  const close = control('close-plan', 'Close preview');
  // The list of source IDs stands outside the panel and isn't paged, so it shows in full on each
  // preview page. The panel's `tabindex` of -1 lets a script move focus to it without adding a
  // stop for the Tab key.
  return html`${
    mappings.length > 0 &&
    fold(
      'Source IDs and canonical records',
      lines(mappings.map(({ kind, sourceId, canonicalId }) => `${kind} / ${sourceId} → ${canonicalId}`)),
      { boxed: true },
    )
  }
  ${panel(
    'Import preview',
    html`<p><strong>${counted(counts.created, 'new show')} · ${counted(counts.updated, 'updated show')} · ${counts.skipped} skipped · ${counted(proposed, 'proposed show update')}.</strong></p>
      ${rows.length ? foldList(cut(rows).map(rowFold)) : emptyLine('No public record changes in this preview.')}
      ${removed.length > 0 && html`<h3>Missing from source / kept in the app</h3>`}
      ${lines(cut(removed).map(({ title, consequence }) => dotted(html`<b>${title}</b>`, consequence)))}
      ${issues.length > 0 && html`<h3>Skipped / needs review</h3>`}
      ${lines(cut(issues).map(({ title, eventId, cause, message }) => dotted(html`<b>${title || eventId}</b>`, cause || message)))}
      ${
        (page > 0 || hasMore) &&
        actions([
          page > 0 && pageControl('plan-page', 'Previous preview page', page - 1),
          hasMore && pageControl('plan-page', 'Next preview page', page + 1),
        ])
      }
      ${plan.state === 'preview' ? applyForm(plan.id, close) : [note('info', 'This preview was already applied.'), actions(close)]}`,
    {
      className: 'review-panel',
      attributes: html`data-import-plan tabindex="-1"`,
      line: `${plan.message} Prepared ${recordedAt(plan.created)}. Expires ${recordedAt(plan.expires)}.`,
    },
  )}`;
};
