/** Every change of a shift's state, with who may make it and who is told. */
import type { ShiftAction, ShiftStatus } from '../../../site/records/shift-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { checkFree, checkSchedule } from '../schedule-check.ts';
import { checkBenefitHeld, takeOverRoute } from '../volunteer/volunteer-tasks.ts';
import { passOn, sendShift, unfitFor } from './offers.ts';
import {
  changeShift,
  fellThrough,
  isOff,
  isSettled,
  leadsOf,
  openProposal,
  type Shift,
  staffsShow,
  tellOfShift,
} from './shifts.ts';
import type { StoredTerms } from './stored-terms.ts';

/** What a form sends along with its action. */
export interface Said {
  note?: unknown;
  scheduleAck?: unknown;
  requirementsConfirmed?: unknown;
}

interface Turn extends Said {
  town: Town;
  shift: Shift;
  /** The account that acts. */
  actor: string;
  note: string;
  /** The instant at which it was done. */
  at: number;
}

interface Move {
  by: 'worker' | 'manager';
  when(shift: Shift): boolean;
  /** The notification for the other side. None if empty. */
  news: string;
  /** Also allowed if the show is cancelled. */
  always?: boolean;
  /** Returns the shift to show next. */
  make(turn: Turn): Shift;
}

const from =
  (...states: ShiftStatus[]) =>
  ({ status }: Shift) =>
    states.includes(status);
const hasProposal = ({ pending }: Shift) => Boolean(pending);
const dropProposal = ({ town, shift }: Turn) => changeShift(town, shift, { pending: undefined });

/** Refuses if the worker cannot take on these terms, or has not confirmed the requirements and warnings. */
export const checkTaking = (town: Town, account: string, shift: Shift, terms: StoredTerms, said: Said): void => {
  const unfit = unfitFor(town, account, shift.show, terms, true);
  if (unfit) refuse(409, unfit);
  if (terms.preparation && said.requirementsConfirmed !== true)
    refuse(400, 'Confirm u reviewed the age, physical/accessibility requirements, training and breaks.');
  checkSchedule(town, account, { ...shift, terms }, said.scheduleAck);
};

/** Makes these terms the agreement. This also settles a request for release that was about earlier terms. */
export const agreeTo = (town: Town, shift: Shift, version: number, terms: StoredTerms, note = ''): Shift => {
  shift.acceptedVersions.push({ version, at: town.clock.stamp(), terms, note });
  takeOverRoute(town, shift);
  const reason = `Version ${version} accepted by ${personName(town, shift.account)}`;
  const status = shift.status === 'attended' ? 'attended' : 'accepted';
  return changeShift(
    town,
    shift,
    { status, version, terms, pending: undefined, reconfirmation: undefined, release: undefined },
    reason,
  );
};

const accept = (turn: Turn): Shift => {
  const { town, shift, actor, note } = turn;
  const { version, terms } = shift.pending ?? shift;
  if (terms.responseUntil <= town.clock.stamp())
    refuse(409, 'The response deadline has passed. Ask the lead to withdraw and resend it.');
  checkTaking(town, actor, shift, terms, turn);
  return agreeTo(town, shift, version, terms, note);
};

const needed = (note: string, refusal: string): string => note || refuse(400, refusal);

const moves: Record<ShiftAction, Move> = {
  accept: {
    by: 'worker',
    when: from('offered'),
    news: 'accepted and waits for confirmation',
    make: accept,
  },
  decline: {
    by: 'worker',
    when: from('offered'),
    news: 'declined',
    make: ({ town, shift, note }) => changeShift(town, shift, { status: 'declined' }, note || 'No reason given'),
  },
  accept_changes: {
    by: 'worker',
    when: hasProposal,
    news: 'accepted the new terms and waits for confirmation',
    make: accept,
  },
  decline_changes: {
    by: 'worker',
    when: hasProposal,
    news: 'keeps the original agreement',
    make: ({ town, shift, note }) => {
      const reason = [`Version ${shift.pending?.version} declined`, note].filter(Boolean).join(': ');
      return changeShift(town, shift, { status: shift.status, pending: undefined }, reason);
    },
  },
  confirm: {
    by: 'manager',
    when: ({ status, pending }) => status === 'accepted' && !pending,
    news: 'Shift confirmed',
    make: ({ town, shift, actor, note }) => {
      const unfit = unfitFor(town, shift.account ?? '', shift.show, shift.terms, true);
      if (unfit) refuse(409, unfit);
      checkFree(town, shift.account, shift);
      checkBenefitHeld(town, shift);
      return changeShift(town, shift, { status: 'confirmed' }, note || `Confirmed by ${personName(town, actor)}`);
    },
  },
  withdraw_changes: { by: 'manager', when: hasProposal, news: 'New terms withdrawn', always: true, make: dropProposal },
  reopen: {
    by: 'manager',
    when: fellThrough,
    news: '',
    make: ({ town, shift, actor }) => {
      const known = town.shifts.get(shift.next ?? '');
      if (known) return known;
      const next = passOn(town, actor, shift, undefined);
      changeShift(town, shift);
      return sendShift(town, next);
    },
  },
  cancel: {
    by: 'manager',
    when: (shift) => !isSettled(shift),
    news: 'Shift cancelled',
    always: true,
    make: ({ town, shift, note }) => {
      const cancelReason = needed(note, 'Give the reason for the cancellation.');
      return changeShift(town, shift, { status: 'cancelled', cancelReason, pending: undefined }, cancelReason);
    },
  },
  arrive: {
    by: 'manager',
    when: from('confirmed'),
    news: '',
    // Arriving withdraws a request for release. New terms that wait for an answer stay open.
    make: ({ town, shift, actor, note, at }) => {
      const arrivedAt = new Date(at).toISOString();
      const changes = { status: 'attended', arrivedAt, release: undefined } as const;
      return changeShift(town, shift, changes, note || `Arrival recorded by ${personName(town, actor)}`);
    },
  },
  complete: {
    by: 'manager',
    when: from('confirmed', 'attended'),
    news: 'Shift marked done',
    always: true,
    make: ({ town, shift, note }) =>
      changeShift(town, shift, { status: 'completed', pending: undefined }, needed(note, 'Add the completion notes.')),
  },
};

export const shiftActions = Object.keys(moves) as ShiftAction[];

/** Whether the state of a shift and of its show allow a move. */
export const allows = (town: Town, shift: Shift, action: ShiftAction): boolean =>
  moves[action].when(shift) && (Boolean(moves[action].always) || !isOff(town, shift.show));

/**
 * Changes a shift without checking who may, for callers with their own rights: a volunteer's check-in, the show day.
 */
export const makeMove = (
  town: Town,
  actor: string,
  shift: Shift,
  action: ShiftAction,
  said: Said = {},
  at = town.clock.now(),
): Shift => {
  const { by, when, news, make } = moves[action];
  if (!when(shift))
    refuse(
      409,
      `This shift is ${shift.status}${shift.pending ? ', with new terms waiting' : ''}, so that cannot be done.`,
    );
  // The worker's page is outdated, so that is a conflict. The leads' page offers actions whatever the show's state.
  if (!allows(town, shift, action))
    refuse(by === 'worker' ? 409 : 400, 'This show is cancelled or unavailable, so that cannot be done.');
  const next = make({ ...said, town, shift, actor, at, note: text(said.note, 2500) });
  if (by === 'worker') tellOfShift(town, shift, leadsOf(town, shift), actor, `${personName(town, actor)} ${news}`);
  else if (news) tellOfShift(town, shift, [shift.account], actor, news, { urgent: action === 'cancel' });
  return next;
};

/** Changes a shift as its worker, or as somebody who staffs the show. Returns the shift to show next. */
export const moveShift = (town: Town, account: Account, shift: Shift, action: ShiftAction, said: Said = {}): Shift => {
  if (moves[action].by === 'worker' && shift.account !== account.id)
    refuse(403, 'Only the worker can answer this offer.');
  if (moves[action].by === 'manager' && !staffsShow(town, account, shift.show))
    refuse(403, 'Show staffing access is required.');
  return makeMove(town, account.id, shift, action, said);
};

/** Workers cannot leave accepted work, only ask for release. `href` is the page where the leads decide. */
export const askForRelease = (town: Town, shift: Shift, reason: string, href: string): void => {
  if (shift.status !== 'accepted' && shift.status !== 'confirmed')
    refuse(409, `This shift is ${shift.status}, so u cannot ask to be released from it. Talk to the lead.`);
  if (shift.release) refuse(409, 'U have already asked to be released.');
  changeShift(town, shift, { release: { at: town.clock.stamp(), reason } });
  const news = `${personName(town, shift.account)} asks for release`;
  tellOfShift(town, shift, leadsOf(town, shift), shift.account, news, { href });
};

/** Offers run out by the clock. */
export const due = (town: Town): void => {
  const now = town.clock.stamp();
  for (const shift of town.shifts.values()) {
    if (shift.status !== 'offered' || shift.terms.responseUntil > now) continue;
    changeShift(town, shift, { status: 'expired' }, 'The response deadline passed');
    if (!isOff(town, shift.show)) tellOfShift(town, shift, leadsOf(town, shift), undefined, 'Shift offer expired');
  }
};

/**
 * Sets the state that a lead chose on the crew tab. For agreements made outside the site the lead's word is enough, and
 * `reason` records it. Returns the shift that now fills the place.
 */
export const recordStatus = (town: Town, actor: string, shift: Shift, status: ShiftStatus, reason: string): Shift => {
  const move = (action: ShiftAction, note = reason) => makeMove(town, actor, shift, action, { note });
  if (status === shift.status) return shift;
  if (status === 'cancelled') return move('cancel');
  // On a cancelled show, a confirmed or attended shift can still be completed.
  if (status !== 'completed' || !from('confirmed', 'attended')(shift)) checkStillOn(town, shift.show);
  if (status === 'needed') {
    if (!fellThrough(shift)) move('cancel', reason || 'The place was opened again.');
    return move('reopen');
  }
  // The arrival was recorded in the wrong row.
  if (shift.status === 'attended' && status === 'confirmed') {
    const why = reason || `Arrival taken back by ${personName(town, actor)}`;
    return changeShift(town, shift, { status, arrivedAt: undefined }, why);
  }
  const road: ShiftStatus[] = ['offered', 'accepted', 'confirmed', 'attended', 'completed'];
  const at = road.indexOf(shift.status);
  const goal = road.indexOf(status);
  if (at < 0 || goal < Math.max(at, 2)) refuse(409, `This shift is ${shift.status} and cannot be set to ${status}.`);
  // Proposed terms that have expired are dropped, so that the lead does not confirm them.
  if (shift.pending && !openProposal(town, shift)) changeShift(town, shift, { pending: undefined });
  if (at === 0 || (at === 1 && shift.pending)) {
    needed(reason, 'Record how the crew member confirmed this shift.');
    const { version, terms } = shift.pending ?? shift;
    checkFree(town, shift.account, { ...shift, terms });
    agreeTo(town, shift, version, terms, `Recorded by ${personName(town, actor)}: ${reason}`);
  }
  if (at < 2) move('confirm');
  if (status === 'attended') move('arrive');
  return status === 'completed' ? move('complete', reason || 'Marked done') : shift;
};
