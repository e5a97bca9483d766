/**
 * Organizers of a city: invitations, requests and approvals, and the reviews that decline, revoke or restore access.
 */
import { path } from '../../../site/kit/answers.ts';
import { spaced } from '../../../site/kit/markup.ts';
import type {
  EligibilityEffect,
  InvitationStatus,
  OrganizerIntake,
  OwnEligibilityReview,
  OwnInvitation,
} from '../../../site/records/city-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { matches, namedPerson, pageAt } from '../../staff/paging.ts';
import {
  acceptedMember,
  cityHref,
  type Intents,
  nameIn,
  nameOf,
  requiredText,
  tellOf,
  type Working,
} from './changes.ts';
import { stepOf } from './checklist.ts';
import { type City, type Eligibility, hasInvitation, type Invitation } from './pilots.ts';
import { allow, type CityAtWork } from './rights.ts';

/**
 * Applies to invitations and reviews separately, so one page can show up to 25 of each.
 */
const perPage = 25;

/** What an approved review changes about the organizer's invitations. */
const effects: Record<EligibilityEffect, { does: string; moves: Partial<Record<InvitationStatus, InvitationStatus>> }> =
  {
    deny_new_access: { does: 'declines new city creator access', moves: { offered: 'denied', requested: 'denied' } },
    revoke_city_creation: { does: 'ends the creation of future city drafts', moves: { approved: 'revoked' } },
    restore_city_creation: { does: 'lifts the city restriction', moves: { revoked: 'approved' } },
  };

/** Whether an organizer may start no new shows in this city, going by the latest approved review. */
const isRestricted = ({ reviews }: City, account: string): boolean => {
  // Reviews stand in the order of their requests. For one organizer that is also the order of the
  // decisions, because `policy_request` allows a single pending review at a time. Pending and
  // declined reviews do not count.
  const last = reviews.findLast(({ organizer, state }) => organizer === account && state === 'approved');
  // Without an approved review there is no restriction. After an approved revocation the result is
  // true, and a later approved restoration makes it false again.
  return last !== undefined && last.effect !== 'restore_city_creation';
};

/** Whether an administrator may decide a review: not if they asked for it, are its subject or run the city. */
const mayDecide = (account: Account, city: City, { state, requester, organizer }: Eligibility): boolean =>
  state === 'pending' &&
  isAdministrator(account) &&
  ![requester, organizer, city.setup.team.operator].includes(account.id);

/**
 * Gives undefined for an unknown account. The callers spread the result, so the preview then
 * simply has no `target`.
 */
const targetOf = (town: Town, id: string) => {
  const account = town.accounts.get(id);
  return account && { target: { name: nameIn(town, id, ''), username: account.username } };
};

/**
 * Each change of status goes through here, so that the version rises with it. Somebody who still
 * has the earlier version open is then refused by `checkRevision`.
 */
const move = (invitation: Invitation, status: InvitationStatus): void =>
  void Object.assign(invitation, { status, version: invitation.version + 1 });

/**
 * These two pages belong to the organizer. Their addresses name no city, which is why `own`
 * searches all of them.
 */
const invitationHref = ({ id }: Invitation): string => path`#/work/cities/invitation/${id}`;
const reviewHref = ({ id }: Eligibility): string => path`#/work/cities/review/${id}`;

/** Refuses an effect that would change nothing. */
const checkEffect = (city: City, organizer: string, effect: EligibilityEffect): void => {
  // Access and restriction are separate facts: access is an approved invitation, restriction comes
  // from the reviews. An organizer without any invitation can be restricted too.
  const hasAccess = hasInvitation(city, organizer, 'approved');
  const restricted = isRestricted(city, organizer);
  // Lifting needs an existing restriction, while the other two effects need that there is none.
  // Asking to restore somebody unrestricted gives "not restricted", and asking to revoke twice
  // gives "already restricted".
  if (effect === 'restore_city_creation' ? !restricted : restricted)
    refuse(400, `This organizer is ${restricted ? 'already' : 'not'} restricted in this city.`);
  // Revoking and denying exclude each other: the first needs an approved invitation, the second
  // needs that there is none.
  if (effect === 'revoke_city_creation' && !hasAccess)
    refuse(400, 'This organizer has no city creator access to revoke.');
  if (effect === 'deny_new_access' && hasAccess)
    refuse(400, 'This organizer has city creator access already. Request a revocation.');
};

/**
 * All intents here are `aside`, so they leave the city's version and setup history alone.
 * Invitations and reviews carry versions of their own, which the later steps compare in addition
 * to the city version that `planOf` checks.
 */
export const intakeIntents: Intents = {
  invite(work, sent) {
    const { town, city, rights } = work;
    allow(rights.onboard);
    // Only this one step has to be complete. The rest of the checklist may still be open when
    // organizers are invited.
    if (!stepOf(town, city, 'policy').complete)
      refuse(400, 'Complete Policy & escalation first: organizers read its instructions and criteria.');
    const { id: organizer } = acceptedMember(town, sent.organizer);
    if (isRestricted(city, organizer)) refuse(400, 'An independent review has restricted this organizer in this city.');
    // Invitations that were declined, denied or revoked do not stand in the way, so such a member
    // can get a new one, provided that no restriction applies.
    if (hasInvitation(city, organizer, 'offered', 'requested', 'approved'))
      refuse(400, 'This organizer is invited already.');
    return {
      preview: {
        effect: 'Sends an invitation to ask for city creator access. It grants nothing yet.',
        ...targetOf(town, organizer),
      },
      did: 'invited an organizer to',
      reason: requiredText(sent.reason, 'Give the neutral basis of this invitation.'),
      aside: true,
      apply() {
        // The member still has two steps to go: their own answer turns 'offered' into 'requested',
        // and `approve_organizer` turns that into 'approved'.
        const invitation: Invitation = { id: crypto.randomUUID(), version: 1, organizer, status: 'offered' };
        city.invitations.push(invitation);
        tellOf(work, organizer, 'you are invited to organize shows.', invitationHref(invitation));
      },
    };
  },

  approve_organizer(work, sent) {
    const { town, account, city, rights } = work;
    allow(rights.onboard);
    const invitation =
      city.invitations.find(({ id }) => id === sent.inviteId) ?? refuse(404, 'This invitation does not exist.');
    // The city's version does not show that an invitation has changed, because these writes are
    // `aside`. The invitation's own version has to be compared for that.
    checkRevision(sent.inviteVersion, invitation.version, 'This invitation changed since you opened it.');
    if (invitation.status !== 'requested') refuse(400, 'The organizer has to accept and ask for a review first.');
    const organizer = town.accounts.get(invitation.organizer);
    // The member was accepted when invited, but may have left since.
    if (!organizer || !isHere(organizer)) return refuse(400, 'This member is no longer available.');
    // Holding the onboarding right is not enough to approve one's own request.
    if (organizer.id === account.id) refuse(403, 'Somebody else has to approve your own access.');
    return {
      preview: {
        effect: `Lets this organizer start private show drafts in ${nameOf(city)} while its pilot is active, and nowhere else.`,
        ...targetOf(town, organizer.id),
      },
      did: 'approved an organizer in',
      reason: requiredText(sent.reason, 'Say why this organizer meets the published criteria.'),
      aside: true,
      apply() {
        // This status is what `hasInvitation` looks for when city creator access is asked about.
        move(invitation, 'approved');
        tellOf(work, organizer.id, 'your city creator access is approved.', cityHref(city));
      },
    };
  },

  policy_request(work, sent) {
    const { town, account, city, rights } = work;
    allow(rights.eligibility);
    const { id: organizer } = acceptedMember(town, sent.organizer);
    const effect = oneOf(Object.keys(effects) as EligibilityEffect[], sent.effect, 'Choose the requested effect.');
    // Checked again when the review is approved, because access or restriction can change while it
    // is pending.
    checkEffect(city, organizer, effect);
    // `isRestricted` depends on this limit: with two open reviews, the order of requests could
    // differ from the order of decisions.
    if (city.reviews.some((review) => review.organizer === organizer && review.state === 'pending'))
      refuse(400, 'A review about this organizer is pending already.');
    // The organizer gets `policy` and `memberMessage` through `ownReview`. `privateBasis` is
    // stored on the same record, so each place that hands out a review has to decide about it.
    const words = {
      policy: requiredText(sent.policy, 'Name the published policy that applies.'),
      privateBasis: requiredText(sent.reason, 'Give the private evidence basis.'),
      memberMessage: requiredText(sent.memberMessage, 'Write the explanation that the member reads.'),
    };
    return {
      preview: {
        effect: `Asks an independent platform administrator for a decision that ${effects[effect].does}. Nothing changes until then. The organizer can read the policy and your explanation at once, but never the private basis.`,
        ...targetOf(town, organizer),
      },
      did: 'asked for an eligibility decision in',
      reason: words.policy,
      aside: true,
      apply() {
        const review: Eligibility = {
          id: crypto.randomUUID(),
          version: 1,
          organizer,
          requester: account.id,
          state: 'pending',
          effect,
          ...words,
        };
        city.reviews.push(review);
        tellOf(work, organizer, 'an eligibility review about you was requested.', reviewHref(review));
        // `mayDecide` leaves out the requester, the organizer and the city's operator, so nobody
        // is told about a decision that they could not make.
        const deciders = [...town.accounts.values()].filter((other) => mayDecide(other, city, review));
        // The escalation contact is told alone if they may decide. If they asked for the review
        // themselves, for example, they are not among the deciders, and all who are get the notice
        // instead.
        const contact = deciders.find(({ id }) => id === city.setup.team.escalation);
        for (const { id } of contact ? [contact] : deciders)
          tellOf(work, id, 'an eligibility review waits for a decision.', cityHref(city, 'onboarding'));
      },
    };
  },

  policy_decide(work, sent) {
    const { town, account, city, rights } = work;
    allow(rights.platform);
    const review = city.reviews.find(({ id }) => id === sent.reviewId) ?? refuse(404, 'This review does not exist.');
    checkRevision(sent.reviewVersion, review.version, 'This review changed since you opened it.');
    // Refuses a review that is already decided as well, since `mayDecide` requires the state
    // 'pending'.
    if (!mayDecide(account, city, review))
      refuse(403, 'A pending review is decided by an independent platform administrator.');
    const approves = oneOf(['approve', 'decline'], sent.decision, 'Choose a decision.') === 'approve';
    // Only an approval has to have an effect. A request that has become pointless in the meantime
    // can still be declined and so cleared away.
    if (approves) checkEffect(city, review.organizer, review.effect);
    const { does, moves } = effects[review.effect];
    const state = approves ? 'approved' : 'declined';
    return {
      preview: {
        effect: approves
          ? `This ${does}, in ${nameOf(city)} only. Existing shows, their teams and their listings stay as they are.`
          : 'Declines the request. No authority or event visibility changes.',
        ...targetOf(town, review.organizer),
      },
      did: `${state} an eligibility request in`,
      reason: requiredText(sent.reason, 'Give the reason of your decision.'),
      aside: true,
      apply() {
        Object.assign(review, { state, version: review.version + 1 });
        // A decline goes through an empty list and leaves the invitations as they are.
        for (const invitation of approves ? city.invitations : []) {
          // A status without an entry in `moves` stays. Restoring turns 'revoked' back into
          // 'approved', but a 'denied' invitation remains denied and the organizer needs a new
          // one.
          const status = invitation.organizer === review.organizer && moves[invitation.status];
          if (status) move(invitation, status);
        }
        tellOf(work, review.organizer, 'your eligibility review was decided.', reviewHref(review));
        tellOf(work, review.requester, `your eligibility request was ${state}.`, cityHref(city, 'onboarding'));
      },
    };
  },
};

export const intakeOf = ({ town, account, city, rights }: CityAtWork, asked: Sent): OrganizerIntake => {
  // Either right opens the page. What differs is the reviews: without platform rights somebody
  // sees only those they asked for.
  allow(rights.onboard || rights.eligibility);
  const q = text(asked.q, 200);
  const found = <Row extends { organizer: string }>(rows: Row[], state: (row: Row) => string) =>
    rows
      .filter((row) => {
        const username = town.accounts.get(row.organizer)?.username;
        return matches(q, nameIn(town, row.organizer, ''), username && `@${username}`, state(row));
      })
      .reverse();
  // Without a person to name this gives undefined, and spreading it leaves the row without a
  // `person`.
  const personOf = (id: string) => {
    const person = namedPerson(town, id);
    return person && { person: { name: person.name } };
  };
  const invites = found(city.invitations, ({ status }) => status);
  // Nobody reads a review of themselves here; they get it on their own page.
  const visible = city.reviews.filter(
    ({ requester, organizer }) => requester === account.id || (rights.platform && organizer !== account.id),
  );
  const reviews = found(visible, ({ state, effect }) => `${state} ${spaced(effect)}`);
  // Both lists share one page number, so the longer one decides how far it goes. With 60
  // invitations and 30 reviews, page 2 shows invitations 26 to 50 and reviews 26 to 30, and page 3
  // the last 10 invitations and no review.
  const { page, more } = pageAt<unknown>(asked.page, invites.length > reviews.length ? invites : reviews, perPage);
  const onPage = <Row>(rows: Row[]) => rows.slice((page - 1) * perPage, page * perPage);
  return {
    notice:
      'An invitation grants nothing until it is accepted and approved. A review is seen by whoever asked for it and by platform administrators.',
    q,
    page,
    more,
    totalInvites: invites.length,
    totalReviews: reviews.length,
    invites: onPage(invites).map(({ organizer, ...row }) => ({ ...row, ...personOf(organizer) })),
    reviews: onPage(reviews).map((review) => {
      // The two account ids are taken out of the row. Everything else goes along, the private
      // basis included, which is why `visible` has to be filtered first.
      const { organizer, requester, ...row } = review;
      return { ...row, ...personOf(organizer), canDecide: mayDecide(account, city, review) };
    }),
  };
};

/* ---- The organizer's own pages ---- */

/** An organizer's own invitation or review. Refuses those of others. */
const own = <List extends 'invitations' | 'reviews'>(town: Town, account: Account, list: List, id: string) => {
  // An id that does not exist and one that belongs to somebody else end in the same refusal, so
  // the answer does not tell whether the record exists.
  for (const city of town.cityPilots.values()) {
    const rows: City[List][number][] = city[list];
    const row = rows.find((one) => one.id === id && one.organizer === account.id);
    if (row) return { city, row };
  }
  return refuse(404, 'This is not addressed to your account.');
};

/**
 * The record type requires a text for every status, so a new status does not compile until it has
 * one here.
 */
const comesNext: Record<InvitationStatus, string> = {
  offered: 'Read the instructions and criteria, then accept or decline. Accepting asks the city team for a review.',
  requested: 'The city team reviews your request. You will be told the outcome.',
  approved: 'You can start private show drafts in this city while its pilot is active.',
  declined: 'You declined. The city team can invite you again.',
  denied: 'An independent review declined new access in this city. Your account and your other work are unchanged.',
  revoked: 'An independent review ended the creation of new drafts in this city. Your existing shows stay yours.',
};

export const ownInvitation = (town: Town, account: Account, id: string): OwnInvitation => {
  const { city, row } = own(town, account, 'invitations', id);
  // Read from the city's present setup and not kept with the invitation, so a later change of the
  // policy shows here at once.
  const { onboarding: instructions, eligibility: criteria } = city.setup.policy;
  return {
    city: nameOf(city),
    next: comesNext[row.status],
    status: row.status,
    version: row.version,
    instructions,
    criteria,
  };
};

/**
 * Writes directly and not through a plan: there is no preview, and `confirm` has to be exactly
 * true. All checks come before `move`, so a refused answer changes nothing.
 */
export const answerInvitation = (town: Town, account: Account, id: string, sent: Sent): OwnInvitation => {
  const { city, row } = own(town, account, 'invitations', id);
  const accepts = oneOf(['accept', 'decline'], sent.intent, 'Accept or decline the invitation.') === 'accept';
  if (sent.confirm !== true) refuse(400, 'Confirm your answer.');
  if (row.status !== 'offered') refuse(409, `This invitation is ${row.status} already.`);
  checkRevision(sent.version, row.version, 'This invitation changed since you opened it.');
  // Accepting only asks for access. It is granted when the city team approves the request.
  move(row, accepts ? 'requested' : 'declined');
  const work: Working = { town, account, city };
  const news = `${nameIn(town, account.id, '')} ${accepts ? 'asks for city creator access' : 'declined the invitation'}.`;
  // Somebody who holds both roles is told once, and a role that nobody holds is skipped by
  // `tellOf`.
  for (const holder of new Set([city.setup.team.operator, city.setup.team.onboarding]))
    tellOf(work, holder, news, cityHref(city, 'onboarding'));
  // Read again after the move, so that the answer carries the new status and version.
  return ownInvitation(town, account, id);
};

export const ownReview = (town: Town, account: Account, id: string): OwnEligibilityReview => {
  const { city, row } = own(town, account, 'reviews', id);
  const next = {
    pending: 'An independent platform administrator decides. Until then nothing changes for you.',
    approved: `The decision ${effects[row.effect].does}, in this city only. To question it, write to K.X in a private case.`,
    declined: 'The request was declined. Nothing changes for you.',
  }[row.state];
  // The fields are listed one by one, without spreading the row, so that `privateBasis` and the
  // requester do not reach the organizer.
  return {
    city: nameOf(city),
    state: row.state,
    policy: row.policy,
    message: row.memberMessage,
    next,
    href: '#/cases',
  };
};
