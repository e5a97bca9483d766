/** A show's practice room. Its steps are recorded here alone: they make no task, no expense and no admission. */
import { path } from '../../../site/kit/answers.ts';
import type { RehearsalRoom, RehearsalShows, SeatRole } from '../../../site/records/flow-records.ts';
import type { PhaseId } from '../../../site/records/production-records.ts';
import { afterLastStep, asksForCode, keysOf, seatLabels } from '../../../site/specialist/shared/flow-words.ts';
import type { Account } from '../../account/people.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { phasesOf } from '../../production/guide/phases.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { crewFrom, datedShow, pickablePeople, showsAtWork, written } from './flow-fields.ts';

/**
 * Runs a practice version of a show in which people hold seats and tick off a fixed script. A room
 * keeps seat holders, step counts, a snapshot of the show and feedback, while the step names and
 * the waits between seats come from the scripts. writeRehearsal is the way in for changes: it
 * checks the revision, lets one entry of the writes table alter the room, then raises the revision
 * and stores it. rehearsalOf turns the same room into what a person sees. Progress is a plain
 * count, so the order of steps in a script carries meaning.
 */
interface PracticeRoom extends Pick<RehearsalRoom, 'revision' | 'snapshot' | 'friction'> {
  /** Who holds each seat, and how many of its steps are done. */
  seats: Partial<Record<SeatRole, { owner: string; done: number }>>;
}

/**
 * Keyed by show id. A show has no room here until its first successful write.
 */
export const stores = () => ({ practiceRooms: new Map<string, PracticeRoom>() });

/** A step can wait until the seat `waitsFor` has `taken` that many of its own steps. */
type Step = [name: string, waitsFor?: SeatRole, taken?: number];

// biome-ignore format: a table
const scripts: Record<SeatRole, { phases: PhaseId[]; steps: Step[] }> = {
  promoter: {
    phases: ['proposal', 'public'],
    steps: [['Send the practice briefs'], ['Approve the practice flyer', 'flyer', 2], ['Approve the sample receipt', 'photo', 3], ['Close the practice show', 'door', 4]],
  },
  flyer: {
    phases: ['assets'],
    steps: [['Accept the flyer brief', 'promoter', 1], ['Submit a practice flyer'], ['Hand over the final files', 'promoter', 2]],
  },
  photo: {
    phases: ['content', 'postshow'],
    steps: [['Accept the photo offer', 'promoter', 1], ['Deliver sample photos'], ['Hand in a sample receipt']],
  },
  door: {
    phases: ['showweek'],
    steps: [['Open the practice door'], ['Scan the practice ticket'], ['Admit a sample guest'], ['Send the practice door report']],
  },
};

const roles = keysOf(seatLabels);

/**
 * Gives the stored room itself, so changes to it take effect at once. For a show without one it
 * gives a fresh room that is lost unless writeRehearsal stores it.
 */
const roomOf = (town: Town, show: string): PracticeRoom =>
  town.practiceRooms.get(show) ?? { revision: 0, snapshot: null, seats: {}, friction: [] };

/**
 * Worked out from the show's id, so the code shown to people and the code checked at the door
 * agree without being saved.
 */
const ticketOf = (show: string): string => `PRACTICE-${digest(show).slice(0, 4).toUpperCase()}`;

/**
 * The count of steps done doubles as the index of the next one: 0 gives the first step. A finished
 * seat gives undefined.
 */
const nextOf = ({ seats }: PracticeRoom, role: SeatRole): Step | undefined =>
  scripts[role].steps[seats[role]?.done ?? 0];

/** Which step of another seat this one waits for, in words. An empty seat holds nobody up. */
const waitingOf = (room: PracticeRoom, role: SeatRole): string => {
  // A promoter with one step done is at 'Approve the practice flyer', which needs two steps from
  // the flyer seat. Until then the words name that seat's second step, 'Submit a practice flyer'.
  // A finished seat has no next step and waits for nobody.
  const [, other, taken = 0] = nextOf(room, role) ?? [];
  const seat = other && room.seats[other];
  return other && seat?.owner && seat.done < taken
    ? `Waiting for the ${seatLabels[other].toLowerCase()}: ${scripts[other].steps[taken - 1]?.[0]}.`
    : '';
};

/**
 * Managed shows follow from the right to edit. Assigned ones follow from holding a seat, so a
 * person can be in a rehearsal without that right. A room whose show is gone is skipped.
 */
export const rehearsalShows = (town: Town, account: Account): RehearsalShows => ({
  managed: showsAtWork(town, account, 'edit').map(datedShow),
  assigned: [...town.practiceRooms].flatMap(([id, { seats }]) => {
    const show = town.shows.get(id);
    return show && Object.values(seats).some(({ owner }) => owner === account.id) ? { id, title: show.title } : [];
  }),
});

export const rehearsalOf = ({ town, account, show, rights }: ShowAtWork): RehearsalRoom => {
  const room = roomOf(town, show.id);
  const { revision, snapshot, friction } = room;
  return {
    id: show.id,
    title: show.title,
    revision,
    snapshot,
    friction,
    manage: rights.edit,
    people: rights.edit ? pickablePeople(town) : [],
    practice: { ticket: ticketOf(show.id) },
    roleRows: roles.map((role) => {
      // A seat that was never filled reads as blank with nothing done.
      const { owner = '', done = 0 } = room.seats[role] ?? {};
      const steps = scripts[role].steps.map(([name]) => name);
      return {
        role,
        owner,
        own: owner === account.id,
        steps,
        done: steps.slice(0, done),
        waiting: waitingOf(room, role),
      };
    }),
  };
};

/**
 * Copies the show's plan as it is now. The room keeps showing this copy until a reset, even if the
 * real schedule moves.
 */
const snapshotOf = ({ town, show }: ShowAtWork): PracticeRoom['snapshot'] => {
  const phases = phasesOf(town, show.id);
  // A seat gets the deadlines of the phases that its script names, and phases without a due day
  // are left out.
  const dueFor = (role: SeatRole) =>
    phases
      .filter(({ id, due }) => due && scripts[role].phases.includes(id))
      .map(({ title, due }) => ({ label: title, due }));
  return {
    venue: show.venue ?? '',
    date: show.date,
    schedule: runOfShowOf(town, show.id).map(({ time, activity }) => ({ time, activity })),
    deadlines: Object.fromEntries(roles.map((role) => [role, dueFor(role)])),
  };
};

const tellOfRoom = (work: ShowAtWork, people: (string | undefined)[], news: string): void =>
  tellPeople(work, people, news, path`#/work/flow/rehearsal/${work.show.id}`);

const checkEditor = ({ rights }: ShowAtWork): void => {
  if (!rights.edit) refuse(403, 'Only a show editor sets up its rehearsal.');
};

/**
 * Hands back the stored seat, not a copy, so the step action can count on it directly. An empty
 * seat belongs to nobody and is refused too.
 */
const ownSeat = ({ account }: ShowAtWork, { seats }: PracticeRoom, sent: Sent) => {
  const role = oneOf(roles, sent.role, 'Choose a practice seat.');
  const seat = seats[role];
  return seat?.owner === account.id ? { role, seat } : refuse(403, 'This practice seat is not yours.');
};

/**
 * The actions change the room in place. Their refusals therefore come before their first change,
 * or a refused action would leave a stored room half altered.
 */
const writes: Record<string, (work: ShowAtWork, room: PracticeRoom, sent: Sent) => void> = {
  /** A seat that changes hands starts again at its first step. */
  stage(work, room, sent) {
    checkEditor(work);
    // Only seats whose holder differs are listed, so saving the form again does not wipe anybody's
    // progress. People are looked up here, before a seat changes.
    const changed = roles
      .filter((role) => text(sent[role]) !== (room.seats[role]?.owner ?? ''))
      .map((role) => [role, crewFrom(work.town, sent[role])] as const);
    if (!roles.some((role) => text(sent[role]))) refuse(400, 'Choose somebody for at least one seat.');
    // The first staging takes the snapshot. Later changes of seats keep it.
    room.snapshot ??= snapshotOf(work);
    for (const [role, owner] of changed) {
      room.seats[role] = { owner, done: 0 };
      tellOfRoom(work, [owner], `you have the rehearsal seat “${seatLabels[role]}”`);
    }
  },
  reset(work, room) {
    checkEditor(work);
    if (!room.snapshot) refuse(409, 'This rehearsal is not set up yet.');
    room.snapshot = snapshotOf(work);
    // Progress goes back to zero, while seat holders and feedback stay.
    for (const seat of Object.values(room.seats)) seat.done = 0;
  },
  step(work, room, sent) {
    const { role, seat } = ownSeat(work, room, sent);
    const step = nextOf(room, role)?.[0] ?? '';
    const waiting = waitingOf(room, role);
    // The sender names the step it means to finish. A second press of the same button no longer
    // matches the next step and is refused, as is a finished seat.
    if (!step || step !== sent.step) refuse(409, 'This is not the next step of this seat.');
    if (waiting) refuse(409, waiting);
    if (asksForCode(role, step) && text(sent.code).toUpperCase() !== ticketOf(work.show.id))
      refuse(400, 'This is not the practice ticket code.');
    // Must be read before the count goes up. Comparing it with the waits afterwards finds the
    // seats that this very step set free: when the flyer seat goes from 1 to 2, a promoter waiting
    // to approve the flyer is told.
    const held = roles.filter((other) => waitingOf(room, other));
    seat.done++;
    const freed = held.filter((other) => !waitingOf(room, other)).map((other) => room.seats[other]?.owner);
    tellOfRoom(work, freed, 'your next rehearsal step is ready');
  },
  friction(work, room, sent) {
    const { role } = ownSeat(work, room, sent);
    // Feedback may concern a step that is not done yet, or the time after the last one.
    const step = oneOf([...scripts[role].steps.map(([name]) => name), afterLastStep], sent.step, 'Choose a step.');
    room.friction.push({ role, step, note: written(sent.note, 'Say what slowed you down.') });
    tellOfRoom(work, producersOf(work.town, work.show.id), `rehearsal feedback from the seat “${seatLabels[role]}”`);
  },
};

export const writeRehearsal = (work: ShowAtWork, sent: Sent) => {
  const room = roomOf(work.town, work.show.id);
  // Stands before the action, so a page opened on an older revision changes nothing.
  checkRevision(sent.revision, room.revision, 'The rehearsal changed since you opened it.');
  writes[oneOf(keysOf(writes), sent.action, 'Choose an action.')]?.(work, room, sent);
  room.revision++;
  // Needed for a first write, where the room is not in the store yet. A refused action does not
  // get this far and leaves no room behind.
  work.town.practiceRooms.set(work.show.id, room);
  return { revision: room.revision };
};
