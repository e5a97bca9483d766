/** The days that a report covers. */
import { measuredDays } from '../../site/account/shared/measured-days.ts';
import { startInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter, validDay } from '../../site/kit/time/show-days.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';

export interface Period {
  from: string;
  to: string;
  /** The length that was chosen, also when a first day overrides it. */
  days: number;
}

export const periodOf = (town: Town, { days, from = '', to = '' }: Record<string, string>): Period => {
  const length = measuredDays.find((preset) => String(preset) === days) ?? 28;
  const last = validDay(to) ? to : town.clock.day();
  return { from: validDay(from) && from <= last ? from : dayAfter(last, 1 - length), to: last, days: length };
};

/** Whether an instant falls into the period. */
export const within = ({ from, to }: Period): ((instant: number) => boolean) => {
  const begin = startInstant(from, '00:00') ?? 0;
  const end = (startInstant(to, '00:00') ?? 0) + 24 * hour;
  return (instant) => instant >= begin && instant < end;
};
