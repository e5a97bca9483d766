/** K.X's schedule templates, laid out for one night. */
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
  /**
   * May exceed 1440: half past midnight after the show's date is 1470.
   */
  curfew: number;
  /** The show's own times, which every template keeps. */
  doors?: number | undefined;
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

/**
 * Minute 1470 becomes 00:30 with a day offset of 1. The end is a bare time of day, and the offset
 * belongs to the start. A length of zero, as for doors, leaves the end empty.
 */
export const activityAt = (start: number, length: number, kind: ActivityKind, activity: string): RunOfShowRow => ({
  ...newActivity,
  dayOffset: Math.floor(start / 1440),
  time: timeAt(start),
  end: length ? timeAt(start + length) : '',
  kind,
  activity,
  owner: owners[kind] ?? newActivity.owner,
});

type Template = (typeof templates)[number];

const minuteOfDoors = ({ setUp, soundcheck, doors }: Template, night: Night): number => {
  const ready = night.loadIn + setUp + soundcheck;
  // Fixed doors come first, then the start less the template's gap. With neither, doors open as
  // soon as soundcheck is over.
  return night.doors ?? (night.start === undefined ? ready : night.start - doors);
};

export const templatesFor = (night: Night): ScheduleTemplate[] =>
  templates.flatMap((template) => {
    const { id, title, setUp, soundcheck, doors, set, last, changeover } = template;
    const { loadIn, curfew, bands } = night;
    const opening = minuteOfDoors(template, night);
    let at = night.start ?? opening + doors;
    // A fixed time is not shifted to suit a template: one that is not ready by doors, or whose
    // music would begin before them, is dropped.
    if (opening < loadIn + setUp + soundcheck || at < opening) return [];
    const rows = [
      activityAt(loadIn, setUp, 'load-in', 'Load-in'),
      activityAt(loadIn + setUp, soundcheck, 'soundcheck', 'Soundcheck'),
      activityAt(opening, 0, 'doors', 'Doors'),
    ];
    const add = (length: number, kind: ActivityKind, activity: string): void => {
      rows.push(activityAt(at, length, kind, activity));
      at += length;
    };
    bands.forEach((band, place) => {
      if (place) add(changeover, 'changeover', 'Changeover');
      // The last band gets the longer set, and so does a band that plays alone.
      add(place === bands.length - 1 ? last : set, 'set', band);
    });
    rows.push(activityAt(curfew, 0, 'curfew', 'Curfew'));
    // Ending exactly at the curfew is allowed, with a buffer of 0. Four standard sets from 20:00
    // take 180 minutes, end at 23:00 and leave 90 before 00:30.
    return at > curfew ? [] : { id, title, first: timeAt(loadIn), last: timeAt(at), buffer: curfew - at, rows };
  });
