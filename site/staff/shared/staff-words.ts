/** Texts for codes, times and waiting on the staff desks. */
import type { Value } from '../../kit/markup.ts';
import { toned } from '../../kit/parts/tones.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import { capitalised } from '../../kit/words.ts';

/** A stored code as readable text. */
export const codeWords = (code: string | null | undefined, empty = ''): string => code?.replaceAll('_', ' ') || empty;

/** The same with a capital, for choices and titles: `kx_tv_crew` becomes "K.X TV crew". */
export const codeTitle = (code: string): string => capitalised(code).replace(/^Kx /, 'K.X ').replace(' tv', ' TV');

/** "Mar 5, 2027, 7:00 PM PT"; a calendar day has no time. */
export const pacificTime = (at: string | null | undefined, empty = 'Not recorded'): string => {
  if (!at || !/^\d{4}-/.test(at) || Number.isNaN(Date.parse(at))) return empty;
  return validDay(at) ? dayLabel(at) : `${instantLabel(at)} PT`;
};

/**
 * In the reader's time zone: "Mar 6, 2027, 3:00 AM UTC". In the scene's own time zone it looks like every other time of
 * the desk.
 */
export const readersTime = (at: string | null | undefined, empty = ''): string => {
  if (!at || instantLabel(at, { zone: 'device' }) === instantLabel(at)) return pacificTime(at, empty);
  return instantLabel(at, { zone: 'device', as: 'Mar 5, 2027, 7:00 PM PST' });
};

const units = [
  [86_400, 'd'],
  [3600, 'h'],
] as const;

/** "3d", "5h", "12m": whole units, rounded down. */
export const shortAge = (seconds: number | null | undefined): string => {
  if (seconds == null) return 'Age unknown';
  const [length, sign] = units.find(([length]) => seconds >= length) ?? [60, 'm'];
  return `${Math.floor(seconds / length)}${sign}`;
};

export const staffAge = (seconds: number | null | undefined): string =>
  seconds == null ? shortAge(seconds) : `${shortAge(seconds)} waiting`;

const longWait = 3 * 86_400;

/** A waiting time, highlighted from three days on. */
export const asWait = (words: string, ageSeconds: number | null | undefined): Value =>
  Number(ageSeconds) >= longWait ? toned('stopped', words) : words;

export const ownerName = (owner: { name: string } | null | undefined): string => owner?.name || 'Not assigned';

/** A stored value for a comparison: records and lists as JSON. */
export const storedValue = (value: unknown): string => {
  if (value == null || value === '') return 'Not recorded';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
};
