import { path } from '../../kit/answers.ts';
import { returnFrom, scopedReturn } from '../../kit/return-links.ts';

/** The way back to the assets phase of a show's guide, when a flyer page was opened from there. */
export const flyerPhaseReturn = (showId: string, hash: string): string =>
  scopedReturn(returnFrom(hash), path`#/production/${showId}/assets`);
