/** The names for the state of a venue hold, used by all desks. */
import { spaced } from '../../kit/markup.ts';

const stateLabels: Record<string, string> = {
  requested: 'Waiting for K.X. Booking',
  held: 'Tentatively held',
  confirmed: 'Venue confirmed',
  released: 'Withdrawn or released',
  expired: 'Expired',
};

export const holdState = (state: string): string => stateLabels[state] ?? spaced(state);
