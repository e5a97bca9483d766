/** Benefits as one member finds them: whether they may have one, and if not, why. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { BenefitDelivery, BenefitOffer, BenefitTerms } from '../../../site/records/benefit-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { cardOf } from '../../account/people.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isCheckinOpen } from '../participation/checkin-codes.ts';
import { stickerFinder } from '../sticker-catalogue.ts';
import { endOf } from './deadlines.ts';
import type { StoredBenefit } from './definitions.ts';
import { openStates, placesTaken, reservationsOf } from './reservations.ts';

/**
 * Works out, from the town's present state, what one member is offered. For each published
 * benefit, `offerOf` gathers the requirements, the free places, the shows ahead and the member's
 * own reservations, then takes the first obstacle that stands as the reason. Nothing is stored, so
 * the answer follows the clock, the awards and the reservations at each call. `termsOf` swaps the
 * owner's id for a name and username, and leaves both out when the account is gone.
 */
export const termsOf = (town: Town, { schema, fulfillmentOwnerId, ...terms }: BenefitDelivery): BenefitTerms => {
  const account = town.accounts.get(fulfillmentOwnerId);
  const owner = account && cardOf(town, account);
  return {
    ...terms,
    ...(owner && { fulfillmentOwnerName: owner.display_name, fulfillmentOwnerUsername: owner.username }),
  };
};

/** Listed, and not over yet. */
export const isAhead = (town: Town, show: ShowRecord): boolean =>
  show.published && !show.teaser && !show.mergedInto && (show.date >= town.clock.day() || isCheckinOpen(town, show));

/**
 * Counts places, not reservations: of 24, one holder with a guest and one alone take 3 and leave
 * 21. The floor of 0 matters because `redeemLate` counts places again without asking whether any
 * are free.
 */
export const remainingOf = (town: Town, { id, definition }: StoredBenefit): number =>
  Math.max(0, definition.allocation - placesTaken(town, id));

/**
 * An empty date stays empty instead of being turned into a time.
 */
const instant = (value: string): string => value && new Date(endOf(value)).toISOString();

/**
 * An award that was reversed counts as unmet. The label falls back to the sticker's id when the
 * catalogue has no name for it.
 */
const requirementsOf = (town: Town, account: string, { definition }: StoredBenefit): BenefitOffer['requirements'] => [
  ...definition.achievementIds.map((sticker) => {
    const award = town.awards.get(keyOf(account, sticker));
    return {
      met: Boolean(award && !award.reversed),
      label: `Sticker: ${stickerFinder(town)(sticker)?.name ?? sticker}`,
    };
  }),
  ...definition.roles.map((role) => ({
    met: Boolean(town.profiles.get(account)?.roles.some((held) => held === role)),
    label: `Recognition: ${role.replaceAll('_', ' ')}`,
  })),
];

export const offerOf = (town: Town, account: string, stored: StoredBenefit): BenefitOffer => {
  const { name, description, type, terms, limit, allocation, expires, eventIds, benefit } = stored.definition;
  const now = town.clock.now();
  const requirements = requirementsOf(town, account, stored);
  // A benefit without requirements is open to everyone, because `every` is true for an empty list.
  const eligible = requirements.every(({ met }) => met);
  const remaining = remainingOf(town, stored);
  // Unknown show ids drop out. The day before the show must end before the benefit expires: one
  // that expires on the 10th still covers a show on the 10th, but not one on the 11th.
  const events = eventIds
    .flatMap((id) => town.shows.get(id) ?? [])
    .filter((show) => isAhead(town, show) && endOf(dayAfter(show.date, -1)) < endOf(expires))
    .map((show) => ({ id: show.id, title: show.title, date: show.date, cancelled: showDisrupted(show) }));
  // Used reservations count towards the limit as well as open ones. Expired, cancelled and
  // returned ones do not, so the member may try again.
  const held = reservationsOf(town, stored.id).filter(
    (one) => one.account === account && (one.state === 'redeemed' || openStates.includes(one.state)),
  );
  // The order decides which reason is given when several stand. `usableUntil` matters here only
  // for benefits without shows. When no listed show is left ahead, `events` is empty and `every`
  // is true, so that obstacle stands too.
  const obstacles: [stands: boolean, words: string][] = [
    [endOf(expires) < now || (!eventIds.length && endOf(benefit.usableUntil) < now), 'This benefit has expired.'],
    [endOf(benefit.reservationDeadline) < now, 'The reservation deadline has passed.'],
    [!eligible, 'Your accepted evidence does not meet every requirement yet.'],
    [type === 'ambassador_eligibility', 'You can be considered. Access comes by invitation, not by reservation.'],
    [held.length >= limit, 'You have reached the per-member limit for this benefit.'],
    [eventIds.length > 0 && events.every(({ cancelled }) => cancelled), 'Its shows can no longer be reserved.'],
    [remaining === 0, 'Nothing is left right now.'],
  ];
  const obstacle = obstacles.find(([stands]) => stands)?.[1];
  return {
    id: stored.id,
    name,
    description,
    type,
    available: !obstacle,
    eligible,
    reason: obstacle ?? 'You can reserve this now.',
    remaining,
    allocation,
    limit,
    reservationDeadline: instant(benefit.reservationDeadline),
    expires: instant(expires),
    terms,
    requirements,
    events,
    details: termsOf(town, benefit),
  };
};

/** The published benefits, those that the member can have first. */
export const offersFor = (town: Town, account: string): BenefitOffer[] =>
  [...town.benefits.values()]
    .filter(({ definition }) => definition.published)
    .map((stored) => offerOf(town, account, stored))
    .sort((one, other) => Number(other.available) - Number(one.available));
