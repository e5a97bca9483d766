/** Whom a show books, how many came for each, and the shows that still lack a decision. */
import * as sampleCrowds from './sample-crowds.ts';
import * as setCrowds from './set-crowds.ts';
import * as showQueue from './show-queue.ts';

export const lineups = [showQueue, setCrowds, sampleCrowds] as const;
