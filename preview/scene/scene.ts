/** The sample scene: who plays, where, and what is on. */
import type { Clock } from '../clock.ts';
import { albumStores } from './album.ts';
import { calendarStores } from './calendars.ts';
import { correctionStores } from './corrections.ts';
import { featureStores } from './feature-requests.ts';
import { createPacks } from './packs.ts';
import { createVenues } from './places.ts';
import { createBands, organizers } from './roster.ts';
import { planStores } from './saves.ts';
import { createShows } from './shows.ts';

export const sceneStores = (clock: Clock) => {
  const bands = createBands();
  return {
    bands,
    organizers,
    venues: createVenues(clock),
    shows: createShows(clock, bands),
    packs: createPacks(clock),
    ...albumStores(),
    ...calendarStores(),
    ...correctionStores(),
    ...featureStores(),
    ...planStores(),
  };
};
