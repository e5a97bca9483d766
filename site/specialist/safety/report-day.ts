/** The date of a private report. Most are written in the night that they are about, on either side of midnight. */
import { textsOf } from '../../kit/forms/form-values.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { dayInZone, nightInZone, now } from '../../kit/time/scene-clock.ts';
import { startInstant, wallClock } from '../../kit/time/show-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { SafetyShowView } from '../../records/safety-records.ts';

type ShowEvent = SafetyShowView['event'];

const isTonight = ({ date, timeZone }: ShowEvent): boolean => date === nightInZone(now(), timeZone);

/** The show's date. After midnight it is today's while the night lasts: reports are written right away. */
export const usualDay = (event: ShowEvent): string =>
  isTonight(event) ? dayInZone(now(), event.timeZone) : event.date;

const hour = 3_600_000;

/**
 * From six in the evening on, a time without AM or PM is one of the last nine hours or the next three: at a quarter to
 * two, "1:30" is not the afternoon. Assistance may be needed later: in the last four hours or the next eight.
 * Called while people write, as the page may have been open for hours.
 */
export const readNearNow = (field: HTMLElement, event: ShowEvent): void => {
  const { date, timeZone } = event;
  const past = field.closest('[data-help]') ? 4 : 9;
  if (isTonight(event) && dayInZone(now() + 6 * hour, timeZone) > date)
    field.dataset.clockAfter = wallClock(now() - past * hour, timeZone || undefined).time;
};

/** The latest moment that a report can be about: people round times up. Assistance may also be needed later. */
const latestFor = (form: HTMLFormElement): number => now() + ('help' in form.dataset ? 12 : 1) * hour;

/**
 * Tonight, a time belongs to the last day on which it has passed: at half past midnight, 11:40 PM was on the show's date.
 */
export const followTime = ({ form }: HTMLInputElement, event: ShowEvent): void => {
  const [day, time] = ['day', 'time'].map((name) => form?.elements.namedItem(name) as HTMLInputElement);
  const nightDays = [dayAfter(event.date), event.date];
  if (!form || !day || !time?.value || !isTonight(event) || !nightDays.includes(day.value)) return;
  const latest = latestFor(form);
  const passed = nightDays.find(
    (date) => (startInstant(date, time.value, event.timeZone || undefined) ?? latest + 1) <= latest,
  );
  if (!passed || passed === day.value) return;
  day.value = passed;
  for (const type of ['input', 'change']) day.dispatchEvent(new Event(type, { bubbles: true }));
};

/** Refuses a report of something to come. A draft may still have the date of its show. */
export const checkDay = (form: HTMLFormElement, data: FormData, { timeZone }: ShowEvent): void => {
  const { day, time, draft } = textsOf(data, 'day', 'time', 'draft');
  const isAhead = (startInstant(day, time, timeZone || undefined) ?? 0) > latestFor(form);
  if (isAhead && !draft && !('help' in form.dataset))
    throw new Error(`${dayLabel(day)}, ${clockText(time)} is still to come. Check the date.`);
};
