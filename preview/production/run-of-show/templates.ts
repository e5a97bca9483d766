/** The house's schedule templates, laid out for one night. */
import { newActivity, timeAt } from '../../../site/production/shared/run-of-show-rows.ts';
import type { ActivityKind, RunOfShowRow, ScheduleTemplate } from '../../../site/records/run-of-show-records.ts';

/** Lengths are minutes. */
const templates = [
  { id: 'long-sets', title: 'Long sets', setUp: 60, soundcheck: 60, doors: 60, set: 45, last: 60, changeover: 20 },
  { id: 'standard', title: 'Standard night', setUp: 45, soundcheck: 45, doors: 45, set: 30, last: 45, changeover: 15 },
  { id: 'backline', title: 'Shared backline', setUp: 30, soundcheck: 30, doors: 30, set: 20, last: 30, changeover: 10 },
];

/** Times are minutes since the midnight that begins the show's date. */
export interface Night {
  loadIn: number;
  curfew: number;
  /** The announced start, which the first set keeps. */
  start?: number | undefined;
  /** In playing order. */
  bands: readonly string[];
}

const owners: Partial<Record<ActivityKind, string>> = {
  'load-in': 'Production Lead',
  soundcheck: 'Sound Engineer',
  changeover: 'Sound Engineer',
  set: 'Band',
};

export const activityAt = (start: number, length: number, kind: ActivityKind, activity: string): RunOfShowRow => ({
  ...newActivity,
  dayOffset: Math.floor(start / 1440),
  time: timeAt(start),
  end: length ? timeAt(start + length) : '',
  kind,
  activity,
  owner: owners[kind] ?? newActivity.owner,
});

export const templatesFor = ({ loadIn, curfew, start, bands }: Night): ScheduleTemplate[] =>
  templates.flatMap(({ id, title, setUp, soundcheck, doors, set, last, changeover }) => {
    const ready = loadIn + setUp + soundcheck + doors;
    let at = start !== undefined && start > loadIn && start < curfew ? start : ready;
    if (at < ready) return [];
    const rows = [
      activityAt(loadIn, setUp, 'load-in', 'Load-in'),
      activityAt(loadIn + setUp, soundcheck, 'soundcheck', 'Soundcheck'),
      activityAt(at - doors, 0, 'doors', 'Doors'),
    ];
    const add = (length: number, kind: ActivityKind, activity: string): void => {
      rows.push(activityAt(at, length, kind, activity));
      at += length;
    };
    bands.forEach((band, place) => {
      if (place) add(changeover, 'changeover', 'Changeover');
      add(place === bands.length - 1 ? last : set, 'set', band);
    });
    rows.push(activityAt(curfew, 0, 'curfew', 'Curfew'));
    return at > curfew ? [] : { id, title, first: timeAt(loadIn), last: timeAt(at), buffer: curfew - at, rows };
  });
