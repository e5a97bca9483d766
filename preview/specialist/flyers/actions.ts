/** The steps of a commission: who may take each, and what it changes. A step checks all before it changes anything. */
import type { ArtworkVersion, Readiness } from '../../../site/records/flyer-records.ts';
import {
  commissionPath,
  currentDelivery,
  factLabels,
  revisionsRequested,
  savesIn,
  submitsIn,
  termLabels,
  termsAccepted,
} from '../../../site/specialist/flyers/flyer-rules.ts';
import { isInFinance } from '../../money/finance/flyer-payments.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { tell } from '../../posts/notices.ts';
import { noteActivity } from '../../production/productions.ts';
import { moveTask } from '../../production/tasks/moves.ts';
import { changeTask, checkTask, type Task } from '../../production/tasks/tasks.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { keepPrivateFile, type PrivateFile } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { discardFlyer, flyerPicture, keepFlyer } from '../../shows/flyer-pictures.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { audit } from '../../staff/audit.ts';
import { showNamed } from '../desk-facts.ts';
import { boardActions, endClaim, paymentFrom, postingOf, recordAcceptance } from './claims.ts';
import {
  agreementOf,
  changeCommission,
  type FlyerAtWork,
  factsChanged,
  flyerRights,
  taskFieldsOf,
} from './commissions.ts';
import { amend, missingTerms, requiredText } from './terms.ts';

/**
 * Taken from what `flyerRights` returns, so the table of steps cannot name a right that does not
 * exist there.
 */
type Right = keyof ReturnType<typeof flyerRights>;
/**
 * The result is `unknown` because some steps return nothing and `publish` returns a promise.
 * `takeStep` hands it on as it is.
 */
type Step = (work: FlyerAtWork, sent: Sent) => unknown;

const notNow = 'This step is not open on the commission as it stands now.';
/**
 * The order matters: the `ready` step cuts off the first entry to offer only the two ready states.
 */
const readinesses: Readiness[] = ['work_in_progress', 'ready_for_review', 'final_delivery'];

/**
 * Accepted terms are checked before the status, so an artist with an open amendment is told to
 * settle the terms first.
 */
const checkWorking = (task: Task, states: string[]): void => {
  if (!termsAccepted(task)) refuse(409, 'The current terms must be accepted first.');
  if (!states.includes(task.status)) refuse(409, notNow);
};

const checkConfirmed = (sent: Sent): void => {
  if (sent.confirm !== true) refuse(400, 'Tick the confirmation first.');
};

const checkFacts = (town: Town, task: Task): void => {
  if (factsChanged(town, task)) refuse(400, 'Show facts changed since this brief. Offer an amendment first.');
};

/**
 * `saveVersion` adds new versions at the end, so the last one is the latest. The caller must name
 * it, which stops a decision on artwork that has been replaced since the page was opened.
 */
const latestNamed = ({ deliveries }: Task, { deliveryId }: Sent): ArtworkVersion => {
  const latest = deliveries.at(-1);
  return latest && latest.id === deliveryId ? latest : refuse(409, 'That is not the latest artwork version.');
};

/**
 * The id must match both a delivery and the approval on the task. Accepting new terms clears that
 * approval, so an earlier version no longer passes.
 */
const approvedNamed = (task: Task, { deliveryId }: Sent): ArtworkVersion =>
  task.deliveries.find(({ id }) => id === deliveryId && id === task.approvedDeliveryId) ??
  refuse(409, 'That is not the approved artwork version.');

/**
 * `choices` lets a step narrow what may be picked. The stage is checked afterwards: a draft can be
 * ready for review but can never be a final delivery.
 */
const readinessFrom = (sent: unknown, stage: string, choices = readinesses): Readiness => {
  const readiness = oneOf(choices, sent, 'Choose how ready this version is.');
  if (readiness === 'final_delivery' && stage !== 'final')
    refuse(400, 'Only a version of the stage Final can hold the final exports.');
  return readiness;
};

export const saveVersion = (work: FlyerAtWork, sent: Sent, file?: PrivateFile & { name: string; type: string }) => {
  const { town, account, task } = work;
  const { terms, open } = agreementOf(task);
  checkWorking(task, savesIn);
  const stage = oneOf(['draft', 'final'], sent.stage, 'Choose the artwork stage.');
  const id = crypto.randomUUID();
  const created = town.clock.stamp();
  const url = read.link(sent.url);
  if (!file && !url) refuse(400, 'Choose an image or add a restricted HTTPS link.');
  // Built in full before anything is stored, because the label and the readiness can still be
  // refused here. With two versions on the task, the next is number 3. `endClaim` empties the
  // list, so the next artist starts again at 1.
  const version: ArtworkVersion = {
    id,
    created,
    stage,
    version: task.deliveries.length + 1,
    commissionVersion: terms.version,
    label: requiredText(sent.label, 120, 'Name this version.'),
    readiness: readinessFrom(sent.readiness, stage),
    note: text(sent.note, 2000),
    ...(file && { fileId: id }),
    ...(url && { url }),
  };
  // The file is kept under the version's own id, which is how `fileId` finds it later.
  if (file) task.files.push({ id: keepPrivateFile(town, file, id), name: file.name, mime: file.type });
  // Only the first version of a claim sets the start, and later ones leave it alone. Commissions
  // off the board have no claim to mark.
  if (open?.current) open.current.startedAt ??= created;
  changeTask(town, task, account.id, `Version ${version.version} added`, { deliveries: [...task.deliveries, version] });
};

/**
 * Makes the step for either decision, as both share their checks and their record. Only the tests
 * on facts and on revisions depend on the action.
 */
const decide =
  (action: 'revise' | 'approve'): Step =>
  ({ town, account, task }, sent) => {
    checkWorking(task, ['draft_submitted']);
    const { version, stage } = latestNamed(task, sent);
    const { commission } = task;
    const note = requiredText(sent.note, 3000, 'Write your decision’s note.');
    const reference = text(sent.reference, 500);
    // Changed facts block only the approval of final artwork. A draft can still be approved, and a
    // revision requested.
    if (action === 'approve' && stage === 'final') checkFacts(town, task);
    // Compared before this request is added to the feedback. With 2 revisions included, a count of
    // 1 lets the request through and a count of 2 refuses it. Missing terms count as 0, and a task
    // without a commission has no limit.
    if (action === 'revise' && commission && revisionsRequested(commission) >= (commission.terms.revisions ?? 0))
      refuse(400, 'The included revisions are used up. Additional scope needs an accepted amendment.');
    // A task without a commission has no feedback list, so its reference is written into the note
    // instead.
    moveTask(town, account, task, action, { note: reference && !commission ? `${note} (${reference})` : note });
    const at = town.clock.stamp();
    commission?.feedback.push({ version, action, note, reference, at, termsVersion: commission.terms.version });
  };

const auditMoney = ({ town, account, task }: FlyerAtWork, deed: string, did: string, reason: string): void => {
  const object = { id: task.id, name: task.title, href: commissionPath(task.id) };
  audit(town, { actor: account, action: `finance.${deed}`, did: `${did} “${task.title}”`, object, reason });
};

/**
 * The artist is passed in because `prior_payment` deals with a former artist, who is no longer the
 * task's assignee.
 */
const checkOutsideFinance = ({ town, task }: FlyerAtWork, artist: string): void => {
  if (isInFinance(town, task, artist))
    refuse(400, 'This commission has a line in Pay & finance. Record or correct its payment there.');
};

const publish: Step = async (work, sent) => {
  const { town, account, task } = work;
  // Run twice, before and after the picture is made. It reads the task afresh each time, so a
  // change of revision, status, approval or facts during the wait stops the publication before
  // anything is written.
  const check = () => {
    checkTask(task, sent.revision);
    checkConfirmed(sent);
    if (task.status !== 'final_ready' || !currentDelivery(task)) refuse(409, 'The final handoff must come first.');
    if (!agreementOf(task).terms.publicUse) refuse(400, 'The agreed usage does not permit publication.');
    checkFacts(town, task);
    return { ...approvedNamed(task, sent), note: text(sent.note, 1000) };
  };
  const { fileId, version, note } = check();
  // A version may hold a link alone, and then there is no stored image to make a flyer from.
  if (!fileId) return refuse(400, 'This version is a link. Only an approved image can be the show’s flyer.');
  // The only wait in this step. Everything after it runs in one go, so the second check still
  // holds when the show is changed.
  const picture = await flyerPicture(town, fileId);
  // Others may have written while the picture was made.
  check();
  // Read after the wait, so the edit builds on the show as it is now and not on an older copy.
  const show = showNamed(town, task.show);
  const commission = agreementOf(task);
  const { credit } = commission.terms;
  const flyer = keepFlyer(town, picture, { title: show.title, credit: credit.name });
  recordEdit(town, show, { ...show, flyer, flyerCredit: { ...credit } }, account.id);
  // Remembered before it is overwritten. The old picture is discarded only after the show points
  // to the new one.
  const former = commission.publication;
  commission.publication = { version, note, src: flyer.src };
  if (former) discardFlyer(town, former.src);
  noteActivity(town, show.id, account.id, `Flyer published: ${task.title}`);
  return changeCommission(town, task, account.id, 'Flyer published');
};

/** Takes the flyer off the show once the agreed usage forbids it. A newer flyer stays. */
const takeDown = ({ town, account, task }: FlyerAtWork): void => {
  const show = showNamed(town, task.show);
  const commission = agreementOf(task);
  // `bare` is the show without its flyer and the credit. Both go together, so no credit stays
  // behind for a picture that is gone.
  const { flyer, flyerCredit: _credit, ...bare } = show;
  if (!commission.publication) return;
  const { src } = commission.publication;
  delete commission.publication;
  // The show may carry another flyer by now, and then it is left as it is. This commission's own
  // picture is discarded in both cases.
  if (flyer?.src === src) {
    recordEdit(town, show, bare, account.id);
    changeCommission(town, task, account.id, 'Flyer taken off the show');
    noteActivity(town, show.id, account.id, `Flyer taken down, as its public use has ended: ${task.title}`);
  }
  discardFlyer(town, src);
};

/**
 * Each entry pairs the rights that open a step with the step itself, and one right of the list is
 * enough. `takeStep` checks the rights and the revision first, so the steps test only what is
 * special to them.
 */
const steps = {
  amend: [['manage'], amend],
  accept: [
    ['own'],
    ({ town, account, task }, sent) => {
      const { terms, open } = agreementOf(task);
      const lacking = missingTerms(terms, false);
      checkConfirmed(sent);
      checkStillOn(town, task.show);
      if (lacking.length) refuse(400, `K.X must complete the terms first: ${lacking.join(', ')}.`);
      moveTask(town, account, task, 'accept');
      recordAcceptance(town, task);
      // Artwork that was approved under earlier terms must be reviewed again.
      task.approvedDeliveryId = undefined;
      // Accepting an amendment does not end a pause. The task goes back to blocked, and `resume`
      // later puts it in progress.
      if (open?.paused) task.status = 'blocked';
      if (!terms.publicUse) takeDown({ town, account, task });
    },
  ],
  decline: [
    ['own'],
    ({ town, account, task }, sent) => {
      const { open } = agreementOf(task);
      const note = requiredText(sent.note, 2000, 'Give a short reason.');
      // Checked here because `endClaim` does not look at the status and would end a claim that has
      // no amendment on offer.
      if (task.status !== 'offered') refuse(409, notNow);
      // Off the board, declining is a plain move of the task. On the board it ends the claim, and
      // the commission is open to other artists again.
      if (!open) return moveTask(town, account, task, 'decline', { note });
      return endClaim(town, task, account.id, 'Amendment declined', note);
    },
  ],
  question: [
    ['own'],
    ({ town, account, task }, sent) => {
      const field = oneOf(
        Object.keys({ ...factLabels, ...termLabels }),
        sent.field,
        'Choose what your question is about.',
      );
      const note = requiredText(sent.note, 2000, 'Write your question.');
      agreementOf(task).questions.push({ id: crypto.randomUUID(), field, state: 'open', note });
      changeCommission(town, task, account.id, 'The artist has a question');
    },
  ],
  resolve_question: [
    ['manage', 'canReview'],
    ({ town, account, task }, sent) => {
      // Only an open question is found, so an unknown id and an answered question are refused
      // alike. The answer is checked before the question is changed.
      const question = agreementOf(task).questions.find(({ id, state }) => id === sent.questionId && state === 'open');
      const answer = requiredText(sent.note, 2000, 'Write your answer.');
      Object.assign(question ?? refuse(409, 'This question is answered already.'), { state: 'resolved', answer });
      changeCommission(town, task, account.id, 'Question answered');
    },
  ],
  approve_spend: [
    ['canRecordPaid'],
    (work, sent) => {
      const commission = agreementOf(work.task);
      const reason = requiredText(sent.note, 1800, 'Give a reason.');
      const { fee, currency, version } = commission.terms;
      // A fee of 0 counts as confirmed, and only null does not. The currency must be filled in
      // either way.
      if (fee === null || !currency) refuse(400, 'The fee and its currency must be confirmed first.');
      // The approval holds for one version of the terms. If version 2 was approved and version 3
      // is accepted later, `payment` refuses to record it as paid until version 3 is approved too.
      commission.spendingApproval = { version };
      auditMoney(work, 'flyer_quote', 'approved the quote for', reason);
      changeCommission(work.town, work.task, work.account.id, 'Quote approved');
    },
  ],
  payment: [
    ['canPay'],
    (work, sent) => {
      const commission = agreementOf(work.task);
      // The accepted version is used, not the current one: while an amendment is on offer, the
      // payment still belongs to the terms the artist agreed to.
      const version = commission.acceptedVersion ?? refuse(400, 'No terms are accepted yet, so nothing is owed.');
      const payment = paymentFrom(sent, version);
      const before = commission.payment;
      // True only if the paid record is for this same version. Setting or changing such a record
      // needs `canRecordPaid`, while due and disputed states need only `canPay`.
      const wasPaid = before?.state === 'recorded_paid' && before.termsVersion === version;
      if ((payment.state === 'recorded_paid' || wasPaid) && !flyerRights(work).canRecordPaid)
        refuse(403, 'Only an administrator records a payment as paid, or changes that record.');
      if (payment.state === 'recorded_paid' && commission.spendingApproval?.version !== version)
        refuse(400, 'The accepted quote must be approved before it is recorded as paid.');
      // The finance check runs only when the paid state flips. A change from due to disputed
      // passes without it.
      if ((payment.state === 'recorded_paid') !== wasPaid) checkOutsideFinance(work, work.task.assignee);
      // Keeps a payment made under earlier terms. If version 1 was paid and version 2 is now
      // accepted, `wasPaid` is false, and the old record moves to `paidEarlier` before it is
      // overwritten.
      if (before?.state === 'recorded_paid' && !wasPaid && !isInFinance(work.town, work.task, work.task.assignee))
        commission.paidEarlier = before;
      commission.payment = payment;
      auditMoney(work, 'flyer_payment', 'recorded the payment state of', payment.note);
      changeCommission(work.town, work.task, work.account.id, 'Payment state recorded');
    },
  ],
  ready: [
    ['own'],
    ({ town, account, task }, sent) => {
      checkWorking(task, savesIn);
      const latest = latestNamed(task, sent);
      if (latest.readiness !== 'work_in_progress') refuse(409, 'This version is marked ready already.');
      // Work in progress is not among the choices, so this step can only move a version forward.
      latest.readiness = readinessFrom(sent.readiness, latest.stage, readinesses.slice(1));
      changeTask(town, task, account.id, `Version ${latest.version} marked ready`);
    },
  ],
  submit: [
    ['own'],
    ({ town, account, task }, sent) => {
      checkWorking(task, submitsIn);
      const { id, readiness } = latestNamed(task, sent);
      const { commission } = task;
      if (readiness === 'work_in_progress') refuse(409, 'Mark this version ready first.');
      moveTask(town, account, task, 'submit');
      if (!commission) return;
      commission.submittedDeliveryId = id;
      // Set by the first submission only. From then on `due` no longer ends the claim for a missed
      // deadline, and `inState` refuses to extend, pause or resume it.
      if (commission.open?.current) commission.open.current.firstSubmittedAt ??= town.clock.stamp();
      Object.assign(task, taskFieldsOf(task, commission));
    },
  ],
  revise: [['canReview'], decide('revise')],
  approve: [['canReview'], decide('approve')],
  deliver_final: [
    ['own'],
    ({ town, account, task }, sent) => {
      const commission = agreementOf(task);
      checkWorking(task, ['final_ready']);
      checkConfirmed(sent);
      // The handoff is recorded once. `publish` asks for it, so this step must come before that
      // one.
      if (currentDelivery(task)) refuse(409, 'These exports are handed over already.');
      const deliveryId = approvedNamed(task, sent).id;
      const note = text(sent.note, 2000);
      commission.delivery = { deliveryId, note, termsVersion: commission.terms.version, at: town.clock.stamp() };
      changeCommission(town, task, account.id, 'Final assets delivered');
    },
  ],
  publish: [['canPublish'], publish],
  extend: [['manage'], boardActions.extend],
  resume: [['manage'], boardActions.resume],
  pause: [['manage'], boardActions.pause],
  set_window: [['manage'], boardActions.set_window],
  close: [['manage'], boardActions.close],
  prior_payment: [
    ['canRecordPaid'],
    (work, sent) => {
      const { town, account, task } = work;
      // `commission` here is the one stored with the past attempt, not the one now on the task.
      // Its terms are the last that artist accepted, so the payment carries that version.
      const { commission, artist } =
        postingOf(task).attempts.find(({ id }) => id === sent.attemptId) ?? refuse(404, 'This claim is not on record.');
      if (artist === account.id) refuse(403, 'Another administrator must record your own payment.');
      const payment = paymentFrom(sent, commission.terms.version);
      // A missing payment counts as not paid, so a first record of due skips the finance check and
      // a first record of paid does not.
      if ((payment.state === 'recorded_paid') !== (commission.payment?.state === 'recorded_paid'))
        checkOutsideFinance(work, artist);
      commission.payment = payment;
      auditMoney(work, 'flyer_payment', 'recorded a prior claim’s payment state on', payment.note);
      changeTask(town, task, account.id, 'Prior-claim payment recorded');
      const news = { text: `Payment state recorded: ${task.title}`, href: commissionPath(task.id) };
      // The artist of an old claim may have no account any more, and then nobody is told.
      if (town.accounts.has(artist)) tell(town, { ...news, account: artist, kind: 'work', actor: account.id });
    },
  ],
} satisfies Record<string, [Right[], Step]>;

/**
 * Rights come before the revision, so someone without the right is refused as such even when their
 * page is out of date.
 */
export const checkStep = (work: FlyerAtWork, sent: Sent, anyOf: Right[]): void => {
  const rights = flyerRights(work);
  if (!anyOf.some((right) => rights[right])) refuse(403, 'This step of the commission is not yours to take.');
  checkTask(work.task, sent.revision);
};

/**
 * The way into all steps. The action must be a key of the table, and its rights and the revision
 * are checked before the step runs.
 */
export const takeStep = (work: FlyerAtWork, action: unknown, sent: Sent): unknown => {
  const [anyOf, step] = steps[oneOf(Object.keys(steps) as (keyof typeof steps)[], action, 'Choose an action.')];
  checkStep(work, sent, anyOf);
  return step(work, sent);
};
