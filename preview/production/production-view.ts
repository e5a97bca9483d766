/** Shows as the people who make them see them. */

import { Hono } from 'hono';
import { productionPriority } from '../../site/crew/shared/workspace-calendar.ts';
import { nightInZone } from '../../site/kit/time/scene-clock.ts';
import type { ProductionView } from '../../site/records/production-records.ts';
import { cityOf } from '../cities/scenes.ts';
import { crewPeople, personName, personOf } from '../crew/crew-members.ts';
import type { Env } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isOpen } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { guideView } from './guide/guide-view.ts';
import { showStateOf } from './guide/guides.ts';
import { eventOf } from './production-event.ts';
import { productionOf, type ShowAtWork, workOn } from './productions.ts';
import { runOfShowOf } from './run-of-show/run-of-show.ts';
import { tasksOn } from './tasks/tasks.ts';
import { workTaskRows } from './tasks/views.ts';

/** The stage of a show's public material, while nobody has chosen one by hand. */
export const automaticStage = (town: Town, show: ShowRecord): string => {
  const state = showStateOf(town, show);
  // Reads the stored production directly. A show that nobody has worked on yet has none, and its
  // date counts as a draft.
  const { status = 'draft' } = town.productions.get(show.id)?.dateRequest ?? {};
  // From here the first match wins, from the most final stage to the earliest. A show with an
  // approved date and a flyer is "drafted", not "approved", and a public teaser is not "posted"
  // but goes on to the checks below.
  if (state === 'cancelled') return state;
  if (state === 'past') return 'archived';
  if (isOpen(show) && !show.teaser) return 'posted';
  if (show.flyer) return 'drafted';
  if (tasksOn(town, show.id).some(({ kind }) => kind === 'flyer')) return 'commissioned';
  return status === 'approved' ? 'approved' : status === 'requested' ? 'holding' : 'concept';
};

/** The show's priority, the same on the calendar, at the desk and on the show's own pages. */
export const priorityOf = (town: Town, show: ShowRecord): ReturnType<typeof productionPriority> => {
  const { priorityOverride, contentStage } = productionOf(town, show.id);
  // An empty contentStage means that nobody chose one, so the automatic stage steps in. Both the
  // override and the stage go to the shared function, with today's night in the scene's zone as
  // the point to count from.
  return productionPriority(show.date, nightInZone(town.clock.now()), {
    priorityOverride,
    contentStage: contentStage || automaticStage(town, show),
  });
};

/**
 * Puts together everything the show's page needs in one answer. Two stages are sent: the one in
 * the project data is chosen by hand and may be empty, while the outer one is worked out from the
 * show.
 */
export const productionView = (work: ShowAtWork): ProductionView => {
  const { town, show, production, rights } = work;
  const { revision, updated, notes, checks, limits, priorityOverride, contentStage, dateRequest, activity } =
    production;
  const { edit, admin, assign, global, dateReview, phaseReview, canSetPriority } = rights;
  // A production can be without a lead. The view then leaves out the name and sends an empty
  // leadId.
  const lead = personOf(town, production.lead);
  const city = cityOf(town, show.sceneId);
  // The list of members is filled for those who can assign work or have global rights, and is
  // empty for others. The activity is stored oldest first and is turned round here, on the copy
  // that map makes, so the stored order stays.
  return {
    event: eventOf(town, show),
    record: { dateStatus: dateRequest.status, requestedVenue: dateRequest.requestedVenue },
    project: {
      revision,
      updated,
      data: {
        notes,
        checks,
        limits,
        priorityOverride,
        contentStage,
        ...(lead && { lead: { name: lead.name } }),
        leadId: lead?.id ?? '',
        priority: priorityOf(town, show),
        runOfShow: runOfShowOf(town, show.id),
      },
    },
    guide: guideView(work),
    tasks: workTaskRows(town, work.account, show.id),
    members: assign || global ? crewPeople(town) : [],
    rights: { editProduction: edit, admin, assign, global, dateReview, phaseReview, canSetPriority },
    contentStage: automaticStage(town, show),
    ...(city && { cityScope: { id: show.sceneId, name: city } }),
    audit: activity
      .map(({ created, actor, label }) => ({ created, actor: personName(town, actor), reason: label }))
      .reverse(),
  };
};

/**
 * Staff who review phases get in without managing the show; one of the two rights is enough.
 */
export const routes = new Hono<Env>().get('/workspace/shows/:id', (call) =>
  call.json(productionView(workOn(call, 'manage', 'phaseReview'))),
);
