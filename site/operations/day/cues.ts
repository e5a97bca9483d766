/** The current and the next activity at an instant, and which can be started or finished. */
import { dayInZone } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { TimingRow } from '../../records/show-day-records.ts';
import type { ShownDay } from './day-copy.ts';

export type Night = Pick<ShownDay, 'timing' | 'schedule' | 'scheduleProgress' | 'access' | 'offline'> & {
  event: { date: string };
};

const rowsOf = ({ timing }: Night): TimingRow[] => timing?.rows ?? [];

export const liveCue = (night: Night, now: number) => {
  const open = rowsOf(night).filter(({ status }) => status !== 'done');
  const firstAfter = (instant: number, but?: TimingRow) =>
    open.find((row) => row !== but && row.planned !== null && row.planned > instant);
  const running = open.find(({ status }) => status === 'running');
  const scheduled = open.findLast(({ planned, end }) => planned !== null && planned <= now && (end ?? now + 1) > now);
  const cue = running ?? scheduled ?? firstAfter(now);
  return {
    cue,
    state: running ? 'running' : scheduled ? 'scheduled' : 'waiting',
    label: running ? 'Running now' : scheduled ? 'Scheduled now' : cue ? 'Next up' : 'Run of show',
    elapsed: running?.startedAt ? Math.max(0, Math.floor((now - Date.parse(running.startedAt)) / 60_000)) : undefined,
    // What runs late keeps the next activity waiting, though its planned time has passed.
    after: firstAfter(running?.planned ?? Math.max(now, cue?.planned ?? 0), cue),
  };
};

/** Each activity with its marker, and the status that its button sends. */
export const progressRows = (night: Night, now: number) => {
  const { event, access, offline, schedule, scheduleProgress } = night;
  const rows = rowsOf(night);
  const today = dayInZone(now);
  const running = rows.find(({ status }) => status === 'running');
  // A night does not end at midnight: the server decides how long it lasts.
  const isTonight = access.today || event.date === today || (access.canProgress && dayAfter(event.date) === today);
  return schedule.map((row, step) => {
    const progress = scheduleProgress.find((logged) => logged.step === step);
    const planned = rows[step]?.planned ?? null;
    const isCurrent = !offline && (isTonight || (row.dayOffset && planned !== null && dayInZone(planned) === today));
    const isDue = planned !== null && planned <= now;
    const move = running ? running.step === step && 'done' : isCurrent && progress?.status !== 'done' && 'running';
    return {
      row,
      step,
      progress,
      marker: progress?.status ?? (isCurrent && isDue ? 'scheduled' : undefined),
      move: (!offline && access.canProgress && move) || undefined,
    };
  });
};
