/** The rows of a run of show as elements: reading, creating and merging them. */
import { built } from '../../kit/markup.ts';
import type { RunOfShowRow } from '../../records/run-of-show-records.ts';
import { markLiveEdit } from '../shared/live-marks.ts';
import { type LiveRowOptions, patchCell } from '../shared/live-rows.ts';
import { activityRow } from '../shared/run-of-show-panel.ts';
import { activityFields, newActivity } from '../shared/run-of-show-rows.ts';

type Key = keyof RunOfShowRow;

export const cellOf = (row: Element, key: Key) => row.querySelector(`[name="${key}"]`) as HTMLInputElement;

const rowOf = (cell: (key: Key) => unknown): RunOfShowRow =>
  Object.fromEntries(
    (Object.keys(activityFields) as Key[]).map((key) => [key, key === 'dayOffset' ? Number(cell(key)) : cell(key)]),
  ) as unknown as RunOfShowRow;

export const activityElement = (value = newActivity): HTMLElement =>
  built(activityRow(value)).firstElementChild as HTMLElement;

const rowSelector = '[data-schedule-row]';

export const readRow = (row: Element): RunOfShowRow => rowOf((key) => cellOf(row, key).value.trim());

/** Whether a row has enough content to be saved or compared. */
export const isActivity = ({ activity, time, end }: RunOfShowRow): boolean => Boolean(activity || time || end);

/** `editor` returns the name of who saved the rows that are being merged. */
export const activityRows = (editor: () => string): LiveRowOptions<RunOfShowRow> => ({
  row: rowSelector,
  read: readRow,
  create: ({ value }) => activityElement(value),
  keep: isActivity,
  apply: (row, next, base, local, force) =>
    rowOf((key) => {
      const cell = cellOf(row, key);
      const shown = cell.value;
      const agreed = patchCell(cell, key, next[key], base?.[key], local[key], force);
      if (base && !force && cell.value !== shown) markLiveEdit(cell.closest('label'), editor());
      return agreed;
    }),
});
