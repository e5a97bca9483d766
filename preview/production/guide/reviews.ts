/** Handing a phase in, and what staff decide about it. */
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { correctionLabels } from '../../../site/production/shared/phase-rules.ts';
import type { PhaseDecision } from '../../../site/records/production-records.ts';
import { digest, oneOf, refuse, text, texts } from '../../server/http.ts';
import { changeProduction, type ShowAtWork } from '../productions.ts';
import { recordDecision, tellStaff } from './guide-news.ts';
import { guidedShow, openPhase } from './guides.ts';
import type { PhasePlan } from './phase-plans.ts';
import { completeProofTasks } from './phase-tasks.ts';
import { fieldsOf } from './phase-values.ts';
import { phaseOf, snapshotOf } from './phases.ts';
import { needsOf, standingException } from './requirements.ts';

type Sent = Record<string, unknown>;

/**
 * Everything that can refuse comes before the first write, so a refused submission leaves the
 * phase, the activity and the staff's news as they were.
 */
export const submitPhase = (work: ShowAtWork, plan: PhasePlan): void => {
  const { town, account, show } = work;
  const guided = guidedShow(town, show.id);
  const { status, canSubmit, nextAction, links } = phaseOf(guided, plan);
  // Checked ahead of canSubmit to give a phase that is already waiting its own message instead of
  // "not ready".
  if (status === 'submitted') refuse(400, 'This phase is already waiting for K.X.');
  if (!canSubmit)
    refuse(400, status === 'passed' ? 'This phase has passed already.' : `This phase is not ready. ${nextAction}.`);
  // Stricter than the proof requirement, which one good link satisfies: here a single bad link
  // among several stops the submission.
  if (!links.every(httpsAddress)) refuse(400, 'Every proof link must begin with https://.');
  // The copy cuts the submission loose from the live records. Without it, later edits to shared
  // objects would also alter what was handed in.
  const snapshot = structuredClone(snapshotOf(guided, plan));
  // The new entry has no review yet. reviewPhase adds one to the last entry of this list.
  openPhase(town, show.id, plan.id).submissions.push({
    id: crypto.randomUUID(),
    by: account.id,
    at: town.clock.stamp(),
    snapshot,
  });
  changeProduction(town, show.id, account.id, `${plan.title} submitted`);
  tellStaff(work, `${show.title}: ${plan.title} is ready for review`, `${plan.id}/focus-review`);
};

/**
 * The keys are also the list of decisions that reviewPhase accepts, and the words complete the
 * phase title in the news, as in "… needs proof".
 */
const decisions: Record<PhaseDecision, string> = {
  passed: 'passed',
  revision: 'needs revision',
  proof_required: 'needs proof',
  failed: 'needs a leadership decision',
};

export const reviewPhase = (work: ShowAtWork, plan: PhasePlan, sent: Sent): void => {
  const { town, account, show, production } = work;
  const status = oneOf(Object.keys(decisions) as PhaseDecision[], sent.status, 'Choose a decision.');
  const phaseStatus = phaseOf(guidedShow(town, show.id), plan).status;
  // Tested before the general check, so that staff learn why their decision is refused: they would
  // be judging answers that are no longer current.
  if (phaseStatus === 'changed')
    refuse(409, 'This phase changed after it was submitted. It has to be submitted again.');
  if (phaseStatus !== 'submitted') refuse(409, 'This phase is not waiting for a review.');
  const note = text(sent.note);
  const isPassed = status === 'passed';
  // A pass may go without a note. Any other decision needs one, because it sends the producers
  // back to work.
  if (!isPassed && !note) refuse(400, 'Name the changes needed in the review notes.');
  if (isPassed && production.dateRequest.status !== 'approved') refuse(400, 'Approve the show date first.');
  const labels = correctionLabels(plan.fields);
  const asked = texts(sent.correctionFields);
  // Runs over the plan's labels, not over what was sent: unknown field ids drop out, repeated ones
  // count once, and the corrections follow the order of the labels.
  const corrections = [...labels]
    .filter(([field]) => asked.includes(field))
    .map(([field, label]) => ({ field, label }));
  const last = openPhase(town, show.id, plan.id).submissions.at(-1);
  if (isPassed) completeProofTasks(work, plan);
  if (last) last.review = { status, by: account.id, at: town.clock.stamp(), note, corrections };
  recordDecision(
    work,
    'phase_review',
    `${plan.title} ${decisions[status]}`,
    isPassed ? plan.id : `${plan.id}/focus-feedback`,
    note,
  );
};

export const decideException = (work: ShowAtWork, plan: PhasePlan, sent: Sent): void => {
  const { town, account, show } = work;
  const guided = guidedShow(town, show.id);
  // The key must belong to a need that the phase has right now, so an exception cannot be recorded
  // for an invented or outdated requirement.
  const need =
    needsOf(guided, plan, fieldsOf(guided, plan)).find(({ key }) => key === sent.key) ??
    refuse(400, 'Choose a specific requirement.');
  if (need.key === 'blocker') refuse(400, 'A recorded blocker cannot be waived.');
  const reason = text(sent.reason, 2000) || refuse(400, 'Give the reason for this decision.');
  const replacement = text(sent.replacement, 2000);
  if (sent.confirm !== true) refuse(400, 'Confirm this requirement decision.');
  const kept = openPhase(town, show.id, plan.id);
  // Looked up separately because needsOf reports a waived need as done. Without this, the check
  // for "met already" below would also refuse to revoke or replace a standing exception.
  const exception = standingException(guided, kept, need);
  if (!exception && sent.revoke === true) refuse(400, 'This requirement has no exception to revoke.');
  if (!exception && need.done) refuse(400, 'This requirement is met already.');
  // Happens for a revocation and for a renewed approval alike. The old exception is closed before
  // a new one is added, so one requirement does not gather several standing exceptions.
  if (exception) exception.revoked = true;
  const { key, label } = need;
  // The exception stores a digest of the facts at this moment, and standingException compares it
  // with the later ones.
  if (sent.revoke !== true)
    kept.exceptions.push({
      key,
      label,
      reason,
      replacement,
      actor: account.id,
      at: town.clock.stamp(),
      facts: digest(need.facts),
    });
  const deed = sent.revoke === true ? 'revoked' : 'approved';
  const note = deed === 'revoked' && replacement ? `${reason} · Instead: ${replacement}` : reason;
  recordDecision(work, 'exception', `Exception ${deed} for “${label}”`, `${plan.id}/focus-requirements`, note);
};
