/** What does not add up in a run of show. None of it stops a save. */
import { clockText, clockValue } from '../../../site/kit/time/clock-display.ts';
import {
  endMinute,
  isOnStage,
  minuteOf,
  runsInto,
  startMinute,
} from '../../../site/production/shared/run-of-show-rows.ts';
import type { RunOfShowRow, Schedule } from '../../../site/records/run-of-show-records.ts';
import { isOut, sameName } from '../../booking/offers.ts';
import { effectiveFact } from '../../pages/venues/venues.ts';
import { rowsOn } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';

/** The first time of day in a text about the curfew. */
const curfewIn = (words = ''): Schedule['logistics'] => {
  const inFigures = words.replace(/\bmidnight\b/i, '12 AM');
  const curfew = clockValue(/\d{1,2}(?::\d\d)?\s*[ap]m\b|\d\d:\d\d/i.exec(inFigures)?.[0]);
  return { curfew, curfewNextDay: curfew !== '' && curfew < '07:00' };
};

/** The curfew, as the venue's own text gives it. */
export const curfewOf = (town: Town, id: string): Schedule['logistics'] => {
  const show = town.shows.get(id);
  return curfewIn(show && effectiveFact(town, show, 'curfew')?.detail);
};

/** `rows` are sorted by start time. `record` is the listing to check them against: the saved one, or a planned one. */
export const conflictsOf = (
  town: Town,
  show: string,
  rows: readonly RunOfShowRow[],
  record = town.shows.get(show),
): string[] => {
  const stage = rows.filter(isOnStage);
  const first = (wanted: string) => rows.find(({ kind }) => kind === wanted);
  const doors = first('doors');
  const planned = first('curfew');
  const { curfew, curfewNextDay } = curfewOf(town, show);
  const announced = clockValue(record?.doorsTime);

  const twoDoors =
    doors?.time && announced && doors.time !== announced
      ? [`The show says doors at ${clockText(announced)}, the run of show says ${clockText(doors.time)}.`]
      : [];
  const overlaps = stage.flatMap((row, at) =>
    stage
      .slice(at + 1)
      .filter((later) => runsInto(row, later))
      .map((later) => `${row.activity} overlaps ${later.activity} at ${clockText(later.time)}.`),
  );
  const timing = stage.flatMap((row) => {
    if (row.kind === 'set' && doors && startMinute(row) < startMinute(doors))
      return `${row.activity} starts before doors. After midnight, choose “Next day”.`;
    if (curfew && endMinute(row) > minuteOf(curfew, curfewNextDay))
      return `${row.activity} runs past the venue curfew at ${clockText(curfew)}.`;
    if (planned && endMinute(row) > startMinute(planned))
      return `${row.activity} runs past the curfew at ${clockText(planned.time)}.`;
    return [];
  });
  const acts = [...town.bands.values(), ...rowsOn(town.offers, show)];
  const strays = stage.flatMap(({ kind, activity, time }) =>
    kind === 'set' && record && acts.some(({ name }) => sameName(name, activity)) && isOut(town, record, activity)
      ? `${activity} has the ${clockText(time)} set, and is not on the lineup.`
      : [],
  );
  return [...twoDoors, ...strays, ...overlaps, ...timing].slice(0, 20);
};
