/** Reading and saving a run of show, its templates and its history. */
import { Hono } from 'hono';
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { mergeRowPatch } from '../../../site/production/shared/row-patch.ts';
import { activityKinds, minuteOf } from '../../../site/production/shared/run-of-show-rows.ts';
import type { FieldHistory } from '../../../site/records/production-records.ts';
import type {
  ActivityKind,
  RunOfShow,
  RunOfShowRow,
  ScheduleOptions,
  ScheduleSaved,
} from '../../../site/records/run-of-show-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { body, type Env, oneOf, refuse, text, texts } from '../../server/http.ts';
import { fellThrough, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { coverageGaps } from '../../staffing/shifts/views.ts';
import { guestlistDeadline } from '../guide/guest-list.ts';
import { guidedShow } from '../guide/guides.ts';
import { lineupNames } from '../guide/lineup.ts';
import { type ShowAtWork, workOn } from '../productions.ts';
import { sheetFacts } from '../sheet/sheet-facts.ts';
import { restoredRows, scheduleHistory } from './history.ts';
import { type Activity, keptRunOfShow, liveSchedule, runOfShowOf, setRunOfShow } from './run-of-show.ts';
import { templatesFor } from './templates.ts';
import { curfewOf } from './warnings.ts';

/** The start time, once the date is approved. */
const startOf = ({ show, production }: ShowAtWork): Pick<RunOfShow['event'], 'time'> => {
  // An unapproved date or an empty start time leaves the key out of the event altogether.
  const time = production.dateRequest.status === 'approved' && startTimeOf(show);
  return time ? { time } : {};
};

export const runOfShowView = (work: ShowAtWork): RunOfShow => {
  const { town, show, production, rights } = work;
  // The same saved rows go out twice: with their ids as liveRows, which a patch needs for its
  // base, and as bare values in entries.
  const { schedule: liveRows, conflicts } = liveSchedule(town, show.id);
  const { label } = guestlistDeadline(guidedShow(town, show.id));
  const shifts = shiftsOn(town, show.id)
    .filter((shift) => !fellThrough(shift))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));
  const missing = coverageGaps(town, show);
  return {
    event: { id: show.id, ...startOf(work), ...(show.timeZone && { timeZone: show.timeZone }) },
    rights: { edit: rights.edit },
    revision: production.revision,
    schedule: {
      entries: runOfShowOf(town, show.id),
      liveRows,
      conflicts,
      gaps: missing.length ? [`Needs confirmed coverage · ${missing.map(crewRoleName).join(', ')}`] : [],
      ...(label && { guestlist: { label } }),
      logistics: curfewOf(town, show.id),
      shifts: shifts.map(({ terms: { role, date, call, out }, status }) => ({
        role,
        date,
        call,
        out,
        status,
      })),
    },
  };
};

/**
 * An empty value stays empty, since an end time may be missing. Something typed that clockValue
 * cannot read, such as 25:00, is refused and does not quietly become empty.
 */
const timeFrom = (sent: unknown): string =>
  text(sent) && (clockValue(text(sent)) || refuse(400, 'Enter a time like 7:00 PM.'));

/**
 * An offset other than 1 counts as the show's own date. Line breaks in the name and owner become a
 * space, while notes keep theirs in one form, so the same note sent with CRLF or LF compares as
 * equal.
 */
const activityFrom = (sent: Partial<Record<keyof RunOfShowRow, unknown>>): RunOfShowRow => ({
  dayOffset: Number(sent.dayOffset) === 1 ? 1 : 0,
  time: timeFrom(sent.time),
  end: timeFrom(sent.end),
  kind: oneOf(Object.keys(activityKinds) as ActivityKind[], sent.kind, 'Choose an activity type.'),
  activity: text(sent.activity, 200).replace(/[\r\n]+/g, ' '),
  owner: text(sent.owner, 120).replace(/[\r\n]+/g, ' '),
  notes: text(sent.notes, 2000).replaceAll('\r\n', '\n'),
});

/**
 * The id is checked first: a null row is refused there, before row.value is read.
 */
const rowsFrom = (sent: unknown): Activity[] =>
  (Array.isArray(sent) ? sent : refuse(400, 'Reload the page and save the schedule again.')).map((row) => ({
    id: text(row?.id, 80) || refuse(400, 'Each activity needs an id.'),
    value: activityFrom(row.value ?? {}),
  }));

const patchedRows = ({ town, show }: ShowAtWork, sent: Record<string, unknown>): Activity[] => {
  // Base and next pass through the same cleaning, so a cleaned cell does not look like an edit by
  // the sender.
  const patch = { base: rowsFrom(sent.base), next: rowsFrom(sent.next), moved: texts(sent.moved) };
  const rows =
    mergeRowPatch(keptRunOfShow(town, show.id).rows, patch) ??
    refuse(409, 'Somebody else changed the same activity. Review the saved schedule.');
  // Checked on the merged rows, because those are what gets saved. An empty end is allowed, as for
  // doors and curfew.
  if (rows.some(({ value }) => !value.time || !value.activity))
    refuse(400, 'Each activity needs a start time and a name.');
  return rows.length > 100 ? refuse(400, 'A run of show holds up to 100 activities.') : rows;
};

/** `typed` is the number of bands, if one was entered. Those beyond the lineup are numbered. */
const bandsFor = ({ town, show }: ShowAtWork, typed: string): string[] => {
  const lineup = lineupNames(town, show);
  // The lineup is used at its own length here; the limits of 4 and 12 apply to a typed number.
  if (!typed) return lineup.length ? lineup : refuse(400, 'There is no lineup yet. Enter the number of bands.');
  const count = Number(typed);
  // Lets a lineup of three through when 3 is typed, which the next check would refuse.
  if (count === lineup.length && count > 0) return lineup;
  if (!Number.isInteger(count) || count < 4 || count > 12)
    refuse(400, 'Enter 4 to 12 bands, or leave the number empty to use the lineup. For fewer, use “Add activity”.');
  // With four names and a count of 6, the last two are Band 5 and Band 6. With a count below the
  // lineup's length, the later names are left out.
  return Array.from({ length: count }, (_, place) => lineup[place] ?? `Band ${place + 1}`);
};

const address = '/workspace/agency/show/:id/schedule';

export const routes = new Hono<Env>()
  .get(address, (call) => call.json(runOfShowView(workOn(call, 'view'))))
  .post(address, async (call) => {
    const { patch = {}, restore } = await body<Record<string, Record<string, unknown>>>(call);
    const work = workOn(call, 'edit');
    const { town, account, show, production } = work;
    // A restore wins over a patch sent with it. Without either, the empty patch has no base array
    // and is refused with 400.
    const rows = restore ? restoredRows(town, show.id, restore.id, restore.index) : patchedRows(work, patch ?? {});
    setRunOfShow(town, show.id, account.id, rows);
    // Read back after the save, since that is where the rows are sorted by start time.
    const { schedule: liveRows, conflicts } = liveSchedule(town, show.id);
    return call.json({ revision: production.revision, conflicts, liveRows } satisfies ScheduleSaved);
  })
  .post(`${address}-options`, async (call) => {
    const sent = await body(call);
    const work = workOn(call, 'edit');
    const from = timeFrom(sent.loadIn);
    const until = timeFrom(sent.curfew);
    // timeFrom lets empty times through, so they are caught here.
    if (!from || !until) refuse(400, 'Enter a load-in time and a curfew.');
    const loadIn = minuteOf(from);
    // A curfew of 00:30 on the next day is minute 1470; without the flag it is minute 30 and fails
    // the check against a load-in at 15:00, minute 900.
    const curfew = minuteOf(until, sent.nextDay === true);
    if (curfew <= loadIn) refuse(400, 'The curfew must follow load-in. After midnight, check “Curfew is next day”.');
    const bands = bandsFor(work, String(sent.count ?? '').trim());
    const { doorsTime, startTime } = sheetFacts(guidedShow(work.town, work.show.id));
    const [doors, start] = [doorsTime, startTime].map((time) => {
      // A missing time falls back to load-in, which the strict comparison then turns into
      // undefined, so that the template sets its own time.
      const minute = minuteOf(clockValue(time) || from);
      return minute > loadIn && minute < curfew ? minute : undefined;
    });
    const choices = templatesFor({ loadIn, curfew, bands, doors, start });
    return call.json({ choices } satisfies ScheduleOptions);
  })
  .get(`${address}-history`, (call) => {
    const { town, show, rights } = workOn(call, 'view');
    return call.json({ entries: scheduleHistory(town, show.id), canEdit: rights.edit } satisfies FieldHistory);
  });
