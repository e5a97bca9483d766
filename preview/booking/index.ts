/** The roster, holds, offers and promotion. */
import * as roster from './roster.ts';
import * as sampleRoster from './sample-roster.ts';

export const bookingRoom = [roster, sampleRoster] as const;
