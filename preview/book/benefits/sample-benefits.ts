/** A benefit of every type, and a reservation in every state. */
import type { BenefitDefinition, BenefitDelivery } from '../../../site/records/benefit-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { definitionFrom, saveBenefit } from './definitions.ts';
import { actOnReservation } from './member-routes.ts';
import { hold, moveReservation, type Reservation } from './reservations.ts';

/**
 * Fills a town with benefits and then with reservations of them. `seed` lays each sample over
 * common defaults and passes it through `definitionFrom` and `saveBenefit`. The reservations come
 * second, because `hold` refuses a benefit that the town does not have. Most then go through
 * `actOnReservation` with the same kind of message that a client would send, so the accounts they
 * name must already be in the town.
 */
type Sample = Partial<Omit<BenefitDefinition, 'benefit'>> & { benefit: Partial<BenefitDelivery> };

/**
 * Spread first in a sample's `benefit`, so that the sample's own fields win. The ambassador
 * benefit replaces `fulfillment` in this way but keeps the owner.
 */
const table = { fulfillmentOwnerId: sampleId('faye.o'), fulfillment: 'At the K.X table at any show. Show your QR.' };
const door = {
  fulfillmentOwnerId: sampleId('ines.k'),
  fulfillment: 'At the door, before the first band. Show your QR.',
};

/**
 * The keys become the ids of the benefits, and `seed` reserves by them. This is a function because
 * some deadlines are taken from the town's clock.
 */
const samples = ({ clock }: Town): Record<string, Sample> => ({
  'on-the-list': {
    name: 'On the list, plus one',
    description: 'Walk past the cash box and bring somebody who has never been.',
    type: 'admission',
    terms: 'Good for the one show you choose.\nThe show’s age rule applies to both of you.',
    allocation: 24,
    limit: 2,
    eventIds: ['low-tide-signal', 'rust-carnival', 'exit-sign', 'kite-hospital-in-daylight'],
    achievementIds: ['attendance-copper'],
    benefit: {
      ...door,
      value: 'One free admission',
      plusOne: true,
      plusOneRules: 'One guest, who comes in with you.',
      exclusions: 'No re-sale.',
    },
  },
  patch: {
    name: 'K.X patch',
    description: 'Woven, amber on black, about the size of a beer mat.',
    type: 'merch',
    terms: 'One patch for every member.\nSewing is your own affair.',
    allocation: 120,
    benefit: { ...table, value: 'One woven patch' },
  },
  tote: {
    name: 'Tote bag, slightly crooked print',
    description: 'Pulled by hand in the back of a laundromat. Holds nine records.',
    type: 'merch',
    terms: 'While the first run lasts. No two are alike, and none is straight.',
    allocation: 30,
    achievementIds: ['attendance-steel'],
    benefit: {
      ...table,
      value: 'One canvas tote',
      sponsor: 'Mara Voss Prints',
      approval: true,
      reservationDeadline: clock.day(45),
    },
  },
  'five-off': {
    name: 'Five dollars off the door',
    description: 'For a night on which you know none of the bands.',
    type: 'voucher',
    terms: 'Counts against the door price of one K.X show.\nIt is not paid out.',
    allocation: 60,
    limit: 3,
    expires: clock.day(90),
    benefit: {
      ...door,
      value: '$5 off one admission',
      usableUntil: clock.day(90),
      holdMinutes: 2880,
      exclusions: 'Not for tickets bought online.',
    },
  },
  soundcheck: {
    name: 'In for the soundcheck',
    description: 'An hour before doors, with the house lights on.',
    type: 'early_access',
    terms: 'You still need admission to the show.\nStay off the stage and out of the cables.',
    allocation: 8,
    eventIds: ['rust-carnival', 'exit-sign'],
    achievementIds: ['attendance-bronze'],
    benefit: { ...door, value: 'Entry one hour early', fulfillment: 'Knock at the side door.' },
  },
  ambassador: {
    name: 'Ambassador review',
    description: 'Regulars who also lend a hand are considered for the ambassador crew.',
    type: 'ambassador_eligibility',
    terms: 'Being eligible promises no place. Staff invite a few people each season.',
    allocation: 10,
    achievementIds: ['attendance-bronze'],
    roles: ['volunteer'],
    benefit: { ...table, value: 'A place in the next review', fulfillment: 'Staff send an invitation.' },
  },
});

export const seed = (town: Town): void => {
  for (const [id, { benefit, ...sample }] of Object.entries(samples(town))) {
    // The sample's own fields come last and win: a hold normally lasts 30 minutes, but the 2880 of
    // `five-off` makes it two days.
    const delivery = {
      provider: 'K.X Presents',
      support: 'Ask at the K.X table, or write to the crew.',
      holdMinutes: 30,
      ...benefit,
    };
    // A sample may override the limit of 1 and `published`, but `benefit` comes after the spread,
    // so the merged delivery is always the one used. The cast covers fields that a sample leaves
    // out.
    saveBenefit(
      town,
      id,
      definitionFrom(town, id, { limit: 1, published: true, ...sample, benefit: delivery as BenefitDelivery }),
    );
  }

  // `hold` checks only that the benefit exists, not whether the member is eligible or within the
  // limit. The samples have to keep to those rules themselves.
  const holds = (username: string, reward: string, more: Partial<Reservation> = {}) =>
    hold(town, { account: sampleId(username), reward, ...more });
  // The holder acts unless `by` names somebody else. The revision is read at the moment of the
  // call, so each step of a chain sends the current one. The same object is returned, which lets
  // calls be nested.
  const act = (held: Reservation, action: string, by = held.account, reason = ''): Reservation => {
    const sent = { action, reason, revision: held.revision, verified: true, returnToStock: true };
    actOnReservation(town, town.accounts.get(by) as Account, held, sent);
    return held;
  };
  const confirms = (...given: Parameters<typeof holds>) => act(holds(...given), 'confirm');
  const faye = sampleId('faye.o');
  const sol = sampleId('sol');

  // Reads from the inside out: hold, confirm, then redeem. `redeem` accepts only a confirmed
  // reservation, so the middle step cannot be left out. The one who redeems is the owner of this
  // benefit.
  act(confirms('mara.voss', 'patch'), 'redeem', faye, 'Handed over at the table.');
  act(confirms('dev.p', 'five-off'), 'cancel', sampleId('dev.p'), 'I am working that night anyway.');
  act(confirms('marisol', 'patch'), 'return', sol, 'She got one at rehearsal; this one is back in the box.');
  const told = 'The hold ran out before it was confirmed.';
  // Moved directly, since its 30 minutes have only just begun. Without `by` the history shows the
  // clock as the actor, and leaving `reserved` for `expired` frees the place at once.
  moveReservation(town, holds('nadia.p', 'patch'), 'expired', { reason: told, told });
  // The show is cancelled, so this reservation needs help from the first call on.
  confirms('marisol', 'on-the-list', { show: 'kite-hospital-in-daylight' });
  // With one guest this takes 2 places of the allocation, as `placesOf` adds the holder.
  confirms('mara.voss', 'on-the-list', { show: 'low-tide-signal', guests: 1 });
  // The tote is the only sample with `approval` set, so this is the reservation that shows
  // confirming under that rule.
  confirms('mara.voss', 'tote');
  // Tied to a show, so `isReady` stays false until check-in for that night is open.
  confirms('juno.park', 'soundcheck', { show: 'rust-carnival' });
  // Left unconfirmed on purpose: it stays `reserved` until its hold runs out, and this benefit has
  // the longest hold of the samples.
  holds('juno.park', 'five-off');
};
