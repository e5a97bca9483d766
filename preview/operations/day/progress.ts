/** How far the night has come: when its activities are planned, and which of them were started and finished. */
import { dayInZone } from '../../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { endMinute, startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type { CueProgress, TimingRow } from '../../../site/records/show-day-records.ts';
import { hoursOf } from '../../../site/shows/shared/show-hours.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { changeProduction, checkProduction, productionOf } from '../../production/productions.ts';
import { keptRunOfShow, progressTonight } from '../../production/run-of-show/run-of-show.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { instantAt } from '../../shows/show-night.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { Acting } from '../desk-news.ts';

export const progressOf = (town: Town, show: string): CueProgress[] => {
  const { rows } = keptRunOfShow(town, show);
  const progress = progressTonight(town, show);
  return rows.flatMap(({ id }, step) => {
    const logged = progress.get(id);
    return logged ? { step, status: logged.status, startedAt: logged.startedAt, at: logged.finishedAt } : [];
  });
};

/**
 * The planned time of each activity. One without an end lasts until the next begins, the last one for an hour. A show
 * that was called off has no planned times.
 */
export const timingRowsOf = (town: Town, show: ShowRecord): TimingRow[] => {
  const { rows } = keptRunOfShow(town, show.id);
  const progress = progressTonight(town, show.id);
  const starts = rows.flatMap(({ value }) => (value.time ? startMinute(value) : []));
  return rows.map(({ id, value }, step) => {
    const { status = 'queued', startedAt } = progress.get(id) ?? {};
    if (!value.time || !show.date || showDisrupted(show)) return { step, status, startedAt, planned: null, end: null };
    const start = startMinute(value);
    const end = value.end ? endMinute(value) : (starts.find((other) => other > start) ?? start + 60);
    return { step, status, startedAt, planned: instantAt(show, start), end: instantAt(show, end) };
  });
};

/** The steps that are running, that are due by the clock, and that come next. */
export const cuesNow = (town: Town, show: ShowRecord) => {
  const now = town.clock.now();
  const rows = timingRowsOf(town, show).filter(({ status }) => status !== 'done');
  return {
    running: rows.find(({ status }) => status === 'running')?.step ?? null,
    scheduled:
      rows.findLast(({ planned, end }) => planned !== null && planned <= now && (end ?? now + 1) > now)?.step ?? null,
    next: rows.find(({ planned }) => planned !== null && planned > now)?.step ?? null,
  };
};

/** The show's date, and the morning after it until six, or until two hours after the last thing planned. */
export const isShowDay = (town: Town, show: ShowRecord, now = town.clock.now()): boolean => {
  if (!show.date || showDisrupted(show) || productionOf(town, show.id).dateRequest.status !== 'approved') return false;
  const today = dayInZone(now, show.timeZone);
  if (today !== dayAfter(show.date)) return today === show.date;
  const ends = [instantAt(show, 28 * 60), hoursOf(show).end, ...timingRowsOf(town, show).map(({ end }) => end)];
  return ends.some((end) => end !== null && now < end + 2 * hour);
};

/** Activities are logged on the day; one that was left running can be finished later. */
export const takesProgress = (town: Town, show: ShowRecord): boolean =>
  isShowDay(town, show) || progressOf(town, show.id).some(({ status }) => status === 'running');

/**
 * Every screen starts and finishes an activity here, by `step`, `status` and `revision`. The caller has checked the
 * right, and passes `at` if a device may have sent this late.
 */
export const logProgress = ({ town, account, show }: Acting, sent: Sent, at = town.clock.now()): void => {
  const status = oneOf(['running', 'done'], sent.status, 'Start the activity or mark it done.');
  const production = productionOf(town, show.id);
  const { rows, progress } = keptRunOfShow(town, show.id);
  const row = /^\d+$/.test(String(sent.step)) ? rows[Number(sent.step)] : undefined;
  const tonight = progressTonight(town, show.id);
  const logged = tonight.get(row?.id ?? '');
  // This is a repeat: the answer to the first try was lost.
  if (logged?.status === status && Number(sent.revision) === production.revision - 1) return;
  checkProduction(production, sent.revision);
  const { id: key, value } = row ?? refuse(400, 'This activity is no longer in the run of show.');
  const { activity } = value;
  if (status === 'running') {
    const running = rows.find(({ id }) => tonight.get(id)?.status === 'running');
    if (!isShowDay(town, show, at)) refuse(409, 'Activities are started on the day of the show.');
    if (logged) refuse(409, `${activity} was started already.`);
    if (running) refuse(409, `${running.value.activity} is still running. Mark it done first.`);
    progress.set(key, { status, by: account.id, startedAt: new Date(at).toISOString() });
  } else if (logged?.status === 'running') {
    const finishedAt = new Date(Math.max(at, Date.parse(logged.startedAt))).toISOString();
    progress.set(key, { ...logged, status, finishedAt });
  } else refuse(409, `${activity} is not running.`);
  changeProduction(town, show.id, account.id, `${status === 'done' ? 'Finished' : 'Started'}: ${activity}`);
};
