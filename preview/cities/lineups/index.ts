/** A show's lineup: whom it books, how many people came for each act, and which coming shows lack a decision. */
import * as sampleCrowds from './sample-crowds.ts';
import * as setCrowds from './set-crowds.ts';
import * as showQueue from './show-queue.ts';

export const lineups = [showQueue, setCrowds, sampleCrowds] as const;
