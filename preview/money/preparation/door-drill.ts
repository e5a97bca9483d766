/** A member's own practice of a show's door. It admits nobody and counts nowhere else. */
import type { CrewRehearsal, DrillData } from '../../../site/records/preparation-records.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { checkRow, type Sent } from '../../server/desk-records.ts';
import { keyOf, oneOf, refuse, text } from '../../server/http.ts';
import { scheduleOf } from './schedule.ts';

/**
 * One practice run of one member on one show. The page receives `data` whole, but `isInside` only
 * as totals.
 */
interface Drill {
  account: string;
  show: string;
  revision: number;
  data: DrillData;
  /** By ticket code, for tickets that were scanned: whether the guest is inside now. */
  isInside: Record<string, boolean>;
}

/** By account and show. */
export const stores = () => ({ doorDrills: new Map<string, Drill>() });

/**
 * The codes are in capitals because `practise` puts what was typed into capitals before it
 * compares.
 */
const tickets = {
  paid: 'PRACTICE-PAID',
  comp: 'PRACTICE-COMP',
  guestlist: 'PRACTICE-GUEST',
  refunded: 'PRACTICE-REFUND',
  'other show': 'PRACTICE-OTHER',
};

/**
 * Keyed by ticket code, so that `scan` can look up the refusal directly.
 */
const turnedAway: Record<string, string> = {
  [tickets.refunded]: 'Refunded ticket. Do not admit; send them to the lead.',
  [tickets['other show']]: 'This ticket is for another show. Do not admit.',
};

const exercises = [
  'Find the lead and the emergency exits',
  'Read the crew brief aloud',
  'Hand the cash drawer to the next worker',
  'Switch to the paper list after an outage',
  'Say how an incident is reported',
];

/** Returns the message that the door would show. */
const scan = ({ isInside, data: { counts } }: Drill, code: string): string => {
  // Comes first so that a refused ticket never enters `isInside` and never counts as an admission.
  // The code must already be one of the practice codes: on a plain object, a name such as
  // “constructor” would be found too.
  if (turnedAway[code]) return turnedAway[code];
  if (isInside[code]) return 'Already inside. Do not count them twice.';
  // Must be read before the next line adds the key. A guest who left is still a key with the value
  // false: scan, exit, scan gives a first entry, one exit and one re-entry.
  const isBack = code in isInside;
  isInside[code] = true;
  if (isBack) counts.reentries++;
  return isBack ? 'Re-entry recorded.' : 'First entry recorded.';
};

const exit = ({ isInside, data: { counts } }: Drill, code: string): string => {
  // Covers both a ticket that was never scanned and a guest who has already left.
  if (!isInside[code]) return 'Not inside, so no exit was logged.';
  // Set to false rather than deleted, or the next scan would pass for a first entry and the
  // admissions would drop.
  isInside[code] = false;
  counts.exits++;
  return 'Exit recorded.';
};

/**
 * The snapshot is taken at this moment. Later changes to the show reach the drill only when it is
 * started again or reset.
 */
const begun = ({ town, account, show }: ShowAtWork, revision: number): Drill => ({
  account: account.id,
  show: show.id,
  revision,
  isInside: {},
  data: {
    snapshot: {
      date: show.date,
      venue: show.venue ?? '',
      lineup: confirmedLineup(town, show).join(' / '),
      schedule: scheduleOf(town, show.id),
    },
    counts: { reentries: 0, exits: 0 },
    scanNotes: {},
    exercises: [],
  },
});

const drillOf = ({ town, account, show }: ShowAtWork) => town.doorDrills.get(keyOf(account.id, show.id));

export const practise = (work: ShowAtWork, sent: Sent): void => {
  const action = oneOf(['start', 'reset', 'scan', 'exit', 'exercise'], sent.action, 'Choose an action.');
  const held = drillOf(work);
  checkRow(held, sent);
  // Starting and resetting both replace the drill, but the revision carries on. A drill at 8 is
  // followed by one at 9, not 1, so a page that still holds an old revision cannot match the new
  // drill.
  if (action === 'start' || action === 'reset')
    return void work.town.doorDrills.set(keyOf(work.account.id, work.show.id), begun(work, (held?.revision ?? 0) + 1));
  const drill = held ?? refuse(409, 'Start the rehearsal first.');
  const { data } = drill;
  // The set drops an exercise that is repeated and keeps the order in which they were first done.
  if (action === 'exercise')
    data.exercises = [...new Set([...data.exercises, oneOf(exercises, sent.exercise, 'Choose an exercise.')])];
  else {
    const code = oneOf(Object.values(tickets), text(sent.code).toUpperCase(), 'Use one of the practice ticket codes.');
    // Keeps only the latest message for a code. A ticket that is turned away is also a completed
    // step, so it gets its note and raises the revision.
    data.scanNotes[code] = (action === 'scan' ? scan : exit)(drill, code);
  }
  drill.revision++;
};

export const routes = toolRoutes('/show/:id/rehearsal', {
  open: (call) => workOn(call, 'day'),
  read(work): CrewRehearsal {
    const { show } = work;
    const drill = drillOf(work);
    // One entry for each admitted ticket, true while the guest is inside. With paid true and comp
    // false, the totals are 1 inside and 2 admissions.
    const entered = Object.values(drill?.isInside ?? {});
    return {
      title: show.title,
      tickets,
      exercises,
      record: drill ? { revision: drill.revision, data: drill.data } : null,
      totals: { inside: entered.filter(Boolean).length, admissions: entered.length },
    };
  },
  write: practise,
});
