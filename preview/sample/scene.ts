/** The sample scene: who plays, where, and what is on. */
import type { Clock } from '../server/clock.ts';
import { createShows } from '../shows/shows.ts';
import { createVenues } from './places.ts';
import { createBands, createOrganizers } from './roster.ts';

export const stores = (clock: Clock) => {
  const bands = createBands();
  return {
    bands,
    organizers: createOrganizers(),
    venues: createVenues(clock),
    shows: createShows(clock, bands),
  };
};
