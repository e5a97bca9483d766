/** The town as it stands open on this machine. */
import { createApp } from './app.ts';
import { openTown } from './town.ts';

export const app = createApp(openTown());
