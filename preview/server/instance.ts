/** The town as it stands open on this machine. */
import { createApp } from './app.ts';
import { openTown, type Town } from './town.ts';

/** In development an edit opens the routes anew; what people did in the town stays. */
const standing = globalThis as { town?: Town };
standing.town = { ...openTown(), ...standing.town };

export const app = createApp(standing.town);
