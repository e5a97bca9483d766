/**
 * Commissions as their pages receive them. A polled answer must not contain the current time, or it would always
 * differ.
 */
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  Claim,
  FlyerAnswer,
  FlyerFile,
  FlyerRow,
  FlyerTerms,
  LegacyTerms,
  OpenFlyerCard,
  PriorClaimView,
  Sparse,
  TermsAnswer,
} from '../../../site/records/flyer-records.ts';
import type { TaskFile, TaskStatus } from '../../../site/records/task-records.ts';
import { factLabels } from '../../../site/specialist/flyers/flyer-rules.ts';
import { personOf } from '../../crew/crew-members.ts';
import { reviewersOf, type Task } from '../../production/tasks/tasks.ts';
import type { Town } from '../../server/town.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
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

/**
 * Builds the answers for flyer commissions: a list row, the full page, an earlier claim and the
 * card on the board. The row and the page both start from factsFor, which adds the agreement, the
 * missing items and a sentence on who acts next; the page then adds rights, files and changes to
 * the show. What a viewer receives depends on flyerRights, above all for earlier claims. Many
 * fields pass through withoutEmpty, so the result types are sparse.
 */
const lackingTerms = ({ commission }: Task): string[] =>
  commission ? missingTerms(commission.terms, Boolean(commission.open && !commission.open.current)) : [];

/**
 * Undefined while no delivery is approved, so callers read it with `?.`.
 */
const approvedOf = ({ deliveries, approvedDeliveryId }: Task) => deliveries.find(({ id }) => id === approvedDeliveryId);

/** The approved final is not on the show yet, though its terms allow it. */
const isUnpublished = (task: Task): boolean =>
  task.status === 'final_ready' &&
  Boolean(task.commission?.terms.publicUse) &&
  task.commission?.publication?.version !== approvedOf(task)?.version;

/** Only an image can be a show's flyer. */
export const awaitsPublication = (task: Task): boolean => isUnpublished(task) && Boolean(approvedOf(task)?.fileId);

/**
 * The first match wins, so the special cases must stay above the table of statuses. A
 * 'final_ready' task, for example, is called finished only if no handoff is owed and nothing is
 * left to publish. awaitsPublication comes before isUnpublished because it is the narrower case:
 * what remains for the second is an approved final without a file.
 */
const nextOf = (town: Town, task: Task): string => {
  const artist = personOf(town, task.assignee)?.name ?? 'The artist';
  const reviewer = personOf(town, reviewersOf(town, task)[0])?.name ?? 'K.X';
  const { open } = task.commission ?? {};
  if (owesHandoff(task)) return `${artist} hands over the approved final exports.`;
  if (awaitsPublication(task)) return 'K.X may publish the delivered flyer on the show.';
  if (isUnpublished(task))
    return `The approved final is a link. To put it on the show, K.X amends the terms and ${artist} saves it as an image.`;
  // The artist's turn comes only once the terms are complete. A task without a commission has no
  // lacking terms and goes on to the table.
  if (task.status === 'offered' && lackingTerms(task).length)
    return `K.X completes the terms, so that ${artist} can accept.`;
  if (task.status === 'requested' && open && isWindowOver(town, task))
    return 'K.X revises the deadline window, so that an artist can claim it.';
  const reason = task.lastDecision?.note;
  // A status without an entry gets the general sentence at the end. The version under review is
  // the number of deliveries, so three deliveries give "v3".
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

/**
 * Stands in for the terms of a task without a commission, using the task's own brief, date and
 * pay. An unknown fee is null, not zero.
 */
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

/**
 * Confirmations are left out if none is true. If at least one is, the whole record is sent, with
 * its false entries.
 */
const termsView = ({ confirmations, ...terms }: FlyerTerms): TermsAnswer => ({
  ...terms,
  ...(Object.values(confirmations).includes(true) && { confirmations }),
});

/**
 * Only the extensions go through withoutEmpty; the claim's other fields are sent as they are, even
 * when blank.
 */
const claimView = <Any extends Claim>({ extensions, ...claim }: Any) => ({ ...claim, ...withoutEmpty({ extensions }) });

/**
 * An attempt keeps its own copy of the agreement, so its terms need the same treatment as the
 * present ones.
 */
const attemptView = ({ terms, ...commission }: Attempt['commission']) => ({ ...commission, terms: termsView(terms) });

/** Only managers see the earlier claims. */
const agreementFor = (
  { open, written, reason, paidEarlier, delivery, publication, schema, terms, accepted, ...agreement }: Commission,
  manage: boolean,
): Sparse<FlyerRow>['commission'] => {
  // For anyone but a manager this is an empty list, whatever the posting holds.
  const attempts = ((manage && open?.attempts) || []).map(({ id, claimedAt, commission }) => ({
    id,
    claimedAt,
    commission: attemptView(commission),
  }));
  // The parameter list takes out what must not be sent whole, such as `written`, `reason` and
  // `paidEarlier`. The rest travels through `...agreement`, so a field newly added to Commission
  // reaches the page unless it is taken out there too.
  return {
    schema,
    terms: termsView(terms),
    ...withoutEmpty({ ...agreement, accepted: accepted.map((one) => ({ ...one, terms: termsView(one.terms) })) }),
    ...(delivery && {
      delivery: { deliveryId: delivery.deliveryId, termsVersion: delivery.termsVersion, at: delivery.at },
    }),
    ...(publication && { publication: { version: publication.version } }),
    ...(open && { open: withoutEmpty({ attempts }) }),
  };
};

/** Fields that are in both a list row and the commission's own page. */
const factsFor = (work: FlyerAtWork) => {
  const { town, task } = work;
  const { id, title, status, commission, deliveries, approvedDeliveryId } = task;
  const show = showNamed(town, task.show);
  const { own, manage } = flyerRights(work);
  const { timeZone = sceneZone } = show;
  // Missing items are listed only while the task is unfinished: first the terms, then the
  // unconfirmed facts. Either `commission` or `legacyTerms` is filled, not both.
  return {
    id,
    event: { title: show.title, timeZone },
    ...withoutEmpty({
      title,
      status,
      own,
      deliveries,
      approvedDeliveryId,
      reviewer: namedPerson(town, reviewersOf(town, task)[0]),
      next: nextOf(town, task),
      missing: commission && !isFinishedTask(task) ? [...lackingTerms(task), ...missingFacts(commission.terms)] : [],
      commission: commission && agreementFor(commission, manage),
      legacyTerms: commission ? undefined : legacyTermsOf(town, task, timeZone),
    }),
  };
};

/**
 * Of the posting, a row carries only the deadline of the current claim.
 */
export const flyerRow = (work: FlyerAtWork): Sparse<FlyerRow> => {
  const deadline = work.task.commission?.open?.current?.deadline;
  return {
    ...factsFor(work),
    ...(deadline && { open: { current: { deadline } } }),
    ...(owesHandoff(work.task) && { finalDelivery: 'pending' }),
  };
};

/**
 * Passes on the id, the name and a link; the other fields of a TaskFile stay behind.
 */
const filesOf = (files: TaskFile[]): FlyerFile[] =>
  files.map(({ id, name }) => ({ id, name, href: path`/workspace/files/${id}` }));

export const commissionView = (work: FlyerAtWork): FlyerAnswer => {
  const { town, task } = work;
  const rights = flyerRights(work);
  const { commission, revision, pay } = task;
  const show = showNamed(town, task.show);
  const facts = factsFor(work);
  const open = commission?.open;
  const changed = factsChanged(town, task);
  // Edits count only if the facts now differ from the terms, and only if made after the terms were
  // written. An amendment renews `written`, so earlier edits drop out. Without a commission the
  // comparison is with '', which lets every dated edit through.
  const edits = show.edits.filter(({ at }) => changed && at > (commission?.written ?? ''));
  // Order matters in this object. `event` follows the shared facts because it extends theirs, and
  // `canPublish` follows the rights because it narrows them: the terms must allow public use and
  // the approved delivery must have a file.
  return {
    ...facts,
    revision,
    event: { ...facts.event, id: show.id, ...(isOpen(show) && { publicEventId: show.id }) },
    ...(open && {
      open: {
        state: boardStateOf(task, open),
        ...withoutEmpty({
          current: open.current && claimView(open.current),
          attempts: rights.manage
            ? open.attempts.map(({ claimedAt, endedAt, reason }) => ({ claimedAt, endedAt, reason }))
            : [],
        }),
      },
    }),
    ...withoutEmpty({
      ...rights,
      canPublish: rights.canPublish && Boolean(commission?.terms.publicUse && approvedOf(task)?.fileId),
      changed,
      factLabels,
      currentFacts: factsOf(town, task.show),
      directPay: !commission && pay.expectedPayout != null,
      files: filesOf(task.files),
      updateRequests: edits.flatMap(({ at, changes }) =>
        changes.length ? { at, reason: `Changed on the show: ${changes.map(({ label }) => label).join(', ')}` } : [],
      ),
    }),
  };
};

/**
 * Takes the artist out of the attempt and shows the files without their names. The terms are those
 * stored with the attempt, not the task's present ones.
 */
export const priorClaimView = (
  { title }: Task,
  { artist, files, commission, deliveries, ...attempt }: Attempt,
): PriorClaimView => ({
  title,
  attempt: { ...claimView(attempt), commission: attemptView(commission), ...withoutEmpty({ deliveries }) },
  ...withoutEmpty({ files: filesOf(files).map(({ id, href }) => ({ id, href })) }),
});

/**
 * Leaves out the draft deadline and the credit, which a claim sets. Only unconfirmed facts are
 * listed as missing, since open terms had to be complete to be written. `available` is derived
 * from the reason, so the two cannot disagree.
 */
export const openCard = (work: FlyerAtWork): OpenFlyerCard => {
  const { town, task } = work;
  const open = postingOf(task);
  const { terms } = agreementOf(task);
  const { draftDue, credit, ...posted } = termsView(terms);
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
    terms: posted,
    timeZone: terms.timeZone,
    missing: missingFacts(terms),
    available: !unavailableReason,
    ...withoutEmpty({ unavailableReason }),
    manage: flyerRights(work).manage,
    brief: terms.creativeBrief ?? '',
    submissionRule: 'Save a version and submit it by the deadline. A version that is only saved does not count.',
    reopeningRule: 'After a missed deadline your claim ends and the commission reopens. You and the reviewer are told.',
  };
};
