import type { CrewShift } from '../../records/shift-records.ts';

/** An offer of a shift lapses when nobody has answered it for so long, and no later than at its call. */
export const offerHours = 48;

/** The show was cancelled while somebody was asked for the shift, or held it. */
export const isCalledOff = ({ cancelled, status }: Pick<CrewShift, 'cancelled' | 'status'>): boolean =>
  cancelled && ['offered', 'accepted', 'confirmed', 'attended'].includes(status);
