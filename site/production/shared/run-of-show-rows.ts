/** The rows of a run of show, for page and server: their fields, their order, and their text. */
import { clockText } from '../../kit/time/clock-display.ts';
import type { ActivityKind, RunOfShowRow } from '../../records/run-of-show-records.ts';

export const newActivity: RunOfShowRow = {
  dayOffset: 0,
  time: '',
  end: '',
  kind: 'set',
  activity: '',
  owner: 'Show Lead',
  notes: '',
};

/** In the order of a row's fields. */
export const activityFields = {
  dayOffset: 'Day',
  time: 'Start',
  end: 'End',
  kind: 'Activity type',
  activity: 'Activity or artist',
  owner: 'Responsible person',
  notes: 'Activity notes',
} satisfies Record<keyof RunOfShowRow, string>;

export const activityKinds: Record<ActivityKind, string> = {
  'load-in': 'Load-in',
  soundcheck: 'Soundcheck',
  doors: 'Doors',
  set: 'Set time',
  changeover: 'Changeover',
  curfew: 'Curfew',
  other: 'Other',
};

export const dayNames = ['Show date', 'Next day'] as const;

/** Minutes since midnight at the start of the show's date. */
export const minuteOf = (time: string, nextDay: number | boolean = 0): number =>
  Number(nextDay) * 1440 + Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

export const startMinute = ({ time, dayOffset }: RunOfShowRow): number => minuteOf(time, dayOffset);

/** An activity without an end takes no time. */
export const endMinute = (row: RunOfShowRow): number =>
  row.end ? minuteOf(row.end, row.dayOffset + Number(row.end < row.time)) : startMinute(row);

export const isOnStage = ({ kind }: RunOfShowRow): boolean => ['soundcheck', 'set', 'changeover'].includes(kind);

/** Whether an activity is still on stage when a later one begins. */
export const runsInto = (row: RunOfShowRow, later: RunOfShowRow): boolean =>
  startMinute(later) < endMinute(row) || startMinute(later) === startMinute(row);

/** Converts such a minute to a time of day. */
export const timeAt = (minute: number): string =>
  [Math.floor(minute / 60) % 24, minute % 60].map((part) => String(part).padStart(2, '0')).join(':');

export const joined = (...parts: unknown[]): string => parts.filter(Boolean).join(' · ');

/** "Next day · 12:15 AM · Load-out · Show Lead". */
export const activityLine = ({ dayOffset, time, activity, owner }: RunOfShowRow): string =>
  joined(dayOffset && 'Next day', clockText(time), activity, owner);
