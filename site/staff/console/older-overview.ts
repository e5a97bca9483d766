/** The overview for members without the dashboard: the review board, the state of imports, and the site's totals. */

import { healthOverview } from '../../cities/shared/health-overview.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { actions, button, cards, fold, hint, linkButton, panel, section, stamp, statusLine } from '../../kit/parts.ts';
import type { SyncStatus } from '../../records/integration-records.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import { boardAndTools } from '../overview/review-board.ts';
import { readersTime } from '../shared/staff-words.ts';
import { staffSections } from '../staff-sections.ts';
import '../overview/overview.css';

/**
 * Puts the page together from parts that are left out when the permission or the data is lacking.
 * An administrator gets the health rows if the answer has them, and otherwise the import notice
 * worked out from `catalogSync`.
 */
export const olderOverview = (overview: AdminOverview): Markup => {
  const { permissions, approvalCounts, integrationHealth, catalogSync, reports, integrations = {} } = overview;
  const isAdministrator = holdsAnywhere(overview, 'admin');
  // Each entry is falsy when it has nothing to show. The fold is drawn only if at least one is
  // not, so a member without these data gets no empty box.
  const health = [
    isAdministrator && integrationCards(integrations),
    reports && communityReport(reports),
    catalogSync?.instagram && followerSync(catalogSync.instagram),
  ];
  return html`${claimsLink(overview)}
    ${isAdministrator && (integrationHealth ? healthOverview(integrationHealth.rows) : importAttentionMarkup(catalogSync))}
    ${boardAndTools(staffSections(permissions), approvalCounts)}
    ${health.some(Boolean) && fold('Site health & community totals', health, { boxed: true })}`;
};

/** Whether the member has this permission for any show. */
export const holdsAnywhere = ({ permissions }: AdminOverview, wanted: string): boolean =>
  permissions.some(({ capability }) => capability === wanted || capability === 'admin');

/**
 * Gives `false` without the permission, and administrators pass because `holdsAnywhere` accepts
 * them for everything. The console puts this link above its other tabs too, but not above the
 * overview, which already contains it.
 */
export const claimsLink = (overview: AdminOverview): Value =>
  holdsAnywhere(overview, 'page_approval') &&
  actions(
    linkButton('#/claims/queue?review=1&status=pending', 'Shared-page claims & team invitation reviews', {
      small: true,
    }),
  );

/**
 * Names for the keys of the sync status. A key that is not listed here is shown as it is.
 */
const sources: Record<string, string> = {
  ticketTailor: 'Ticket Tailor',
  notion: 'Notion',
  instagram: 'Instagram',
  descriptions: 'Ticket descriptions',
};

/**
 * Turns the sync status into one line for each source in trouble. A missing status counts as empty
 * and gives nothing.
 */
export const importAttentionMarkup = (status: SyncStatus = {}): Markup => {
  const lines = Object.entries(status).flatMap(([key, entry]) => {
    // `ok` has to be exactly `false`: an entry that leaves it out is not a failure by that alone.
    // A successful import is still listed if it was partial, skipped records or has an error from
    // its job.
    if (!entry || !(entry.ok === false || entry.job?.lastError || entry.partial || entry.skipped)) return [];
    // Used only when there is neither a job error nor a message. With `skipped: 3` it reads "3
    // records need attention."; with `partial` alone it is the general sentence.
    const skipped = entry.skipped
      ? `${entry.skipped} records need attention.`
      : 'Import completed with skipped records.';
    // The job's error comes before the message, so "Done." cannot cover up "No answer."
    return html`<li>${sources[key] ?? key} · ${entry.job?.lastError || entry.message || skipped}</li>`;
  });
  if (!lines.length) return nothing;
  return panel(
    'Imports need attention',
    [
      html`<ul>${lines}</ul>`,
      hint('Review Site health & community totals below before relying on the latest imported information.'),
    ],
    { attributes: html`data-staff-persistent aria-label="Import attention"` },
  );
};

/**
 * Makes one card for each integration, in the order of the answer, leaving out two keys.
 * `ticketing` has a fixed title; other titles are made from the key.
 */
const integrationCards = (states: Record<string, string>): Markup =>
  cards(
    Object.entries(states)
      .filter(([key]) => key !== 'ticketCalendar' && key !== 'notion')
      .map(([key, state]) => panel(key === 'ticketing' ? 'Ticket purchases' : spaced(key), stamp(state), { level: 3 })),
  );

/**
 * Gives only the labels. Which figures appear, and in what order, follows from the report itself,
 * and a key without a label is shown as it is.
 */
const reportLabels: Record<string, string> = {
  checkins: 'verified check-ins',
  stickers: 'earned stickers',
  reserved: 'reserved rewards',
  fulfilled: 'used rewards',
  openSubmissions: 'open submissions',
};

const communityReport = (reports: Record<string, number>): Markup =>
  section(
    'community report',
    figures(Object.entries(reports).map(([key, value]) => ({ label: reportLabels[key] ?? key, value }))),
    { level: 3 },
  );

/**
 * Builds the panel from whatever the entry contains. The counts wait for a first attempt, so a new
 * connection does not show "0 of 0". With 40 synced, 50 linked and 3 unavailable the line reads
 * "40 of 50 linked handles have synced · 3 unavailable". Unlike in the import notice, the message
 * here comes before the job's error.
 */
const followerSync = (entry: NonNullable<SyncStatus['instagram']>): Markup => {
  const { configured, scheduled, lastAttempt, lastSuccess, synced, linked, unavailable, message, job } = entry;
  // An entry without a job counts as not running. While a job runs, the button is disabled and
  // says so, which keeps a second refresh from being asked for here.
  const running = Boolean(job?.running);
  const manner = scheduled ? 'Automatic sync is enabled.' : 'Configured for manual refresh.';
  return panel(
    'Instagram follower sync',
    [
      html`<p>${configured ? manner : 'To connect, add Instagram credentials in the hosting provider’s secret store.'}</p>`,
      lastAttempt &&
        hint(
          `${synced ?? 0} of ${linked ?? 0} linked handles have synced${unavailable ? ` · ${unavailable} unavailable` : ''}`,
        ),
      lastSuccess && hint(`Last successful refresh ${readersTime(lastSuccess)}`),
      statusLine(message || job?.lastError),
      configured &&
        actions(
          button(running ? 'Refreshing…' : 'Refresh Instagram followers', {
            action: 'sync-instagram',
            disabled: running,
          }),
        ),
    ],
    { level: 3 },
  );
};
