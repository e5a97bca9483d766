/** A draft asks for its date and venue; staff decide, and set the start time. */

import { path } from '../../../site/kit/answers.ts';
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { phaseArchiveView } from '../../../site/production/shared/phase-rules.ts';
import type { PhaseId } from '../../../site/records/production-records.ts';
import type { Day, Timestamp } from '../../../site/records/show-records.ts';
import type { Account } from '../../account/people.ts';
import { isCityReviewer, reviewsInCity } from '../../cities/pilots/pilots.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { changeProduction, type ShowAtWork } from '../productions.ts';
import { guestlistDeadline } from './guest-list.ts';
import { recordDecision, tellStaff } from './guide-news.ts';
import { guidedShow, showStateOf } from './guides.ts';
import { phasesOf } from './phases.ts';

type Sent = Record<string, unknown>;

/**
 * Only a request that is neither waiting nor approved can be sent, so a declined one may be sent
 * again. All checks come before the first write, so a refusal leaves the request as it was.
 */
export const requestDate = (work: ShowAtWork): void => {
  const { town, account, show, production } = work;
  const request = production.dateRequest;
  if (request.status === 'approved') refuse(400, 'The date is approved already.');
  if (request.status === 'requested') refuse(400, 'The date request is already waiting for K.X.');
  if (!request.dates.length) refuse(400, 'Choose at least one preferred date.');
  // Days are compared as text, and today still counts as upcoming.
  if (request.dates.some((date) => date < town.clock.day()))
    refuse(400, 'A preferred date has passed. Choose an upcoming one.');
  // The note of an earlier decision is emptied, since it does not belong to the new request.
  Object.assign(request, { status: 'requested', note: '', by: account.id, at: town.clock.stamp() });
  changeProduction(town, show.id, account.id, 'Date requested');
  tellStaff(work, `${show.title} asks for a date`, 'proposal/focus-date');
};

/**
 * Decides a waiting request, or changes the venue of an approved one while its date stays. Both go
 * through here, and `wasApproved` tells them apart.
 */
export const decideDate = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, production } = work;
  const request = production.dateRequest;
  const status = oneOf(['approved', 'declined'], sent.status, 'Choose whether to approve the date.');
  const date = text(sent.date);
  const note = text(sent.note, 2000);
  const venueId = text(sent.venueId);
  const wasApproved = request.status === 'approved';
  const elsewhere = 'For a different date or venue, use Show operations → Changes.';
  // After a decline nothing is waiting, so a second decision on the same request ends here.
  if (!wasApproved && request.status !== 'requested') refuse(409, 'No date request is waiting for a decision.');
  if (wasApproved && (status === 'declined' || date !== show.date)) refuse(400, elsewhere);
  if (status === 'approved') {
    // These two checks are for a first approval. A later call about the venue has already been
    // held to the show's own date, which may have passed by now.
    if (!wasApproved && !request.dates.includes(date)) refuse(400, 'Choose one of the requested dates.');
    if (!wasApproved && date < town.clock.day()) refuse(400, 'This date has passed.');
    const venue = town.venues.get(venueId);
    // A venue id that is not among the town's venues is accepted only if the show has it already.
    if (venueId && !venue && venueId !== show.venueId) refuse(400, 'This venue is no longer available.');
    // A venue without a page, or whose page is gone, stays until another one is chosen.
    const keepsVenue = venue ? venue.id === show.venueId : !town.venues.has(show.venueId ?? '');
    // When the date was approved before and the venue stays, the show needs no edit, and the call
    // just replaces the note and records the decision.
    if (!wasApproved || !keepsVenue) {
      // The venue of a public show changes only through a change request.
      if (show.published && show.venueId) refuse(400, elsewhere);
      // With no venue chosen, these are empty values that take the present venue off the show.
      const place = { venueId, venue: venue?.name ?? '', addressPrivate: venue?.addressPrivate ?? false };
      // If the venue is to be decided later, the present one stays among the requested venues.
      if (!keepsVenue && show.venueId) request.venueIds = [...new Set([...request.venueIds, show.venueId])];
      // Both sides of the edit carry the new date, so they differ in the venue fields at most. The
      // date itself is named in the label given to `recordDecision`.
      const dated = { ...show, date };
      recordEdit(town, dated, { ...dated, ...(!keepsVenue && place) }, account.id);
    }
  }
  Object.assign(request, { status, note });
  recordDecision(
    work,
    'date',
    status === 'approved' ? `Date approved for ${dayLabel(date)}` : 'Date request declined',
    'proposal',
    note,
    status === 'approved' && !show.published
      ? { words: 'Its Show Sheet can publish it now.', href: path`#/work/show/${show.id}/sheet` }
      : undefined,
  );
};

export const setShowStart = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show } = work;
  // `configurable` holds once the date is approved, as long as the show is unpublished or has no
  // start yet.
  if (!guestlistDeadline(guidedShow(town, show.id)).configurable)
    refuse(400, 'Change the start under Show operations → Changes.');
  const showTime = clockValue(text(sent.time)) || refuse(400, 'Enter a time like 7:00 PM.');
  // `age` is touched only if it was sent, so saving the time alone keeps the present value.
  recordEdit(town, show, { ...show, showTime, ...(sent.age !== undefined && { age: text(sent.age, 60) }) }, account.id);
  recordDecision(work, 'start', 'Show start confirmed', 'showweek');
};

/** A date request, or a phase that was handed in. */
export interface WaitingDecision {
  show: string;
  /** Absent for a date request. */
  phase?: { id: PhaseId; title: string };
  /**
   * When the wait began: the last hand-in of the phase, or the sending of the date request. If
   * that time is not kept, the production's `updated` stands in.
   */
  since: Timestamp;
  due?: Day;
}

/** The date requests and phases that staff have yet to decide, the oldest first. */
export const waitingDecisions = (town: Town): WaitingDecision[] =>
  [...town.productions.values()]
    .flatMap(({ id, dateRequest, updated }): WaitingDecision[] => {
      const show = town.shows.get(id);
      const isRequested = dateRequest.status === 'requested';
      if (!show || show.mergedInto || !(isRequested || town.guides.has(id))) return [];
      const showState = showStateOf(town, show);
      // A phase that has become a read-only record is left out, because the guide's routes refuse
      // a review of it.
      const phases = phasesOf(town, id)
        .filter((phase) => phase.status === 'submitted' && !phaseArchiveView({ showState }, phase.id))
        .map(({ id: phase, title, due, history }) => ({
          show: id,
          phase: { id: phase, title },
          due,
          since: history.at(-1)?.submittedAt ?? updated,
        }));
      const asks = isRequested && !phaseArchiveView({ showState }, 'proposal');
      return [...(asks ? [{ show: id, since: dateRequest.at ?? updated }] : []), ...phases];
    })
    .sort((one, other) => one.since.localeCompare(other.since));

/** The decisions that a member can take: all for an operations lead, those of their city for a city's reviewer. */
export const decisionsFor = (town: Town, account: Account): WaitingDecision[] => {
  if (holds(account, 'operations_lead')) return waitingDecisions(town);
  return isCityReviewer(town, account.id)
    ? waitingDecisions(town).filter(({ show }) => reviewsInCity(town, account.id, show))
    : [];
};

/** Link to the page where it is decided. */
export const decisionHref = ({ show, phase }: WaitingDecision): string =>
  phase ? path`#/production/${show}/${phase.id}/focus-review` : path`#/production/${show}/proposal/focus-date`;
