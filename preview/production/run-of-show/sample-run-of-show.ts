/** The nights of the sample shows. The spring draft has none yet. */
import { minuteOf } from '../../../site/production/shared/run-of-show-rows.ts';
import type { ActivityKind, RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { lineupOf } from '../../shows/listings.ts';
import { productionOf } from '../productions.ts';
import { keptRunOfShow, setRunOfShow } from './run-of-show.ts';
import { activityAt } from './templates.ts';

/** Minutes from the music's start, length, kind, and the name; a set without one is the next band's. */
type Cue = [from: number, length: number, kind: ActivityKind, activity?: string, notes?: string];

/**
 * Load-in is the part that moves; soundcheck and doors keep their distance from the music. From
 * -180 it ends at -120, just as soundcheck begins, while from -210 it leaves half an hour between
 * them.
 */
const openingFrom = (loadIn: number): Cue[] => [
  [loadIn, 60, 'load-in', 'Load-in', 'Alley door. The ramp is behind the bins.'],
  [-120, 50, 'soundcheck', 'Soundcheck'],
  [-60, 0, 'doors', 'Doors'],
];
const opening = openingFrom(-180);

const twoBands: Cue[] = [
  ...opening,
  [0, 45, 'set'],
  [45, 20, 'changeover', 'Changeover'],
  [65, 60, 'set'],
  [180, 0, 'curfew', 'Curfew'],
];

const nights: Record<string, Cue[]> = {
  // The second band is on stage now.
  'low-tide-signal': [
    ...opening,
    [0, 30, 'set'],
    [30, 10, 'changeover', 'Changeover'],
    [40, 45, 'set'],
    [85, 20, 'changeover', 'Changeover', 'Swap the snare; the reverb tank travels by hand.'],
    [105, 75, 'set'],
    [200, 0, 'curfew', 'Curfew'],
  ],
  'rust-carnival': [
    [-300, 120, 'load-in', 'Load-in', 'Yard permit on site before the fire barrels.'],
    [-170, 90, 'soundcheck', 'Soundcheck'],
    [-60, 0, 'doors', 'Doors'],
    [0, 40, 'set'],
    [40, 20, 'changeover', 'Changeover', 'Lock the turntable.'],
    [60, 45, 'set'],
    [125, 45, 'set'],
    [190, 65, 'set'],
    [270, 0, 'curfew', 'Curfew'],
    [275, 55, 'other', 'Load-out'],
  ],
  // Two sets still overlap.
  'exit-sign': [...openingFrom(-210), [0, 45, 'set'], [40, 40, 'set'], [100, 60, 'set']],
  'coat-check-blues': twoBands,
  'last-warm-night': twoBands,
};

export const seed = (town: Town): void => {
  for (const [id, cues] of Object.entries(nights)) {
    const show = town.shows.get(id);
    if (!show) continue;
    const start = minuteOf(startTimeOf(show));
    // The map makes a new list, which the cues below use up from the front without touching the
    // lineup.
    const bands = lineupOf(town, show).map(({ name }) => name);
    // The default runs only for a cue without a name, so the order of the cues decides which band
    // gets which set. Once the names are used up, a set is called Guest. A cue that is left out
    // has still taken its band.
    const rows = cues.flatMap(
      ([from, length, kind, activity = bands.shift() ?? 'Guest', notes = '']): RunOfShowRow[] =>
        // Leaves out cues before midnight: a run of show cannot begin on the day before.
        start + from < 0 ? [] : [{ ...activityAt(start + from, length, kind, activity), notes }],
    );
    // Numbered after the early cues are dropped, so the ids run on without gaps, starting with
    // rust-carnival-1 for that show.
    const activities = rows.map((value, at) => ({ id: `${id}-${at + 1}`, value }));
    setRunOfShow(town, id, productionOf(town, id).lead, activities);
  }

  // A second save gives the history an entry with both a before and an after, besides the first
  // one, which only adds rows.
  const revised = keptRunOfShow(town, 'rust-carnival').rows.map(({ id, value }) => ({
    id,
    value: value.kind === 'doors' ? { ...value, owner: 'Tomas' } : value,
  }));
  setRunOfShow(town, 'rust-carnival', sampleId('rafa.d'), revised);

  const carnival = town.shows.get('rust-carnival');
  // curfewOf takes the first time of day from such a detail, here 00:30 on the next day. That is
  // also where the curfew cue falls, 270 minutes after a start at 20:00.
  const curfew = { detail: '12:30 AM, by the yard permit', source: 'Yard office', sourceUrl: '' };
  if (carnival)
    carnival.policies = {
      ...carnival.policies,
      curfew: { state: 'provided', ...curfew, confirmed: town.clock.day(-9) },
    };
};
