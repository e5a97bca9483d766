/** Commissions as their pages are given them. Nothing here reads the clock into an answer that is polled. */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  FlyerCommission,
  FlyerFile,
  FlyerRow,
  LegacyTerms,
  OpenFlyerCard,
  PriorClaimView,
} from '../../../site/records/flyer-records.ts';
import type { TaskFile, TaskStatus } from '../../../site/records/task-records.ts';
import { factLabels } from '../../../site/specialist/flyers/flyer-rules.ts';
import { personOf } from '../../crew/crew-members.ts';
import { reviewersOf, type Task } from '../../production/tasks/tasks.ts';
import { known } from '../../server/known.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import { namedPerson, showNamed } from '../desk-facts.ts';
import { isWindowOver, postingOf, whyUnavailable } from './claims.ts';
import {
  type Attempt,
  agreementOf,
  boardStateOf,
  type Commission,
  type FlyerAtWork,
  factsChanged,
  factsOf,
  flyerRights,
  owesHandoff,
} from './commissions.ts';
import { missingFacts, missingTerms } from './terms.ts';

const lackingTerms = ({ commission }: Task): string[] =>
  commission ? missingTerms(commission.terms, Boolean(commission.open && !commission.open.current)) : [];

const approvedOf = ({ deliveries, approvedDeliveryId }: Task) => deliveries.find(({ id }) => id === approvedDeliveryId);

/** The approved final is not on the show yet, though its terms allow it. */
const isUnpublished = (task: Task): boolean =>
  task.status === 'final_ready' &&
  Boolean(task.commission?.terms.publicUse) &&
  task.commission?.publication?.version !== approvedOf(task)?.version;

/** Only an image can be a show's flyer. */
export const awaitsPublication = (task: Task): boolean => isUnpublished(task) && Boolean(approvedOf(task)?.fileId);

const nextOf = (town: Town, task: Task): string => {
  const artist = personOf(town, task.assignee)?.name ?? 'The artist';
  const reviewer = personOf(town, reviewersOf(town, task)[0])?.name ?? 'K.X';
  const { open } = task.commission ?? {};
  if (owesHandoff(task)) return `${artist} hands over the approved final exports.`;
  if (awaitsPublication(task)) return 'K.X may publish the delivered flyer on the show.';
  if (isUnpublished(task))
    return `The approved final is a link. To put it on the show, K.X amends the terms and ${artist} saves it as an image.`;
  if (task.status === 'offered' && lackingTerms(task).length)
    return `K.X completes the terms, so that ${artist} can accept.`;
  if (task.status === 'requested' && open && isWindowOver(town, task))
    return 'K.X revises the deadline window, so that an artist can claim it.';
  const reason = task.lastDecision?.note;
  const sentences: Partial<Record<TaskStatus, string>> = {
    requested: open ? 'Waiting for a qualified artist to claim it.' : 'This assignment has no artist.',
    offered: `${artist} accepts or declines the terms.`,
    draft_submitted: `${reviewer} reviews v${task.deliveries.length}.`,
    revisions_requested: `${artist} makes the requested changes and submits a new version.`,
    approved: `${artist} submits the final exports.`,
    final_ready: 'The artwork is finished.',
    blocked: open?.paused ? 'K.X supplies the missing information and resumes the claim.' : 'K.X clears the blocker.',
    declined: `${artist} declined${reason ? `: “${reason}”` : '.'}`,
    expired: 'The offer expired without an answer.',
    cancelled: open ? 'This commission is closed.' : 'This commission was cancelled.',
  };
  return sentences[task.status] ?? `${artist} saves a version and submits it for review.`;
};

const legacyTermsOf = (town: Town, { brief, due, pay, assignee }: Task, timeZone: string): LegacyTerms => ({
  brief,
  due,
  timeZone,
  fee: pay.expectedPayout ?? null,
  currency: pay.payoutCurrency ?? 'USD',
  payoutBasis: pay.payoutBasis,
  payoutRate: pay.payoutRate,
  payoutMinutes: pay.payoutMinutes,
  creditName: personOf(town, assignee)?.name ?? '',
});

/** Earlier claims are the managers' business alone. */
const agreementFor = (
  { open, written, reason, paidEarlier, delivery, publication, ...agreement }: Commission,
  manage: boolean,
): FlyerRow['commission'] => {
  const attempts = (manage ? open?.attempts : [])?.map(({ id, claimedAt, commission }) => ({
    id,
    claimedAt,
    commission,
  }));
  return {
    ...agreement,
    ...(delivery && {
      delivery: { deliveryId: delivery.deliveryId, termsVersion: delivery.termsVersion, at: delivery.at },
    }),
    ...(publication && { publication: { version: publication.version } }),
    ...(open && attempts && { open: { attempts } }),
  };
};

export const flyerRow = (work: FlyerAtWork): FlyerRow => {
  const { town, task } = work;
  const { id, title, status, commission, deliveries, approvedDeliveryId } = task;
  const show = showNamed(town, task.show);
  const { own, manage } = flyerRights(work);
  const open = commission?.open;
  const { timeZone = sceneZone } = show;
  return known({
    id,
    title,
    status,
    own,
    deliveries,
    approvedDeliveryId,
    event: { id: show.id, title: show.title, timeZone, ...(isOpen(show) && { publicEventId: show.id }) },
    reviewer: namedPerson(town, reviewersOf(town, task)[0]),
    next: nextOf(town, task),
    missing: commission && !isFinishedTask(task) ? [...lackingTerms(task), ...missingFacts(commission.terms)] : [],
    commission: commission && agreementFor(commission, manage),
    legacyTerms: commission ? undefined : legacyTermsOf(town, task, timeZone),
    open:
      open &&
      known({
        state: boardStateOf(task, open),
        current: open.current,
        attempts: manage ? open.attempts.map(({ claimedAt, endedAt, reason }) => ({ claimedAt, endedAt, reason })) : [],
      }),
    finalDelivery: owesHandoff(task) ? ('pending' as const) : undefined,
  });
};

const filesOf = (files: TaskFile[]): FlyerFile[] =>
  files.map(({ id, name }) => ({ id, name, href: path`/workspace/files/${id}` }));

export const commissionView = (work: FlyerAtWork): FlyerCommission => {
  const { town, task } = work;
  const rights = flyerRights(work);
  const { commission, revision, pay } = task;
  const changed = factsChanged(town, task);
  const edits = showNamed(town, task.show).edits.filter(({ at }) => changed && at > (commission?.written ?? ''));
  return {
    ...flyerRow(work),
    ...rights,
    canPublish: rights.canPublish && Boolean(commission?.terms.publicUse && approvedOf(task)?.fileId),
    revision,
    changed,
    factLabels,
    currentFacts: factsOf(town, task.show),
    directPay: !commission && pay.expectedPayout != null,
    files: filesOf(task.files),
    updateRequests: edits.flatMap(({ at, changes }) =>
      changes.length ? { at, reason: `Changed on the show: ${changes.map(({ label }) => label).join(', ')}` } : [],
    ),
  };
};

export const priorClaimView = ({ title }: Task, { artist, files, ...attempt }: Attempt): PriorClaimView => ({
  history: true,
  title,
  attempt,
  files: filesOf(files),
});

export const openCard = (work: FlyerAtWork): OpenFlyerCard => {
  const { town, task } = work;
  const open = postingOf(task);
  const { terms } = agreementOf(task);
  const unavailableReason = whyUnavailable(work);
  const { rule, days, fixedDue, eligibility } = open;
  return {
    id: task.id,
    title: task.title,
    state: boardStateOf(task, open),
    rule,
    days,
    fixedDue,
    eligibility,
    show: { title: showNamed(town, task.show).title },
    terms: { ...terms, draftDue: '', credit: { name: '', url: '' } },
    timeZone: terms.timeZone,
    missing: missingFacts(terms),
    available: !unavailableReason,
    unavailableReason,
    manage: flyerRights(work).manage,
    brief: terms.creativeBrief ?? '',
    submissionRule: 'Save a version and submit it by the deadline. A version that is only saved does not count.',
    reopeningRule: 'After a missed deadline your claim ends and the commission reopens. You and the reviewer are told.',
  };
};
