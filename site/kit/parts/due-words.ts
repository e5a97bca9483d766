/** When open work is due, in the same words and the same tone on every page. */
import type { Value } from '../markup.ts';
import { dayLabel } from '../time/labels.ts';
import { dayInZone, now } from '../time/scene-clock.ts';
import { toned } from './tones.ts';

/** A day lasts until its end, an instant passes. */
export const isPastDue = (due: string, zone?: string | null): boolean =>
  due.length > 10 ? Date.parse(due) < now() : due < dayInZone(now(), zone);

export const dueWords = (
  due: string,
  { label = dayLabel(due), zone }: { label?: string; zone?: string | null } = {},
): Value => {
  if (isPastDue(due, zone)) return toned('stopped', `Overdue · ${label}`);
  const words = `Due ${label}`;
  return due === dayInZone(now(), zone) ? toned('attention', words) : words;
};
