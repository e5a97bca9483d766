/** The reconfirmation page: whether each confirmed worker still comes, and the backup for one who does not. */
import { reconfirmation } from '../../../site/money/shared/crew-hours.ts';
import type { ReconfirmationStatus, ReconfirmationView } from '../../../site/records/preparation-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { crewPeople, personName } from '../../crew/crew-members.ts';
import { answerReconfirmation, askReconfirmation, checkReconfirmation } from '../../operations/inbox/reconfirmation.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { scheduleCheck } from '../../staffing/schedule-check.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { passOn, sendShift, unfitFor } from '../../staffing/shifts/offers.ts';
import { isOff, type Shift, shiftsOn } from '../../staffing/shifts/shifts.ts';

/** The deadline for reconfirming. Workers who were confirmed late have 12 hours, but not longer than until the call. */
const replyBy = ({ terms, history }: Shift): string => {
  const call = Date.parse(terms.startsAt);
  // Takes the latest confirmation. Without one the date does not parse, and the 0 that replaces it
  // lies so far back that the regular deadline wins below.
  const confirmed = Date.parse(history.findLast(({ to }) => to === 'confirmed')?.at ?? '') || 0;
  // The later of two moments: the regular deadline before the call, and 12 hours after the
  // confirmation, capped at the call. A worker confirmed 6 hours before the call would have until
  // 6 hours after it, so the cap makes the call itself the deadline.
  return new Date(Math.max(call - reconfirmation.until * hour, Math.min(confirmed + 12 * hour, call))).toISOString();
};

/**
 * The order decides. Attendance outranks any answer, and a given answer outranks the deadline, so
 * a worker who confirmed never becomes overdue. The deadline and the clock's stamp are compared as
 * text.
 */
const statusOf = (town: Town, shift: Shift): ReconfirmationStatus => {
  const { status, reconfirmation } = shift;
  if (status === 'attended') return 'arrived';
  if (reconfirmation?.status === 'confirmed') return 'confirmed';
  if (reconfirmation?.status === 'declined') return 'cannot attend';
  return replyBy(shift) < town.clock.stamp() ? 'overdue' : 'reconfirm now';
};

/** The confirmed shifts that are not over, the earliest call first. */
export const reconfirmationsOn = (town: Town, show: string) =>
  (isOff(town, show) ? [] : shiftsOn(town, show))
    .filter(({ status, terms }) => ['confirmed', 'attended'].includes(status) && terms.endsAt > town.clock.stamp())
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map((shift) => ({ shift, status: statusOf(town, shift), due: replyBy(shift) }));

/**
 * Returns the reason why this person cannot take the shift, or an empty string if nothing stands
 * in the way. The schedule is looked at only when the person is otherwise fit.
 */
const unavailability = (town: Town, shift: Shift, account: string): string =>
  unfitFor(town, account, shift.show, shift.terms) ||
  (scheduleCheck(town, account, shift).blocked ? `${personName(town, account)} is not available then.` : '');

/** Offers the shift to a backup and releases its worker. */
const offerToBackup = ({ town, account }: ShowAtWork, shift: Shift, sent: Sent): void => {
  // A person named by the manager goes before the ranking. Otherwise the first ranked backup
  // without a hindrance is taken, so an unavailable first choice is passed over silently.
  const backup =
    text(sent.owner) ||
    (shift.backups.find((id) => !unavailability(town, shift, id)) ??
      refuse(400, 'No ranked backup is available. Choose a crew member.'));
  if (backup === shift.account) refuse(400, 'Choose somebody other than the current worker.');
  // Needed for a person named by hand, who has not been through the search above.
  const hindrance = unavailability(town, shift, backup);
  if (hindrance) refuse(400, hindrance);
  // The refusals above come first, so a failed choice leaves the current worker on the shift. The
  // replacement is made before the old shift is cancelled, and the offer is sent last.
  const next = passOn(town, account.id, shift, backup);
  makeMove(town, account.id, shift, 'cancel', { note: 'The shift was not reconfirmed, and went to a backup.' });
  sendShift(town, next);
};

/**
 * One action of the page. `takeReconfirmStep` enforces `by` and `from` before it calls `take`, so
 * `take` itself checks only what is particular to the action.
 */
interface Step {
  by: 'worker' | 'manager';
  from: ReconfirmationStatus[];
  take(work: ShowAtWork, shift: Shift, sent: Sent): void;
}

const steps: Record<string, Step> = {
  confirm: {
    by: 'worker',
    from: ['reconfirm now', 'overdue'],
    take: ({ town }, shift) => answerReconfirmation(town, shift, 'confirmed'),
  },
  decline: {
    by: 'worker',
    from: ['reconfirm now', 'overdue', 'confirmed', 'cannot attend'],
    // The reason is worked out before the call, so an empty one refuses the request and records
    // nothing. Declining stays possible after confirming, and again after declining, but not after
    // arrival.
    take: ({ town }, shift, { note }) =>
      answerReconfirmation(town, shift, 'declined', text(note, 1000) || refuse(400, 'Say why you can’t make it.')),
  },
  request: {
    by: 'manager',
    from: ['reconfirm now', 'overdue'],
    // Unlike a refusal by the worker, a request may go without a note.
    take: ({ town, account }, shift, { note }) => askReconfirmation(town, account.id, shift, text(note, 1000)),
  },
  backup: { by: 'manager', from: ['overdue', 'cannot attend'], take: offerToBackup },
};

const takeReconfirmStep = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, rights } = work;
  // `oneOf` admits only the keys of the table, which is what makes the cast hold.
  const { by, from, take } = steps[oneOf(Object.keys(steps), sent.action, 'Choose an action.')] as Step;
  if (by === 'manager' && !rights.assignShifts) refuse(403, 'Show staffing access is required.');
  checkStillOn(town, show.id);
  // Looks the shift up in the current list, so one that was cancelled or has ended in the meantime
  // gets a 409 instead of being changed.
  const { shift, status } =
    reconfirmationsOn(town, show.id).find(({ shift }) => shift.id === sent.id) ??
    refuse(409, 'This shift is no longer confirmed.');
  // No right replaces being the worker: a manager cannot confirm or decline for somebody else.
  if (by === 'worker' && shift.account !== account.id) refuse(403, 'Only the worker answers for this shift.');
  checkReconfirmation(shift, sent);
  // Checked after the revisions, so that a page showing old data fails on that first.
  if (!from.includes(status)) refuse(409, `This shift reads “${status}”, so that cannot be done.`);
  take(work, shift, sent);
};

export const routes = toolRoutes('/show/:id/reconfirm', {
  // `view` is enough to open the page, because ordinary workers answer here. The filter on the
  // rows then limits them to their own shifts.
  open: (call) => workOn(call, 'view'),
  // The `manage` that is sent means the right to assign shifts. Someone who has only the `manage`
  // right sees all the rows, but no members, no backups and no reasons of others.
  read: ({ town, account, show, rights: { manage, assignShifts } }): ReconfirmationView => ({
    title: show.title,
    manage: assignShifts,
    members: assignShifts ? crewPeople(town) : [],
    rows: reconfirmationsOn(town, show.id)
      .filter(({ shift }) => manage || assignShifts || shift.account === account.id)
      .map(({ shift, status, due }) => {
        // The row carries two revisions, the shift's own and that of its reconfirmation, and the
        // second is 0 until there is one.
        const { id, revision, reconfirmation, terms } = shift;
        const mine = shift.account === account.id;
        return {
          id,
          revision,
          status,
          due,
          mine,
          role: terms.role,
          date: terms.date,
          call: terms.call,
          owner: personName(town, shift.account),
          venue: terms.location || (show.venue ?? ''),
          reconfirmRevision: reconfirmation?.revision ?? 0,
          // Only those who staff the show can see a worker's reason and the backups.
          note: mine || assignShifts ? (reconfirmation?.note ?? '') : '',
          backups: assignShifts ? shift.backups : [],
        };
      }),
  }),
  write: takeReconfirmStep,
});
