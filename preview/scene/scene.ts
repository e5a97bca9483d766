/** The sample scene: who plays, where, and what is on. */
import type { Clock } from '../clock.ts';
import { albumStores } from './album.ts';
import { calendarStores } from './calendars.ts';
import { correctionStores } from './corrections.ts';
import type { Darkroom } from './darkroom.ts';
import { featureStores } from './feature-requests.ts';
import { createPacks } from './packs.ts';
import { createVenues } from './places.ts';
import { createBands, organizers } from './roster.ts';
import { planStores } from './saves.ts';
import { createShows } from './shows.ts';

export const sceneStores = (clock: Clock) => {
  const darkroom: Darkroom = new Map();
  const bands = createBands(darkroom);
  return {
    darkroom,
    bands,
    organizers,
    venues: createVenues(clock, darkroom),
    shows: createShows(clock, bands, darkroom),
    packs: createPacks(clock),
    ...albumStores(),
    ...calendarStores(),
    ...correctionStores(),
    ...featureStores(),
    ...planStores(),
  };
};
