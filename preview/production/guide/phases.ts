/** The nine phases of a show, as its people see them. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type {
  FieldName,
  GuidePhase,
  GuideState,
  PhaseReport,
  PhaseStatus,
  Progress,
} from '../../../site/records/production-records.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import type { Town } from '../../server/town.ts';
import { dueOf, dueRule, startOf } from './deadlines.ts';
import { guestlistDeadline } from './guest-list.ts';
import { type GuidedShow, guidedShow, keptPhase, type Submission, showStateOf } from './guides.ts';
import { type PhasePlan, phasePlans } from './phase-plans.ts';
import { definitionOf, fieldsOf, reportOf } from './phase-values.ts';
import { needsOf } from './requirements.ts';

export const reviewTeam = 'K.X Operations';

export const phasesOf = (town: Town, show: string): GuidePhase[] => {
  const guided = guidedShow(town, show);
  return phasePlans.map((plan) => phaseOf(guided, plan));
};

export const guideState = (town: Town, id: string): GuideState => {
  const guided = guidedShow(town, id);
  const { show, production } = guided;
  const { status, note, dates, venueIds } = production.dateRequest;
  const steps = phasesOf(town, id);
  // Submitted phases still count as open here, since they have yet to pass.
  const open = steps.filter((step) => step.status !== 'passed');
  // A phase that the crew can work on comes before one that waits for review: with phase 1 passed,
  // 2 submitted and 3 a draft, next is 3. If all the open ones are submitted, it is the first of
  // them. A past show, or one with every phase passed, has none and falls back to the recap.
  const next =
    showStateOf(town, show) === 'past' ? undefined : (open.find((step) => step.status !== 'submitted') ?? open[0]);
  const isDecided = status === 'approved';
  return {
    steps,
    next: next?.id ?? 'postshow',
    passed: steps.length - open.length,
    progress: progressOf(steps.flatMap(({ requirements }) => requirements)),
    dateApproval: { status, date: isDecided ? show.date : '', note },
    venueDecision: { id: (isDecided && show.venueId) || '', name: (isDecided && show.venue) || '' },
    request: { dates, venueIds },
    guestlistDeadline: guestlistDeadline(guided),
  };
};

const progressOf = (all: { done: boolean }[]): Progress => ({
  done: all.filter(({ done }) => done).length,
  total: all.length,
});

/** Fields that can change after their phase was approved, without another review. */
const unreviewed = ['guestlist', 'packet', 'backupBands'];

/**
 * Each entry pairs a label with a reader that is applied to both snapshots. Evidence assignments
 * are sorted, so their order makes no difference, while reordered links do count as a change.
 */
const changesSince = (plan: PhasePlan, then: Submission['snapshot'], now: Submission['snapshot']): FieldName[] => {
  const compared: [field: string, label: string, read: (of: typeof now) => unknown][] = [
    ...plan.fields
      .filter(({ id }) => !unreviewed.includes(id))
      .map(({ id, label }): (typeof compared)[number] => [id, label, ({ fields }) => fields[id]]),
    ['summary', 'Phase report', ({ summary }) => summary],
    ['evidence', 'Supporting evidence', ({ links, evidenceTaskIds }) => [links, [...evidenceTaskIds].sort()]],
    ['blocker', 'Recorded blocker', ({ blocker }) => blocker.trim()],
  ];
  // Lists and tables are new objects on each read, so they are compared by content as JSON. A
  // field that the older snapshot lacks counts as changed once it has a value.
  return compared
    .filter(([, , read]) => JSON.stringify(read(then)) !== JSON.stringify(read(now)))
    .map(([field, label]) => ({ field, label }));
};

/** The phase as it would be handed in now. */
export const snapshotOf = (guided: GuidedShow, plan: PhasePlan): Submission['snapshot'] => {
  // `fieldsOf` builds a new object each time, so blanking the date below leaves the stored values
  // alone.
  const fields = fieldsOf(guided, plan);
  // K.X chooses among the preferred dates, so the chosen one does not count as a change to the proposal.
  if ('date' in fields) fields.date = '';
  return { fields, ...reportOf(keptPhase(guided.guide, plan.id)) };
};

/**
 * The status is worked out on each read and not stored. Editing a passed phase makes it "changed",
 * and undoing the edit makes it "passed" again, unless a rule changed too.
 */
const standingOf = (guided: GuidedShow, plan: PhasePlan): { status: PhaseStatus; changes: FieldName[] } => {
  const last = keptPhase(guided.guide, plan.id).submissions.at(-1);
  if (!last) return { status: 'draft', changes: [] };
  const decision = last.review?.status ?? 'submitted';
  // Verdicts other than a pass or a failure, such as `proof_required`, are shown as a revision.
  // Edits are not listed then, as the phase has to be submitted again anyway.
  if (decision !== 'passed' && decision !== 'submitted')
    return { status: decision === 'failed' ? decision : 'revision', changes: [] };
  const rules = (last.changedRules ?? []).map((label) => ({ field: 'rules', label: `Rule: ${label}` }));
  const changes = [...changesSince(plan, last.snapshot, snapshotOf(guided, plan)), ...rules];
  return { status: changes.length ? 'changed' : decision, changes };
};

/** What blocks a phase and cannot be waived. With `isStaffs`, the next move is up to the staff. */
const gateOf = ({ production, guide }: GuidedShow, at: number): { label: string; isStaffs?: boolean } | undefined => {
  const { status } = production.dateRequest;
  if (status === 'draft' || status === 'declined') return { label: 'Send the date request' };
  // The first phase has none before it, so it is free as soon as the date request is sent.
  const before = phasePlans[at - 1];
  if (!before) return undefined;
  if (status === 'requested') return { label: 'K.X approves the show date', isStaffs: true };
  // Once the show is over the earlier phases are closed, so the recap cannot wait for them.
  const waits = phasePlans[at]?.id !== 'postshow' && !keptPhase(guide, before.id).submissions.length;
  // `at` counts from zero, so it is also the number of the phase before: for phase 3 it is 2,
  // giving "Submit Phase 2 first". That phase must have been submitted at least once, but need not
  // have passed.
  return waits ? { label: `Submit Phase ${at} first` } : undefined;
};

const readyActions: Record<PhaseStatus, string> = {
  draft: 'Submit this phase to K.X',
  submitted: 'Review this phase',
  passed: 'This phase has passed',
  revision: 'Make the requested changes and submit again',
  failed: 'Talk to K.X leadership before submitting again',
  changed: 'Check the changes and submit again',
};

/** A phase with its whole report and all of its rows. */
type WholePhase = GuidePhase & PhaseReport & Required<Pick<GuidePhase, 'rows'>>;

export const phaseOf = (guided: GuidedShow, plan: PhasePlan): WholePhase => {
  const { town, show, production, guide } = guided;
  const { id, title, stop, intro, evidence, effects } = plan;
  // This finds the plan by identity, so it must be the object from `phasePlans`. A copy would give
  // -1, and with it the phase number 0.
  const at = phasePlans.indexOf(plan);
  const kept = keptPhase(guide, id);
  const fields = fieldsOf(guided, plan);
  const requirements = needsOf(guided, plan, fields).map(({ facts, ...requirement }) => requirement);
  const missing = requirements.filter(({ done }) => !done);
  const { status, changes } = standingOf(guided, plan);
  const isHandedIn = status === 'submitted' || status === 'passed';
  const state = showStateOf(town, show);
  // Today is taken in the show's own time zone, so the recap opens on the day of the show there.
  const isEarly = id === 'postshow' && town.clock.day(0, show.timeZone) < show.date;
  // A phase that is handed in has no gate. One that was edited afterwards is no longer handed in,
  // so it has to get through the gates again.
  const gate = isHandedIn
    ? undefined
    : (gateOf(guided, at) ?? (isEarly ? { label: 'The recap is submitted after the show' } : undefined));
  // The blocker's label already reads as an instruction, so it goes without "Finish:".
  const toFinish =
    !isHandedIn && missing[0] && (missing[0].key === 'blocker' ? missing[0].label : `Finish: ${missing[0].label}`);
  const lead = personOf(town, production.lead);
  const due = dueOf(guided, id);
  const before = phasePlans[at - 1];
  // A phase opens the day after the one before is due. If that falls after its own due date, the
  // sort below starts the range on the due date: opening on the 11th but due on the 9th, it starts
  // on the 9th.
  const opens = before ? dayAfter(dueOf(guided, before.id)) : startOf(guided);
  const review = kept.submissions.at(-1)?.review;
  // While requirements are missing the next move stays with the show's lead, even if the date also
  // waits for approval.
  const isStaffs = status === 'submitted' || (gate?.isStaffs && !toFinish);
  // The date request is named as the next action ahead of missing requirements, and those ahead of
  // any other gate. After the show only the recap can be overdue. Exceptions and history show
  // names in place of account ids.
  return {
    id,
    number: at + 1,
    title,
    status,
    due,
    rangeStart: [opens, due].sort()[0] as string,
    overdue:
      !isHandedIn &&
      due !== '' &&
      due < town.clock.day(0, show.timeZone) &&
      (state === 'active' || (state === 'past' && id === 'postshow')),
    nextActor: (status === 'passed' && 'Nobody') || (isStaffs && reviewTeam) || lead?.name || 'Show lead',
    nextAction:
      (gate?.label === 'Send the date request' && gate.label) || toFinish || gate?.label || readyActions[status],
    canSubmit: !isHandedIn && !gate && !missing.length,
    progress: progressOf(requirements),
    gates: gate ? [{ label: gate.label }] : [],
    requirements,
    changes,
    contract: {
      ...(lead && { owner: { name: lead.name, username: lead.username } }),
      approver: reviewTeam,
      dueRule: dueRule(guided, id),
      evidence,
      effects,
      ...(kept.deadline && { deadline: { reason: kept.deadline.reason, at: kept.deadline.at } }),
    },
    exceptions: kept.exceptions.map(({ key, facts, actor, ...told }) => ({
      ...told,
      actorName: personName(town, actor),
    })),
    history: kept.submissions.map(({ by, at, review }) => ({
      status: review?.status ?? 'submitted',
      submittedBy: personName(town, by),
      submittedAt: at,
      ...(review && { reviewedBy: personName(town, review.by), reviewedAt: review.at }),
      note: review?.note ?? '',
      corrections: review?.corrections ?? [],
    })),
    ...(status !== 'draft' && {
      report: { status, note: review?.note ?? '', proofRequired: review?.status === 'proof_required' },
    }),
    stop,
    intro,
    definition: definitionOf(guided, plan),
    fields,
    rows: kept.rows,
    ...reportOf(kept),
    edited: Object.fromEntries(Object.entries(kept.edited).map(([field, by]) => [field, personName(town, by)])),
  };
};
