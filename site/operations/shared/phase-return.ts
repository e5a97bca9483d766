import { path } from '../../kit/answers.ts';
import { returnFrom, scopedReturn } from '../../kit/return-links.ts';

/** The address of the assets phase in a show's guide, if a flyer page was opened from there. */
export const flyerPhaseReturn = (showId: string, hash: string): string =>
  scopedReturn(returnFrom(hash), path`#/production/${showId}/assets`);
