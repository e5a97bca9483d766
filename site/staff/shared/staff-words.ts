/** How the desks write codes, times and waiting. */
import { instantLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';

/** A stored code as staff read it. */
export const codeWords = (code: string | null | undefined, empty = ''): string => code?.replaceAll('_', ' ') || empty;

/** The same as a choice or a title begins: `kx_tv_crew` reads "K.X TV crew". */
export const codeTitle = (code: string): string => capitalised(code).replace(/^Kx /, 'K.X ').replace(' tv', ' TV');

/** "Mar 5, 2027, 7:00 PM PT". */
export const pacificTime = (at: string | null | undefined, empty = 'Not recorded'): string =>
  at && /^\d{4}-/.test(at) && !Number.isNaN(Date.parse(at)) ? `${instantLabel(at)} PT` : empty;

/** By the reader's own clock, which is named where it is another than the scene's. */
export const readersTime = (at: string | null | undefined, empty = ''): string => {
  const own = instantLabel(at, { zone: 'device', empty });
  return own === instantLabel(at, { empty })
    ? own
    : instantLabel(at, { zone: 'device', as: 'Mar 5, 2027, 7:00 PM PST' });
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

export const ownerName = (owner: { name: string } | null | undefined): string => owner?.name || 'Not assigned';

/** Any stored value beside another: records and lists as JSON. */
export const storedValue = (value: unknown): string => {
  if (value == null || value === '') return 'Not recorded';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
};
