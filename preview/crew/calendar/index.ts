/** The production calendar. */
import * as assignPromoter from './assign-promoter.ts';
import * as crewBrief from './crew-brief.ts';
import * as personalEntries from './personal-entries.ts';
import * as projects from './projects.ts';

/**
 * Lists whole modules, not their routes; `as const` keeps the exact type of each.
 */
export const calendar = [projects, personalEntries, assignPromoter, crewBrief] as const;
