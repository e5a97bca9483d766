/** The steps of a photo assignment, from its offer to its delivery. */
import { workedMinutes } from '../../../site/money/shared/payout-terms.ts';
import type { PhotoBrief } from '../../../site/records/photography-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { payoutFrom } from '../../money/payout.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { savePartner } from '../../operations/partners.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { changeRow, fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { moveShift } from '../../staffing/shifts/moves.ts';
import { reviseShift } from '../../staffing/shifts/offers.ts';
import { fellThrough, openProposal } from '../../staffing/shifts/shifts.ts';
import { wantedFrom } from '../../staffing/shifts/terms.ts';
import { neededTime, someone, upTo } from '../media-fields.ts';
import {
  type Assignment,
  accessBasis,
  accessOf,
  assignmentFor,
  noteStep,
  type PhotoFile,
  photoHref,
  photoReviewers,
  photoRights,
} from './assignments.ts';
import { submitBatch } from './batches.ts';

/**
 * Takes a photo assignment from offer through reply, access and delivery, with changed briefs and
 * revoked access on the way. A sent form is turned into a brief and pay terms, from which
 * offerCoverage makes a new partner row. For an existing assignment, takeStep looks the action up
 * in a table, checks the caller's right and both revisions, and then runs the step. An assignment
 * can rest on a partner row or on a crew shift with the same id, so amending and replying handle
 * both.
 */
const offeredIn = (town: Town, { terms }: Sent) => {
  const sent = (terms && typeof terms === 'object' ? terms : {}) as Sent;
  const brief: PhotoBrief = fieldsFrom(sent, {
    shootStart: neededTime,
    shootEnd: neededTime,
    contactId: someone(town),
    area: upTo(300, 'Name the allowed access area.'),
    due: read.needed(read.day, 'Choose the delivery deadline.'),
    restrictions: upTo(1500),
    brief: upTo(3000),
    deliverables: upTo(1500),
    compensation: upTo(1000),
    uses: upTo(1500),
    credit: upTo(500, 'Say how the photographer must be credited.'),
  });
  // Zero minutes is refused here, so payoutHours below is never 0. A shoot of 90 minutes gives
  // 1.5.
  const minutes = workedMinutes(brief.shootStart, brief.shootEnd) || refuse(400, 'The shoot must end after it starts.');
  const payoutBasis = sent.payoutBasis || refuse(400, 'Choose a pay type. Enter 0 for unpaid.');
  return { brief, pay: { payoutBasis, expectedPayout: sent.expectedPayout, payoutHours: minutes / 60 } };
};

const checkDue = ({ show }: ShowAtWork, { due }: PhotoBrief): void => {
  // A deadline on the day of the show itself passes.
  if (due < show.date) refuse(400, 'The delivery deadline cannot be before the show.');
};

/**
 * Keeps the change to the file and its note in the history together, under the account that acts.
 */
const record = (work: ShowAtWork, assignment: Assignment, action: string, changes: Partial<PhotoFile>, note = '') => {
  changeRow(assignment.file, changes);
  noteStep(work.town, assignment, work.account.id, action, note);
};

const tellOf = (work: ShowAtWork, { id }: Assignment, people: string[], news: string): void =>
  tellPeople(work, people, news, photoHref(id));

/** Returns the id of the new assignment. The caller has checked the right to assign. */
export const offerCoverage = (work: ShowAtWork, sent: Sent): string => {
  const { brief: terms, pay } = offeredIn(work.town, sent);
  checkDue(work, terms);
  // With undefined where amend passes the existing partner, this makes a new row, and its id
  // becomes the assignment's id.
  const { id } = savePartner(work, undefined, {
    type: 'photographer',
    status: 'offered',
    owner: sent.owner,
    expires: sent.expires,
    title: upTo(160, 'Name the assignment.')(sent.title),
    due: terms.due,
    brief: terms.brief,
    ...pay,
  });
  // The assignment can be looked up only now that its row exists. Its file holds the full brief,
  // while the row has just the deadline, the brief text and the pay. Brief revisions start at 1
  // and amend raises them by one.
  record(work, assignmentFor(work.town, work.account, id), 'offered', { terms, briefRevision: 1 });
  return id;
};

type Step = (work: ShowAtWork, assignment: Assignment, sent: Sent) => void;

const amend: Step = (work, assignment, sent) => {
  const { town, account, show } = work;
  const { id, file, owner } = assignment;
  const { brief: terms, pay } = offeredIn(town, sent);
  const partner = town.partners.get(id);
  const shift = town.shifts.get(id);
  checkStillOn(town, show.id);
  checkDue(work, terms);
  if (partner) {
    // An expiry that has passed is cleared, or the renewed offer would be out of date at once. One
    // of yesterday becomes empty, one of today stays.
    const expires = partner.expires < town.clock.day() ? '' : partner.expires;
    savePartner(work, partner, { status: 'offered', expires, due: terms.due, brief: terms.brief, ...pay });
  } else if (shift) {
    const { payoutBasis, payoutRate, expectedPayout } = payoutFrom(pay);
    // Pay without a rate is compared by its expected payout. A rate of 0 still counts as a rate,
    // because ?? passes over only null and undefined.
    const isAsPaid =
      payoutBasis === assignment.pay.payoutBasis && (payoutRate ?? expectedPayout) === assignment.pay.payoutRate;
    // The shift is offered again only if the pay differs or the earlier agreement fell through. A
    // new brief at the same pay leaves the shift as it is, and the reply is then tracked by the
    // brief revision alone.
    if (!isAsPaid || fellThrough(shift)) reviseShift(town, account.id, shift, wantedFrom(pay, shift.terms));
  }
  record(work, assignment, 'brief sent', { terms, briefRevision: file.briefRevision + 1 });
  tellOf(work, assignment, [owner], 'a new photo brief waits for your reply');
};

/**
 * Makes the step for either answer: the verb is the move that a shift takes, the status is the
 * word stored on the partner row and in the file.
 */
const reply =
  (verb: 'accept' | 'decline', status: 'accepted' | 'declined'): Step =>
  (work, assignment, sent) => {
    const { town, account, show } = work;
    const { id, file, title, by } = assignment;
    const partner = town.partners.get(id);
    const shift = town.shifts.get(id);
    const note = upTo(1500)(sent.note);
    if (assignment.status !== 'offered') refuse(409, `This offer is ${assignment.status}, so it cannot be answered.`);
    // Asked for accepting only, so an offer can be declined whatever has become of the show.
    if (verb === 'accept') checkStillOn(town, show.id);
    // A partner row takes the answer directly. A shift with an open proposal needs the move for
    // changes, such as accept_changes, and one that is still offered takes the plain verb. In any
    // other state the shift is not moved, as when only the brief of an agreed shift was amended,
    // and the answer stands in the file alone.
    if (partner) changeRow(partner, { status, answer: note });
    else if (shift && openProposal(town, shift)) moveShift(town, account, shift, `${verb}_changes`, { note });
    else if (shift?.status === 'offered') moveShift(town, account, shift, verb, { note });
    // The answer names the brief revision that it was given to, so accepting revision 1 says
    // nothing about revision 2.
    record(work, assignment, status, { answer: { to: file.briefRevision, status } }, note);
    tellOf(work, assignment, photoReviewers(town, show.id, by), `${personName(town, account.id)} ${status} “${title}”`);
  };

const confirm: Step = (work, assignment) => {
  const { town, show } = work;
  checkStillOn(town, show.id);
  if (!assignment.file.terms) refuse(400, 'Prepare the brief first: it names the access area.');
  if (!assignment.accepted) refuse(409, 'The photographer must accept the current brief first.');
  const partner = town.partners.get(assignment.id);
  // A shift, or a partner row in another status, stays as it is; the access is recorded in either
  // case.
  if (partner?.status === 'accepted') changeRow(partner, { status: 'confirmed' });
  const access = { state: 'confirmed', basis: accessBasis(town, assignment) } as const;
  record(work, assignment, 'access confirmed', { access });
  tellOf(work, assignment, [assignment.owner], 'your photo access is confirmed');
};

const revoke: Step = (work, assignment, sent) => {
  if (accessOf(work.town, assignment) !== 'confirmed') refuse(409, 'There is no confirmed access to revoke.');
  const reason = upTo(1500, 'Give the reason for revoking access.')(sent.note);
  const access = { state: 'revoked', basis: accessBasis(work.town, assignment) } as const;
  record(work, assignment, 'access revoked', { access }, reason);
  // Does not go through tellOf, because this notice is urgent and opens the history, where the
  // reason was just noted.
  tellPeople(work, [assignment.owner], 'your photo access was revoked', `${photoHref(assignment.id)}?tab=history`, {
    urgent: true,
  });
};

const deliver: Step = (work, assignment, sent) => {
  if (accessOf(work.town, assignment) !== 'confirmed')
    refuse(409, 'Confirmed current media access is required before assignment delivery.');
  // If the batch is refused, the error ends the step here and no delivery is noted.
  const { version } = submitBatch(work, sent, assignment);
  // Raises the revision, so that a page that failed to redraw cannot deliver the same photos twice.
  record(work, assignment, `batch ${version} delivered`, {});
};

/**
 * Pairs each action with the right that takeStep asks for. The action comes straight from the
 * request, and a Map finds nothing but these entries, whatever is sent.
 */
const steps = new Map<unknown, [who: 'own' | 'assign' | 'review', Step]>([
  ['accept', ['own', reply('accept', 'accepted')]],
  ['decline', ['own', reply('decline', 'declined')]],
  ['confirm', ['review', confirm]],
  ['revoke', ['review', revoke]],
  ['amend', ['assign', amend]],
  ['deliver', ['own', deliver]],
]);

export const takeStep = (work: ShowAtWork, assignment: Assignment, sent: Sent): void => {
  const { town, account, show } = work;
  const [who, step] = steps.get(sent.action) ?? refuse(400, 'Choose an action.');
  // Owning the assignment is not a right on the show, so it is added here under its own name.
  const rights = { ...photoRights(town, account, show.id), own: assignment.owner === account.id };
  if (!rights[who]) refuse(403, 'You cannot take this step on this photo assignment.');
  // Both numbers must be those of the page that the person saw. If the brief is at revision 3 and
  // the page still showed 2, accepting is refused, so nobody agrees to terms that changed
  // meanwhile.
  if (sent.revision !== assignment.revision || sent.briefRevision !== assignment.file.briefRevision)
    refuse(409, 'This assignment changed since you opened it.');
  step(work, assignment, sent);
};
