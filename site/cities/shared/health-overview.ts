/** The state of the outside sources as text, for Integration Health and for the Admin Desk. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dotted, linkButton, note, panel, recordList, recordRow, stamp } from '../../kit/parts.ts';
import type { IntegrationHealth, IntegrationState } from '../../records/integration-records.ts';
import { readersTime } from '../../staff/shared/staff-words.ts';

/** Each with its label, and the state whose colour it has. */
export const healthStates: Record<IntegrationState, readonly [label: string, like: string]> = {
  workspace_publication: ['Show imports off', 'disabled'],
  never_connected: ['Not connected', 'inactive'],
  disabled: ['Automatic sync paused', 'disabled'],
  healthy: ['Healthy', 'ok'],
  partial: ['Needs review', 'partial'],
  stale: ['Stale', 'stale'],
  failed: ['Failed', 'failed'],
  awaiting_first_sync: ['Waiting for first complete sync', 'waiting'],
};

/**
 * Only these three states count. A source that is paused, not connected or waiting for its first
 * sync raises no warning.
 */
export const needsAttention = ({ state }: IntegrationHealth): boolean => ['failed', 'partial', 'stale'].includes(state);

/**
 * A number is read as milliseconds since 1970 and becomes ISO text first, so 0 is a time in 1970
 * and not a missing one. A number outside the range of dates, or `NaN`, throws a `RangeError`.
 */
export const recordedAt = (time: string | number | null | undefined): string =>
  readersTime(typeof time === 'number' ? new Date(time).toISOString() : time, 'Not recorded');

const line = ({ id, provider, state, affected, conflicts, lastComplete, nextAction }: IntegrationHealth): Markup => {
  // A state without an entry in the table is shown by its raw name, which then also serves as the
  // colour key.
  const [label, like] = healthStates[state] ?? [state, state];
  // The count adds both kinds of open work: 2 affected and 1 conflict read "3 need review".
  return recordRow({
    title: provider,
    href: path`#/integrations/${id}`,
    stamp: stamp(like, html`<b>${label}</b>`),
    line: dotted(
      `${affected + conflicts} need review`,
      `last complete ${recordedAt(lastComplete)}`,
      nextAction || 'Review imports',
    ),
  });
};

/**
 * The warning looks at all rows, but the list keeps only `ticket` and `notion`. A failed source
 * with another id therefore brings up the warning without a row of its own.
 */
export const healthOverview = (rows: readonly IntegrationHealth[] = []): Markup =>
  panel(
    'Integration Health',
    [
      rows.some(needsAttention) && note('warning', 'Imports need attention'),
      recordList(rows.filter(({ id }) => id === 'ticket' || id === 'notion').map(line)),
    ],
    {
      attributes: html`data-staff-persistent`,
      actions: linkButton('#/integrations', 'Review imports and source conflicts', { small: true }),
    },
  );
