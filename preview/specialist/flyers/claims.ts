/** The open board: quoting, claiming, the deadline of a claim, and its end. */
import type { ClaimAnswer, ClaimQuote, FlyerPayment } from '../../../site/records/flyer-records.ts';
import { commissionPath } from '../../../site/specialist/flyers/flyer-rules.ts';
import { personName, qualifiesOf } from '../../crew/crew-members.ts';
import { tell } from '../../posts/notices.ts';
import { markSeen, type Task } from '../../production/tasks/tasks.ts';
import type { Sent } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { agreementOf, boardStateOf, changeCommission, type FlyerAtWork, type Posting } from './commissions.ts';
import { deadlineBy, instantFrom, requiredText, windowFrom } from './terms.ts';

const quoteLasts = 10 * 60_000;

/**
 * Refuses a commission without a board entry, so the code that calls this can rely on having one.
 */
export const postingOf = ({ commission }: Task): Posting =>
  commission?.open ?? refuse(404, 'This commission is not on the open board.');

/** Whether a claim made now would have no time for its first draft. */
export const isWindowOver = (town: Town, task: Task): boolean => {
  // A deadline equal to the present moment counts as over. One equal to the final deadline is
  // still allowed, and only a later one is not.
  const deadline = deadlineBy(town, postingOf(task));
  return deadline <= town.clock.stamp() || deadline > agreementOf(task).terms.finalDue;
};

/** Empty when the member may claim it now. */
export const whyUnavailable = ({ town, account, task }: FlyerAtWork): string => {
  const open = postingOf(task);
  const { terms } = agreementOf(task);
  // The first reason that holds is the one shown, so the order matters. The artist's own
  // commission comes before the test for a current claim, which would otherwise tell them that
  // another artist has it.
  const reasons: [unknown, string][] = [
    [boardStateOf(task, open) === 'closed', 'This commission is closed.'],
    [isOff(town, task.show), 'This show is cancelled.'],
    [task.assignee === account.id, 'This commission is yours already. Find it in My flyers.'],
    [open.current, 'Another artist has claimed this commission.'],
    [isWindowOver(town, task), 'Its deadline window needs revising by K.X.'],
    [!qualifiesOf(town, account).includes('flyer'), 'Only verified flyer artists can claim.'],
    [terms.reviewerId === account.id, 'You are its decision owner.'],
    [open.attempts.some(({ artist }) => artist === account.id), 'Your earlier claim on this commission has ended.'],
  ];
  return reasons.find(([holds]) => holds)?.[1] ?? '';
};

/**
 * Fixes a deadline for this artist and stores the offer under their name. Nothing is claimed yet:
 * `claim` must name the quote before it expires.
 */
export const quote = (work: FlyerAtWork): ClaimQuote => {
  const { town, account, task } = work;
  const message = whyUnavailable(work);
  if (message) return { outcome: 'unavailable', message };
  const open = postingOf(task);
  const deadline = deadlineBy(town, open);
  // The deadline and the artist's credit go into a copy of the terms. The commission's own terms
  // stay as they are until the claim is made.
  const offered = {
    outcome: 'confirm' as const,
    quoteId: crypto.randomUUID(),
    deadline,
    expiresAt: town.clock.stamp(quoteLasts),
    terms: { ...agreementOf(task).terms, draftDue: deadline, credit: { name: personName(town, account.id), url: '' } },
  };
  // Expired quotes are cleared out whenever a new one is made. An artist's earlier quote stays
  // valid beside the new one until it runs out.
  const validQuotes = open.quotes.filter(({ expiresAt }) => expiresAt > town.clock.stamp());
  open.quotes = [...validQuotes, { ...offered, artist: account.id }];
  return offered;
};

/**
 * The terms are cloned, so later changes to the commission cannot alter what was accepted.
 * `endClaim` reads the last entry as the terms that held for the artist.
 */
export const recordAcceptance = (town: Town, task: Task): void => {
  const commission = agreementOf(task);
  const { terms } = commission;
  commission.acceptedVersion = terms.version;
  commission.accepted.push({ version: terms.version, at: town.clock.stamp(), terms: structuredClone(terms) });
};

export const claim = (work: FlyerAtWork, sent: Sent): ClaimAnswer => {
  const { town, account, task } = work;
  const open = postingOf(task);
  const now = town.clock.stamp();
  // Comes before `whyUnavailable`, which would turn the holder away. Sending the same claim twice
  // therefore gives the same deadline and not an error.
  if (open.current && task.assignee === account.id && task.status !== 'cancelled')
    return { outcome: 'already_yours', deadline: open.current.deadline };
  // Asked again because the commission may have been claimed or closed since the quote was made.
  const message = whyUnavailable(work);
  if (message) return { outcome: 'unavailable', message };
  if (sent.confirm !== true) refuse(400, 'Confirm that you commit to these terms.');
  const quoted = open.quotes.find(({ quoteId, artist }) => quoteId === sent.quoteId && artist === account.id);
  // A quote that expires at this very moment is refused. The version sent must match the quoted
  // one, so the artist commits to the terms they were shown.
  if (!quoted || quoted.expiresAt <= now || quoted.terms.version !== sent.termsVersion)
    return refuse(409, 'This confirmation has expired or its terms changed. Refresh the deadline confirmation.');
  const { deadline, terms } = quoted;
  // Must come before `recordAcceptance`, which records whatever terms the commission holds at that
  // moment.
  agreementOf(task).terms = terms;
  recordAcceptance(town, task);
  // All quotes are dropped, so no other artist can use one after this claim. The id made here is
  // the one `prior_payment` later looks up.
  Object.assign(open, { quotes: [], current: { id: crypto.randomUUID(), claimedAt: now, deadline, extensions: [] } });
  changeCommission(town, task, account.id, 'Commission claimed', {
    assignee: account.id,
    status: 'in_progress',
    acceptedAt: now,
    offer: task.offer + 1,
  });
  return { outcome: 'claimed', deadline };
};

/** Moves the artist's terms, versions and files into a past attempt, and puts the commission back on the board. */
export const endClaim = (town: Town, task: Task, actor: string, why: string, note = ''): void => {
  // The note is kept with the attempt only. The artist's notice and the task's history give just
  // the short cause.
  const reason = note ? `${why}: ${note}` : why;
  const { schema, written, terms, accepted, acceptedVersion, payment } = agreementOf(task);
  const open = postingOf(task);
  const { assignee: artist, deliveries, files } = task;
  if (!open.current) return;
  // Takes the last accepted terms and not an amendment still on offer. If version 1 was accepted
  // and version 2 declined, the attempt keeps version 1, while the reopened commission goes on
  // with version 2.
  const commission = withoutUndefined({ terms: accepted.at(-1)?.terms ?? terms, acceptedVersion, payment });
  // Done before the commission is replaced, as the new one carries this same list of attempts on.
  // The task then gets new empty lists, so the stored versions and files stay with the attempt.
  open.attempts.push({ ...open.current, endedAt: town.clock.stamp(), reason, artist, commission, deliveries, files });
  // Feedback, questions and acceptances start empty for the next artist. The draft date and the
  // credit are blank because each quote fills them in.
  task.commission = {
    schema,
    written,
    accepted: [],
    feedback: [],
    questions: [],
    terms: { ...terms, draftDue: '', credit: { name: '', url: '' } },
    open: { ...open, current: undefined, paused: false },
  };
  delete task.lastDecision;
  markSeen(town, artist, task.id);
  changeCommission(town, task, actor, `${why}; commission reopened`, {
    assignee: '',
    status: 'requested',
    acceptedAt: undefined,
    submittedAt: undefined,
    deliveries: [],
    files: [],
    comments: [],
    madeBy: {},
    approvedDeliveryId: undefined,
  });
  const text = `Your claim ended: ${task.title} · ${why}`;
  // The assignee is empty when the account was removed, and then there is nobody to tell.
  if (artist)
    tell(town, { account: artist, kind: 'work', text, href: commissionPath(task.id), show: task.show, actor });
};

/**
 * Goes through all tasks and ends claims that can't go on. A missing artist ends a claim even when
 * it is paused. A missed deadline counts only if the claim is not paused and nothing was
 * submitted.
 */
export const due = (town: Town): void => {
  for (const task of town.tasks.values()) {
    const { current, paused } = task.commission?.open ?? {};
    if (!current || task.status === 'cancelled' || isOff(town, task.show)) continue;
    if (!task.assignee) endClaim(town, task, '', 'The artist’s account was removed');
    else if (!paused && !current.firstSubmittedAt && current.deadline < town.clock.stamp())
      endClaim(town, task, '', 'First-draft deadline missed');
  }
};

export const paymentFrom = (sent: Sent, termsVersion: number): FlyerPayment => ({
  state: oneOf(['due', 'recorded_paid', 'disputed'], sent.state, 'Choose a payment state.'),
  reference: requiredText(sent.reference, 1000, 'Add the payment’s evidence or reference.'),
  note: requiredText(sent.note, 2000, 'Add a payment note.'),
  termsVersion,
});

const reasonFrom = ({ note }: Sent): string => requiredText(note, 1800, 'Give a reason.');

/**
 * Once a first draft was submitted, its deadline no longer matters, so the board's actions are
 * refused. A commission without a claim passes this part of the test.
 */
const inState = (task: Task, state: string): Posting => {
  const open = postingOf(task);
  return boardStateOf(task, open) === state && !open.current?.firstSubmittedAt
    ? open
    : refuse(409, 'This step is not open on the commission as it stands now.');
};

/**
 * Extending and resuming differ only in the state they start from and in the news they leave. Both
 * need a new deadline.
 */
const moveDeadline =
  (action: 'extend' | 'resume', from: string, news: string) =>
  ({ town, account, task }: FlyerAtWork, sent: Sent): void => {
    const open = inState(task, from);
    const reason = reasonFrom(sent);
    const to = instantFrom(sent.deadline);
    const at = town.clock.stamp();
    const claim = open.current ?? refuse(409, 'Nobody holds this commission.');
    // The new deadline must be later than both the present moment and the old one. A claim that
    // was paused past its deadline therefore cannot resume already overdue.
    if (to <= at || to <= claim.deadline) refuse(400, 'Choose a deadline later than the current one.');
    if (to > agreementOf(task).terms.finalDue)
      refuse(400, 'The first draft cannot be due after the final assets. Amend the final deadline first.');
    claim.deadline = to;
    claim.extensions.push({ action, at, reason, to });
    open.paused = false;
    // Only a blocked task goes back in progress. One with an amendment on offer keeps its status,
    // so the artist can still answer.
    changeCommission(town, task, account.id, news, task.status === 'blocked' ? { status: 'in_progress' } : {});
  };

/** The managers' actions on the board. */
export const boardActions = {
  extend: moveDeadline('extend', 'claimed', 'First-draft deadline extended'),
  resume: moveDeadline('resume', 'paused', 'Claim resumed'),

  pause({ town, account, task }: FlyerAtWork, sent: Sent): void {
    const open = inState(task, 'claimed');
    const reason = reasonFrom(sent);
    open.current?.extensions.push({ action: 'pause', at: town.clock.stamp(), reason });
    // The deadline itself does not move. `due` passes over the claim while this is set.
    open.paused = true;
    // A task on offer stays on offer, or the artist could not answer the amendment. The `accept`
    // step then sets it to blocked.
    changeCommission(town, task, account.id, 'Claim paused', task.status === 'offered' ? {} : { status: 'blocked' });
  },

  set_window({ town, account, task }: FlyerAtWork, sent: Sent): void {
    const open = inState(task, 'open');
    const reason = reasonFrom(sent);
    // Open quotes are dropped because their deadlines were worked out from the old window.
    Object.assign(open, windowFrom(town, sent, agreementOf(task).terms), { quotes: [] });
    changeCommission(town, task, account.id, `Claim window revised (${reason})`);
  },

  close({ town, account, task }: FlyerAtWork, sent: Sent): void {
    const open = inState(task, 'open');
    const reason = reasonFrom(sent);
    open.quotes = [];
    changeCommission(town, task, account.id, `Commission closed (${reason})`, { status: 'cancelled' });
  },
};
