/** The history of a run of show, field by field, and the way back from each change. */
import {
  activityFields,
  activityKinds,
  activityLine,
  dayNames,
} from '../../../site/production/shared/run-of-show-rows.ts';
import type { FieldChange, FieldHistory } from '../../../site/records/production-records.ts';
import type { RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { type Activity, keptRunOfShow, type RowChange } from './run-of-show.ts';

type Key = keyof RunOfShowRow;

/** Without a key, the whole row was added or removed. */
type Step = RowChange & { key?: Key };

/**
 * Splits each change into steps of one field. The history shown to members and restoredRows both
 * use it, so the place of a step in this list is the index that a restore sends back. Changing the
 * order of the steps would make it point at another field.
 */
const stepsOf = (changes: readonly RowChange[]): Step[] =>
  changes.flatMap((change) => {
    const { before, after } = change;
    // A row that was added or removed has one side only and stays a single step.
    if (!before || !after) return change;
    return (Object.keys(activityFields) as Key[])
      .filter((key) => before[key] !== after[key])
      .map((key) => ({ ...change, key }));
  });

const inWords = (row: RunOfShowRow | undefined, key?: Key): string => {
  if (!row) return '';
  if (!key) return activityLine(row);
  if (key === 'dayOffset') return dayNames[row.dayOffset] ?? '';
  return key === 'kind' ? activityKinds[row.kind] : row[key];
};

const told = ({ before, after, key }: Step): FieldChange => ({
  field: key ?? 'row',
  label: key ? `${after?.activity} · ${activityFields[key]}` : `Activity ${after ? 'added' : 'removed'}`,
  before: inWords(before, key),
  after: inWords(after, key),
});

/**
 * Shows the latest 50 entries, newest first. The steps inside an entry keep their order, which the
 * index relies on.
 */
export const scheduleHistory = (town: Town, show: string): FieldHistory['entries'] =>
  keptRunOfShow(town, show)
    .history.slice(-50)
    .reverse()
    .map(({ actor, changes, ...entry }) => ({
      ...entry,
      actor: personName(town, actor),
      changes: stepsOf(changes).map(told),
    }));

/** The rows with one change taken back. What it writes over stays in the history. */
export const restoredRows = (town: Town, show: string, entry: unknown, index: unknown): Activity[] => {
  const { rows, history } = keptRunOfShow(town, show);
  const changes = history.find(({ id }) => id === entry)?.changes ?? [];
  // An unknown entry gives an empty list, and an index that is not a number finds nothing, so both
  // end in this refusal.
  const { row, before, key } = stepsOf(changes)[Number(index)] ?? refuse(400, 'This change is not in the history.');
  const present = rows.find(({ id }) => id === row);
  const others = rows.filter(({ id }) => id !== row);
  // The change added the row, so taking it back removes it.
  if (!before) return others;
  // The change removed the row. It returns at the end of the list, unless a row with its id is
  // there again.
  if (!key) return present ? rows : [...rows, { id: row, value: before }];
  const { value } = present ?? refuse(409, 'This activity was removed since. Restore it first.');
  // Puts back one field and keeps later edits to the others. If dayOffset went from 0 to 1 and the
  // kind was edited afterwards, dayOffset becomes 0 again and the new kind stays. The result is a
  // new list, and nothing is stored here.
  return rows.map((one) => (one === present ? { id: row, value: { ...value, [key]: before[key] } } : one));
};
