/** Open work as a member sees it. */
import type {
  CrewOpportunity,
  OpportunityApplication,
  OpportunityRow,
  OpportunityTerms,
} from '../../../site/records/open-work-records.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { publicTerms } from '../shifts/private-terms.ts';
import { staffsShow } from '../shifts/shifts.ts';
import { offeredPay } from '../shifts/stored-terms.ts';
import {
  type Application,
  applicationsTo,
  isInAudience,
  isOpen,
  type Opening,
  placesLeft,
  scheduleFor,
  stands,
  unmetBy,
} from './openings.ts';

/**
 * Keyed by the release rule, so a new rule in that union will not compile until it has a text
 * here. A member gets the text only if the opening keeps a waitlist; otherwise the view sends an
 * empty string.
 */
const waitlistRules: Record<Opening['releaseRule'], string> = {
  manual: 'Staff review a freed place before it reopens, and may offer it to the waitlist. An entry is not a place.',
  reopen: 'A freed place reopens for everybody, and staff may offer it to the waitlist. An entry is not a place.',
  next_waitlist: 'A freed place is held for the first eligible person on the waitlist, for the response window.',
};

/**
 * Flattens an opening into one record of terms: the fields of the commitment come through
 * `publicTerms`, and the deadline, release and visibility fields from the opening itself. On the
 * way `briefing` becomes `duties` and `requirements` becomes `qualifications`.
 */
const termsOf = (opening: Opening): OpportunityTerms => {
  const { role, date, call, out, timeZone, location, contactId, startFold, endFold, cashDuties, ...commitment } =
    publicTerms(opening.commitment);
  const { briefing, requirements, preparation, durationMinutes } = commitment;
  const { responseDeadline, responseHours, releaseRule, visibility, simpleVolunteerConfirmed, securityDuties } =
    opening;
  return {
    ...offeredPay(opening.commitment),
    role,
    date,
    call,
    out,
    timeZone,
    location,
    contactId,
    startFold,
    endFold,
    cashDuties,
    durationMinutes,
    responseDeadline,
    responseHours,
    releaseRule,
    visibility,
    simpleVolunteerConfirmed,
    securityDuties,
    duties: briefing,
    qualifications: requirements,
    preparation: preparation ?? null,
  };
};

/**
 * Serves both the applicant and, through `reviewedApplication`, the staff. If the account has no
 * person, the owner is left out and the answers are emptied, while state and history remain.
 */
const applicationView = (town: Town, opening: Opening, application: Application): OpportunityApplication => {
  const { id, account, state, responseUntil, shiftId, answers, history, revision } = application;
  // The position comes from the order of `applicationsTo`, and `indexOf` compares by identity, so
  // the application passed in must be the same object as in that list. The third one waiting gets
  // 2 + 1 = 3; one that is not waitlisted gives -1 + 1 = 0, which becomes undefined.
  const waiting = applicationsTo(town, opening).filter((other) => other.state === 'waitlisted');
  const owner = personOf(town, account);
  return {
    id,
    state,
    responseUntil,
    shiftId,
    history,
    revision,
    owner: owner && { name: owner.name },
    answers: owner ? answers : {},
    position: waiting.indexOf(application) + 1 || undefined,
  };
};

/** An application with the details for those who decide on it. */
const reviewedApplication = (town: Town, opening: Opening, application: Application): OpportunityApplication => {
  const { account, shiftId } = application;
  // This is checked for the applicant's account, not for the person who reviews. The result is
  // sent only when it blocks or warns, so a missing `schedule` means there was nothing to report.
  const schedule = scheduleFor(town, account, opening, shiftId);
  return {
    ...applicationView(town, opening, application),
    qualification: { reasons: unmetBy(town, account, opening) },
    ...((schedule.blocked || schedule.warnings.length > 0) && { schedule }),
  };
};

export const opportunityView = (town: Town, viewer: Account, opening: Opening): CrewOpportunity => {
  const { id, title, state, slots, waitlist, method, questions, instructions, revision, termsRevision } = opening;
  // The key joins member and opening, so a member has at most one application per opening. It is
  // undefined for somebody who has not applied, and `own` is then left out of the view.
  const own = town.applications.get(keyOf(viewer.id, id));
  const open = isOpen(town, opening);
  const remaining = placesLeft(town, opening);
  const reasons = unmetBy(town, viewer.id, opening);
  const schedule = scheduleFor(town, viewer.id, opening, own?.shiftId);
  // `isAsked` leaves out the member's own application, because somebody with a held place must
  // still be able to claim it. `isFree` adds that no application of theirs stands.
  const isAsked = open && isInAudience(town, viewer, opening) && !schedule.blocked;
  const isFree = isAsked && !stands(own);
  // A removed production hides the event, but the opening itself is still shown.
  const show = town.productions.get(opening.show)?.state === 'removed' ? undefined : town.shows.get(opening.show);
  const contact = personOf(town, opening.commitment.contactId);
  // Unmet requirements stop a claim but neither an application nor joining the waitlist. With no
  // places left and a waitlist, an `interest` opening allows both applying and joining the
  // waitlist, while a `claim` opening allows only joining, unless the member's application is
  // held.
  return {
    id,
    title,
    state,
    slots,
    waitlist,
    method,
    questions,
    instructions,
    revision,
    termsRevision,
    open,
    remaining,
    schedule,
    event: show && { id: show.id, title: show.title },
    waitlistRule: waitlist ? waitlistRules[opening.releaseRule] : '',
    qualification: { qualified: !reasons.length, reasons },
    canApply: method === 'interest' && isFree && (remaining > 0 || waitlist),
    canClaim:
      method === 'claim' && !reasons.length && ((isFree && remaining > 0) || (isAsked && own?.state === 'held')),
    canJoinWaitlist: isFree && waitlist && !remaining,
    own: own && applicationView(town, opening, own),
    manager: staffsShow(town, viewer, opening.show),
    contact: contact && { name: contact.name },
    terms: termsOf(opening),
  };
};

/** The part of an opportunity that a list shows. */
export const opportunityRow = (town: Town, viewer: Account, opening: Opening): OpportunityRow => {
  // Cut down from the full view, so that a list and the detail page cannot disagree about places
  // or eligibility. Reasons and warnings are reduced to the flags `qualified` and `blocked`.
  const view = opportunityView(town, viewer, opening);
  const { id, title, state, open, event, slots, remaining, waitlist, method, qualification, schedule, own } = view;
  const { role, date, call, out, timeZone, location } = view.terms;
  return {
    id,
    title,
    state,
    open,
    event,
    slots,
    remaining,
    waitlist,
    method,
    qualification: { qualified: qualification.qualified },
    schedule: { blocked: schedule.blocked },
    own: own && { state: own.state },
    terms: { ...offeredPay(opening.commitment), role, date, call, out, timeZone, location },
  };
};

/** An opportunity, with private details if the viewer staffs it. */
export const opportunityDetail = (town: Town, viewer: Account, opening: Opening): CrewOpportunity => {
  const view = opportunityView(town, viewer, opening);
  // Everything below is for those who staff the show, so this return must stay ahead of it.
  if (!view.manager) return view;
  const { privateDirections, invitees, commitment } = opening;
  const applications = applicationsTo(town, opening).map((one) => reviewedApplication(town, opening, one));
  // `editPreparation` is read from the stored commitment, whereas `terms.preparation` has passed
  // through `publicTerms`.
  return {
    ...view,
    applications,
    privateDirections,
    invitees,
    editPreparation: commitment.preparation ?? null,
  };
};
