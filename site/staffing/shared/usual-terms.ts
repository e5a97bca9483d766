/** What an offer starts with when it is opened for one role of a show. */
import { now } from '../../kit/time/scene-clock.ts';
import { morvaneClock } from '../../kit/time/show-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { StaffedShow } from '../../records/shift-records.ts';

export interface UsualTerms {
  title: string;
  call: string;
  out: string;
  /** As a local date and time. */
  deadline: string;
}

const noTerms: UsualTerms = { title: '', call: '', out: '', deadline: '' };

/** For each field what it usually holds now, if it still holds what was usual before. */
export const movedTerms = <Terms extends object>(before: Terms, after: Terms, held: Terms): Partial<Terms> =>
  Object.fromEntries(
    (Object.keys(after) as (keyof Terms)[]).flatMap((key) =>
      held[key] === before[key] && after[key] !== held[key] ? [[key, after[key]]] : [],
    ),
  ) as Partial<Terms>;

/** Answers are wanted a day before the call; once that has passed, until the call. */
export const usualTerms = (show: StaffedShow | undefined, role: string | null, name = ''): UsualTerms => {
  const title = show && name && `${name} for ${show.title}`;
  const call = show?.callTimes[role ?? ''];
  if (!show?.date || !call) return { ...noTerms, title: title ?? '' };
  const { date, time } = morvaneClock(now(), show.timeZone);
  const deadlines = [`${dayAfter(show.date, -1)}T${call}`, `${show.date}T${call}`];
  return {
    title: title ?? '',
    call,
    out: show.ends,
    deadline: deadlines.find((deadline) => deadline > `${date}T${time}`) ?? '',
  };
};
