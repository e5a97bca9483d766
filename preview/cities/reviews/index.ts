/** Looking back at shows, and what is kept of them for the next. */
import * as audits from './audits.ts';
import * as debriefs from './debriefs.ts';
import * as sampleReviews from './sample-reviews.ts';

export const showReviews = [audits, debriefs, sampleReviews] as const;
