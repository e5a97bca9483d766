/** The state of one provider, with the buttons that start and review its runs. */

import { html, type Markup } from '../../kit/markup.ts';
import { actions, errorLine, facts, hint, linkButton, note, sectionHead, toned, toneOf } from '../../kit/parts.ts';
import { now } from '../../kit/time/scene-clock.ts';
import { counted } from '../../kit/words.ts';
import type { IntegrationHealth } from '../../records/integration-records.ts';
import { healthStates, recordedAt } from '../shared/health-overview.ts';
import { control } from './health-parts.ts';

/**
 * One button shared by both layouts of the panel. The screen moves the focus to it when a redraw
 * removes or disables the focused one, so it is never disabled here.
 */
const refresh = control('refresh', 'Refresh status');

/**
 * The shorter panel for a provider whose show imports are switched off. It has no retry button,
 * and mentions earlier imports only if there was an attempt or a complete one.
 */
const importsOff = ({ impact, configured, lastAttempt, lastComplete }: IntegrationHealth): Markup =>
  html`${sectionHead('Ticket Tailor · Show imports off', { line: impact })}
    <p>Orders sync ${configured ? 'configured' : 'is available in hosting settings'}.</p>
    ${(lastAttempt || lastComplete) && hint(`Previous show imports · Last attempt ${recordedAt(lastAttempt)} · Last complete ${recordedAt(lastComplete)}`)}
    ${errorLine()}
    ${actions([linkButton('#/work/shows', 'Open Production shows'), refresh])}`;

/**
 * A schedule without a next time waits for the scheduler. Without a schedule, `nextRun` is ignored
 * even if it is set.
 */
const nextAttempt = ({ scheduled, nextRun }: IntegrationHealth): string =>
  scheduled ? (nextRun ? `${recordedAt(nextRun)} / estimated` : 'Waiting for the scheduler') : 'Not scheduled';

const statusFacts = (row: IntegrationHealth): Markup => {
  // A state that the table does not list gives an empty label and tone instead of an error.
  const [label = '', like = ''] = healthStates[row.state] ?? [];
  return html`${sectionHead(html`${row.provider} · ${toned(toneOf(like), label)}`, { line: row.impact })}
    ${facts([
      ['Last complete sync', recordedAt(row.lastComplete)],
      ['Last successful data', recordedAt(row.lastData)],
      ['Latest attempt', recordedAt(row.lastAttempt)],
      ['Last partial sync', recordedAt(row.lastPartial)],
      ['Affected records', `${row.affected} unresolved · ${counted(row.conflicts, 'source conflict')}`],
      ['Next scheduled attempt', nextAttempt(row)],
      ['Owner', row.owner],
    ])}`;
};

/** `listsAreOld`: the job has ended, but the lists below were not updated because somebody is deciding. */
export const statusPanel = (row: IntegrationHealth, listsAreOld = false): Markup => {
  // Must come first: the rest offers imports, which do not apply here.
  if (row.importsOff) return importsOff(row);
  const { id, configured, running, error, retryAfter = 0, preview } = row;
  // A missing `retryAfter` counts as 0 and so never blocks. With 5000 and a clock at 4000 the
  // button is disabled and the hint names the time; from 5000 on it is enabled.
  const mustWait = retryAfter > now();
  // Decides which button is the main one. A ready preview takes the primary style from the retry
  // button, so that reviewing comes before preparing another.
  const isReady = preview?.state === 'ready';
  return html`${statusFacts(row)}
    ${error && note('warning', error)}
    ${running && note('info', 'Preparing import in the background. Saved shows stay available.', { attributes: html`role="status"` })}
    ${listsAreOld && note('stale', 'Provider status updated. Review lists refresh the next time you open this page.')}
    ${errorLine()}
    ${actions([
      control('retry', id === 'ticket' || id === 'notion' ? 'Prepare import preview' : 'Refresh provider', {
        kind: isReady ? undefined : 'primary',
        disabled: !configured || running || mustWait,
      }),
      refresh,
      isReady && control('plan', 'Review prepared import', { kind: 'primary', id: preview.id }),
    ])}
    ${
      configured
        ? mustWait && hint(`Next manual request after ${recordedAt(retryAfter)}.`)
        : hint('Connect this provider in hosting settings. Never paste credentials into this page.')
    }`;
};
