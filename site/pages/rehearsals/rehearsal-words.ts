/** The names of rehearsals, their times and their replies, and their addresses. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { stamp } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type { PlayerReply, RehearsalSlot, RehearsalSummary } from '../../records/rehearsal-records.ts';

/**
 * An empty query leaves a bare `?`, which the replacement cuts off: `{}` gives an address ending
 * in `/rehearsals`, and `{ poll: '7' }` one ending in `/rehearsals?poll=7`.
 */
export const rehearsalsAddress = (band: string, query: Record<string, string> = {}): string =>
  path`#/band-workspace/${band}/rehearsals` + `?${new URLSearchParams(query)}`.replace(/\?$/, '');

export const replyLabels = { '': 'No response', available: 'Available', unavailable: 'Unavailable', maybe: 'Maybe' };

/**
 * A state without a label reads as 'No response' instead of `undefined`.
 */
export const replyLabel = (state: string): string => replyLabels[state as PlayerReply['state']] ?? replyLabels[''];

export const needLabel = (required: boolean): string => (required ? 'Required' : 'Optional');

export const playerLine = ({ name, required, state }: PlayerReply): string =>
  `${name} · ${needLabel(required)} · ${replyLabel(state)}`;

/** The phase of a poll, in the colour of its state. */
export const phaseStamp = ({ completed, awaiting, state, previousEvent }: RehearsalSummary): Markup => {
  // The order of the checks decides: a completed poll says so whatever its state, and an open poll
  // that awaits the reader shows the call to reply, not 'Open request'.
  if (completed) return stamp('completed', 'Completed');
  if (awaiting) return stamp('needed', 'Waiting on your reply');
  if (state === 'open') return stamp('requested', previousEvent ? 'Rescheduling' : 'Open request');
  return stamp(
    state,
    { draft: 'Draft', closed: 'Replies closed', confirmed: 'Confirmed', cancelled: 'Cancelled' }[state],
  );
};

export const timeLabel = (when: string | number, zone: string): string =>
  instantLabel(when, { zone, as: 'Fri, Mar 5, 2027, 7:00 PM PST' });

/**
 * The end repeats its date only if the slot runs into another day; otherwise its time alone is
 * enough.
 */
export const slotLabel = ({ from, to, date, endDate, timeZone: zone }: RehearsalSlot): string =>
  `${timeLabel(from, zone)} – ${date === endDate ? instantLabel(to, { zone, as: '7:00 PM PST' }) : timeLabel(to, zone)}`;

/**
 * Only the start counts, so a slot that begins exactly now or is under way is no longer ahead.
 */
export const isAhead = ({ from }: RehearsalSlot): boolean => from > now();
