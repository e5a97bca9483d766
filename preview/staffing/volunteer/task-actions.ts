/** The actions of a volunteer and their lead on the task page. */

import type { TaskProof } from '../../../site/records/volunteer-records.ts';
import { addEvidence } from '../../book/participation/ledger.ts';
import { awardSticker } from '../../book/stickers.ts';
import { personName } from '../../crew/crew-members.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, ownedBy, refuse, text } from '../../server/http.ts';
import { plainPicture } from '../../server/plain-picture.ts';
import { keepPrivateFile } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { askForRelease, makeMove } from '../shifts/moves.ts';
import {
  changeShift,
  checkShift,
  isCovered,
  isHeld,
  isOff,
  leadsOf,
  openProposal,
  type Shift,
  tellOfShift,
} from '../shifts/shifts.ts';
import { streetActions } from './street-routes.ts';
import { hasStarted, openVolunteerWork, volunteerHref, volunteerWorkOf } from './volunteer-tasks.ts';

/**
 * Everything one action needs to know. The handlers pass it on whole to the shared checks and
 * message helpers.
 */
export interface Turn {
  town: Town;
  shift: Shift;
  /** The account that acts. */
  actor: string;
  /**
   * Raw input from the request, so each handler checks or converts a field before storing it.
   */
  sent: Record<string, unknown>;
}

export const volunteerSticker = 'verified-volunteer';

/** The worker's reservations that could pay for this task. */
export const fittingReservations = (town: Town, { id, account = '', terms }: Shift) => {
  // Collects the reservations linked to other tasks that are still held or covered. This task's
  // own link is left out, so its present reservation can be chosen again. A link on a task that is
  // neither held nor covered no longer blocks the reservation.
  const used = [...town.volunteerTasks].flatMap(([shift, { reservation }]) => {
    const other = town.shifts.get(shift);
    return other && shift !== id && (isHeld(other) || isCovered(other)) ? [reservation] : [];
  });
  // When the terms name no reward, any confirmed or redeemed reservation of the worker fits.
  const wanted = terms.preparation?.benefitRewardId;
  return ownedBy(town.reservations, account).filter(
    (held) =>
      (!wanted || held.reward === wanted) && ['confirmed', 'redeemed'].includes(held.state) && !used.includes(held.id),
  );
};

/**
 * Only the boolean true counts; the string true is refused.
 */
const confirmed = ({ sent }: Turn): void => void (sent.confirm === true || refuse(400, 'Tick the box to confirm.'));

/**
 * The message goes to the other side: the worker's news reaches the leads with the worker's name
 * in front, and anybody else's news reaches the worker as written.
 */
const tellOther = ({ town, shift, actor }: Turn, news: string): void => {
  const isWorker = actor === shift.account;
  const words = isWorker ? `${personName(town, actor)} ${news}` : news;
  tellOfShift(town, shift, isWorker ? leadsOf(town, shift) : [shift.account], actor, words, {
    href: volunteerHref(shift),
  });
};

/**
 * Arrival and every change to a report pass through here. The status is tested first, so a
 * completed task is refused with its status even if its show is cancelled.
 */
const checkUnderWay = ({ town, shift }: Turn): void => {
  if (!['confirmed', 'attended'].includes(shift.status)) refuse(409, `This task is ${shift.status}.`);
  if (isOff(town, shift.show)) refuse(409, 'This show is cancelled. Contact the supervisor.');
  if (!hasStarted(town, shift)) refuse(409, 'This task has not started yet.');
};

/**
 * Applied on arrival and on final submission, but not when a draft is saved.
 */
const checkAgreed = ({ town, shift }: Turn): void =>
  void (openProposal(town, shift) && refuse(409, 'New terms were proposed. Review your agreement first.'));

/** The report, if its worker may change it. A new one is only stored by `keep`. */
const editedReport = (turn: Turn) => {
  checkUnderWay(turn);
  const report = volunteerWorkOf(turn.town, turn.shift).report ?? {
    status: 'draft',
    submittedAt: '',
    notes: '',
    count: null,
    response: '',
    files: [],
    revision: 0,
  };
  // Only a draft or a report with requested changes can be edited. A submitted one is locked until
  // its review.
  if (['submitted', 'approved'].includes(report.status)) refuse(409, `This report is ${report.status} already.`);
  // Builds on the report as it was read above, so call it once per turn: a second call would start
  // from the old copy and lose the first change.
  const keep = (changes: Partial<typeof report>) => {
    openVolunteerWork(turn.town, turn.shift).report = { ...report, ...changes, revision: report.revision + 1 };
  };
  return { report, keep };
};

const checkReport = ({ sent }: Turn, revision: number): void =>
  checkRevision(sent.submissionRevision, revision, 'The completion report changed since u opened it.');

/**
 * An empty field gives null, which differs from a count of 0. The pattern admits up to seven
 * digits and the second test sets the limit: 1000000 passes, while 1000001, -1 and 1.5 are
 * refused.
 */
const countFrom = (sent: unknown): number | null => {
  if (sent === undefined || sent === null || sent === '') return null;
  return /^\d{1,7}$/.test(String(sent)) && Number(sent) <= 1_000_000
    ? Number(sent)
    : refuse(400, 'The count is a whole number from 0 to 1,000,000.');
};

/**
 * The first element says who may act and is enforced by actOnTask before the second one runs.
 */
type Action = [by: 'worker' | 'manager' | 'either', make: (turn: Turn) => unknown];

const actions: Record<string, Action> = {
  arrival: [
    'worker',
    (turn) => {
      // All three checks come before the move, so a refused arrival leaves the shift as it was.
      for (const check of [confirmed, checkUnderWay, checkAgreed]) check(turn);
      makeMove(turn.town, turn.actor, turn.shift, 'arrive', { note: 'Checked in for the task' });
    },
  ],
  submission: [
    'worker',
    (turn) => {
      const { report, keep } = editedReport(turn);
      checkReport(turn, report.revision);
      const written = { notes: text(turn.sent.notes, 2500), count: countFrom(turn.sent.count) };
      // Saving a draft ends here, without the check for new terms or the need for notes.
      if (turn.sent.submit !== true) return keep(written);
      checkAgreed(turn);
      if (!written.notes) refuse(400, 'Write what u completed before submitting.');
      // The earlier response is cleared, because the worker has now answered it and the report
      // waits for a new review.
      keep({ ...written, status: 'submitted', submittedAt: turn.town.clock.stamp(), response: '' });
      tellOther(turn, 'submitted a completion');
    },
  ],
  proof: [
    'worker',
    async (turn) => {
      const { town, actor } = turn;
      const sent: Sent<TaskProof> = turn.sent;
      if (sent.permittedPhoto !== true || sent.noBystanders !== true) refuse(400, 'Tick both boxes about the photo.');
      const bytes = await plainPicture(sent.base64, 1600);
      // Read only after the picture is ready. During that wait another request may have changed
      // the report, and an older copy would overwrite its changes.
      const { report, keep } = editedReport(turn);
      if (report.files.length >= 6) refuse(400, 'Six photos are the most. Notes are enough.');
      const name = text(sent.name, 255) || 'proof';
      // The file is stored last, once the report is known to be editable and to hold at most five
      // photos. The report keeps only the id.
      keep({ files: [...report.files, keepPrivateFile(town, { account: actor, bytes, name })] });
    },
  ],
  remove_proof: [
    'worker',
    (turn) => {
      confirmed(turn);
      const { report, keep } = editedReport(turn);
      // The id must be on this report before anything is deleted, so a request cannot remove a
      // private file that belongs elsewhere.
      const id = report.files.find((file) => file === turn.sent.fileId) ?? refuse(404, 'This photo is no longer here.');
      turn.town.privateFiles.delete(id);
      keep({ files: report.files.filter((file) => file !== id) });
    },
  ],
  review: [
    'manager',
    (turn) => {
      const { town, shift, actor, sent } = turn;
      const work = openVolunteerWork(town, shift);
      const report = work.report?.status === 'submitted' ? work.report : refuse(409, 'No completion waits for review.');
      // Holds even for a worker who also manages the show.
      if (actor === shift.account) refuse(403, 'Somebody else must verify your own work.');
      checkReport(turn, report.revision);
      confirmed(turn);
      const approves = oneOf(['approve', 'changes_requested'], sent.decision, 'Choose the decision.') === 'approve';
      // Required for both decisions. With an approval, this text also becomes the evidence of the
      // credit.
      const response = text(sent.response, 2000) || refuse(400, 'Write what u verified, or what must be corrected.');
      // The lead may have marked the shift done on its own page meanwhile.
      if (approves && shift.status !== 'completed')
        makeMove(town, actor, shift, 'complete', { note: 'Volunteer work verified' });
      else if (!approves && !isHeld(shift))
        refuse(409, `This task is ${shift.status}, so its report can no longer be updated.`);
      // Comes after the shift's move, so if completing is refused the report still waits for
      // review. The raised revision makes pages opened earlier out of date.
      Object.assign(report, {
        status: approves ? 'approved' : 'changes_requested',
        response,
        revision: report.revision + 1,
      });
      if (!approves) return tellOther(turn, 'Your completion needs an update');
      const about = {
        account: shift.account,
        show: shift.show,
        observedAt: shift.terms.date,
        by: actor,
        evidence: response,
      };
      // The id is kept on the task because the sticker action finds the credit through it.
      work.credit = addEvidence(town, {
        ...about,
        type: 'volunteered',
        status: 'accepted',
        source: 'Task verified by the lead',
      }).record.id;
    },
  ],
  sticker: [
    'worker',
    (turn) => {
      const { town, shift, actor } = turn;
      confirmed(turn);
      const credit = town.participation.get(volunteerWorkOf(town, shift).credit ?? '');
      // The record is looked up afresh, so a credit that is no longer accepted earns no sticker.
      // It must also belong to the person who asks.
      if (credit?.status !== 'accepted' || credit.account !== actor)
        return refuse(409, 'This work has no verified credit.');
      awardSticker(town, { account: actor, sticker: volunteerSticker, by: credit.by ?? actor });
    },
  ],
  benefit: [
    'manager',
    (turn) => {
      const { town, shift, sent } = turn;
      // The list is computed again when the choice arrives, so a reservation linked to another
      // active task in the meantime is no longer found.
      const held = fittingReservations(town, shift).find(({ id }) => id === sent.reservationId);
      if (shift.terms.compensation !== 'benefit' || !held)
        return refuse(400, 'Choose a confirmed reservation of this worker.');
      // From now on the same reservation is withheld from other tasks while this one is held or
      // covered.
      openVolunteerWork(town, shift).reservation = held.id;
      changeShift(town, shift);
      tellOther(turn, 'Your benefit reservation was linked');
    },
  ],
  cancel: [
    'worker',
    (turn) => {
      confirmed(turn);
      askForRelease(turn.town, turn.shift, text(turn.sent.reason, 1000), volunteerHref(turn.shift));
    },
  ],
  release: [
    'manager',
    ({ town, shift, actor, sent }) => {
      // The second half of cancel: the worker's request must be on the shift, and the worker must
      // still hold it.
      if (!shift.release || !isHeld(shift)) refuse(409, 'Nobody has asked to be released.');
      makeMove(town, actor, shift, 'cancel', {
        note: text(sent.reason, 1000) || refuse(400, 'Write the release decision.'),
      });
      // Open work reopens its places by its own rule; other places are reopened here.
      const isOpenWork = [...town.applications.values()].some(({ shiftId }) => shiftId === shift.id);
      // Runs after the cancel move, which frees the place. Nothing is reopened for a cancelled
      // show.
      if (!isOpenWork && !isOff(town, shift.show)) makeMove(town, actor, shift, 'reopen');
    },
  ],
  street_ack: ['worker', streetActions.ack],
  street_stop: ['either', streetActions.stop],
  street_plan: ['manager', streetActions.plan],
  street_replace: ['manager', streetActions.replace],
  street_handoff: ['manager', streetActions.handoff],
};

/** Takes an action as the shift's worker or, with `manages`, as somebody who staffs its show. */
export const actOnTask = (turn: Turn, action: string, manages: boolean): unknown => {
  // The name comes from the request, so only the table's own keys count; a name such as
  // constructor would otherwise find an inherited property.
  const [by, make] = (Object.hasOwn(actions, action) && actions[action]) || refuse(404, 'There is no such action.');
  if (by === 'worker' && turn.actor !== turn.shift.account) refuse(403, 'Only the volunteer can do this.');
  if (by === 'manager' && !manages) refuse(403, 'Show staffing access is required.');
  // Comes after the permission checks and before the handler, so an action based on an outdated
  // shift changes nothing.
  checkShift(turn.shift, turn.sent.revision);
  // The proof handler is asynchronous, so a caller has to await the result to learn of its
  // refusals.
  return make(turn);
};
