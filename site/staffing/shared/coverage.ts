/**
 * Finds the parts of a night for which a role has nobody. Times are minutes after midnight on the show's date; values
 * from 1440 on are on the next day.
 */

export interface ScheduleRow {
  kind?: string | null;
  time?: string | null;
  end?: string | null;
  dayOffset?: number | string | null;
  activity?: string | null;
}

export interface CoveringShift {
  role: string;
  status: string;
  date?: string | null;
  call?: string | null;
  out?: string | null;
}

export interface Cue {
  kind: string;
  at: number;
  /**
   * Equal to `at` if the row has no readable end, so such a cue is a single moment.
   */
  end: number;
  title: string;
}

/**
 * Keeps all fields of the caller's own shift type and adds its times in minutes.
 */
export type Duty<Shift> = Shift & { start: number; end: number };

export interface CoverageTrack<Shift = CoveringShift> {
  role: string;
  own: Duty<Shift>[];
  /**
   * In order of time and without overlap. Empty also for a role that has no window in which it is
   * needed.
   */
  gaps: [from: number, to: number][];
}

export interface CoverageView<Shift = CoveringShift> {
  start: number;
  end: number;
  tracks: CoverageTrack<Shift>[];
  /** The main events of the night. */
  cues: Cue[];
}

const day = 1440;

/** A finished shift has covered its hours too. */
export const covers = ({ status }: { status: string }): boolean =>
  ['confirmed', 'attended', 'completed'].includes(status);

/** `NaN` for a text that is not a time such as "19:00". */
const minutes = (time?: string | null): number =>
  time && /^\d\d:\d\d$/.test(time) ? Number(time.slice(0, 2)) * 60 + Number(time.slice(3)) : Number.NaN;

/**
 * Noon in UTC on both dates makes their difference a whole number of days, whatever the local
 * clock changes.
 */
const noon = (date?: string | null): number => Date.parse(`${date}T12:00Z`);

/** An end before the start is on the next day. */
const stretch = (days: number, from: number, to: number): [number, number] => [
  days * day + from,
  days * day + to + (to < from ? day : 0),
];

const cuesOf = (schedule: readonly ScheduleRow[]): Cue[] =>
  schedule
    .flatMap((row) => {
      // A set from 23:30 to 00:30 becomes 1410 to 1470. An unreadable end stays `NaN` here, as no
      // comparison with `NaN` is true.
      const [at, end] = stretch(Number(row.dayOffset) || 0, minutes(row.time), minutes(row.end));
      if (Number.isNaN(at)) return [];
      return { kind: row.kind ?? '', at, end: Number.isNaN(end) ? at : end, title: row.activity ?? '' };
    })
    .sort((a, b) => a.at - b.at);

const dutiesOf = <Shift extends CoveringShift>(date: string, shifts: readonly Shift[]): Duty<Shift>[] =>
  shifts.flatMap((shift) => {
    // 0 for the show's date, 1 for the day after. A date that cannot be parsed gives `NaN`, which
    // fails both checks below.
    const days = (noon(shift.date) - noon(date)) / 86_400_000;
    const [start, end] = stretch(days, minutes(shift.call), minutes(shift.out));
    const counts = (days === 0 || days === 1) && !['cancelled', 'declined'].includes(shift.status);
    // The sum is `NaN` if either time is, so one test drops a shift with an unreadable call or
    // out.
    return counts && !Number.isNaN(start + end) ? [{ ...shift, start, end }] : [];
  });

/**
 * Walks through the duties with `covered` as the point up to which the window is filled. This
 * needs `own` sorted by start. For a window of 1140 to 1380 and duties of 1230–1410 and 1140–1200,
 * sorted first, the gap is 1200 to 1230.
 */
const gapsIn = (from: number | undefined, to: number | undefined, own: Duty<CoveringShift>[]): [number, number][] => {
  if (from === undefined || to === undefined) return [];
  const gaps: [number, number][] = [];
  let covered = from;
  for (const duty of own) {
    if (!covers(duty) || duty.end <= from || duty.start >= to) continue;
    if (duty.start > covered) gaps.push([covered, duty.start]);
    // A short shift inside a long one must not move the point back: after 1140–1320, a shift of
    // 1200–1260 leaves it at 1320.
    covered = Math.max(covered, duty.end);
  }
  return covered < to ? [...gaps, [covered, to]] : gaps;
};

/** `needed` roles get a line even if they have no shift. */
export const coverageTimeline = <Shift extends CoveringShift>(
  date: string,
  schedule: readonly ScheduleRow[] = [],
  shifts: readonly Shift[] = [],
  needed: readonly string[] = [],
): CoverageView<Shift> | undefined => {
  const cues = cuesOf(schedule);
  const duties = dutiesOf(date, shifts);
  const points = [...cues.flatMap(({ at, end }) => [at, end]), ...duties.flatMap(({ start, end }) => [start, end])];
  // Without a single readable time there is no scale to draw on, even if roles are needed.
  if (!points.length) return undefined;

  // The cues are sorted by time, so this finds the earliest of its kind.
  const first = (kind: string) => cues.find((cue) => cue.kind === kind)?.at;
  const sets = cues.filter(({ kind }) => kind === 'set' || kind === 'changeover');
  // The set that starts last need not end last, hence the maximum. Without a set the window has no
  // end, and no role gets gaps.
  const lastSetEnd = sets.length ? Math.max(...sets.map(({ end }) => end)) : undefined;
  const doors = first('doors');
  const firstSet = sets[0]?.at ?? doors;
  const loadIn = first('load-in') ?? doors;
  // Roles that are not listed here have no start of need, so they get a track but no gaps.
  const neededFrom = new Map(
    Object.entries({ door: doors, photo: firstSet, video: firstSet, stage: loadIn, sound: loadIn }),
  );

  const start = Math.min(...points);
  // A span of at least 30 minutes keeps the length above zero: doors at 19:00 alone give 1140 to
  // 1170.
  return {
    start,
    end: Math.max(start + 30, ...points),
    tracks: [...new Set([...needed, ...duties.map(({ role }) => role)])].map((role) => {
      // `filter` makes a new array, so sorting it leaves `duties` as it was. The order by start is
      // what `gapsIn` relies on.
      const own = duties.filter((duty) => duty.role === role).sort((a, b) => a.start - b.start);
      return { role, own, gaps: gapsIn(neededFrom.get(role), lastSetEnd, own) };
    }),
    cues: cues.filter(
      (cue) => ['load-in', 'doors', 'curfew'].includes(cue.kind) || cue === sets[0] || cue === sets.at(-1),
    ),
  };
};
