/** Staffing decisions for the production desk: applicants, replacements and reports of finished work. */
import { path } from '../../site/kit/answers.ts';
import { crewRoleName } from '../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../account/people.ts';
import { personName } from '../crew/crew-members.ts';
import type { WorkItem } from '../crew/desk-work.ts';
import { isAdministrator, runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { isExpired, offerHref } from './ambassador/offers.ts';
import { costlyDrafts } from './open-work/costly-drafts.ts';
import { fellThrough, isOff, staffsShow } from './shifts/shifts.ts';
import { swapsFor } from './shifts/swaps.ts';
import { volunteerHref } from './volunteer/volunteer-tasks.ts';

/**
 * A source gets the whole town and returns what this one account has to decide. An empty list
 * means that there is nothing to do, so a source does not refuse anybody.
 */
type Source = (town: Town, account: Account) => WorkItem[];

/**
 * Returning an empty array inside `flatMap` drops an application, and the other sources with
 * conditions per record do the same.
 */
const applicants: Source = (town, account) =>
  [...town.applications.values()].flatMap(({ state, account: applicant, opening: id }) => {
    const opening = town.openings.get(id);
    // Nobody gets their own application to decide on, even if they staff the show.
    if (state !== 'applied' || applicant === account.id || !opening) return [];
    const { show, title, commitment } = opening;
    // Once the work has ended, an unanswered application is no longer a decision to take.
    if (commitment.endsAt <= town.clock.stamp() || !staffsShow(town, account, show)) return [];
    return {
      show,
      type: 'Application',
      title: `${personName(town, applicant)} · ${title}`,
      due: commitment.date,
      href: path`#/work/opportunities/${id}`,
    };
  });

/**
 * For anybody but an administrator the list is empty before the drafts are even looked up.
 */
const paidWork: Source = (town, account) =>
  (isAdministrator(account) ? costlyDrafts(town) : []).map(({ id, by, show, title, commitment }) => ({
    show,
    type: 'Paid work to publish',
    title: `${title} · ${personName(town, by)}`,
    due: commitment.date,
    href: path`#/work/opportunities/${id}`,
  }));

/**
 * The swaps carry no show, so it is found by way of the swap's record and then its shift. If
 * either is missing, the show is an empty string.
 */
const replacements: Source = (town, account) =>
  swapsFor(town, account)
    .filter(({ canReview }) => canReview)
    .map(({ id, from, to, role, date }) => ({
      show: town.shifts.get(town.shiftSwaps.get(id)?.shift ?? '')?.show ?? '',
      type: 'Replacement',
      title: `${to} for ${from} · ${crewRoleName(role)}`,
      due: date,
      href: '#/work/shifts/swaps',
    }));

/**
 * Volunteer tasks are kept under the id of their shift, so the key also finds the shift, which
 * supplies the show, the person and the role.
 */
const volunteerReports: Source = (town, account) =>
  [...town.volunteerTasks].flatMap(([id, { report }]) => {
    const shift = town.shifts.get(id);
    if (report?.status !== 'submitted' || !shift || shift.account === account.id) return [];
    // A shift that fell through leaves no report to judge, even if one was submitted.
    if (fellThrough(shift) || !staffsShow(town, account, shift.show)) return [];
    return {
      show: shift.show,
      type: 'Volunteer report',
      href: volunteerHref(shift),
      title: `${personName(town, shift.account)} · ${shift.title ?? crewRoleName(shift.terms.role)}`,
    };
  });

const ambassadors: Source = (town, account) =>
  [...town.ambassadorApplications.values()].flatMap(({ id, state, submission, account: member, offer: offerId }) => {
    const offer = town.ambassadorOffers.get(offerId);
    if (!offer || member === account.id || !runsShow(town, account, offer.show)) return [];
    // An expired offer takes its unanswered requests off the desk. Submitted work stays, because
    // the next check does not look at expiry.
    const asks = state === 'requested' && !isExpired(town, offer);
    if (!asks && !(state === 'accepted' && submission?.status === 'submitted')) return [];
    // One application yields at most one item: `asks` needs the state `requested`, and work to
    // review needs `accepted`.
    return {
      show: offer.show,
      type: asks ? 'Ambassador request' : 'Ambassador work',
      title: `${personName(town, member)} · ${offer.title}`,
      href: `${offerHref(offer)}?application=${id}`,
    };
  });

/**
 * Shows that are off are filtered here for all sources together, so a new source needs no check of
 * its own. Items keep the order of the sources and are not sorted by date.
 */
export const staffingDecisions: Source = (town, account) =>
  [applicants, paidWork, replacements, volunteerReports, ambassadors]
    .flatMap((source) => source(town, account))
    .filter(({ show }) => !isOff(town, show));
