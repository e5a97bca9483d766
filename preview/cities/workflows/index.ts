/** The grid of dates and venues, follow-ups, and the rollout. */
import * as bookingGrid from './booking-grid.ts';
import * as rollout from './rollout.ts';
import * as sampleWorkflows from './sample-workflows.ts';
import * as waiting from './waiting.ts';

export const workflows = [bookingGrid, waiting, rollout, sampleWorkflows] as const;
