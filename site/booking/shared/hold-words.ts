/** How a venue hold stands, in the same words on every desk. */
import { spaced } from '../../kit/markup.ts';

const stateLabels: Record<string, string> = {
  requested: 'Waiting for K.X. Booking',
  held: 'Tentatively held',
  confirmed: 'Venue confirmed',
  released: 'Withdrawn or released',
  expired: 'Expired',
};

export const holdState = (state: string): string => stateLabels[state] ?? spaced(state);
