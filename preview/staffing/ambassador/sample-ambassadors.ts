/** Offers that are open, by invitation and expired, with an application and an access in every state. */
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { BenefitDelivery } from '../../../site/records/benefit-records.ts';
import type { Account } from '../../account/people.ts';
import { endOf } from '../../book/benefits/deadlines.ts';
import { definitionFrom, saveBenefit } from '../../book/benefits/definitions.ts';
import { admit } from '../../book/participation/admit.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { earlier } from '../shifts/sample-shifts.ts';
import { actOnApplication, requestAccess } from './applications.ts';
import { factsOf, type Offer, publishOffer, type Sent } from './offers.ts';

const day = 24 * hour;
/**
 * Publishes the offers, takes the staff steps, and is also reviewer, contact and owner of the
 * benefit's fulfillment.
 */
const lead = sampleId('ines.k');

/**
 * What is sent for each step, by the name used in the `way` of `apply`. Steps marked `staff` are
 * taken by the lead, the others by the applicant. `changes` carries its own `action`, because a
 * review has two outcomes here and a key can stand for just one of them.
 */
const steps: Record<string, Sent & { staff?: true }> = {
  approve: { staff: true, reason: 'There is room, and u know the neighborhood.' },
  deny: { staff: true, reason: 'That side of town is covered. Ask again for the next show.' },
  accept: { visibilityChoice: 'private_work', guestName: 'Robin Achterberg' },
  confirm_access: { staff: true, reason: 'On the list at the front table.' },
  submit: { submit: true, notes: 'Posters are up at the laundromat, the record shop and both cafés on Canal Street.' },
  changes: { staff: true, action: 'review', decision: 'changes_requested', reason: 'Which was the fifth place?' },
  review: { staff: true, decision: 'accepted', reason: 'Saw them on the way in. Thank u.' },
  cancel: { reason: 'I am out of town that weekend after all.' },
};

const fund = (town: Town): void => {
  // Typed as partial so that the fields left out do not fail the type check. The cast below then
  // passes it on as a complete delivery.
  const benefit: Partial<BenefitDelivery> = {
    provider: 'K.X Presents',
    value: 'Free admission',
    holdMinutes: 1440,
    fulfillmentOwnerId: lead,
    plusOne: true,
    plusOneRules: 'One guest, who comes in with you.',
    fulfillment: 'At the door. Show your QR.',
    support: 'Ask the contact of your offer.',
  };
  // The three events are those of the offers published in `seed`. An offer for another show would
  // need its id here as well.
  const definition = definitionFrom(town, 'ambassador-list', {
    name: 'Ambassador guest list',
    type: 'admission',
    allocation: 40,
    limit: 3,
    published: false,
    terms: 'Good for the show of your offer.\nThe show’s age rule applies.',
    eventIds: ['low-tide-signal', 'rust-carnival', 'exit-sign'],
    benefit: benefit as BenefitDelivery,
  });
  saveBenefit(town, 'ambassador-list', definition);
};

/**
 * Builds a past relative to the town's clock: offers are published nine days ago, requests made
 * eight days ago, and the steps follow from seven days ago, one a day.
 */
export const seed = (town: Town): void => {
  const now = town.clock.now();
  const person = (id: string) => town.accounts.get(id) as Account;
  const publish = (id: string, eventId: string, more: Sent): Offer => {
    const show = town.shows.get(eventId) as ShowRecord;
    // By default the deadline falls two days before the end of the show. `more` is spread last, so
    // an offer can replace any of these values, as the paid one does with its compensation and the
    // expired one with its deadline.
    const sent = {
      eventId,
      rewardId: 'ambassador-list',
      reviewerId: lead,
      contactId: lead,
      approvedFacts: true,
      deadline: new Date(endOf(show.date) - 2 * day).toISOString(),
      facts: Object.values({ ...factsOf(show), date: dayLabel(show.date) })
        .filter(Boolean)
        .join('\n'),
      expectations:
        'Put up five posters where u are allowed to, by three days before the show.\nTell us where they hang.',
      arrival:
        'Come to the front table before the first band. The entrance is step-free.\nWrite to the contact if u run late.',
      compensation: 'benefit',
      compensationTerms: 'Entry to this show. No pay, and no sales target.',
      ...more,
    };
    return earlier(town, now - 9 * day, () => publishOffer(town, person(lead), sent, id));
  };
  // Requests access and then walks the application through the steps named in `way`, separated by
  // spaces. An empty `way` leaves it as requested, since the filter drops the one empty string
  // that `split` yields.
  const apply = (offer: Offer, username: string, way = '', guests = 0) => {
    const member = person(sampleId(username));
    const asked = { revision: offer.revision, confirm: true, guests };
    const application = earlier(town, now - 8 * day, () => requestAccess(town, member, offer, asked));
    for (const [turn, action] of way.split(' ').filter(Boolean).entries()) {
      // `staff` only picks who acts, so it is taken out before the rest is sent.
      const { staff, ...step } = steps[action] ?? {};
      // The revision is read anew in each round, after the earlier steps have run, not once before
      // the loop. `step` comes last so that its own `action` wins over the name of the step.
      const sent = { action, confirm: true, revision: application.revision, ...step };
      // Turn 0 happens seven days ago and turn 4 three days ago. A `way` of more than eight steps
      // would reach into the future.
      earlier(town, now - (7 - turn) * day, () =>
        actOnApplication(town, staff ? person(lead) : member, application, sent),
      );
    }
    return application;
  };

  // The benefit has to be saved before the first offer is published, because the offers refer to
  // it by id.
  fund(town);
  // The applications to this offer stop at different points, so that the request, approval,
  // acceptance, submission, requested changes, denial and cancellation can each be seen.
  const posters = publish('rust-carnival-posters', 'rust-carnival', {
    title: 'Posters along the canal',
    capacity: 12,
    plusOne: true,
    guestNameRequired: true,
    assets: [{ name: 'Show page with the flyer', url: '#/event/rust-carnival' }],
  });
  apply(posters, 'theo.l');
  apply(posters, 'pilar.s', 'approve', 1);
  apply(posters, 'bea.o', 'approve accept');
  apply(posters, 'omar.b', 'approve accept confirm_access submit', 1);
  apply(posters, 'lena.w', 'approve accept confirm_access submit changes');
  apply(posters, 'cass.t', 'deny');
  apply(posters, 'kit.a', 'cancel');

  // Nobody applies to this offer here, so for the invited accounts it remains an invitation
  // without an answer.
  publish('exit-sign-clips', 'exit-sign', {
    title: 'Two clips about the opening band',
    capacity: 3,
    publicAdvocacy: true,
    compensation: 'paid',
    rate: '40',
    expectations: 'Two clips of under a minute on your own channel, one week and one day before the show.',
    compensationTerms: 'Paid within a week of the review. Say in each clip that it is paid.',
    invitees: ['omar.b', 'bea.o', 'mara.voss'].map(sampleId),
    referral: 'https://tickets.example/exit-sign?via=ambassadors',
  });

  // The deadline was two days ago. The requests, made eight days ago, and the five steps below,
  // the last of them three days ago, still come before it, yet the offer is expired now.
  const tonight = publish('low-tide-signal-posters', 'low-tide-signal', {
    title: 'Posters around the harbor',
    capacity: 4,
    deadline: new Date(now - 2 * day).toISOString(),
  });
  apply(tonight, 'theo.l');
  // The reservation exists only once the steps have run, so the admission below must come after
  // them.
  const { reservation = '' } = apply(tonight, 'omar.b', 'approve accept confirm_access submit review');
  admit(town, { show: 'low-tide-signal', reservation: { id: reservation, guests: 0 }, admission: 'voucher', by: lead });
};
