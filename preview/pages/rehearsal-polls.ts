/** Rehearsal polls as they are stored, and as each member of the band sees them. */
import type {
  BandRehearsalPoll,
  Fold,
  RehearsalDecision,
  RehearsalEvent,
  RehearsalSlot,
  RehearsalState,
  ReplyCounts,
  ReplyState,
} from '../../site/records/rehearsal-records.ts';
import type { Account } from '../account/people.ts';
import { tell } from '../posts/notices.ts';
import { pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { Stretch } from './rehearsal-times.ts';
import { teamOf } from './teams.ts';

/**
 * The id links a time to the answers given for it, so it has to survive edits that keep the time.
 */
export type StoredSlot = Stretch & { id: string };

export interface StoredPoll {
  id: string;
  band: string;
  /**
   * Raised by `makeMove` with every action. Clients send it back, and an action based on an
   * outdated one is refused.
   */
  revision: number;
  state: RehearsalState;
  changedAt: number;
  title: string;
  purpose: string;
  timeZone: string;
  reminderHours: number;
  /**
   * The instant used for comparisons, or null without a deadline. `deadlineWall` and
   * `deadlineFold` keep what was typed, from which it was worked out.
   */
  deadline: number | null;
  deadlineWall: string;
  deadlineFold: Fold;
  /**
   * As invited, including players who have since left the band. Use `invitedOf` for those who
   * still count.
   */
  participants: { id: string; required: boolean }[];
  slots: StoredSlot[];
  /**
   * Times taken out after players could have answered them. They are kept to tell whose reply is
   * stale.
   */
  retired: StoredSlot[];
  /** By account. A reply has a revision of its own and leaves the poll's as it is. */
  replies: Map<string, { answers: Record<string, ReplyState>; note: string; revision: number }>;
  event: RehearsalEvent | null;
  /**
   * The event before a reschedule, or the cancelled one. The calendar falls back on it when
   * `event` is null.
   */
  previousEvent: RehearsalEvent | null;
  isReminded?: boolean;
  history: RehearsalDecision[];
}

export const stores = () => ({ rehearsals: new Map<string, StoredPoll>() });

export const nameOf = (town: Town, account: string): string =>
  town.profiles.get(account)?.display_name ?? 'Former member';

export const playersOf = (town: Town, band: string): string[] =>
  teamOf(town, `artist:${band}`).map(({ account }) => account);

/** The invited players who are still in the band. */
export const invitedOf = (town: Town, poll: StoredPoll): StoredPoll['participants'] => {
  // Membership is looked up at each call, so leaving the band takes effect without touching the
  // poll. The filter returns the same participant objects, on which `pollFor` relies.
  const players = playersOf(town, poll.band);
  return poll.participants.filter(({ id }) => players.includes(id));
};

/**
 * A closed poll still counts: invited players may send a reply, but `pollFor` no longer marks them
 * as awaited.
 */
export const isAsking = ({ state }: StoredPoll): boolean => state === 'open' || state === 'closed';

/**
 * Completed is not a stored state. A confirmed poll becomes so at the instant its slot ends,
 * simply by the clock.
 */
export const isCompleted = (town: Town, { state, event }: StoredPoll): boolean =>
  state === 'confirmed' && (event?.slot.to ?? 0) <= town.clock.now();

/** Whether a player has still to answer for a time that lies ahead. */
export const owesReply = (town: Town, poll: StoredPoll, account: string): boolean =>
  poll.slots.some(({ id, from }) => from > town.clock.now() && !poll.replies.get(account)?.answers[id]);

/**
 * Joins one time with the current replies. A player without an answer gets the state '', which is
 * counted as unanswered. Two required players, one available and one silent, give available 1,
 * unanswered 1 and `complete` false.
 */
export const slotOf = (town: Town, poll: StoredPoll, slot: StoredSlot): RehearsalSlot => {
  const answers = invitedOf(town, poll).map(({ id, required }) => ({
    name: nameOf(town, id),
    required,
    state: poll.replies.get(id)?.answers[slot.id] ?? ('' as const),
  }));
  const counts = (required: boolean): ReplyCounts => {
    const count = { available: 0, unavailable: 0, maybe: 0, unanswered: 0 };
    for (const answer of answers) if (answer.required === required) count[answer.state || 'unanswered']++;
    return count;
  };
  const needed = answers.filter(({ required }) => required);
  // The length check matters because `every` is true for an empty list: a time with no required
  // players left would otherwise look complete. A 'maybe' is not enough.
  const complete = needed.length > 0 && needed.every(({ state }) => state === 'available');
  return { ...slot, complete, required: counts(true), optional: counts(false), answers };
};

/**
 * Builds what one account sees of a poll: the same times and names for the whole band, with
 * `mine`, `manage`, `respond` and `awaiting` depending on the viewer.
 */
export const pollFor = (town: Town, account: Account, poll: StoredPoll): BandRehearsalPoll => {
  // What is named here stays out of the spread below. A field added to `StoredPoll` reaches
  // clients through `told` unless it is listed too.
  const { band, changedAt, replies, isReminded, participants, slots, retired, ...told } = poll;
  // `missing` is found by object identity against this list, so `invitedOf` must go on returning
  // the stored participants and not copies.
  const invited = invitedOf(town, poll);
  const respond = isAsking(poll) && invited.some(({ id }) => id === account.id);
  return {
    ...told,
    completed: isCompleted(town, poll),
    awaiting: respond && poll.state === 'open' && owesReply(town, poll, account.id),
    manage: pageRights(town, account, `artist:${band}`).manage,
    respond,
    participants: invited.map(({ id, required }) => ({
      id,
      name: nameOf(town, id),
      required,
      note: replies.get(id)?.note ?? '',
      stale: retired.some((slot) => replies.get(id)?.answers[slot.id]),
    })),
    missing: participants
      .filter((player) => !invited.includes(player))
      .map(({ id }) => ({ id, name: nameOf(town, id) })),
    slots: slots.map((slot) => slotOf(town, poll, slot)),
    retired: retired.map(({ date, start, endDate, end, timeZone }) => ({ date, start, endDate, end, timeZone })),
    mine: replies.get(account.id) ?? null,
    calendarAvailable: Boolean(poll.event ?? poll.previousEvent),
  };
};

export const addressOf = ({ band, id }: StoredPoll): string => `#/band-workspace/${band}/rehearsals?poll=${id}`;

/** Tells the invited players, or some of them. */
export const alert = (
  town: Town,
  poll: StoredPoll,
  news: string,
  actor?: string,
  players = invitedOf(town, poll),
): void => {
  // A title may be empty, since drafts can be saved without one.
  const text = `${town.bands.get(poll.band)?.name} · ${poll.title || 'Untitled rehearsal'}: ${news}`;
  for (const { id: account } of players)
    tell(town, {
      account,
      kind: 'notification',
      category: 'shows',
      text,
      href: addressOf(poll),
      ...(actor && { actor }),
    });
};

/**
 * Sends the reminders whose time has come. It can run as often as needed, because `isReminded`
 * lets each confirmed event through once.
 */
export const due = (town: Town): void => {
  for (const poll of town.rehearsals.values()) {
    // False, null or undefined if there is nothing to remind of; the next line skips all of these
    // along with times still ahead.
    const at = poll.state === 'confirmed' && !poll.isReminded && poll.event?.reminderAt;
    if (!at || at > town.clock.now()) continue;
    // Set even if the rehearsal is already over. A run that comes too late thus sends nothing and
    // does not look at the event again.
    poll.isReminded = true;
    if (!isCompleted(town, poll)) alert(town, poll, 'the rehearsal is coming up.');
  }
};
