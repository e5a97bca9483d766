/** The sample scene: who plays, where, and what is on. */
import type { Clock } from '../clock.ts';
import { createPacks } from './packs.ts';
import { createVenues } from './places.ts';
import { createBands, organizers } from './roster.ts';
import { createShows } from './shows.ts';

export const stores = (clock: Clock) => {
  const bands = createBands();
  return {
    bands,
    organizers,
    venues: createVenues(clock),
    shows: createShows(clock, bands),
    packs: createPacks(clock),
  };
};
