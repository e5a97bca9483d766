/** The stored run of show: its rows by start time, who changed what, and how far the night has come. */
import { randomUUID } from 'node:crypto';
import { equal, valuesById } from '../../../site/production/shared/row-patch.ts';
import { startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type { LiveRow, LiveSchedule } from '../../../site/records/live-records.ts';
import type { RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import { personName } from '../../crew/crew-members.ts';
import type { Town } from '../../server/town.ts';
import { isOfEarlierNight } from '../../shows/show-night.ts';
import { changeProduction } from '../productions.ts';
import { conflictsOf } from './warnings.ts';

export type Activity = LiveRow<RunOfShowRow>;

/** A row that was added has no `before`, one that was removed no `after`. */
export interface RowChange {
  row: string;
  before?: RunOfShowRow | undefined;
  after?: RunOfShowRow | undefined;
}

interface KeptRunOfShow {
  rows: Activity[];
  /** The oldest first. */
  history: { id: string; actor: string; created: string; changes: RowChange[] }[];
  /** By row id, so that it stays with its activity when the rows change places. */
  progress: Map<string, { status: 'running' | 'done'; by: string; startedAt: string; finishedAt?: string }>;
}

export const stores = () => ({ runsOfShow: new Map<string, KeptRunOfShow>() });

export const keptRunOfShow = (town: Town, show: string): KeptRunOfShow =>
  town.runsOfShow.get(show) ?? { rows: [], history: [], progress: new Map() };

/** The progress of the present show night, without that of an earlier night before the show was moved. */
export const progressTonight = (town: Town, id: string): KeptRunOfShow['progress'] => {
  const { progress } = keptRunOfShow(town, id);
  const show = town.shows.get(id);
  return new Map([...progress].filter(([, { startedAt }]) => !(show && isOfEarlierNight(show, startedAt))));
};

/** The activities of a show, by start time. */
export const runOfShowOf = (town: Town, show: string): RunOfShowRow[] =>
  keptRunOfShow(town, show).rows.map(({ value }) => value);

/** Every write to a run of show ends here. Unchanged rows change nothing. */
export const setRunOfShow = (town: Town, show: string, actor: string, rows: readonly Activity[]): void => {
  const kept = keptRunOfShow(town, show);
  const before = valuesById(kept.rows);
  const after = valuesById(rows);
  const changes = [...new Set([...after.keys(), ...before.keys()])]
    .map((row) => ({ row, before: before.get(row), after: after.get(row) }))
    .filter((change) => !equal(change.before, change.after));
  if (!changes.length) return;

  const last = kept.history.at(-1);
  // The show's activity gets one line for a sitting, not one for each autosave.
  const isSameSitting = last?.actor === actor && town.clock.now() - Date.parse(last.created) < 15 * 60_000;
  kept.rows = rows.toSorted((one, other) => startMinute(one.value) - startMinute(other.value));
  kept.history.push({ id: randomUUID(), actor, created: town.clock.stamp(), changes });
  for (const row of kept.progress.keys()) if (!after.has(row)) kept.progress.delete(row);
  town.runsOfShow.set(show, kept);
  changeProduction(town, show, actor, isSameSitting ? '' : 'Run of show updated');
};

export const liveSchedule = (town: Town, show: string): LiveSchedule => {
  const { rows, history } = keptRunOfShow(town, show);
  const editor = history.at(-1)?.actor;
  return {
    schedule: rows,
    conflicts: conflictsOf(town, show, runOfShowOf(town, show)),
    ...(editor && { scheduleEditor: personName(town, editor) }),
  };
};
