/** The page of Integration Health, top to bottom. */
import { messageOf } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, moreMenu, note, panel, sectionHead, stack } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { ImportPlan, IntegrationHealthView } from '../../records/integration-records.ts';
import { control, pageControl, pageLength } from './health-parts.ts';
import { importPreview } from './import-preview.ts';
import { fieldAuthority, sourceConflicts, unresolvedRecords } from './source-lists.ts';
import { statusPanel } from './status-panel.ts';
import { identityConflicts, proposedUpdates } from './ticket-reviews.ts';

/** The state that is kept between visits, for one member and one provider. */
export interface Memory {
  actor: string;
  provider: string;
  /**
   * Counted from zero and shared by the proposal, issue and conflict lists.
   */
  page: number;
  plan?: ImportPlan | undefined;
  /**
   * Kept apart from `page`, so that paging through an import preview doesn't move the lists below
   * it.
   */
  planPage: number;
  /**
   * An empty string means there is nothing to report, and the page then draws no note.
   */
  receipt: string;
}

const head = sectionHead('Integration Health', {
  line: 'See what arrived, what stayed saved, and what needs a decision.',
  actions: moreMenu(
    'Connections & exports',
    html`<a href="#/integrations/connections">Connections &amp; handoffs</a>
      <a href="#/work/exports">Calendar &amp; organizer exports</a>`,
  ),
});

/**
 * Both the normal and the failed page go through this frame, so the back link and heading stay in
 * place when loading fails.
 */
const framed = (body: Value): Markup =>
  stack([pageBackLink('#/admin', 'Back to Admin Desk'), head, body], {
    gap: 'loose',
    className: 'integration-health',
    attributes: html`data-integration-page`,
  });

export const failedPage = (failure: unknown): Markup =>
  framed(panel('', [note('error', messageOf(failure)), actions(control('refresh', 'Try again'))]));

/**
 * `aria-pressed` takes the words 'true' and 'false', so the comparison is turned into text.
 */
const providerTabs = ({ rows, provider: chosen }: IntegrationHealthView): Markup =>
  html`<nav class="page-tabs" aria-label="Providers">${rows.map(
    ({ id, provider }) =>
      html`<button type="button" data-integration="provider" data-provider="${id}" aria-pressed="${String(id === chosen)}">${provider}</button>`,
  )}</nav>`;

/**
 * Gives undefined when the chosen provider is not among the rows. The page then omits the status
 * panel and treats imports as not switched off.
 */
export const statusRow = ({ rows, provider }: IntegrationHealthView) => rows.find(({ id }) => id === provider);

export const healthPage = (view: IntegrationHealthView, memory: Memory, namesIdentity: boolean): Markup => {
  const { page, plan, planPage, receipt } = memory;
  const row = statusRow(view);
  // One page number moves three lists, so the longest of them decides. With totals of 60, 10 and
  // 0, pages 0 and 1 offer more (60 is above 25 and 50), but page 2 doesn't (60 is below 75). The
  // button's 'Next 25' is fixed text and must change together with `pageLength`.
  const hasMore = Math.max(view.proposalTotal, view.issueTotal, view.conflictTotal) > pageLength * (page + 1);
  return framed([
    receipt && note('saved', receipt, { attributes: html`data-integration-receipt` }),
    providerTabs(view),
    row && panel('', statusPanel(row), { attributes: html`data-integration-status` }),
    plan && importPreview(plan, planPage),
    identityConflicts(view.identityConflicts, namesIdentity),
    proposedUpdates(view),
    unresolvedRecords(view, Boolean(row?.importsOff)),
    sourceConflicts(view),
    (page > 0 || hasMore) &&
      actions([
        page > 0 && pageControl('page', 'Previous', page - 1),
        hasMore && pageControl('page', 'Next 25', page + 1),
      ]),
    fieldAuthority(view),
  ]);
};
