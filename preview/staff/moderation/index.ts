/** Moderation, appeals and the audit history. */
import * as appeals from './appeals.ts';
import * as history from './history.ts';
import * as reviews from './reviews.ts';
import * as routes from './routes.ts';
import * as samples from './samples.ts';

/**
 * `as const` keeps the exact type of each module by its place in the list.
 */
export const moderationDesk = [reviews, routes, appeals, history, samples] as const;
