/** Offers and applications as one member may see them. Of all values, only `expired` depends on the time. */
import { path } from '../../../site/kit/answers.ts';
import type {
  AmbassadorApplication,
  AmbassadorEntry,
  AmbassadorOffer,
  AmbassadorPerson,
  AmbassadorSubmission,
} from '../../../site/records/ambassador-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import type { Account } from '../../account/people.ts';
import { remainingOf } from '../../book/benefits/offers.ts';
import { handlesReservation } from '../../book/benefits/views.ts';
import { personOf } from '../../crew/crew-members.ts';
import { digest } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { accessOf } from './applications.ts';
import {
  type Application,
  applicationOf,
  applicationsTo,
  canRequest,
  factsOf,
  isExpired,
  type Offer,
  type Submission,
} from './offers.ts';

/**
 * Picks two fields, so nothing else from the person record reaches the page. Gives null when there
 * is no such person.
 */
const named = (town: Town, id: string): AmbassadorPerson | null => {
  const person = personOf(town, id);
  return person ? { name: person.name, username: person.username } : null;
};

/** A draft is its writer's alone, and so is an image that was added after changes were asked for. */
export const submissionFor = (viewer: Account, { account, submission }: Application): Submission | undefined => {
  // The writer gets the stored submission itself, with its unsent files. Without a submission,
  // everybody gets undefined.
  if (!submission || viewer.id === account) return submission;
  const files = submission.files.filter(({ unsent }) => !unsent);
  // Makes a copy with the shorter list of files, so that looking at the submission does not change
  // the stored one.
  return submission.status === 'draft' ? undefined : { ...submission, files };
};

/**
 * Whatever is not taken out in the parameters goes to the page through `work`, so a new field that
 * readers should not see has to be named there. Files are rebuilt from `id` and `name`, which
 * drops marks such as `unsent`, and the reviewer's id becomes a name.
 */
const submissionView = (
  town: Town,
  application: string,
  { files, reviewer, ...work }: Submission,
): AmbassadorSubmission => ({
  ...work,
  files: files.map(({ id, name }) => ({
    id,
    name,
    href: path`/workspace/ambassador/application/${application}/file/${id}`,
  })),
  ...(reviewer && { reviewer: named(town, reviewer) }),
});

const applicationView = (
  town: Town,
  viewer: Account,
  offer: Offer,
  application: Application,
): AmbassadorApplication => {
  const { id, account, state, stateReason, revision, guests, visibilityChoice, identity, history } = application;
  // Decides which links are given: the member's own pages for benefit and participation are linked
  // only for the applicant.
  const own = viewer.id === account;
  const access = accessOf(town, application);
  const submission = submissionFor(viewer, application);
  const credit = town.participation.get(application.credit ?? '');
  // The applicant is sent to the benefit. Others get the reservation page if they handle this
  // reservation, and otherwise an empty link, so that no link leads to a page they cannot use.
  const accessHref = (held: NonNullable<typeof access>): string => {
    if (own) return path`#/benefit/${held.id}`;
    return handlesReservation(town, viewer, held) ? path`#/work/benefits/reservation/${held.id}` : '';
  };
  // The reason for an access is blanked once it is confirmed or redeemed. `visibilityChoice` and
  // `identity` are left out as keys while they are unset, whereas `access`, `submission` and
  // `credit` are null when there is nothing to show.
  return {
    id,
    state,
    stateReason,
    own,
    revision,
    guests,
    ...(visibilityChoice && { visibilityChoice }),
    ...(identity && { identity }),
    history,
    person: named(town, account),
    access: access
      ? {
          state: access.state,
          reason: ['confirmed', 'redeemed'].includes(access.state) ? '' : access.reason,
          guests: access.guests,
          guestName: access.access?.guestName ?? '',
          guestNameRequired: offer.guestNameRequired,
          href: accessHref(access),
        }
      : null,
    submission: submission ? submissionView(town, id, submission) : null,
    credit: credit ? { status: credit.status, href: own ? path`#/participation/${credit.id}` : '' } : null,
  };
};

export const entryView = (town: Town, viewer: Account, offer: Offer): AmbassadorEntry => {
  const { id, title, compensation, payout, compensationTerms, deadline, revision } = offer;
  const { plusOne, guestNameRequired, capacity } = offer;
  const show = town.shows.get(offer.show);
  const reward = town.benefits.get(offer.reward);
  // False for a missing show as well as for a disrupted one. Both the state and the invitation
  // depend on it, so nobody is still invited to a show that is off.
  const isOn = show !== undefined && !showDisrupted(show);
  const own = applicationOf(town, offer, viewer.id);
  // The viewer's own application and the list for those who run the show take the same path, so
  // both obey the same rules about drafts and links.
  const view = (application: Application) => applicationView(town, viewer, offer, application);
  // A benefit that no longer exists gives a placeholder name and 0 remaining, not an error. The
  // `applications` key is absent for those who do not run the show, and the `review` list relies
  // on that.
  return {
    id,
    title,
    compensation,
    ...(compensation === 'paid' && { payout }),
    compensationTerms,
    deadline,
    revision,
    state: isOn ? 'published' : 'cancelled',
    invitation: isOn && offer.invitees.includes(viewer.id),
    expired: isExpired(town, offer),
    event: show && { id: show.id, title: show.title, date: show.date, timeZone: show.timeZone },
    benefit: {
      plusOne,
      guestNameRequired,
      capacity,
      name: reward?.definition.name ?? 'Unavailable benefit',
      value: reward?.definition.benefit.value ?? '',
      plusOneRules: reward?.definition.benefit.plusOneRules ?? '',
      allocationRemaining: reward ? remainingOf(town, reward) : 0,
    },
    reviewer: named(town, offer.reviewer),
    contact: named(town, offer.contact),
    application: own ? view(own) : null,
    ...(runsShow(town, viewer, offer.show) && { applications: applicationsTo(town, offer).map(view) }),
  };
};

export const offerView = (town: Town, viewer: Account, offer: Offer): AmbassadorOffer => {
  const { approvedDetails, detailsApprovedAt, expectations, arrival, assets, referral, publicAdvocacy } = offer;
  const show = town.shows.get(offer.show);
  const notice = 'Using it is optional. It counts imperfectly, and your access never depends on sales.';
  // Adds to the list entry what is needed to decide on one offer. `detailsChanged` compares
  // digests of the show's facts now and of those kept in the offer, so equal content counts as
  // unchanged although the objects differ. A missing or disrupted show counts as changed. The
  // notice is sent only along with a referral link.
  return {
    ...entryView(town, viewer, offer),
    approvedDetails,
    detailsApprovedAt,
    expectations,
    arrival,
    assets,
    publicAdvocacy,
    eventId: offer.show,
    detailsChanged: !show || showDisrupted(show) || digest(factsOf(show)) !== digest(offer.factsThen),
    referral: referral ? { url: referral, notice } : null,
    canRequest: canRequest(town, offer, viewer.id),
    manage: runsShow(town, viewer, offer.show),
  };
};
