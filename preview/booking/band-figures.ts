/**
 * A band's pull, reliability and counts, worked out from counted sets, incidents and the imported roster. Overrides
 * come first.
 */
import { pullRule, reliabilityRule } from '../../site/booking/shared/band-scores.ts';
import { noonOf } from '../../site/kit/time/show-days.ts';
import type {
  BandMetricSnapshot,
  CountKey,
  MetricKey,
  MetricSource,
  RosterOverrides,
} from '../../site/records/contact-records.ts';
import type { Town } from '../server/town.ts';

export interface ImportedBand extends Partial<Record<CountKey, number>> {
  /** A number or a range. */
  pull?: string;
  contact?: string;
  spotify?: string;
  date?: string;
}

/** What bookers have recorded about a band. */
export interface RosterEntry {
  revision: number;
  imported: ImportedBand;
  manual: RosterOverrides;
  /** The overrides as they were entered, for the chart. The last of a metric is the one in force. */
  readings: { key: MetricKey; day: string; value: number }[];
  /** The monthly measurements, oldest first. */
  snapshots: BandMetricSnapshot[];
}

/** How many people stood in front of each band on one night. */
export interface CrowdCount {
  /** Empty for a night from before Crew HQ. */
  show: string;
  date: string;
  title: string;
  /** Everybody who came. */
  room: number;
  /** Sets counted in Crew HQ have a revision, and may have the final number of people as `total`. */
  sets: { artistId: string; crowd: number; total?: number | null; revision?: number }[];
}

export const stores = () => ({
  /** By band. */
  rosterEntries: new Map<string, RosterEntry>(),
  crowdCounts: new Map<string, CrowdCount>(),
});

export const entryOf = (town: Town, band: string): RosterEntry =>
  town.rosterEntries.get(band) ?? { revision: 0, imported: {}, manual: {}, readings: [], snapshots: [] };

export const changeEntry = (town: Town, band: string, change: Partial<RosterEntry>): void =>
  void town.rosterEntries.set(band, { ...entryOf(town, band), ...change });

export const daysBetween = (from: string, to: string): number =>
  (noonOf(to).getTime() - noonOf(from).getTime()) / 86_400_000;

const sum = (values: readonly number[]): number => values.reduce((all, one) => all + one, 0);
const mean = (values: readonly number[]): number => sum(values) / values.length;
const within = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);

/* ---- Counts ---- */

export const countOf = (entry: RosterEntry, key: CountKey): MetricSource & { value: number | null } => {
  const manual = entry.manual[key];
  const imported = entry.imported[key];
  if (manual !== undefined)
    return { value: manual, source: 'manual', date: entry.readings.findLast((one) => one.key === key)?.day };
  // Only follower counts are updated automatically.
  const synced = key === 'instagram' && entry.snapshots.findLast((row) => row.instagram != null);
  if (synced) return { value: synced.instagram ?? null, source: 'synced', date: synced.day };
  if (imported === undefined) return { value: null, source: 'missing' };
  return { value: imported, source: 'archive', date: entry.imported.date };
};

export const historyOf = ({ snapshots, readings }: RosterEntry): BandMetricSnapshot[] => {
  const rows = new Map(snapshots.map((row) => [row.day ?? `${row.month}-01`, row]));
  for (const { key, day, value } of readings)
    rows.set(day, { ...rows.get(day), month: day.slice(0, 7), day, [key]: value });
  return [...rows.values()];
};

/* ---- Pull ---- */

const { sharedWithOthers, sharedWithRest, sharedAlone, halfLifeDays, growth } = pullRule;
const [leastGrowth, mostGrowth] = growth;

const midpoint = (pull = ''): number | undefined => {
  const ends = pull.replaceAll(',', '').match(/\d+/g)?.slice(0, 2).map(Number);
  return ends && Math.round(mean(ends));
};

/** The growth between the last two measurements up to this day. */
const growthBy = ({ snapshots }: RosterEntry, day: string): number => {
  const rates = (['local', 'listeners'] as const).flatMap((key) => {
    const [before, after] = snapshots.flatMap((row) => ((row.day ?? row.month) <= day && row[key]) || []).slice(-2);
    return before && after ? after / before - 1 : [];
  });
  return rates.length ? within(mean(rates), leastGrowth / 100, mostGrowth / 100) : 0;
};

/** The band's counted sets, oldest first. Each estimate is the prior of the next. */
export const countedSets = (town: Town, band: string) => {
  const entry = entryOf(town, band);
  let prior = midpoint(entry.imported.pull);
  return [...town.crowdCounts.values()]
    .filter(({ sets }) => sets.some(({ artistId }) => artistId === band))
    .sort((one, other) => one.date.localeCompare(other.date))
    .map(({ show, date, title, room, sets }) => {
      const crowd = sets.find(({ artistId }) => artistId === band)?.crowd ?? 0;
      const others = sets.filter(({ artistId }) => artistId !== band).map((set) => set.crowd);
      const shared = others.length
        ? (sharedWithOthers * mean(others) + sharedWithRest * Math.max(room - mean(others), 0)) / 100
        : (sharedAlone * room) / 100;
      const own = Math.max(crowd - shared, 0);
      const share = (others.length ? pullRule.prior : pullRule.priorAlone) / 100;
      const blended = own * (1 - share) + (prior ?? own) * share;
      prior = Math.round(within(blended * (1 + growthBy(entry, date)), 0, crowd));
      const weight = 0.5 ** (daysBetween(date, town.clock.day()) / halfLifeDays) * (others.length ? 1 : 0.5);
      return { show, date, title, crowd, estimate: prior, weight };
    });
};

export const pullOf = (town: Town, band: string) => {
  const { manual, imported } = entryOf(town, band);
  const sets = countedSets(town, band);
  const calculated = sets.length
    ? Math.round(sum(sets.map(({ estimate, weight }) => estimate * weight)) / sum(sets.map(({ weight }) => weight)))
    : midpoint(imported.pull);
  const known = sets.length ? 'estimated' : imported.pull ? 'imported' : 'missing';
  return {
    pull: manual.pull ?? calculated ?? null,
    calculatedPull: calculated ?? null,
    pullSource: manual.pull === undefined ? known : 'manual',
    importedPull: imported.pull ?? '',
    samples: sets.length,
  } as const;
};

/* ---- Reliability ---- */

const { announced, credit, halfLife, start } = reliabilityRule;
const points = { '': 0, ...reliabilityRule.points };

export const reliabilityOf = (town: Town, band: string, pastCount: number) => {
  const scored = [...town.incidents.values()]
    .map(({ data }) => data)
    .filter(({ bandId, impact, scoreVoided }) => bandId === band && impact && !scoreVoided);
  const penalty = sum(
    scored.map(
      ({ impact, communicated, day }) =>
        points[impact] *
        (communicated ? 1 - announced / 100 : 1) *
        0.5 ** (Math.max(daysBetween(day, town.clock.day()), 0) / halfLife.days),
    ),
  );
  const set = entryOf(town, band).manual.reliability;
  const [reliabilitySource, reliability] =
    pastCount || scored.length
      ? (['recorded', Math.max(Math.round(100 * (1 - penalty / (pastCount + credit))), 0)] as const)
      : (['default', start] as const);
  return {
    scored,
    penalty,
    reliability: set ?? reliability,
    reliabilitySource: set === undefined ? reliabilitySource : ('manual' as const),
  };
};
