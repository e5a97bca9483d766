/**
 * The steps of members and staff on applications. Also updates applications when their shift changes or time runs out.
 */
import { path } from '../../../site/kit/answers.ts';
import type { OpportunityAction } from '../../../site/records/open-work-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { hour } from '../../server/clock.ts';
import { checkRevision, keyOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { checkSchedule } from '../schedule-check.ts';
import { agreeTo, askForRelease, makeMove } from '../shifts/moves.ts';
import { draftShift, sendShift } from '../shifts/offers.ts';
import { withDirections } from '../shifts/private-terms.ts';
import { fellThrough, isHeld, isLive, isOff, leadsOf, type Shift, staffsShow, tellOfShift } from '../shifts/shifts.ts';
import {
  type Application,
  applicationsTo,
  isEligible,
  isInAudience,
  isOpen,
  moveApplication,
  type Opening,
  placesLeft,
  stands,
  tellOfOpening,
  unmetBy,
} from './openings.ts';

/**
 * Each field may be missing in what the client sent, so every step has to check the ones it relies
 * on.
 */
type Sent = Partial<OpportunityAction>;

/** The response window, capped at the application deadline while that lies ahead. */
const replyBy = (town: Town, { responseHours, responseDeadline, commitment }: Opening): string => {
  const cap = responseDeadline > town.clock.stamp() ? responseDeadline : commitment.endsAt;
  // Stamps sort as text in order of time, so the first is the earlier one. With a window of 48
  // hours and a deadline in 24, the reply is due in 24 hours. If the deadline has passed and the
  // work ends in 10 hours, it is due in 10.
  return [town.clock.stamp(responseHours * hour), cap].sort()[0] as string;
};

/**
 * Prepares the shift for both ways to a place: `take` agrees to it for the member at once,
 * `approve` sends it as an offer. A contact whose account no longer exists is left blank.
 */
const shiftFor = (town: Town, by: string, opening: Opening, account: string): Shift => {
  const { id, show, title, commitment, privateDirections } = opening;
  const terms = {
    ...withDirections(commitment, privateDirections),
    contactId: town.accounts.has(commitment.contactId) ? commitment.contactId : '',
    responseUntil: replyBy(town, opening),
  };
  return draftShift(town, by, { show, account, opening: id, title, terms, applied: true });
};

/* ---- Automatic changes ---- */

const followShift = (town: Town, opening: Opening, application: Application): void => {
  // `state` keeps the value from the start, while `application.state` is read again after the
  // moves made here. One run can therefore take several steps, such as from `offered` to
  // `accepted` and on to `cancel_requested`.
  const { state, shiftId, account } = application;
  const shift = town.shifts.get(shiftId ?? '');
  // When the account is gone and there is no shift to follow, this ends the application, which
  // would otherwise go on standing for nobody.
  if (!town.accounts.has(account) && !shift && stands(application)) moveApplication(town, application, 'withdrawn');
  if (!shift || !['offered', 'accepted', 'cancel_requested', 'release_review'].includes(state)) return;
  // An expired offer was sent again.
  if (state === 'release_review' && isLive(shift)) moveApplication(town, application, 'offered');
  if (shift.status === 'completed') moveApplication(town, application, 'fulfilled');
  else if (application.state === 'offered' && isHeld(shift)) moveApplication(town, application, 'accepted');
  const { release } = shift;
  // Works in both directions: a release request moves an accepted application to
  // `cancel_requested`, and when the request is gone from a shift that is still held, the
  // application returns to `accepted`.
  if (isHeld(shift) && application.state === (release ? 'accepted' : 'cancel_requested'))
    moveApplication(town, application, release ? 'cancel_requested' : 'accepted', { reason: release?.reason });
  if (!fellThrough(shift)) return;
  // A place that already went to somebody else is not free again. Otherwise it is released, except
  // that under the `manual` rule staff look at it first, unless the member's release was already
  // being handled. The check for `release_review` keeps the leads from being told again on each
  // run.
  if (town.shifts.get(shift.next ?? '')?.account) moveApplication(town, application, 'reassigned');
  else if (opening.releaseRule !== 'manual' || state === 'cancel_requested')
    moveApplication(town, application, 'released');
  else if (state !== 'release_review') {
    moveApplication(town, application, 'release_review');
    tellOfOpening(town, opening, leadsOf(town, opening), 'A freed place waits for review');
  }
};

/** Ends expired holds. If the opening's rule says so, offers freed places to the next people. */
export const settlePlaces = (town: Town, opening: Opening): void => {
  const all = applicationsTo(town, opening);
  // A cancelled show may be put on again, so it keeps its held places.
  const keepsHolds = isOpen(town, opening) || isOff(town, opening.show);
  // This pass has to finish before the next one: places freed by ended shifts and expired holds
  // can then go to the waitlist in the same run.
  for (const application of all) {
    followShift(town, opening, application);
    const { state, responseUntil = '', account } = application;
    // A hold ends at the very moment in `responseUntil`, and earlier if the opening closes for a
    // reason other than a cancelled show.
    if (state !== 'held' || (responseUntil > town.clock.stamp() && keepsHolds)) continue;
    moveApplication(town, application, 'expired');
    tellOfOpening(town, opening, [account], 'Your held place ran out');
  }
  for (const next of opening.releaseRule === 'next_waitlist' && isOpen(town, opening) ? all : []) {
    // The free places are counted again for each person, since every new hold takes one. With one
    // place and three people waiting, the first who is eligible gets it and the others stay on the
    // waitlist. Somebody not eligible is passed over but keeps the entry.
    if (next.state !== 'waitlisted' || !placesLeft(town, opening) || !isEligible(town, next.account, opening)) continue;
    moveApplication(town, next, 'held', { responseUntil: replyBy(town, opening) });
    tellOfOpening(town, opening, [next.account], 'A place is held for u');
  }
  const full = placesLeft(town, opening) === 0;
  // The revision rises when `full` flips, so a member who still sees the old state is stopped by
  // `checkRevision` in `checkTaking`. Runs that change nothing leave it alone, so open pages stay
  // valid.
  if (full !== opening.full) Object.assign(opening, { full, revision: opening.revision + 1 });
};

export const due = (town: Town): void => {
  // The set settles an opening once, however many applications it has. Openings without
  // applications are not visited.
  for (const id of new Set([...town.applications.values()].map(({ opening }) => opening))) {
    const opening = town.openings.get(id);
    if (opening) settlePlaces(town, opening);
  }
};

/* ---- Steps of the member ---- */

const checkTaking = (town: Town, account: Account, opening: Opening, sent: Sent): Application['answers'] => {
  const { commitment, questions, show } = opening;
  if (!isOpen(town, opening)) refuse(409, 'This opportunity is closed or its response window ended.');
  if (!isInAudience(town, account, opening)) refuse(403, 'This opportunity is not offered to your account.');
  // Compared before the general revision, so that somebody who read older terms is told about the
  // terms and not just that something changed.
  checkRevision(sent.termsRevision, opening.termsRevision, 'The terms changed since u opened this.');
  const news = opening.full ? 'The last place has just been taken.' : 'This opportunity changed since u opened it.';
  checkRevision(sent.revision, opening.revision, news);
  // Gives pairs of question id and answer. An empty answer to an optional question is left out; to
  // a required one, it refuses the whole request.
  const answers = questions.flatMap(({ id, label, required }) => {
    const answer = text(sent.answers?.[id], 2000);
    return answer ? [[id, answer]] : required ? refuse(400, `Answer the question “${label}”.`) : [];
  });
  if (commitment.preparation && sent.requirementsConfirmed !== true)
    refuse(400, 'Confirm u reviewed the age, physical/accessibility requirements, training and breaks.');
  if (sent.confirmProfile !== true) refuse(400, 'Confirm that your current profile may be used.');
  if (sent.acceptTerms !== true) refuse(400, 'Confirm u reviewed the compensation, hours, duties and requirements.');
  // A claim gives the place at once, so unmet requirements stop it here. With the other method,
  // the member may still apply and staff decide.
  const unmet = opening.method === 'claim' ? unmetBy(town, account.id, opening) : [];
  if (unmet.length) refuse(409, unmet.join(' '));
  checkSchedule(town, account.id, { show, terms: commitment }, sent.scheduleAck);
  return Object.fromEntries(answers);
};

const take = (town: Town, account: Account, opening: Opening, sent: Sent): void => {
  const key = keyOf(account.id, opening.id);
  const before = town.applications.get(key);
  const isHeldForThem = before?.state === 'held';
  if (sent.action !== (opening.method === 'claim' ? 'claim' : 'apply'))
    refuse(409, 'Places are allocated differently now.');
  // A held place is a standing application too, but its holder must be able to come back and take
  // it.
  if (stands(before) && !isHeldForThem) refuse(409, 'U already have an application here.');
  const answers = checkTaking(town, account, opening, sent);
  // The member's own hold already uses a place, so `placesLeft` may be 0 for the very person it is
  // kept for.
  const hasPlace = isHeldForThem || placesLeft(town, opening) > 0;
  if (!hasPlace && !opening.waitlist) refuse(409, 'All places are taken.');
  const shift = hasPlace && opening.method === 'claim' ? shiftFor(town, opening.by, opening, account.id) : undefined;

  // Somebody who applied before keeps the same record with its id and history, and the revision
  // goes on from there.
  const application = before ?? {
    id: crypto.randomUUID(),
    opening: opening.id,
    account: account.id,
    history: [],
    revision: 0,
  };
  const state = shift ? 'accepted' : hasPlace ? 'applied' : 'waitlisted';
  // Passing `reason` and `shiftId` even when undefined clears what an earlier, ended application
  // left in the record.
  moveApplication(town, application as Application, state, { answers, shiftId: shift?.id, reason: undefined });
  // Members who apply again go to the end of the waitlist, so delete the old entry first.
  if (!isHeldForThem) town.applications.delete(key);
  // Setting an existing key in a map keeps its position, so a member who takes a held place does
  // not move in the order.
  town.applications.set(key, application as Application);
  const name = personName(town, account.id);
  const leads = leadsOf(town, opening);
  if (shift) {
    // Claiming counts as agreeing to the terms, which `checkTaking` has compared with the current
    // ones. The shift still waits for staff to confirm it.
    town.shifts.set(shift.id, agreeTo(town, shift, shift.version, shift.terms));
    tellOfShift(town, shift, leads, account.id, `${name} claimed a place and waits for confirmation`);
  } else tellOfOpening(town, opening, leads, `${name} ${hasPlace ? 'applied' : 'joined the waitlist'}`, account.id);
};

const withdraw = (town: Town, opening: Opening, application: Application, said: unknown): void => {
  const { state, account, shiftId } = application;
  if (!['applied', 'waitlisted', 'held', 'offered', 'accepted'].includes(state))
    refuse(409, 'This application can no longer be withdrawn.');
  const shift = town.shifts.get(shiftId ?? '');
  if (!shift) return void moveApplication(town, application, 'withdrawn');
  const reason = text(said, 2000) || refuse(400, 'Give the reason for the release request.');
  // An unanswered offer can be declined at once, but an agreed shift needs staff to release it.
  // The application's state is not changed here; `settlePlaces` at the end of `act` takes it over
  // from the shift.
  if (shift.status === 'offered') makeMove(town, account, shift, 'decline', { note: reason });
  else askForRelease(town, shift, reason, path`#/work/opportunities/${opening.id}`);
  // Stored here because the later move to `released` in `followShift` passes no reason.
  application.reason = reason;
};

/* ---- Steps of the staff ---- */

const decisions = {
  approve(town: Town, by: string, opening: Opening, application: Application, sent: Sent): void {
    checkRevision(sent.termsRevision, opening.termsRevision, 'The terms changed since u opened this.');
    // Changed terms may still need an admin to publish them.
    if (opening.state === 'draft' || !opening.announced)
      refuse(409, 'Publish this opportunity before allocating its places.');
    if (!placesLeft(town, opening)) refuse(409, 'All places are taken. Release one, or add places.');
    const shift = shiftFor(town, by, opening, application.account);
    // Checked before `sendShift`, so a clash in the member's schedule is reported to staff before
    // any offer goes out.
    checkSchedule(town, application.account, shift, sent.scheduleAck);
    const { id, terms } = sendShift(town, shift);
    // Takes the deadline from the terms that were sent, so the application and its shift run out
    // at the same time.
    moveApplication(town, application, 'offered', { shiftId: id, responseUntil: terms.responseUntil });
  },
  decline(town: Town, by: string, opening: Opening, application: Application, sent: Sent): void {
    const reason = text(sent.reason, 2000) || refuse(400, 'Give the private reason.');
    // The reason is kept with the application, while the message to the member leaves it out.
    moveApplication(town, application, 'declined', { reason });
    tellOfOpening(town, opening, [application.account], 'Your application was not taken this time', by);
  },
  release(town: Town, by: string, opening: Opening, application: Application, sent: Sent): void {
    const reason = text(sent.reason, 2000) || refuse(400, 'Give the reviewed reason.');
    const shift = town.shifts.get(application.shiftId ?? '');
    // A shift that still stands must be cancelled, or the member would keep the work. If it
    // already fell through, or there is none, a message is enough.
    if (shift && !fellThrough(shift)) makeMove(town, by, shift, 'cancel', { note: reason });
    else tellOfOpening(town, opening, [application.account], 'Your place was released', by);
    // Moved here and not left to `followShift`, which could put the application back to
    // `release_review` under the `manual` rule. It ignores an application that is already
    // `released`.
    moveApplication(town, application, 'released', { reason });
  },
};

export const act = (town: Town, account: Account, opening: Opening, sent: Sent): void => {
  const { action } = sent;
  const check = (application: Application | undefined): Application => {
    if (!application) return refuse(404, 'There is no such application.');
    checkRevision(sent.applicationRevision, application.revision, 'This application changed since u opened it.');
    return application;
  };
  if (action === 'apply' || action === 'claim') take(town, account, opening, sent);
  else if (action === 'withdraw')
    withdraw(town, opening, check(town.applications.get(keyOf(account.id, opening.id))), sent.reason);
  else if (action && Object.hasOwn(decisions, action)) {
    // Access is checked before the application is looked up, so others cannot find out which ids
    // exist.
    if (!staffsShow(town, account, opening.show))
      refuse(403, 'Show assignment access is required to review applications.');
    // Searches this opening's applications alone, so an id from another opening, or another show,
    // is answered with 404.
    const application = check(applicationsTo(town, opening).find(({ id }) => id === sent.applicationId));
    // Staff can release a place once its shift fell through or the member asked for it. Offered or
    // accepted applications are refused here, as are those that have already ended.
    const from = action === 'release' ? ['release_review', 'cancel_requested'] : ['applied', 'waitlisted'];
    if (!from.includes(application.state))
      refuse(409, `This application is ${application.state.replaceAll('_', ' ')}.`);
    decisions[action](town, account.id, opening, application, sent);
  } else refuse(400, 'Choose an action.');
  // Runs after each successful step and not just on time: it carries changes of the shift over to
  // the application, offers a freed place to the waitlist and updates `full`.
  settlePlaces(town, opening);
};
