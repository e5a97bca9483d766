/** The routes of the show guide. */
import { Hono } from 'hono';
import { contentStages } from '../../../site/crew/shared/workspace-calendar.ts';
import { phaseArchiveView } from '../../../site/production/shared/phase-rules.ts';
import type { FieldHistory, GuidePatch, PhaseSaveResult } from '../../../site/records/production-records.ts';
import type { ShowRight } from '../../../site/records/production-store-records.ts';
import { body, type Call, type Env, oneOf, refuse } from '../../server/http.ts';
import { changeProduction, checkProduction, type ShowAtWork, workOn } from '../productions.ts';
import { decideDate, requestDate, setShowStart } from './date-requests.ts';
import { applyDeadlines, previewDeadlines, shortNotice } from './deadline-plans.ts';
import { guideView } from './guide-view.ts';
import { guidedShow, showStateOf } from './guides.ts';
import { type PhasePlan, phasePlans } from './phase-plans.ts';
import { historyOf, restoreValue, savePatch } from './phase-saves.ts';
import { evidenceTask, linkTask } from './phase-tasks.ts';
import { reportOf } from './phase-values.ts';
import { guideState, phaseOf } from './phases.ts';
import { checkSneakPeek, linkShow, publishListing } from './public-listing.ts';
import { decideException, reviewPhase, submitPhase } from './reviews.ts';

type Sent = Record<string, unknown>;

const planOf = (call: Call): PhasePlan =>
  phasePlans.find(({ id }) => id === call.req.param('phase')) ?? refuse(404, 'The guide has no such phase.');

const isRecord = ({ town, show }: ShowAtWork, phase = ''): boolean =>
  phaseArchiveView({ showState: showStateOf(town, show) }, phase);

/** A write to a guide that is still open. It answers the new revision, and whatever `write` returns. */
const writing =
  (
    right: ShowRight,
    write: (work: ShowAtWork, sent: Sent, call: Call) => unknown,
    { revised = true, phase = '' } = {},
  ) =>
  async (call: Call) => {
    const sent = await body(call);
    const work = workOn(call, right);
    // A phase in the path goes before the one given with the route. With neither, the question is
    // put for an empty phase id. This precedes the revision check, so a closed part is reported as
    // closed even to an outdated page.
    if (isRecord(work, call.req.param('phase') ?? phase))
      refuse(400, 'This part of the guide is a read-only record now.');
    // Compares the revision that was sent with the present one, so that a decision does not rest
    // on an outdated view. Routes with `revised` off go without this.
    if (revised) checkProduction(work.production, sent.revision);
    const answer = write(work, sent, call);
    // The production is read again after the write, which may have raised its revision. Fields of
    // the answer come last and win, and a write that returns nothing adds none.
    return call.json({ revision: workOn(call).production.revision, ...Object(answer) });
  };

/**
 * Adds the phase's plan to the arguments. It is looked up only after the checks in `writing` have
 * passed.
 */
const onPhase = (right: ShowRight, write: (work: ShowAtWork, plan: PhasePlan, sent: Sent) => unknown, revised = true) =>
  writing(right, (work, sent, call) => write(work, planOf(call), sent), { revised });

/**
 * The route saves without comparing revisions, so the page may be behind when it sends its patch.
 * The phase is therefore built anew after the save, and the answer carries its present values for
 * the page to catch up.
 */
const savePhase = (work: ShowAtWork, plan: PhasePlan, { patch }: Sent): PhaseSaveResult => {
  const { town, show, production } = work;
  savePatch(work, plan, patch as GuidePatch);
  const phase = phaseOf(guidedShow(town, show.id), plan);
  const { request, dateApproval } = guideState(town, show.id);
  return {
    revision: production.revision,
    fields: phase.fields,
    rows: phase.rows,
    ...reportOf(phase),
    request,
    dateApproval,
  };
};

const saveListing = (work: ShowAtWork, { url, publicListing }: Sent): void => {
  // `url` is sent beside the listing and replaces any `url` inside it. A missing listing counts as
  // empty.
  const listing = { ...Object(publicListing), url };
  checkSneakPeek(work.show, listing);
  publishListing(work, work.show, listing);
  changeProduction(work.town, work.show.id, work.account.id, 'Public listing saved');
};

const saveContentStage = ({ town, account, show }: ShowAtWork, { stage }: Sent): void => {
  // The empty stage is allowed and takes the status away, while “cancelled” cannot be set here.
  const stages = ['', ...contentStages.map(({ id }) => id).filter((id) => id !== 'cancelled')];
  const contentStage = oneOf(stages, stage, 'Choose a content status from the list.');
  changeProduction(town, show.id, account.id, 'Content status changed', { contentStage });
};

const guide = '/workspace/shows/:id/guide';
// Matches only the phases' ids, so that other paths below `guide` reach their own routes.
const phase = `${guide}/:phase{(?:${phasePlans.map(({ id }) => id).join('|')})}`;

/**
 * Each write names the right it needs. Short notice and the schedule preview change no deadline
 * but go through `writing` too, so they meet the same checks as the change that follows. Content
 * status has no phase in its path and is judged as part of `postshow`.
 */
export const routes = new Hono<Env>()
  .get(guide, (call) => call.json(guideView(workOn(call, 'manage', 'phaseReview'))))
  .put('/workspace/shows/:id/content-stage', writing('edit', saveContentStage, { phase: 'postshow' }))
  .put(`${guide}/homepage-ticket`, writing('edit', saveListing))
  .post(`${guide}/date`, writing('dateReview', decideDate))
  .put(`${guide}/guestlist-time`, writing('dateReview', setShowStart))
  .post(`${guide}/short-notice`, writing('dateReview', shortNotice))
  .post(`${guide}/schedule-preview`, writing('dateReview', previewDeadlines))
  .put(`${guide}/schedule`, writing('dateReview', applyDeadlines))
  .post(
    `${guide}/link`,
    writing('admin', (work, { eventId }) => linkShow(work, eventId)),
  )
  .put(phase, onPhase('edit', savePhase, false))
  .post(`${phase}/request-dates`, onPhase('edit', requestDate))
  .post(`${phase}/submit`, onPhase('edit', submitPhase))
  // This only adds a task, so it is not refused because a colleague has typed something.
  .post(`${phase}/evidence`, onPhase('edit', evidenceTask, false))
  .post(`${phase}/phase-task`, onPhase('assign', linkTask))
  .post(`${phase}/review`, onPhase('phaseReview', reviewPhase))
  .post(`${phase}/exception`, onPhase('admin', decideException))
  .get(`${phase}/history`, (call) => {
    const work = workOn(call, 'manage', 'phaseReview');
    const plan = planOf(call);
    // These are the conditions that restoring a value has to meet, so the page knows beforehand
    // whether that would be refused. The history itself stays readable when the phase is a
    // read-only record.
    const canEdit = work.rights.edit && !isRecord(work, plan.id);
    return call.json({ entries: historyOf(work, plan), canEdit } satisfies FieldHistory);
  })
  .post(
    `${phase}/history`,
    onPhase('edit', (work, plan, { id, index }) => restoreValue(work, plan, id, index), false),
  );
