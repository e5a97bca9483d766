/** A change is previewed, proposed, and then applied or declined by an administrator. */
import { HTTPException } from 'hono/http-exception';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import type {
  ChangeImpact,
  ShowChangePreview,
  ShowChangeProposal,
  ShowFacts,
} from '../../../site/records/operations-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { doubleBookings } from '../../booking/double-bookings.ts';
import { confirmedLineup, offerTo, sameName, unanswered } from '../../booking/offers.ts';
import { isClosedOut } from '../../money/closeouts.ts';
import { lineupNames, setLineup } from '../../production/guide/lineup.ts';
import {
  changeProduction,
  noteActivity,
  producersOf,
  productionOf,
  type ShowAtWork,
} from '../../production/productions.ts';
import { keptRunOfShow, setRunOfShow } from '../../production/run-of-show/run-of-show.ts';
import { createTask, editTask, movedDeadline } from '../../production/tasks/edits.ts';
import { isOpenWork, tasksOn } from '../../production/tasks/tasks.ts';
import { changeRow, fieldsFrom, namedRow, read, rowsOn, type Sent, saveRow } from '../../server/desk-records.ts';
import { digest, oneOf, refuse, texts } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { checkForFeed, checkYear, recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { moveOpenings } from '../../staffing/open-work/posting.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { reviseShift, termsAnew, usualDeadline } from '../../staffing/shifts/offers.ts';
import { changeShift, isLive, isOff, type Shift, shiftsOn, tellOfShift } from '../../staffing/shifts/shifts.ts';
import { completeTerms, differencesOf } from '../../staffing/shifts/terms.ts';
import { bandPeople } from '../cancellation.ts';
import { allOrNothing, shiftOn } from '../desk/desk-shifts.ts';
import { askStaff, deskHref, staffDecided, tellPeople } from '../desk-news.ts';
import { movedTo } from '../moved-shows.ts';
import { isEngaged } from '../partners.ts';
import { checkStillOn, showFactsOf } from '../show-facts.ts';
import { type ChangeWish, canRemind, changeHref, outstandingOf, proposalOf, type ShowChange } from './changes.ts';
import { impactOf, movedRows, movedShow, movedTerms, nextLineup, plannedTerms, toReview } from './impact.ts';

/* ---- Proposing ---- */

const wishFields = {
  date: read.day,
  time: read.time,
  doorsTime: read.time,
  venueId: read.line,
  drop: read.line,
  setStep: read.count,
  setTime: read.time,
  setEnd: read.time,
};

/**
 * Runs for the preview, for the proposal and again when it is applied. In between the date may
 * pass, the show may close, or the venue or set may go, so an earlier pass proves nothing later.
 */
const checkWish = ({ town, show }: ShowAtWork, wish: ChangeWish): void => {
  const { date, venueId, drop, setRow } = wish;
  checkStillOn(town, show.id);
  if (isClosedOut(town, show.id)) refuse(409, 'This show is closed, so it stays as it took place.');
  if (date) checkYear(town, date);
  // The show's present date is accepted even when it is over, so that other facts can still be
  // changed without choosing a new night.
  if (date && date !== show.date && date < town.clock.day())
    refuse(400, 'This date has passed. Choose an upcoming one.');
  if (venueId && !town.venues.has(venueId)) refuse(400, 'This venue is no longer available.');
  // Both lists are searched, because a band may be confirmed without being on the lineup, or the
  // other way round.
  if (drop && ![...confirmedLineup(town, show), ...lineupNames(town, show)].some((name) => sameName(name, drop)))
    refuse(400, `${drop} is not on the lineup.`);
  if (setRow && !keptRunOfShow(town, show.id).rows.some(({ id }) => id === setRow))
    refuse(400, 'This set is no longer in the run of show.');
  const next = movedShow(town, show, wish);
  // Read from the moved listing, so that a new time is checked against the one that stays. Doors
  // at 20:00 with a start at 19:00 are refused, while doors at 22:00 with a start at 01:00 pass.
  const { doorsTime, time } = showFactsOf(town, next);
  // A start before six in the morning belongs to doors of the evening before.
  if ((wish.time || wish.doorsTime) && time >= '06:00' && doorsTime > time)
    refuse(400, 'Doors would open after the show starts. Change both times.');
  if (next.published) checkForFeed(next);
};

const wishFrom = (work: ShowAtWork, sent: Sent): ChangeWish => {
  const { setStep, ...fields } = fieldsFrom(sent, wishFields);
  // The form sends the place of the set in the list, and the wish keeps the id of its row. Places
  // shift when the run of show is edited while a proposal waits. A place past the end gives no row
  // and is refused below.
  const row = setStep === null ? undefined : keptRunOfShow(work.town, work.show.id).rows[setStep];
  // Any of the three set fields asks for a move, and a move needs both a row of the kind `set` and
  // a new start. An end sent alone is refused, not ignored.
  if ((setStep !== null || fields.setTime || fields.setEnd) && !(row?.value.kind === 'set' && fields.setTime))
    refuse(400, 'To move a set, choose it and enter its new start.');
  const wish = { ...fields, setRow: row?.id ?? '' };
  checkWish(work, wish);
  return wish;
};

/**
 * Ties a proposal to what its sender saw. The preview hands this digest out and propose works it
 * out again, so a record that alters the impact or its warnings in between makes the two differ.
 */
const signature = (wish: ChangeWish, impact: ChangeImpact): string => digest([wish, impact]);

/**
 * Moving a set counts as a change although the facts of the show stay equal. A proposal for which
 * this is true needs a reason.
 */
const changesNothing = ({ old, next, set }: ChangeImpact): boolean => !set && digest(old) === digest(next);

/**
 * Adds the warnings that are not stored with the change: each reader may know of different shows, and the set times are
 * public until it is applied.
 */
const withWarnings = (work: ShowAtWork, { drop }: ChangeWish, impact: ChangeImpact): ChangeImpact => {
  const { old, next, scheduleWarnings } = impact;
  // Other bookings of the bands matter on a new date. The dropped band is passed along because it
  // will not play that night.
  const clashes = old.date === next.date ? [] : doubleBookings(work, next.date, drop);
  const warnings = clashes.map((clash) => `${clash} that day. Ask them before u move this one.`);
  if (work.show.publicSchedule?.approvedAt && !changesNothing(impact))
    warnings.push('The public set times come off the show’s page. Publish them again with “Edit show”.');
  // Returns a copy, so that propose can sign the impact with these warnings and still save the one
  // without them.
  return { ...impact, scheduleWarnings: [...warnings, ...scheduleWarnings] };
};

/**
 * Nothing is saved here. The signature must cover the impact with its added warnings, exactly as
 * propose builds it, or no proposal would be accepted.
 */
export const previewChange = (work: ShowAtWork, sent: Sent): ChangeImpact & ShowChangePreview => {
  const wish = wishFrom(work, sent);
  const impact = withWarnings(work, wish, impactOf(work.town, work.show, wish));
  return { ...impact, ...toReview(work.town, work.show, impact), reviewRevision: signature(wish, impact) };
};

const propose = (work: ShowAtWork, sent: Sent): ShowChange => {
  const { town, account, show } = work;
  const wish = wishFrom(work, sent);
  const reason = read.text(sent.reason);
  const impact = impactOf(town, show, wish);
  // Everything is worked out again from the fields that were sent, and the digest alone is taken
  // from the preview. Whoever proposes has therefore seen the impact as it is now.
  if (sent.reviewRevision !== signature(wish, withWarnings(work, wish, impact)))
    refuse(409, 'The show or its records changed since this preview. Preview it again.');
  if (changesNothing(impact) && !reason) refuse(400, 'Change something, or give the reason for this proposal.');
  // A repeat is the same wish with the same reason, and is refused while the first one waits. Once
  // that is decided it may be proposed again, and another reason makes it another proposal.
  const asked = digest([wish, reason]);
  if (
    rowsOn(town.showChanges, show.id).some(
      (one) => one.status === 'proposed' && digest([one.wish, one.reason]) === asked,
    )
  )
    refuse(409, 'This change is already waiting for review.');
  noteActivity(town, show.id, account.id, 'Show change proposed');
  askStaff(work, 'a show change waits for review', 'changes');
  // The impact is saved without the reader's own warnings. The recipients stay empty until the
  // change is applied, so changeNoticesFor shows nobody a change that is merely proposed.
  return saveRow(town.showChanges, show.id, undefined, {
    ...impact,
    wish,
    reason,
    by: account.id,
    status: 'proposed',
    decision: '',
    created: town.clock.stamp(),
    recipients: [],
    seenBy: [],
    work: [],
  });
};

/* ---- Applying ---- */

const isOvertaken = ({ town, show }: ShowAtWork, { old, next, wish }: ShowChange): boolean =>
  digest(old) !== digest(showFactsOf(town, show)) || next.lineup !== nextLineup(town, show, wish).join(' / ');

/**
 * moveShiftWith sets these terms to fixed values itself, so they can differ even when the hours
 * and the place are back to what was agreed. They must not keep a pending version alive.
 */
const notAgreed = ['startFold', 'endFold', 'responseUntil'];

/** An accepted shift gets a new version to accept. An open place or an unanswered offer simply takes the new times. */
const moveShiftWith = ({ town, account }: ShowAtWork, shift: Shift, { old, next }: ChangeImpact): void => {
  // Starting from the pending terms lets two moves add up: agreed at 18:00 and pending at 19:00,
  // another hour makes 20:00. From the agreed terms it would be 19:00 again.
  const planned = plannedTerms(shift);
  // The order matters, because later entries win: the moved date and hours replace those of the
  // planned terms, and the fixed values below replace both.
  const wanted = {
    ...termsAnew(town, planned),
    ...movedTerms(planned, old, next),
    startFold: 'earlier',
    endFold: 'later',
    responseUntil: '',
  } as const;
  const whole = completeTerms(town, shift.show, wanted, shift.terms);
  // The show is back at the agreed terms, so there is nothing left to accept.
  if (shift.pending && differencesOf(shift.terms, whole).every((name) => notAgreed.includes(name)))
    return void makeMove(town, account.id, shift, 'withdraw_changes');
  // From here on the shift is an offer without an answer. Its terms can be replaced directly, as
  // nobody has agreed to them yet.
  if (shift.status !== 'offered') return void reviseShift(town, account.id, shift, wanted);
  // The time to answer is worked out from the moved terms, since the old deadline belonged to the
  // old night.
  const moved = { ...whole, responseUntil: usualDeadline(town, whole) };
  // `lastVersion` is raised on the shift and used as the new version in one step, so a number is
  // not given out twice. Pending terms are cleared because the new ones already include them.
  changeShift(town, shift, { terms: moved, version: ++shift.lastVersion, pending: undefined });
  tellOfShift(town, shift, [shift.account], account.id, 'Shift offer updated');
};

/** Everybody else who is on the show, or was asked to be. */
const othersOn = ({ town, account, show: { id } }: ShowAtWork): string[] => {
  const people = [
    ...shiftsOn(town, id).flatMap((shift) => (isLive(shift) && shift.account) || []),
    ...rowsOn(town.partners, id).flatMap((one) => (isEngaged(one) || one.status === 'offered' ? one.owner : [])),
    ...tasksOn(town, id).flatMap((task) => (isOpenWork(task) ? task.assignee : [])),
    ...bandPeople(town, id),
    ...producersOf(town, id),
  ];
  // Somebody with two shifts, or who works and also plays, is told once. Whoever makes the change
  // is left out, and so are ids without an account. Inside this filter `id` is a person, not the
  // show.
  return [...new Set(people)].filter((id) => id !== account.id && town.accounts.has(id));
};

/**
 * Facts that stay the same give no part, and the empty parts are filtered out. Dropping the last
 * band reads "lineup now open". A change with nothing but a reason gives an empty text.
 */
const factsNow = ({ old, next, set }: ChangeImpact): string =>
  [
    ...movedTo(old, next),
    old.lineup !== next.lineup && `lineup now ${next.lineup || 'open'}`,
    set && `${set.entry.activity} ${clockText(set.start)}`,
  ]
    .filter(Boolean)
    .join(', ');

const askToAcknowledge = (work: ShowAtWork, change: ShowChange): void => {
  const facts = factsNow(change);
  // The colon belongs to the facts, so without any the message reads "the show changed. Review and
  // acknowledge it".
  const news = `the show changed${facts && `: ${facts}`}. Review and acknowledge it`;
  tellPeople(work, change.recipients, news, changeHref(change), { urgent: true });
};

/** Names the band members who were already notified, so that nobody tells them twice. */
const toldAlready = ({ town, show }: ShowAtWork, { recipients }: ShowChange): string => {
  const inBands = bandPeople(town, show.id);
  // Starts from the recipients, so a band member who applied the change is not named as told:
  // othersOn has already left them out.
  const names = recipients.flatMap((id) => {
    const account = inBands.includes(id) && town.accounts.get(id);
    return account ? cardOf(town, account).display_name : [];
  });
  return names.length
    ? `The site has told ${names.join(', ')}. Under the show’s Changes u can see who has acknowledged it. Still to be told: the venue, and any band with nobody on the site.`
    : 'Nobody from the bands could be told here.';
};

/** Tasks for the lead, for everything that the site cannot do by itself. */
const followUps = (work: ShowAtWork, change: ShowChange): ShowChange['work'] => {
  const { town, account, show } = work;
  // The first producer gets the tasks. If the show has none, they are created with an empty
  // assignee.
  const [assignee = ''] = producersOf(town, show.id);
  // Moving a set alone leaves the facts equal, so it asks for no ticket update. It still makes the
  // task to tell the bands and the venue.
  const isPublic = show.published && digest(change.old) !== digest(change.next);
  const wanted = [
    !changesNothing(change) && {
      title: 'Tell the bands and the venue of the change',
      brief: `${change.reason}\n\n${toldAlready(work, change)}`,
    },
    isPublic && { title: 'Update Ticket Tailor and distributed promo', brief: change.reason },
  ];
  return wanted
    .filter((task) => task !== false)
    .map((task) => {
      const given = { ...task, show: show.id, due: town.clock.day(1), assignee };
      // The change keeps the id and title of each task, so that its page can list the work that
      // came from it.
      return { id: createTask(town, account.id, given).id, label: task.title };
    });
};

/** Moves the approved date and the open roles. Venue confirmations and vendor arrivals were for the old night. */
const followFacts = ({ town, account, show, production }: ShowAtWork, old: ShowFacts, next: ShowFacts): void => {
  const { dateRequest, checks } = production;
  // Open roles are moved by the same movedTerms as the shifts, so a role and a shift with equal
  // hours still match afterwards. This also runs when the start alone moves.
  moveOpenings(town, account.id, show.id, old.date, (terms) => movedTerms(terms, old, next));
  if (old.date !== next.date) {
    // The new date goes first, and both it and the old one are taken out of the rest so that
    // neither appears twice. Moving from the 10th to the 17th turns 10, 17, 24 into 17, 24.
    dateRequest.dates = [next.date, ...dateRequest.dates.filter((day) => day !== old.date && day !== next.date)];
    for (const vendor of rowsOn(town.partners, show.id))
      if (vendor.arrivedAt) changeRow(vendor, { arrivedAt: undefined });
  }
  // A change of times in the same room on the same night keeps the venue's confirmation.
  if (old.date === next.date && old.venueId === next.venueId) return;
  const isHere = (hold: { date: string; venueId: string }) => hold.date === next.date && hold.venueId === next.venueId;
  // A hold that is already confirmed for the new night and room counts at once. Otherwise the
  // check goes back to waiting, whatever it was before.
  checks.venue = rowsOn(town.holds, show.id).some((hold) => hold.status === 'confirmed' && isHere(hold))
    ? 'confirmed'
    : 'waiting';
};

const changeListing = (work: ShowAtWork, { wish, old, next }: ShowChange): void => {
  const { town, account, show } = work;
  // An empty `drop` leaves this empty too, as does a band on the lineup without an offer, and the
  // withdrawal below is then skipped.
  const dropped = wish.drop && offerTo(town, show.id, wish.drop);
  const moved = movedShow(town, show, wish);
  // setLineup receives the moved listing, so its result has the new night and the new lineup
  // together. With an unchanged lineup it is not called.
  const listed = old.lineup === next.lineup ? moved : setLineup(town, moved, nextLineup(town, show, wish));
  if (dropped) {
    // Entered before the offer is changed, so the history keeps the guarantee as it stood when the
    // band was withdrawn.
    dropped.history.push({ status: 'withdrawn', guarantee: dropped.guarantee, by: account.id, at: town.clock.stamp() });
    changeRow(dropped, { ...unanswered, status: 'withdrawn' });
  }
  // Keep the public set times, but not their approval: it was for the old night.
  const items = listed.publicSchedule?.items.filter(({ artistId }) => listed.artistIds.includes(artistId));
  // One edit records the night, the lineup and the set times. `show` is still the listing from
  // before the change, which recordEdit receives beside the new one. Set times of artists who are
  // no longer listed are left out.
  recordEdit(town, show, { ...listed, ...(items && { publicSchedule: { items } }) }, account.id);
  followFacts(work, old, next);
};

const apply = (work: ShowAtWork, change: ShowChange, sent: Sent): void => {
  const { town, account, show } = work;
  // Comes first, because the administrator decides on the stored `old` and `next`. If the show has
  // moved since, the same wish would lead to another result than the one proposed.
  if (isOvertaken(work, change))
    refuse(409, 'The show changed since this was proposed. Decline it and propose it again.');
  checkWish(work, change.wish);
  // Worked out anew, since shifts and tasks may have been added or settled while the proposal
  // waited.
  const impact = impactOf(town, show, change.wish);
  // Shifts marked `relative` move in any case and the others if their ids were sent. The selection
  // starts from the fresh impact, so an id that is no longer affected has no effect. Deadlines
  // follow the same rule.
  const shifts = impact.shifts.filter(({ id, relative }) => relative || texts(sent.shiftIds).includes(id));
  const deadlines = impact.deadlines.filter(({ id, relative }) => relative || texts(sent.deadlineIds).includes(id));
  // The shifts move before the change, the listing and the tasks are written. If one of them is
  // refused, the code stops here and none of those steps has begun.
  allOrNothing(town, show.id, () => {
    for (const { id } of shifts) moveShiftWith(work, shiftOn(town, show.id, id), impact);
  });
  // Gathered before changeListing withdraws the offer of a dropped band, so the list is made while
  // that band still has its place on the show.
  const recipients = othersOn(work);
  // The fresh impact and the chosen shifts replace what was proposed, so the row tells what really
  // happened. The steps below read it: followUps needs the recipients, and the acknowledgement
  // needs `appliedAt` to find the latest change.
  Object.assign(change, impact, { shifts, deadlines, recipients, appliedAt: town.clock.stamp() });
  // A moved set counts here as well, so the approval of the public set times is taken back even if
  // the date and times stay.
  if (!changesNothing(change)) changeListing(work, change);
  if (change.set) setRunOfShow(town, show.id, account.id, movedRows(town, show.id, change.wish));
  // A `relative` deadline is recorded with the change but its task is not edited. A task that has
  // gone in the meantime is passed over.
  for (const { id, proposed, relative } of deadlines) {
    const task = town.tasks.get(id);
    if (task && !relative)
      editTask(town, task, account.id, movedDeadline(town, task, proposed), 'Deadline moved with the show');
  }
  change.work = followUps(work, change);
  changeProduction(town, show.id, account.id, 'Show change applied');
  askToAcknowledge(work, change);
};

/* ---- Edits of the listing ---- */

/** False for a worker who cannot be asked for the new night. Their old terms stay, for the lead to settle. */
const canMove = (work: ShowAtWork, id: string, impact: ChangeImpact): boolean => {
  try {
    // This carries out the move and does not merely test it. When the result is true, the shift
    // already has its new terms or its new offer.
    moveShiftWith(work, shiftOn(work.town, work.show.id, id), impact);
    return true;
  } catch (refusal) {
    // A refusal by the rules of the shifts leaves out this one shift, and the others go on. Any
    // other error is passed up, so that a real failure does not look like an unavailable worker.
    if (refusal instanceof HTTPException) return false;
    throw refusal;
  }
};

/**
 * The show editor and the Content Desk save a listing here. If the edit moves the show, all of its shifts move at once,
 * and the people on it are asked again as after a reviewed change.
 */
export const editListing = (town: Town, show: ShowRecord, edited: ShowRecord, account: Account, reason = ''): void => {
  const { id } = show;
  const old = showFactsOf(town, show);
  const next = showFactsOf(town, edited);
  const { date, time, doorsTime, venueId } = next;
  // The edited listing already holds the result, so its facts are all used as the wish. Drop and
  // set stay empty, as an edit of the listing moves no set and withdraws no offer here.
  const wish: ChangeWish = { date, time, doorsTime, venueId, drop: '', setRow: '', setTime: '', setEnd: '' };
  // A fact that was empty before is new, and does not count as moved.
  const isMoved = (['date', 'time', 'doorsTime', 'venueId'] as const).some(
    (fact) => old[fact] && old[fact] !== next[fact],
  );
  // Has to be worked out before recordEdit saves the edited listing, because it compares the
  // present records with the wish. Shows without a production have no impact.
  const impact = isMoved && town.productions.has(id) ? impactOf(town, show, wish) : undefined;
  recordEdit(town, show, edited, account.id);
  const isAhead = !isNightOver(edited, town.clock.now()) && !isOff(town, id) && !isClosedOut(town, id);
  // The edit itself is saved by now. A night that is over, off or closed out keeps its shifts and
  // sends no news.
  if (!impact || !isAhead) return;
  const work = {
    town,
    account,
    show: edited,
    production: productionOf(town, id),
    rights: showRights(town, account, id),
  };
  followFacts(work, old, next);
  changeProduction(town, id, account.id, 'Moved by an edit of the listing');
  const recipients = othersOn(work);
  if (!recipients.length) return;
  // `next` is given again because the impact has the lineup from before the edit, while the edited
  // listing may have a new one. The shifts move while this row is being put together, so it lists
  // those that really moved. Deadlines that are not `relative` stay as they are and are not
  // listed.
  const change = saveRow(town.showChanges, id, undefined, {
    ...impact,
    next,
    wish,
    reason,
    by: account.id,
    status: 'applied' as const,
    decision: '',
    created: town.clock.stamp(),
    appliedAt: town.clock.stamp(),
    recipients,
    seenBy: [],
    work: [],
    shifts: impact.shifts.filter((shift) => canMove(work, shift.id, impact)),
    deadlines: impact.deadlines.filter(({ relative }) => relative),
  });
  // Comes after saving, because the link in the message needs the id of the row.
  askToAcknowledge(work, change);
};

const remind = (work: ShowAtWork, change: ShowChange): ShowChange => {
  const { town } = work;
  if (!canRemind(town, change)) refuse(409, 'Nobody is waiting for a reminder of this change just now.');
  // Goes to those who have yet to answer, not to all recipients.
  tellPeople(work, outstandingOf(town, change), 'a show change still needs your acknowledgement', changeHref(change));
  // The stamp starts the next hour's wait in canRemind.
  return changeRow(change, { remindedAt: town.clock.stamp() });
};

export const saveChange = (work: ShowAtWork, sent: Sent): ShowChange => {
  const change = namedRow(work.town.showChanges, work.show.id, sent);
  // Without a named row this is a new proposal. With one it is a reminder or a decision.
  if (!change) return propose(work, sent);
  // Stands before the administrator's check, because a reminder decides nothing.
  if (sent.action === 'remind') return remind(work, change);
  if (!work.rights.admin) refuse(403, 'Only an administrator decides on a show change.');
  // A change is decided once. Applying it a second time would move the shifts and tasks again.
  if (change.status !== 'proposed') refuse(409, `This change is ${change.status} already.`);
  const status = oneOf(['applied', 'declined'], sent.status, 'Choose a decision.');
  const decision = read.text(sent.note);
  // Runs before the status is written, so a refusal inside leaves the change proposed, and it can
  // still be declined.
  if (status === 'applied') apply(work, change, sent);
  staffDecided(work, 'change', `the proposed change is ${status}`, 'changes', decision);
  // A proposer who is one of the show's producers gets no separate message.
  if (!producersOf(work.town, work.show.id).includes(change.by))
    tellPeople(work, [change.by], `the proposed change is ${status}`, deskHref(work.show.id, 'changes'));
  return changeRow(change, { status, decision });
};

/** The show's changes, the newest first. One that is still proposed lists the present deadlines and shifts. */
export const proposalsOf = (work: ShowAtWork): ShowChangeProposal[] =>
  rowsOn(work.town.showChanges, work.show.id)
    .reverse()
    .map((change) => {
      if (change.status !== 'proposed') return proposalOf(work, change);
      // Replaces the warnings and nothing else. The shifts and deadlines listed are those from the
      // day of the proposal, as the wish no longer fits the present show.
      const overtaken = { scheduleWarnings: ['The show changed since this was proposed, so it can only be declined.'] };
      const now = isOvertaken(work, change)
        ? overtaken
        : withWarnings(work, change.wish, impactOf(work.town, work.show, change.wish));
      // The present impact goes into a copy, so reading the list does not alter the stored
      // proposal.
      return proposalOf(work, { ...change, ...now });
    });
