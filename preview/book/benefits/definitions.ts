/** The benefits that staff have configured. Every desk that edits one checks and saves it here. */
import { dayInZone, sceneDayOf, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { counted } from '../../../site/kit/words.ts';
import type { BenefitDefinition, BenefitDelivery, BenefitType } from '../../../site/records/benefit-records.ts';
import { isHere } from '../../account/people.ts';
import { textIn } from '../../pages/drafted-page.ts';
import { oneOf, refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { stickerFinder } from '../sticker-catalogue.ts';
import { placesTaken } from './reservations.ts';

/**
 * `revision` is 1 after the first save and rises by one with each later one.
 */
export interface StoredBenefit {
  id: string;
  revision: number;
  definition: BenefitDefinition;
}

export const stores = () => ({ benefits: new Map<string, StoredBenefit>() });

const types: BenefitType[] = ['admission', 'voucher', 'merch', 'early_access', 'ambassador_eligibility'];

/**
 * `what` completes the sentence that the person reads, so it needs its own article: 'the provider'
 * gives 'Enter the provider.'
 */
const needed = (value: unknown, what: string, longest = 1000): string =>
  text(value, longest) || refuse(400, `Enter ${what}.`);

/**
 * Nothing is converted: the text '5' is refused, as are 2.5 and 0.
 */
const whole = (value: unknown, what: string, most: number): number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most
    ? Number(value)
    : refuse(400, `${what} must be a whole number from 1 to ${most}.`);

/** The editor only knows the day of a stored instant. If that comes back unchanged, the exact instant stays. */
const dayFrom = (value: unknown, held = ''): string => {
  const day = text(value, 40);
  // A held value longer than ten characters is an instant. With 2099-05-10T06:59:00.000Z held and
  // 2099-05-09 sent, the day in the scene's zone is the same, so the instant is returned.
  // Otherwise each save would replace it with a plain day.
  if (day === held || (held.length > 10 && day === dayInZone(Date.parse(held), sceneZone))) return held;
  // The pattern alone would let 2099-02-30 through. As a date it either is invalid, with null as
  // its JSON, or rolls on into March; neither begins with the day that was typed.
  const isDay = /^\d{4}-\d\d-\d\d$/.test(day) && new Date(`${day}T12:00Z`).toJSON()?.startsWith(day);
  return !day || isDay ? day : refuse(400, 'Enter dates as year, month and day.');
};

const deliveryFrom = (town: Town, sent: Partial<BenefitDelivery>, held?: BenefitDelivery): BenefitDelivery => {
  // Fields are read from top to bottom, so the first bad one is the one reported. `needed` refuses
  // an empty text, while `text` lets it pass. The two switches need a real true, and any
  // cancellation rule but 'auto_return' becomes a review by staff.
  const delivery: BenefitDelivery = {
    schema: 1,
    provider: needed(sent.provider, 'the provider'),
    sponsor: text(sent.sponsor, 1000),
    value: needed(sent.value, 'the exact benefit'),
    exclusions: text(sent.exclusions, 2000),
    fulfillmentOwnerId: text(sent.fulfillmentOwnerId),
    fulfillment: needed(sent.fulfillment, 'the pickup, delivery or door arrangement', 2000),
    support: needed(sent.support, 'the support route'),
    plusOne: sent.plusOne === true,
    plusOneRules: text(sent.plusOneRules, 1000),
    approval: sent.approval === true,
    holdMinutes: whole(sent.holdMinutes, 'The temporary hold', 10_080),
    reservationDeadline: dayFrom(sent.reservationDeadline, held?.reservationDeadline),
    cancellationRule: sent.cancellationRule === 'auto_return' ? 'auto_return' : 'staff_review',
    usableFrom: dayFrom(sent.usableFrom),
    usableUntil: dayFrom(sent.usableUntil),
  };
  const { fulfillmentOwnerId, plusOne, plusOneRules, usableFrom, usableUntil } = delivery;
  const owner = town.accounts.get(fulfillmentOwnerId);
  // No owner is fine at this point; `definitionFrom` asks for one once the benefit is published.
  if (fulfillmentOwnerId && !(owner && isHere(owner)))
    refuse(400, 'Choose an accepted account as the fulfillment owner.');
  if (plusOne && !plusOneRules) refuse(400, 'Enter the exact +1 rule.');
  // Both are plain days or empty, so comparing them as text gives the order of the dates. An empty
  // first day is lower than any last day.
  if (usableUntil && usableUntil < usableFrom) refuse(400, 'The last usable date cannot be before the first.');
  return delivery;
};

/** The definition that was sent. Refuses one with any invalid field. */
export const definitionFrom = (town: Town, id: string, sent: Partial<BenefitDefinition>): BenefitDefinition => {
  const held = town.benefits.get(id)?.definition;
  // Duplicates are dropped. An id that the stored definition already has stays valid even if its
  // show or sticker has gone, so an old benefit can still be edited.
  const known = (key: 'eventIds' | 'achievementIds', exists: (id: string) => unknown, refusal: string): string[] =>
    [...new Set(texts(sent[key]))].map((one) =>
      held?.[key].includes(one) || exists(one) ? one : refuse(400, refusal),
    );
  const definition: BenefitDefinition = {
    name: textIn(sent.name, 'Benefit name', 100) || refuse(400, 'Enter the benefit name.'),
    description: text(sent.description, 2000),
    type: oneOf(types, sent.type, 'Choose the benefit type.'),
    terms: needed(sent.terms, 'the full terms', 2000),
    limit: whole(sent.limit, 'The per-member limit', 10_000),
    allocation: whole(sent.allocation, 'The total', 100_000),
    expires: dayFrom(sent.expires, held?.expires),
    eventIds: known('eventIds', (show) => town.shows.has(show), 'One of these shows is no longer listed.'),
    achievementIds: known('achievementIds', stickerFinder(town), 'One of these stickers no longer exists.'),
    roles: [...new Set(texts(sent.roles))],
    published: sent.published === true,
    benefit: deliveryFrom(town, sent.benefit ?? {}, held?.benefit),
  };
  const { usableFrom } = definition.benefit;
  // The expiry may be an instant, so it is reduced to its day before the two are compared. An
  // expiry on the first usable day itself is accepted.
  if (definition.expires && sceneDayOf(definition.expires) < usableFrom)
    refuse(400, 'The benefit cannot expire before its first usable date.');
  const taken = placesTaken(town, id);
  if (definition.type === 'admission' && !definition.eventIds.length)
    refuse(400, 'Choose at least one eligible show for an admission benefit.');
  if (definition.published && !definition.benefit.fulfillmentOwnerId)
    refuse(400, 'Choose a fulfillment owner before making this benefit available.');
  // With 3 places taken, a total of 3 is accepted and 2 is refused.
  if (definition.allocation < taken)
    refuse(400, `This benefit already has ${counted(taken, 'reserved or redeemed place')}. The total cannot be lower.`);
  return definition;
};

/**
 * This checks nothing itself: the definition should come from `definitionFrom`. It puts a new
 * record in the map and leaves the earlier one as it was.
 */
export const saveBenefit = (town: Town, id: string, definition: BenefitDefinition): StoredBenefit => {
  const saved = { id, definition, revision: (town.benefits.get(id)?.revision ?? 0) + 1 };
  town.benefits.set(id, saved);
  return saved;
};
