/** What a member finds under Rewards in their sticker book. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { hint, linkButton, note, section, stack } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import type { BenefitOffer, BenefitReservation, MemberBenefits } from '../../records/benefit-records.ts';
import { confirmBy, holderLabel, isUnused, quantityLabel, showLabel, stateChip } from './benefit-words.ts';
import { benefitMark, ticket } from './ticket.ts';

/**
 * Draws the member's list of benefits: what is on offer, and below it what they have already
 * reserved. benefitsPage maps both lists to ticket cards and sets them on the same kind of rack,
 * with words of their own for an empty list. The chip and the stock line are exported because the
 * page of a single offer shows them too, so changing them changes both screens. The functions
 * build markup from their arguments alone.
 */
export const offerChip = ({ available }: BenefitOffer): Markup => stateChip(available ? 'eligible' : 'unavailable');

/**
 * The caller's word ends the sentence: 2 of 5 for a type other than merch, with "remaining", gives
 * "2 / 5 places remaining". Both numbers are printed as they come, with no check that one fits
 * within the other.
 */
export const stock = ({ type, remaining, allocation }: BenefitOffer, word: string): Markup =>
  html`${benefitMark(type)}<p><strong>${remaining} / ${allocation}</strong> ${type === 'merch' ? 'items' : 'places'} ${word}</p>`;

/**
 * Spent and the chip both come from available, so the look and the label of a card agree. The
 * reason is shown in either case.
 */
const offerCard = (offer: BenefitOffer): Markup =>
  ticket({
    stub: stock(offer, 'remaining'),
    spent: !offer.available,
    body: html`${offerChip(offer)}<h3>${offer.name}</h3><p>${offer.description}</p>${hint(offer.reason)}
      ${linkButton(path`#/benefit/offer/${offer.id}`, 'View terms', { small: true })}`,
  });

/**
 * The holder, the confirm-by line and the reason depend on their values being there, while the
 * show and the quantity are always passed on to their label functions. isUnused decides the spent
 * look here and on the reservation's own page, so the two match.
 */
const reservationCard = (held: BenefitReservation): Markup => {
  const href = path`#/benefit/${held.id}`;
  return ticket({
    stub: benefitMark(held.type),
    spent: !isUnused(held),
    body: html`${stateChip(held.state)}<h3><a href="${href}">${held.name}</a></h3>
      <div>
        ${held.holder && html`<p>${holderLabel(held)}</p>`}
        <p>${showLabel(held.event)}</p>
        ${hint(quantityLabel(held))}
      </div>
      ${held.holdUntil && html`<p><strong>${confirmBy(held)}</strong></p>`}
      ${held.reason && hint(held.reason)}
      ${linkButton(href, 'View reservation', { small: true })}`,
  });
};

const rack = (tickets: Value): Markup => html`<div class="benefit-rack">${tickets}</div>`;

/**
 * Two separate tests shape the first section. Offers that are all unavailable give the note above
 * a rack of spent cards; an empty list gives the note and then the empty block, which points to
 * accessPath. The history is tested on its own, so earlier reservations stay visible when nothing
 * is on offer.
 */
export const benefitsPage = ({ canManage, offers, history, accessPath }: MemberBenefits): Markup =>
  stack(
    [
      section(
        'Benefits',
        [
          hint(
            'Your reservations are private to u and authorized staff handling benefits. They never appear on your public profile or shared spreads. Sharing a sticker does not share its benefit or access.',
          ),
          !offers.some(({ available }) => available) &&
            note('info', 'No benefits available right now. Your existing reservations remain below.'),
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
      ),
      section(
        'Your reservations',
        history.length
          ? rack(history.map(reservationCard))
          : html`<p>No reservations yet. Review the provider, dates and restrictions before reserving a benefit.</p>`,
      ),
    ],
    { gap: 'loose', className: 'benefit-page' },
  );
