/** The sample scene: who plays, where, and what is on. */
import type { Clock } from '../clock.ts';
import type { Darkroom } from './darkroom.ts';
import { createVenues } from './places.ts';
import { createBands, organizers } from './roster.ts';
import { createShows } from './shows.ts';

export const sceneStores = (clock: Clock) => {
  const darkroom: Darkroom = new Map();
  const bands = createBands();
  return { darkroom, bands, venues: createVenues(clock), organizers, shows: createShows(clock, bands, darkroom) };
};
