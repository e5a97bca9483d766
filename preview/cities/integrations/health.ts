/** The state of each source, for Integration Health and the Admin Desk. */
import type {
  IntegrationHealth,
  IntegrationState,
  ProviderKey,
  SourceSync,
  SyncStatus,
} from '../../../site/records/integration-records.ts';
import type { SystemFailure } from '../../../site/records/staff-records.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { ageOf } from '../../staff/paging.ts';
import { conflictsOf } from './decisions.ts';
import { planState } from './plans.ts';
import { linkedBands, nextRunOf } from './runs.ts';
import { providerKeys, providerNames, type Source, sampleNotice, sourceOf } from './sources.ts';

/**
 * Each pair is read by position in healthOf: first what the state means for the saved records,
 * then what to do about it. The Record type needs an entry for each IntegrationState, so a new
 * state does not compile until it has its words here.
 */
const words: Record<IntegrationState, [impact: string, nextAction: string]> = {
  workspace_publication: ['Shows are published in Crew HQ; no listing is imported.', 'Open Production shows'],
  never_connected: ['Nothing is read from this source.', 'Connect it in hosting settings'],
  disabled: ['Nothing new arrives; what is saved stays.', 'Resume the connection'],
  failed: ['The last run failed; what is saved stays.', 'Try again'],
  awaiting_first_sync: ['Nothing has been taken over yet.', 'Request a first run'],
  partial: ['Some records could not update and keep their saved version.', 'Review what was held back'],
  stale: ['Nothing has been taken over for a week; saved details may be old.', 'Request a new run'],
  healthy: ['What is saved follows this source.', 'Nothing to do'],
};

/**
 * Picks the later stamp by sorting the two as text, which holds only while both share one format
 * whose text order is time order. Null stamps are filtered out first; one alone is returned as it
 * is, and with neither the result is null.
 */
export const lastImportOf = ({ lastComplete, lastPartial }: Source): string | null =>
  [lastComplete, lastPartial].filter(Boolean).sort().at(-1) ?? null;

/**
 * The first match wins, so the order ranks the states: a paused source that also has an error is
 * 'disabled', one that failed before its first import is 'failed', and open issues or conflicts
 * hide that an import is old. The last argument is the sum of both, so 2 issues and 1 conflict
 * give 3, and 'partial' if no earlier test applies.
 */
const stateOf = (town: Town, source: Source, waiting: number): IntegrationState => {
  const imported = lastImportOf(source);
  if (source.condition === 'importsOff') return 'workspace_publication';
  if (source.condition === 'unconfigured') return 'never_connected';
  if (source.paused) return 'disabled';
  if (source.error) return 'failed';
  if (!imported) return 'awaiting_first_sync';
  if (waiting) return 'partial';
  // Exactly seven days is still 'healthy'; the state turns 'stale' only beyond that.
  return town.clock.now() - Date.parse(imported) > 7 * 24 * hour ? 'stale' : 'healthy';
};

/**
 * Without a current value, error, retryAfter and preview are missing from the row instead of being
 * null; a retryAfter that has passed counts as none.
 */
export const healthOf = (town: Town, id: ProviderKey): IntegrationHealth => {
  const source = sourceOf(town, id);
  const { condition, lastComplete, lastData, lastAttempt, lastPartial, error, retryAfter } = source;
  const affected = source.issues.length;
  const conflicts = conflictsOf(town, id).length;
  const state = stateOf(town, source, affected + conflicts);
  const [impact, nextAction] = words[state];
  const plan = town.importPlans.get(source.plan);
  const next = nextRunOf(town, id);
  // planState judges the plan at the moment of asking, so a stored preview can come out as expired
  // or replaced. Only a 'ready' one changes the next action of a partial source to reviewing it.
  const preview = plan && { id: plan.shown.id, state: planState(town, plan) };
  return {
    id,
    state,
    affected,
    conflicts,
    lastComplete,
    lastData,
    lastAttempt,
    lastPartial,
    provider: providerNames[id],
    owner: 'Full administrators',
    href: `#/integrations/${id}`,
    importsOff: condition === 'importsOff',
    configured: condition !== 'unconfigured',
    running: source.runsUntil !== null,
    scheduled: next !== null,
    nextRun: next === null ? null : new Date(next).toISOString(),
    impact: `${impact} ${sampleNotice}`,
    nextAction: state === 'partial' && preview?.state === 'ready' ? 'Review the prepared import' : nextAction,
    ...(error && { error }),
    ...(retryAfter > town.clock.now() && { retryAfter }),
    ...(preview && { preview }),
  };
};

export const integrationHealthOf = (town: Town): IntegrationHealth[] => providerKeys.map((id) => healthOf(town, id));

/** The state of each connection in one word, as the older overview needs it. */
export const integrationStatesOf = (town: Town): Record<string, string> => ({
  ticketCalendar: healthOf(town, 'ticket').state,
  notion: healthOf(town, 'notion').state,
  ticketing: sourceOf(town, 'ticket').condition === 'unconfigured' ? 'not_connected' : 'sample_data',
  email: 'preview_outbox',
  discord: 'manual_links',
});

const syncOf = (town: Town, id: ProviderKey): SourceSync => {
  // Read from healthOf so that both answers agree about a source. The lastSuccess below carries
  // lastData, not lastComplete.
  const { running, error, configured, scheduled, lastAttempt, lastData } = healthOf(town, id);
  const { message, issues } = sourceOf(town, id);
  return {
    job: { running, ...(error && { lastError: error }) },
    ok: !error,
    message,
    partial: issues.length > 0,
    skipped: issues.length,
    configured,
    scheduled,
    lastAttempt,
    lastSuccess: lastData,
  };
};

export const syncStatusOf = (town: Town): SyncStatus => {
  const bands = linkedBands(town);
  const { issues } = sourceOf(town, 'instagram');
  // The loose comparison leaves out null and undefined but keeps 0, so a band with a count of zero
  // is still synced. One such snapshot is enough, and a band without a roster entry is not
  // counted.
  const isSynced = ({ id }: { id: string }) =>
    town.rosterEntries.get(id)?.snapshots.some(({ instagram }) => instagram != null);
  return {
    ticketTailor: syncOf(town, 'ticket'),
    notion: syncOf(town, 'notion'),
    descriptions: syncOf(town, 'descriptions'),
    instagram: {
      ...syncOf(town, 'instagram'),
      linked: bands.length,
      synced: bands.filter(isSynced).length,
      unavailable: issues.length,
    },
  };
};

/** For the dashboard: the sources whose last run failed. */
export const importFailures = (town: Town, rows: IntegrationHealth[]): SystemFailure[] =>
  rows
    .filter(({ state }) => state === 'failed')
    .map(({ id, provider, error = '', lastAttempt, lastComplete, owner, href }) => ({
      id: `import:${id}`,
      title: `${provider} import failed`,
      details: error,
      examples: [],
      count: null,
      ageSeconds: ageOf(town, lastAttempt ?? ''),
      owner,
      lastComplete,
      href,
      action: 'Open Integration Health',
    }));
