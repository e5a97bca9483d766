/** What an offer starts with when it is opened for one role of a show. */
import { now } from '../../kit/time/scene-clock.ts';
import { morvaneClock } from '../../kit/time/show-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { StaffedShow } from '../../records/shift-records.ts';

export interface UsualTerms {
  call: string;
  out: string;
  /** As a local date and time. */
  deadline: string;
}

const noTerms: UsualTerms = { call: '', out: '', deadline: '' };

/** Answers are wanted a day before the call; once that has passed, until the call. */
export const usualTerms = (show: StaffedShow | undefined, role: string | null): UsualTerms => {
  const call = show?.callTimes[role ?? ''];
  if (!show?.date || !call) return noTerms;
  const { date, time } = morvaneClock(now(), show.timeZone);
  const deadlines = [`${dayAfter(show.date, -1)}T${call}`, `${show.date}T${call}`];
  return { call, out: show.ends, deadline: deadlines.find((deadline) => deadline > `${date}T${time}`) ?? '' };
};
