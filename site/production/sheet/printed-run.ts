/** The printed run of show below the sheet. */
import { html, type Value } from '../../kit/markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type { GuidedView, RowCells } from '../../records/production-records.ts';
import type { ActivityKind } from '../../records/run-of-show-records.ts';
import { activityKinds, joined } from '../shared/run-of-show-rows.ts';

/**
 * The show's own rows win; if there are none, those in the `structure` step of the guide are
 * printed. Without rows in either the result is `false` instead of a table.
 */
export const printedRun = ({ project, guide }: GuidedView): Value => {
  const planned = guide.steps.find(({ id }) => id === 'structure')?.fields.runOfShow;
  const rows = project.data.runOfShow?.length ? project.data.runOfShow : planned;
  return (
    Array.isArray(rows) &&
    rows.length > 0 &&
    html`<table class="sheet-run">
      <caption>Run of show</caption>
      <thead><tr><th scope="col">Start</th><th scope="col">Activity</th><th scope="col">End</th></tr></thead>
      <tbody>${(rows as RowCells[]).map((row) => html`<tr>${printedActivity(row).map((cell) => html`<td>${cell}</td>`)}</tr>`)}</tbody>
    </table>`
  );
};

/** Start, activity and end. Older rows have other field names. */
export const printedActivity = (row: RowCells): string[] => {
  // Takes the first name with a non-empty value, so current names must stand before older ones.
  const first = (...names: string[]) => String(names.map((name) => row[name]).find(Boolean) ?? '');
  const start = first('time', 'start', 'call');
  const end = first('end', 'out');
  const timed = (time: string, isNextDay: unknown) => time && joined(isNextDay && 'Next day', clockText(time));
  // "Other" says nothing to a reader and is left out; a missing or unknown kind drops out in
  // `joined`.
  const kind = row.kind !== 'other' && activityKinds[row.kind as ActivityKind];
  const name = first('activity', 'title', 'label', 'name');
  // A name equal to its kind prints once. Times are `HH:MM` texts, so comparing them as text finds
  // an end past midnight; an empty end stays empty, whatever the comparison says.
  return [
    timed(start, row.dayOffset) || '—',
    joined(kind, name !== kind && name),
    timed(end, row.dayOffset || end < start),
  ];
};
