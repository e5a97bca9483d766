/** The one town that is open on this machine. */
import { createApp } from './app.ts';
import { openTown, type Town } from './town.ts';

/** In development an edited file reloads the routes, but the town keeps its records. */
const standing = globalThis as { town?: Town };
standing.town = { ...openTown(), ...standing.town };

export const app = createApp(standing.town);
