/** Reviews of past shows, and what later shows take from them. */
import * as audits from './audits.ts';
import * as debriefView from './debrief-view.ts';
import * as debriefs from './debriefs.ts';
import * as openWork from './open-work.ts';
import * as sampleReviews from './sample-reviews.ts';
import * as showPlans from './show-plans.ts';
import * as ticketPace from './ticket-pace.ts';
import * as weeklyReview from './weekly-review.ts';

export const showReviews = [
  audits,
  debriefs,
  debriefView,
  ticketPace,
  weeklyReview,
  openWork,
  showPlans,
  sampleReviews,
] as const;
