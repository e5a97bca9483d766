/** What a member finds under Rewards in their sticker book. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { hint, linkButton, note, section, stack } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { smallPrint } from '../../kit/small-print.ts';
import type { BenefitOffer, BenefitReservation, MemberBenefits } from '../../records/benefit-records.ts';
import { confirmBy, holderLabel, quantityLabel, showLabel, stateChip } from './benefit-words.ts';
import { benefitMark, ticket } from './ticket.ts';

export const offerChip = ({ available }: BenefitOffer): Markup => stateChip(available ? 'eligible' : 'unavailable');

export const stock = ({ type, remaining, allocation }: BenefitOffer, word: string): Markup =>
  html`${benefitMark(type)}<p><strong>${remaining} / ${allocation}</strong> ${type === 'merch' ? 'items' : 'places'} ${word}</p>`;

const offerCard = (offer: BenefitOffer): Markup =>
  ticket({
    stub: stock(offer, 'remaining'),
    spent: !offer.available,
    body: html`${offerChip(offer)}<h3>${offer.name}</h3><p>${offer.description}</p>${hint(offer.reason)}
      ${linkButton(path`#/benefit/offer/${offer.id}`, 'View terms', { small: true })}`,
  });

const isCurrent = ({ state }: BenefitReservation): boolean =>
  ['reserved', 'pending_approval', 'confirmed'].includes(state);

const reservationCard = (held: BenefitReservation): Markup => {
  const href = path`#/benefit/${held.id}`;
  const small = [holderLabel(held), quantityLabel(held), held.reason].filter(Boolean);
  return ticket({
    stub: benefitMark(held.type),
    spent: !isCurrent(held),
    body: html`${stateChip(held.state)}<h3><a href="${href}">${held.name}</a></h3><p>${showLabel(held.event)}</p>
      ${held.holdUntil && html`<p><strong>${confirmBy(held)}</strong></p>`}
      <div>${small.map((line) => hint(line))}</div>${linkButton(href, 'View reservation', { small: true })}`,
  });
};

const rack = (tickets: Value): Markup => html`<div class="benefit-rack">${tickets}</div>`;

const reservations = (history: readonly BenefitReservation[]): Markup =>
  section(
    'Your reservations',
    history.length
      ? rack(history.map(reservationCard))
      : html`<p>No reservations yet. Review the provider, dates and restrictions before reserving a benefit.</p>`,
  );

const benefits = ({ canManage, offers, accessPath }: MemberBenefits): Markup =>
  section(
    'Benefits',
    [
      smallPrint(
        'Your reservations are private to u and authorized staff handling benefits.',
        'They never appear on your public profile or shared spreads. Sharing a sticker does not share its benefit or access.',
      ),
      offers.length
        ? rack(offers.map(offerCard))
        : empty(
            'No benefits available right now',
            'Your scene membership still works. Accepted jobs and access offers are separate.',
            linkButton(accessPath, 'Your work / access offers'),
          ),
    ],
    {
      line: 'Stickers document your history. Benefits are separate reservations with their own terms and availability.',
      actions: canManage && linkButton('#/work/benefits', 'Staff redemptions'),
    },
  );

/** What somebody holds, and may have to confirm in time, comes before what they could have. */
export const benefitsPage = (held: MemberBenefits): Markup => {
  const parts = [benefits(held), reservations(held.history)];
  return stack(
    [
      !held.offers.some(({ available }) => available) &&
        note('info', 'No benefits available right now. Your existing reservations remain below.'),
      held.history.some(isCurrent) ? parts.toReversed() : parts,
    ],
    { gap: 'loose', className: 'benefit-page' },
  );
};
