/** Sorts the shows of one day, and says which of them do not take place. */
import type { CommunityEvent } from '../../records/show-records.ts';

/** Minutes after midnight, for sorting the shows of one day. Those without a time come last. */
export const showMinutes = ({
  showTime,
  time,
  doorsTime,
}: Pick<CommunityEvent, 'showTime' | 'time' | 'doorsTime'>): number => {
  const found = /(\d{1,2})(?::(\d{2}))?\s*([ap]m)?/i.exec(showTime || time || doorsTime || '');
  if (!found) return 24 * 60;
  const [, hour, minutes = 0, half] = found;
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'pm' ? 12 : 0) : Number(hour);
  return hours * 60 + Number(minutes);
};

type Standing = Pick<CommunityEvent, 'status' | 'occurrence'>;

export const isCancelled = ({ status, occurrence }: Standing): boolean =>
  status === 'cancelled' || occurrence?.state === 'cancelled';

/** Whether the show will not take place on its date. */
export const showDisrupted = (show: Standing): boolean => isCancelled(show) || show.occurrence?.state === 'postponed';

let alphabet: Intl.Collator | undefined;

/** Created on first use: the browser needs a while to load its sorting rules. */
export const compareNames = (one: string, other: string): number => {
  alphabet ??= new Intl.Collator();
  return alphabet.compare(one, other);
};
