/**
 * Requests for a replacement: the worker asks, the replacement answers, the lead decides. Until then nothing changes.
 */
import { Hono } from 'hono';
import type { Replacements, ShiftAnswer, ShiftSwap, SwapStatus } from '../../../site/records/shift-records.ts';
import { type Account, withUsername } from '../../account/people.ts';
import { crewPeople, personName } from '../../crew/crew-members.ts';
import { body, checkRevision, type Env, member, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { otherDuty, scheduleCheck } from '../schedule-check.ts';
import { agreeTo, checkTaking, makeMove, type Said } from './moves.ts';
import { passOn, unfitFor, usualDeadline } from './offers.ts';
import { publicTerms } from './private-terms.ts';
import {
  changeShift,
  checkShift,
  isOff,
  leadsOf,
  type Shift,
  shiftFor,
  staffsShow,
  tellOfShift,
  titleOfShow,
} from './shifts.ts';
import { type StoredTerms, shownTerms } from './stored-terms.ts';

/**
 * Kept in the store after it closes. The status, revision and reply change with later steps, while
 * the terms and version stay as they were when the worker asked.
 */
export interface Swap {
  id: string;
  shift: string;
  /** The worker who asks. */
  account: string;
  replacement: string;
  status: SwapStatus;
  /**
   * Starts at 1 and goes up by one with each answer or expiry, so that an answer from a page
   * opened earlier can be told apart and refused.
   */
  revision: number;
  /** The terms of the shift at the time of the request, and their number. */
  terms: StoredTerms;
  /**
   * Compared with the version of the shift itself. If they differ, the request can only be
   * cancelled or run out.
   */
  version: number;
  created: string;
  /**
   * Counts only while the status is `requested`. After that the end of the shift is the limit, see
   * `due`.
   */
  expires: string;
  /** For the staffing staff only. */
  note: string;
  /**
   * What the replacement wrote on accepting or declining, empty until then. An approval passes it
   * on to `agreeTo` for the new shift.
   */
  reply: string;
}

export const stores = () => ({ shiftSwaps: new Map<string, Swap>() });

const href = '#/work/shifts/swaps';
/**
 * The other statuses are final: `answerSwap` refuses them and `due` skips them.
 */
const isOpen = ({ status }: Swap): boolean => status === 'requested' || status === 'accepted';
/**
 * New terms that wait for an answer block a handover, because it would not be clear which terms
 * the replacement takes on.
 */
const canBeHandedOn = (town: Town, { status, pending, show }: Shift): boolean =>
  (status === 'accepted' || status === 'confirmed') && !pending && !isOff(town, show);

/**
 * What this viewer may do with the swap now, used both for the page and as the check in
 * `answerSwap`. A changed shift stops replying and reviewing, but not cancelling, so a stale
 * request can still be closed. For example, a request made at version 2 of a shift that is now at
 * version 3 is `changed`, and only `canCancel` can be true.
 */
const flagsOf = (town: Town, viewer: Account, swap: Swap, shift: Shift) => {
  // Closed swaps are never marked as changed. An approval cancels the old shift itself, which
  // would otherwise count as a change.
  const changed = isOpen(swap) && !(canBeHandedOn(town, shift) && shift.version === swap.version);
  const manager = staffsShow(town, viewer, shift.show);
  return {
    changed,
    canReply: swap.status === 'requested' && swap.replacement === viewer.id && !changed,
    canReview: swap.status === 'accepted' && manager && !changed,
    canCancel: isOpen(swap) && (swap.account === viewer.id || manager),
  };
};

/** The swaps that a member requested, can take over or manages: the open ones first, then the newest. */
export const swapsFor = (town: Town, viewer: Account): ShiftSwap[] =>
  [...town.shiftSwaps.values()]
    .sort((one, other) => Number(isOpen(other)) - Number(isOpen(one)) || other.created.localeCompare(one.created))
    .flatMap((swap) => {
      const { id, account, replacement, status, revision, expires, terms } = swap;
      const shift = town.shifts.get(swap.shift);
      const manager = shift && staffsShow(town, viewer, shift.show);
      // A swap whose shift is gone is left out for everybody. `answerSwap` relies on this when it
      // takes the shift for granted.
      if (!shift || !(manager || account === viewer.id || replacement === viewer.id)) return [];
      const flags = flagsOf(town, viewer, swap, shift);
      const from = personName(town, account);
      const to = personName(town, replacement);
      // The note and the reply are left out here, since the worker, the replacement and the
      // managers all get this same view.
      return {
        id,
        status,
        revision,
        expires,
        from,
        to,
        role: terms.role,
        date: terms.date,
        ...flags,
        title: titleOfShow(town, shift.show),
        terms: shownTerms(publicTerms(terms)),
        schedule: scheduleCheck(town, flags.canReply ? replacement : undefined, { show: shift.show, terms }),
      };
    });

/** Who could take a shift over: verified for it, and free. */
const replacementsFor = (town: Town, shift: Shift) =>
  crewPeople(town).filter(
    ({ id }) =>
      id !== shift.account && !unfitFor(town, id, shift.show, shift.terms) && !scheduleCheck(town, id, shift).blocked,
  );

/**
 * An accepted request counts too, so a shift has at most one request in progress, even while the
 * lead is still deciding.
 */
const isSwapRequested = (town: Town, { id }: Shift): boolean =>
  [...town.shiftSwaps.values()].some((swap) => swap.shift === id && isOpen(swap));

/**
 * Checks the shift, then open requests, then the replacement, and stores nothing until all three
 * pass. The shift itself is not touched.
 */
export const requestSwap = (town: Town, shift: Shift, replacement: string, note = ''): Swap => {
  const { account = '', terms, version } = shift;
  // A shift that ends at this very moment counts as over.
  if (!canBeHandedOn(town, shift) || terms.endsAt <= town.clock.stamp())
    refuse(
      409,
      'Only an accepted or confirmed shift that is still to come, without new terms waiting, can be handed on.',
    );
  if (isSwapRequested(town, shift))
    refuse(409, 'A replacement request for this shift is open already. Cancel it before asking somebody else.');
  // Uses the same list as the search for replacements, so the form cannot name somebody whom the
  // search would leave out. The route turns an unknown username into '' and leaves the refusal to
  // this check.
  if (!replacementsFor(town, shift).some(({ id }) => id === replacement))
    refuse(400, 'That member cannot take this shift. Use “Find qualified replacements” to see who can.');
  const swap: Swap = {
    id: `swap-${crypto.randomUUID()}`,
    shift: shift.id,
    account,
    replacement,
    terms,
    version,
    note,
    reply: '',
    status: 'requested',
    revision: 1,
    created: town.clock.stamp(),
    expires: usualDeadline(town, terms),
  };
  town.shiftSwaps.set(swap.id, swap);
  const asks = `${personName(town, account)} asks`;
  const leads = leadsOf(town, shift);
  // A lead can be the one who is asked. They then get the note with the request, and are taken out
  // of the message to the other leads so that they are not told twice.
  const isLead = leads.includes(replacement);
  tellOfShift(town, shift, [replacement], account, `${asks} u to take over`, { href, ...(isLead && { note }) });
  const others = leads.filter((id) => id !== replacement);
  tellOfShift(town, shift, others, account, `${asks} ${personName(town, replacement)} to take over`, { href, note });
  return swap;
};

/** The replacement gets a shift of their own, and the worker keeps the receipt of theirs. */
const transfer = (town: Town, lead: string, swap: Swap, shift: Shift): void => {
  const { replacement } = swap;
  // The replacement was free when asked, but may have taken other work since. This comes first,
  // before anything is stored.
  if (scheduleCheck(town, replacement, shift).blocked)
    refuse(409, `${personName(town, replacement)} is no longer free for this shift.`);
  const next = passOn(town, lead, shift, replacement);
  town.shifts.set(next.id, next);
  // The replacement agreed when they accepted the request, so their reply is used here and they
  // need not answer again.
  agreeTo(town, next, 1, next.terms, swap.reply);
  // A benefit is reserved for one person. The replacement needs a reservation of their own before the lead confirms.
  if (next.terms.compensation !== 'benefit') makeMove(town, lead, next, 'confirm');
  else tellOfShift(town, next, [replacement], lead, 'The shift is yours, waiting for confirmation');
  const cancelReason = `Responsibility was transferred to ${personName(town, replacement)}.`;
  // The old shift stays in the store as cancelled. The swap still points to it, and `answerSwap`
  // uses it afterwards to tell people.
  changeShift(town, shift, { status: 'cancelled', cancelReason }, cancelReason);
};

type Party = 'worker' | 'replacement' | 'leads';
/**
 * One row for each action: the flag of `flagsOf` that it needs, the status it leads to, the
 * message, and who gets it. For example, `reject` needs `canReview`, sets `rejected` and tells the
 * worker and the replacement, but not the leads.
 */
const answers = {
  accept: ['canReply', 'accepted', 'Replacement accepted, waiting for the lead', ['worker', 'leads']],
  decline: ['canReply', 'declined', 'Replacement declined', ['worker', 'leads']],
  approve: ['canReview', 'approved', 'Replacement approved, u are released', ['worker']],
  reject: ['canReview', 'rejected', 'Replacement not approved', ['worker', 'replacement']],
  cancel: ['canCancel', 'cancelled', 'Replacement request cancelled', ['worker', 'replacement', 'leads']],
} as const satisfies Record<string, [right: string, to: SwapStatus, news: string, told: Party[]]>;

/**
 * All checks and the transfer come before the swap changes, so a refusal leaves its status and
 * revision as they were.
 */
export const answerSwap = (town: Town, account: Account, swap: Swap, action: keyof typeof answers, said: Said = {}) => {
  const shift = town.shifts.get(swap.shift) as Shift;
  const [right, status, news, told] = answers[action];
  const flags = flagsOf(town, account, swap, shift);
  // The order decides which reason people see: closed first, then changed, then not allowed. A
  // changed shift also clears `canReply` and `canReview`, so checking the right first would hide
  // the real cause.
  if (!isOpen(swap)) refuse(409, `This request is ${swap.status} already.`);
  if (flags.changed && action !== 'cancel') refuse(409, 'Original shift changed. Resolve this request with the lead.');
  if (!flags[right]) refuse(403, 'This step of the request is not yours to take.');
  if (action === 'accept') checkTaking(town, account.id, shift, swap.terms, said);
  // This cancels the old shift and so would make the swap look changed. The flags were worked out
  // before, so that does no harm here.
  if (action === 'approve') transfer(town, account.id, swap, shift);
  // Only accepting and declining write the reply. A note sent with a lead's decision must not
  // replace it.
  if (right === 'canReply') swap.reply = text(said.note, 2500);
  Object.assign(swap, { status, revision: swap.revision + 1 });
  const people = { worker: [swap.account], replacement: [swap.replacement], leads: leadsOf(town, shift) };
  const everybody = told.flatMap((party) => people[party]);
  tellOfShift(town, shift, everybody, account.id, news, { href });
};

/** A request that nobody answers runs out; one that waits for the lead lasts as long as its shift. */
export const due = (town: Town): void => {
  const now = town.clock.stamp();
  for (const swap of town.shiftSwaps.values()) {
    // With `expires` on Monday and a shift that ends on Friday, an unanswered request closes on
    // Monday, and an accepted one on Friday.
    if (!isOpen(swap) || (swap.status === 'requested' ? swap.expires : swap.terms.endsAt) > now) continue;
    Object.assign(swap, { status: 'expired', revision: swap.revision + 1 });
    // The swap expires even if its shift is gone; then there is nobody to tell.
    const shift = town.shifts.get(swap.shift);
    if (shift)
      tellOfShift(town, shift, [swap.account, ...leadsOf(town, shift)], undefined, 'Replacement request expired', {
        href,
      });
  }
};

/**
 * Managers may be able to open the shift as well, but asking for a replacement is left to its
 * worker.
 */
const ownShift = (town: Town, account: Account, id: string): Shift => {
  const shift = shiftFor(town, account, id);
  return shift.account === account.id ? shift : refuse(403, 'Only the worker can ask for a replacement.');
};

export const routes = new Hono<Env>()
  .get('/workspace/agency/shift-swap/:id', (call) => {
    const { town } = call.var;
    const shift = shiftFor(town, member(call), call.req.param('id'));
    // Busy members come last; the list does not say that they are busy.
    const isBusy = ({ id }: { id: string }) => Number(otherDuty(town, id, shift) === 'held');
    // Sorting keeps the order of members who are equally busy.
    const members = replacementsFor(town, shift).sort((one, other) => isBusy(one) - isBusy(other));
    return call.json({ members: members.map(({ username, name }) => ({ username, name })) } satisfies Replacements);
  })
  .post('/workspace/agency/shift-swap/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<ShiftAnswer>(call);
    const id = call.req.param('id');
    if (sent.action === 'request') {
      // For a new request the id in the path is that of the shift. For the other actions it is
      // that of the swap.
      const shift = ownShift(town, account, id);
      checkShift(shift, sent.revision);
      const replacement = withUsername(town, text(sent.replacement))?.id ?? '';
      return call.json({ id: requestSwap(town, shift, replacement, text(sent.note, 2500)).id });
    }
    // Looking through `swapsFor` first gives the same 404 for an unknown id and for a request
    // between other people.
    const swap = swapsFor(town, account).some((seen) => seen.id === id) && town.shiftSwaps.get(id);
    if (!swap) return refuse(404, 'This replacement request is not available to your account.');
    const action = oneOf(Object.keys(answers) as (keyof typeof answers)[], sent.action, 'Choose an answer.');
    checkRevision(sent.revision, swap.revision, 'This request changed since u opened it. Review it and try again.');
    // The inbox does not ask for the requirements, so count them as confirmed.
    answerSwap(town, account, swap, action, { requirementsConfirmed: true, ...sent });
    return call.json({ id });
  });
