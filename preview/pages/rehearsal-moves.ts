/** All actions on a rehearsal poll. Each checks everything before it changes anything. */

import type {
  RehearsalChoice,
  RehearsalDecision,
  RehearsalPlan,
  RehearsalReply,
  RehearsalState,
  ReplyState,
} from '../../site/records/rehearsal-records.ts';
import { hour } from '../server/clock.ts';
import type { Sent } from '../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text, zoneFrom } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import {
  alert,
  invitedOf,
  isCompleted,
  nameOf,
  owesReply,
  playersOf,
  type StoredPoll,
  slotOf,
} from './rehearsal-polls.ts';
import { foldFrom, instantFrom, isSameTime, timesFrom } from './rehearsal-times.ts';

interface Moving {
  town: Town;
  poll: StoredPoll;
  actor: string;
  sent: Sent<RehearsalPlan & RehearsalReply & RehearsalChoice & { reason: string }>;
}

/**
 * Hours before the start, kept as strings because the sent value is turned into a string before
 * the comparison. With '0', `confirm` sets no reminder.
 */
const reminders = ['0', '1', '2', '6', '12', '24', '48'];

/**
 * Reads a whole plan out of what was sent and writes nothing, so a refusal at any field leaves the
 * stored poll as it was.
 */
const planFrom = (town: Town, band: string, sent: Sent<RehearsalPlan>) => {
  const timeZone = zoneFrom(sent.timeZone);
  const deadlineWall = text(sent.deadline, 16);
  const deadlineFold = foldFrom(sent.deadlineFold);
  // An input such as '2027-05-01T18:00' splits into day and time. An empty one gives two empty
  // strings, and the deadline becomes null further down.
  const [day = '', time = ''] = deadlineWall.split('T');
  // Keyed by id, so a player sent twice counts once and the last `required` holds.
  const named = new Map(
    (Array.isArray(sent.participants) ? sent.participants : []).map((one) => [one?.id, one?.required]),
  );
  // Walks the band's players and not the sent list, so the order is the team's and ids from
  // outside the band drop out. `required` has to be exactly true.
  const participants = playersOf(town, band)
    .filter((id) => named.has(id))
    .map((id) => ({ id, required: named.get(id) === true }));
  // With three distinct ids sent and two found in the band, 2 < 3 and the whole plan is refused,
  // rather than quietly losing a player.
  if (participants.length < named.size) refuse(409, 'Somebody you invited is no longer in the band.');
  return {
    title: text(sent.title, 120),
    purpose: text(sent.purpose, 1000),
    timeZone,
    reminderHours: Number(oneOf(reminders, String(sent.reminderHours), 'Choose one of the reminders.')),
    deadline: deadlineWall ? instantFrom(day, time, deadlineFold, timeZone) : null,
    deadlineWall,
    deadlineFold,
    participants,
    slots: timesFrom(sent.slots, timeZone),
  };
};

type Plan = ReturnType<typeof planFrom>;

/** Refuses a plan that cannot be sent to players yet. */
const checkAskable = (town: Town, { slots, participants }: Pick<Plan, 'slots' | 'participants'>): void => {
  // One future time is enough; others in the list may already have begun.
  if (!slots.some(({ from }) => from > town.clock.now())) refuse(400, 'Add at least one time in the future.');
  if (!participants.some(({ required }) => required)) refuse(400, 'Invite at least one required player.');
};

/**
 * Null means no deadline and passes. A deadline equal to the current instant counts as passed.
 */
const checkDeadline = (town: Town, deadline: number | null): void => {
  if (deadline !== null && deadline <= town.clock.now())
    refuse(400, 'The reply deadline has passed. Choose a later one.');
};

/**
 * Applies a changed plan. Times that stay keep their replies; removed ones are kept as `retired` once players saw them.
 */
const takePlan = (poll: StoredPoll, plan: Plan): void => {
  // Times are matched by their two instants, not by the ids a client sends. This has to be worked
  // out before `Object.assign` below replaces `poll.slots`.
  const gone = poll.slots.filter((slot) => !plan.slots.some((time) => isSameTime(time, slot)));
  // Replies are stored under slot ids. A time that stays takes over its old id and with it the
  // replies; a new time gets a fresh id and starts unanswered.
  const slots = plan.slots.map((time) => ({
    ...time,
    id: poll.slots.find((slot) => isSameTime(time, slot))?.id ?? crypto.randomUUID(),
  }));
  // `slots` comes after `plan` so that the versions with ids win. The state read here is the one
  // before the move, because `makeMove` sets the new state after `run`.
  Object.assign(poll, plan, { slots, retired: poll.state === 'draft' ? [] : [...poll.retired, ...gone] });
};

/**
 * Stores a new draft at revision 1. It may be incomplete: the checks for a future time and a
 * required player wait until `send`.
 */
export const planRehearsal = (
  town: Town,
  band: string,
  sent: Sent<RehearsalPlan>,
  id: string = crypto.randomUUID(),
): StoredPoll => {
  const plan = planFrom(town, band, sent);
  // `slots` is emptied after the spread because the plan's times have no ids yet. `takePlan` then
  // finds nothing to match and gives each time a new id.
  const poll: StoredPoll = {
    ...plan,
    id,
    band,
    revision: 1,
    state: 'draft',
    changedAt: town.clock.now(),
    slots: [],
    retired: [],
    replies: new Map(),
    event: null,
    previousEvent: null,
    history: [],
  };
  takePlan(poll, plan);
  town.rehearsals.set(id, poll);
  return poll;
};

/**
 * One row of the table below. Without `to` the poll keeps its state. `run` refuses by throwing, so
 * it has to finish its checks before it writes to the poll.
 */
interface Move {
  from: RehearsalState[];
  to?: RehearsalState;
  /** The notification for the invited players. */
  news?: string;
  /** Makes the change. Returns details for the poll's history. */
  run?(moving: Moving): Omit<RehearsalDecision, 'action' | 'at'> | undefined;
}

/**
 * `satisfies` checks the rows but keeps their exact keys, so `keyof typeof moves` is the list of
 * actions that `makeMove` accepts.
 */
export const moves = {
  edit: {
    from: ['draft', 'open', 'closed'],
    news: 'the request was updated. Check your reply.',
    // A draft may stay incomplete, while a poll that players have seen must remain answerable
    // after the edit.
    run({ town, poll, sent }) {
      const plan = planFrom(town, poll.band, sent);
      if (poll.state !== 'draft') checkAskable(town, plan);
      // An unchanged deadline is not checked again; otherwise a poll whose deadline has passed
      // could not be edited without moving it.
      if (plan.deadline !== poll.deadline) checkDeadline(town, plan.deadline);
      // Compared before `takePlan` overwrites the participants. The names go into the history.
      const removed = poll.participants.filter(({ id }) => !plan.participants.some((player) => player.id === id));
      takePlan(poll, plan);
      return { removed: removed.map(({ id }) => nameOf(town, id)) };
    },
  },
  send: {
    from: ['draft'],
    to: 'open',
    news: 'when can you come?',
    // The draft may be old by now, so time and players are checked again. `invitedOf` leaves out
    // whoever has left the band, so such a player cannot be the one required.
    run({ town, poll }) {
      checkAskable(town, { slots: poll.slots, participants: invitedOf(town, poll) });
      checkDeadline(town, poll.deadline);
      return undefined;
    },
  },
  remind: {
    from: ['open'],
    run({ town, poll, actor }) {
      // The person who sends the reminder is left out even if their own reply is missing. Somebody
      // who answered one of two future times still counts as silent.
      const silent = invitedOf(town, poll).filter(({ id }) => id !== actor && owesReply(town, poll, id));
      if (!silent.length) refuse(400, 'Everybody else has replied, so nobody was reminded.');
      // Alerts the silent players directly. The row has no `news`, which would make `makeMove`
      // notify the whole invited group.
      alert(town, poll, 'your reply is still missing.', actor, silent);
      return undefined;
    },
  },
  close: { from: ['open'], to: 'closed' },
  reopen: { from: ['closed'], to: 'open', news: 'replies are open again.' },
  confirm: {
    from: ['open', 'closed'],
    to: 'confirmed',
    news: 'the rehearsal is confirmed.',
    run({ town, poll, sent }) {
      // The choice has to be among the current slots, so the id of a retired time is refused like
      // one that has begun.
      const chosen = poll.slots.find(({ id, from }) => id === sent.slotId && from > town.clock.now());
      // `slotOf` builds a new object with the answers as they stand now, so the stored event does
      // not change with later replies.
      const slot = slotOf(town, poll, chosen ?? refuse(400, 'Choose a time in the future.'));
      const acknowledged = !slot.complete;
      // Replies do not change the poll's revision. A manager who has not seen the latest ones must confirm again.
      if (acknowledged && sent.acknowledged !== true) refuse(409, 'Required replies for this time are unresolved.');
      // For a start at 19:00 and two hours' notice this is 17:00. Confirmed at 18:00, the
      // rehearsal gets null instead and `due` passes it by.
      const reminderAt = slot.from - poll.reminderHours * hour;
      poll.event = {
        slot,
        location: text(sent.location, 200),
        notes: text(sent.notes, 1000),
        acknowledged,
        people: slot.answers,
        reminderAt: poll.reminderHours && reminderAt > town.clock.now() ? reminderAt : null,
      };
      // A poll that was rescheduled may have been reminded of its earlier time. Without this reset
      // `due` would skip the new one.
      poll.isReminded = false;
      return { slot, acknowledged };
    },
  },
  reschedule: {
    from: ['confirmed'],
    to: 'open',
    news: 'the rehearsal moves. When can you come?',
    run({ town, poll, sent }) {
      const { event } = poll;
      // Once the rehearsal has begun it cannot be moved, even though it is not completed until its
      // end.
      if (!event || event.slot.from <= town.clock.now()) return refuse(409, 'This rehearsal has already begun.');
      const plan = planFrom(town, poll.band, sent);
      checkAskable(town, plan);
      checkDeadline(town, plan.deadline);
      takePlan(poll, plan);
      // The old event moves to `previousEvent`, so the calendar route still has a time to report
      // while players are asked again.
      Object.assign(poll, { event: null, previousEvent: event });
      return { previous: event.slot };
    },
  },
  cancel: {
    from: ['draft', 'open', 'closed', 'confirmed'],
    to: 'cancelled',
    news: 'cancelled.',
    run({ poll, sent }) {
      // Cancelling after a reschedule finds no event and keeps the earlier `previousEvent`.
      // `event` itself is left in place.
      poll.previousEvent = poll.event ?? poll.previousEvent;
      return { reason: text(sent.reason, 400) };
    },
  },
} satisfies Record<string, Move>;

/**
 * Runs one action: check the state, let `run` check and change the poll, then record the new
 * state, raise the revision and notify. A refusal in `run` skips everything after it.
 */
export const makeMove = (action: keyof typeof moves, moving: Moving): void => {
  const { town, poll, actor } = moving;
  const { from, to = poll.state, news, run }: Move = moves[action];
  if (!from.includes(poll.state) || isCompleted(town, poll)) refuse(409, 'This rehearsal changed since you opened it.');
  // Players are not notified about a poll that was never sent.
  const isQuiet = poll.state === 'draft' && to !== 'open';
  // Has to come before the state changes, since `takePlan` looks at whether the poll is still a
  // draft.
  const decision = run?.(moving);
  Object.assign(poll, { state: to, revision: poll.revision + 1, changedAt: town.clock.now() });
  // Edits to a draft leave no history. The band's routes look for a 'send' entry here to decide
  // whether ordinary players may see the poll.
  if (to !== 'draft') poll.history.push({ action, at: town.clock.stamp(), ...decision });
  if (news && !isQuiet) alert(town, poll, news, actor);
};

const replyStates: ReplyState[] = ['available', 'unavailable', 'maybe'];

/**
 * Replaces the player's whole reply, so a time left out becomes unanswered again. Answers to
 * retired times go too, which ends the `stale` mark in `pollFor`.
 */
export const respond = ({ poll, actor, sent }: Moving): void => {
  // A first reply is expected to name revision 0 and is stored as 1.
  const revision = poll.replies.get(actor)?.revision ?? 0;
  checkRevision(sent.responseRevision, revision, 'Your reply changed on another device.');
  // `Object` turns a missing value into an empty object, which makes a reply without answers. Slot
  // ids and states are checked before the reply is stored, so one bad entry keeps the old reply
  // whole.
  const answers = Object.entries(Object(sent.answers)).map(([slot, state]) => [
    poll.slots.find(({ id }) => id === slot)?.id ?? refuse(409, 'One of these times is no longer an option.'),
    oneOf(replyStates, state, 'Choose one of the replies.'),
  ]);
  poll.replies.set(actor, { answers: Object.fromEntries(answers), note: text(sent.note, 600), revision: revision + 1 });
};
