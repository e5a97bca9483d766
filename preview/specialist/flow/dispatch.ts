/** Instructions to the crew of a show, and the delay that moves what has not begun. */
import { path } from '../../../site/kit/answers.ts';
import { endMinute, minuteOf, startMinute, timeAt } from '../../../site/production/shared/run-of-show-rows.ts';
import type { CrewDispatch, CueMove, DelayPreview, DispatchAudience } from '../../../site/records/flow-records.ts';
import { dispatchAudiences, keysOf } from '../../../site/specialist/shared/flow-words.ts';
import { isMeantFor, workersFor } from '../../operations/day/day-notices.ts';
import { runsDay } from '../../operations/day/day-view.ts';
import { cuesNow, isShowDay, timingRowsOf } from '../../operations/day/progress.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { onDutyLead } from '../../operations/lead/command.ts';
import { noteActivity, producersOf, type ShowAtWork } from '../../production/productions.ts';
import {
  type Activity,
  keptRunOfShow,
  progressTonight,
  setRunOfShow,
} from '../../production/run-of-show/run-of-show.ts';
import { conflictsOf } from '../../production/run-of-show/warnings.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { digest, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { confirmedCrew, isOff } from '../../staffing/shifts/shifts.ts';
import { wholeNumber, written } from './flow-fields.ts';

/**
 * One row for each instruction sent. `by` holds the sender's account id and `acknowledged` the ids
 * of those who confirmed. A plain instruction has no `changes` and 0 `minutes`, so it adds nothing
 * to the delay shown.
 */
interface Instruction extends ShowRow {
  title: string;
  audience: DispatchAudience;
  message: string;
  by: string;
  at: string;
  changes: CueMove[];
  /** The announced delay in minutes, and the show's date at that time. */
  minutes: number;
  date: string;
  acknowledged: string[];
}

/**
 * Keeps the instructions in memory by their row id.
 */
export const stores = () => ({ crewInstructions: new Map<string, Instruction>() });

/** The control room calls the street team `street`. */
const addressed = ({ show, audience }: Instruction) => ({
  show,
  audience: audience === 'promo' ? ('street' as const) : audience,
});

/** Uses the present crew, so that somebody who steps in after the instruction is asked too. */
const recipientsOf = (town: Town, sent: Instruction): string[] =>
  [...new Set(workersFor(town, addressed(sent)))].filter((id) => id !== sent.by && town.accounts.has(id));

/**
 * Whoever runs the day reads every instruction of the show, others only those meant for them.
 * `ack` searches this same list, so what cannot be read cannot be acknowledged.
 */
const instructionsFor = (work: ShowAtWork): Instruction[] =>
  rowsOn(work.town.crewInstructions, work.show.id)
    .filter((sent) => runsDay(work) || isMeantFor(work.town, work.account, addressed(sent)))
    .reverse();

/**
 * The activities after the last one that was logged. If none was logged, those that have not begun by the clock, or
 * would not have begun with a delay of this many `minutes`.
 */
const queuedOf = ({ town, show }: ShowAtWork, minutes = 0): Activity[] => {
  const { rows } = keptRunOfShow(town, show.id);
  const progress = progressTonight(town, show.id);
  // Gives -1 if nothing is logged, which makes `isAhead` go by the clock.
  const last = rows.findLastIndex(({ id }) => progress.has(id));
  const timing = timingRowsOf(town, show);
  // With a delay of 5 minutes, an activity planned for 20:00 is still ahead at 20:04, because
  // 20:05 has not come, but not at 20:06. An activity without a planned time counts as ahead.
  const isAhead = (at: number) =>
    last < 0 ? (timing[at]?.planned ?? Number.POSITIVE_INFINITY) + minutes * 60_000 > town.clock.now() : at > last;
  // The test for a time stands inside the filter, so that `at` stays the position in the full
  // list, which `last` and `timing` also use.
  return rows.filter(({ value }, at) => value.time && isAhead(at));
};

/**
 * Needs the right to edit or the lead's duty now, a show that is not off, and a date that has not
 * passed in the show's own time zone. A show day that runs past midnight still counts.
 */
const canMove = ({ town, account, show, rights }: ShowAtWork): boolean =>
  (rights.edit || onDutyLead(town, show.id) === account.id) &&
  !isOff(town, show.id) &&
  (show.date >= town.clock.day(0, show.timeZone) || isShowDay(town, show));

/** As in the control room: until somebody starts a cue, the one that is due by the clock counts as running. */
const nowAndNext = (work: ShowAtWork): Pick<CrewDispatch, 'running' | 'next'> => {
  const { rows } = keptRunOfShow(work.town, work.show.id);
  const { running, scheduled, next } = cuesNow(work.town, work.show);
  const cue = (row?: Activity) => (row ? { time: row.value.time, activity: row.value.activity } : null);
  // Position -1 finds no row, so `cue` gives null. The scheduled cue is used only while nothing is
  // running; otherwise the next one is the first queued activity.
  return {
    running: cue(rows[running ?? scheduled ?? -1]),
    next: cue(running === null && scheduled !== null ? rows[next ?? -1] : queuedOf(work)[0]),
  };
};

export const dispatchOf = (work: ShowAtWork): CrewDispatch => {
  const { town, account, show } = work;
  // Delays announced for an earlier date of the show do not count after it is moved to another
  // date. Delays of 30 and 15 minutes on the present date add up to 45, and a sum of 0 becomes
  // null.
  const delays = rowsOn(town.crewInstructions, show.id).filter(({ date }) => date === show.date);
  return {
    id: show.id,
    title: show.title,
    canDispatch: runsDay(work),
    canMove: canMove(work),
    ...nowAndNext(work),
    delay: delays.reduce((sum, { minutes }) => sum + minutes, 0) || null,
    changed: instructionsFor(work).map((sent) => {
      const { id, title, audience, at, message, changes, acknowledged } = sent;
      const recipients = recipientsOf(town, sent);
      return {
        id,
        title,
        audience,
        at,
        message,
        changes,
        received: recipients.filter((one) => acknowledged.includes(one)).length,
        total: runsDay(work) ? recipients.length : null,
        needsAck: recipients.includes(account.id) && !acknowledged.includes(account.id),
      };
    }),
  };
};

/**
 * Stands apart from `updateFrom` because a preview needs the audience before there is a title or a
 * message.
 */
const audienceFrom = (sent: Sent) => oneOf(keysOf(dispatchAudiences), sent.audience, 'Choose who this is for.');

const updateFrom = (sent: Sent) => ({
  audience: audienceFrom(sent),
  title: text(sent.title, 140) || refuse(400, 'Give the update a title.'),
  message: written(sent.message, 'Say what crew should do.'),
});

/**
 * Saves the instruction first, since `recipientsOf` works from the saved row, then tells the
 * recipients and the producers. The defaults make it a plain instruction; `apply` passes the delay
 * and its moves.
 */
const instruct = (work: ShowAtWork, update: ReturnType<typeof updateFrom>, minutes = 0, changes: CueMove[] = []) => {
  const { town, account, show } = work;
  const sent = saveRow(town.crewInstructions, show.id, undefined, {
    ...update,
    minutes,
    changes,
    acknowledged: [],
    by: account.id,
    at: town.clock.stamp(),
    date: show.date,
  });
  tellPeople(
    work,
    [...recipientsOf(town, sent), ...producersOf(town, show.id)],
    sent.title,
    path`#/show-day/${show.id}`,
  );
  return { id: sent.id };
};

/** Previews a delay. A curfew does not move. */
const plannedDelay = (work: ShowAtWork, sent: Sent) => {
  const { town, account, show } = work;
  if (!canMove(work)) refuse(403, 'You cannot move the schedule of this show.');
  const minutes = wholeNumber(sent.minutes, 1, 180, 'Enter a whole number of minutes from 1 to 180.');
  // Passes the delay on, so that an activity which began less than `minutes` ago can still be
  // moved.
  const queued = queuedOf(work, minutes);
  const moving = queued.filter(({ value }) => value.kind !== 'curfew');
  if (!moving.length) refuse(400, 'No queued activities are left to move.');
  const later = ({ value }: Activity) => {
    // Minutes count from midnight on the show's date. A start at 1430 with a delay of 30 becomes
    // 1460, which is past 1440 and gets `dayOffset` 1. From 2880 on it would need a third day, so
    // it is refused.
    const start = startMinute(value) + minutes;
    if (start >= 2880) refuse(400, `${value.activity} would move past the day after the show.`);
    // An activity without an end keeps its empty value.
    const end = value.end && timeAt(endMinute(value) + minutes);
    return { ...value, time: timeAt(start), end, dayOffset: start < 1440 ? (0 as const) : (1 as const) };
  };
  // Compares row objects and not ids, so it relies on `keptRunOfShow` giving the same objects here
  // as in `queuedOf`.
  const rows = keptRunOfShow(town, show.id).rows.map((row) =>
    moving.includes(row) ? { ...row, value: later(row) } : row,
  );
  // Sorted again by start, because moved activities can pass a curfew that stayed. The sort works
  // on a new array and leaves the order of `rows` alone.
  const night = rows.map(({ value }) => value).sort((one, other) => startMinute(one) - startMinute(other));
  // `moving` is not empty here, so neither limit can become infinite.
  const lastEnd = Math.max(...moving.map((row) => endMinute(later(row))));
  const firstStart = Math.min(...moving.map(({ value }) => startMinute(value)));
  const preview = {
    changes: moving.map((row) => {
      const { activity, time, dayOffset } = later(row);
      return { activity, time, dayOffset, old: row.value.time, oldDayOffset: row.value.dayOffset };
    }),
    checkpoints: queued
      .filter((row) => !moving.includes(row))
      .map(({ value: { activity, time, dayOffset } }) => ({ activity, time, dayOffset })),
    warnings: [
      ...conflictsOf(town, show.id, night),
      ...(show.publicSchedule?.approvedAt
        ? ['The published set times do not move. Edit the listing to tell fans.']
        : []),
    ],
    releases: confirmedCrew(town, show.id).flatMap(({ terms: { role, date, call, out } }) => {
      // Somebody called at 18:00 and out at 01:00 leaves on the next day, hence the comparison
      // with `call`. Only releases strictly between the first old start and the last new end are
      // named.
      const release = minuteOf(out, date > show.date || out < call);
      return out && date >= show.date && release > firstStart && release < lastEnd ? { role, date, out } : [];
    }),
  };
  // Ties the preview to the account, show, date, audience, delay, moves and warnings. The title
  // and message are not part of it, so they can still be written after the preview.
  const proof = digest([
    account.id,
    show.id,
    show.date,
    audienceFrom(sent),
    minutes,
    preview.changes,
    preview.warnings,
  ]);
  return { minutes, rows, preview: { ...preview, proof } satisfies DelayPreview };
};

export const dispatchWrites: Record<string, (work: ShowAtWork, sent: Sent) => object> = {
  send: (work, sent) =>
    runsDay(work) ? instruct(work, updateFrom(sent)) : refuse(403, 'Only those who run the day send instructions.'),
  preview: (work, sent) => plannedDelay(work, sent).preview,
  apply(work, sent) {
    const { town, account, show } = work;
    // Works the delay out again from the present state, so the saved rows never come from the
    // request.
    const { minutes, rows, preview } = plannedDelay(work, sent);
    // Read before anything is saved, so a missing title or message leaves the schedule as it was.
    const update = updateFrom(sent);
    // A repeated request also ends here: the first one moved the start times, so the new proof
    // differs.
    if (sent.proof !== preview.proof)
      refuse(409, 'The run of show changed since this preview. Preview the delay again.');
    if (preview.warnings.length && sent.reviewed !== true)
      refuse(400, 'Review the schedule warnings, then tick the box.');
    setRunOfShow(town, show.id, account.id, rows);
    noteActivity(town, show.id, account.id, `Delayed by ${minutes} minutes: ${update.title}`);
    return instruct(
      work,
      update,
      minutes,
      preview.changes.map(({ activity, old, time }) => ({ activity, old, time })),
    );
  },
  ack(work, { id }) {
    // Somebody who runs the day finds every instruction here, so the check for recipients below is
    // still needed.
    const sent =
      instructionsFor(work).find((one) => one.id === id) ?? refuse(404, 'This instruction is not on this show.');
    if (!recipientsOf(work.town, sent).includes(work.account.id)) refuse(403, 'This instruction was not sent to you.');
    // The set keeps a second acknowledgement by the same person from adding another entry.
    sent.acknowledged = [...new Set([...sent.acknowledged, work.account.id])];
    return { id };
  },
};
