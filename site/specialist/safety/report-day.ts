/** The date of a private report. Most are written in the night that they are about, on either side of midnight. */
import { dayInZone, nightInZone, now } from '../../kit/time/scene-clock.ts';
import { startInstant } from '../../kit/time/show-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { SafetyShowView } from '../../records/safety-records.ts';

type ShowEvent = SafetyShowView['event'];

const isTonight = ({ date, timeZone }: ShowEvent): boolean => date === nightInZone(now(), timeZone);

/** The show's date. After midnight it is today's while the night lasts: reports are written right away. */
export const usualDay = (event: ShowEvent): string =>
  isTonight(event) ? dayInZone(now(), event.timeZone) : event.date;

const hours = 3_600_000;

/**
 * Tonight, a time belongs to the last day on which it has passed: at half past midnight, 11:40 PM was yesterday.
 * Assistance may also be needed later.
 */
export const followTime = ({ form }: HTMLInputElement, event: ShowEvent): void => {
  const [day, time] = ['day', 'time'].map((name) => form?.elements.namedItem(name) as HTMLInputElement);
  const today = dayInZone(now(), event.timeZone);
  if (!form || !day || !time?.value || !isTonight(event) || ![today, dayAfter(today, -1)].includes(day.value)) return;
  const latest = now() + ('help' in form.dataset ? 12 * hours : 0);
  const passed = [1, 0, -1]
    .map((days) => dayAfter(today, days))
    .find((date) => (startInstant(date, time.value, event.timeZone || undefined) ?? latest + 1) <= latest);
  if (!passed || passed === day.value) return;
  day.value = passed;
  for (const type of ['input', 'change']) day.dispatchEvent(new Event(type, { bubbles: true }));
};

export const notYet = 'An incident is reported once it has happened, not before.';

export const isAhead = (day: string, time: string, { timeZone }: ShowEvent): boolean =>
  (startInstant(day, time, timeZone || undefined) ?? 0) > now();
