/** What a member finds under Rewards, and the page of one offer. */
import { path } from '../../kit/answers.ts';
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, formGrid, hint, linkButton, note, panel, section, stack } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BenefitOffer, BenefitReservation, MemberBenefits } from '../../records/benefit-records.ts';
import { benefitForm } from './benefit-form.ts';
import {
  backToRewards,
  confirmBy,
  holderLabel,
  quantityLabel,
  showLabel,
  stateChip,
  termsFacts,
  timeLabel,
} from './benefit-words.ts';
import { benefitMark, ticket } from './ticket.ts';

/**
 * Draws both the member's list of benefits with their reservations and the page of a single offer.
 * benefitsPage turns offers and history into ticket cards on two racks, and an offer card links to
 * the address of its own page. offerPage shows the same offer in full and ends in nextStep, which
 * picks the reservation form, a link or a reason. The chip and the stock line are shared by card
 * and page, so a change to them shows in both places. The functions only turn records into markup
 * and keep no state.
 */
const offerChip = ({ available }: BenefitOffer): Markup => stateChip(available ? 'eligible' : 'unavailable');

/**
 * The caller supplies the last word, so a merch offer with 3 of 10 left reads "3 / 10 items
 * remaining" on a card and "3 / 10 items available" on its page. Types other than merch count
 * places.
 */
const stock = ({ type, remaining, allocation }: BenefitOffer, word: string): Markup =>
  html`${benefitMark(type)}<p><strong>${remaining} / ${allocation}</strong> ${type === 'merch' ? 'items' : 'places'} ${word}</p>`;

/**
 * The reason is shown on available offers too, not just as an explanation for a spent ticket. The
 * card itself can't reserve anything; it leads to the terms, where the form is.
 */
const offerCard = (offer: BenefitOffer): Markup =>
  ticket({
    stub: stock(offer, 'remaining'),
    spent: !offer.available,
    body: html`${offerChip(offer)}<h3>${offer.name}</h3><p>${offer.description}</p>${hint(offer.reason)}
      ${linkButton(path`#/benefit/offer/${offer.id}`, 'View terms', { small: true })}`,
  });

/**
 * The name and the button lead to the same address, so the link is built once.
 */
const reservationCard = (held: BenefitReservation): Markup => {
  const href = path`#/benefit/${held.id}`;
  // Empty texts are filtered out first, so a reservation without a reason gets no blank hint line.
  const small = [holderLabel(held), quantityLabel(held), held.reason].filter(Boolean);
  // Three states count as live, and a state outside that list draws the ticket as spent. A new
  // live state has to be added here, or its card will look used up. The confirm-by line appears
  // only while holdUntil has a value.
  return ticket({
    stub: benefitMark(held.type),
    spent: !['reserved', 'pending_approval', 'confirmed'].includes(held.state),
    body: html`${stateChip(held.state)}<h3><a href="${href}">${held.name}</a></h3><p>${showLabel(held.event)}</p>
      ${held.holdUntil && html`<p><strong>${confirmBy(held)}</strong></p>`}
      <div>${small.map((line) => hint(line))}</div>${linkButton(href, 'View reservation', { small: true })}`,
  });
};

const rack = (tickets: Value): Markup => html`<div class="benefit-rack">${tickets}</div>`;

/**
 * The note depends on availability and the rack on the number of offers. With offers but none
 * available, the note stands above cards drawn as spent; with no offers at all, the note is
 * followed by the empty block and its link to accessPath. The staff link is passed only when
 * canManage is set.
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

/**
 * The offer's id goes along as the hidden rewardId, so the submitted form says which benefit is
 * meant without reading the address. The guest choice is offered only when the details allow a
 * plus one, and its values are the guest counts 0 and 1 as text.
 */
const reserveForm = ({ id, events, details }: BenefitOffer): Markup => {
  // Cancelled shows can't be chosen. The select starts on an empty value, so no show is picked on
  // the member's behalf.
  const shows = events.filter(({ cancelled }) => !cancelled).map((show) => [show.id, showLabel(show)] as const);
  const fields = [
    events.length > 0 && selectField('eventId', 'Eligible show', [['', 'Choose a show'], ...shows]),
    details.plusOne &&
      selectField('guests', 'Included guest', [
        ['0', 'Just me'],
        ['1', 'Me + one guest'],
      ]),
    checked('accepted', 'I reviewed the exact show, holder / guest rule and terms.'),
  ];
  return benefitForm(
    'reserve',
    html`<input type="hidden" name="rewardId" value="${id}">${formGrid(fields)}`,
    'Reserve temporary hold',
  );
};

/**
 * The order matters: an available offer gets the form even if its type is ambassador eligibility.
 * Only when it is unavailable does that type lead to the access page, and other types show the
 * reason.
 */
const nextStep = (offer: BenefitOffer): Markup => {
  if (offer.available) return panel('', reserveForm(offer), { className: 'benefit-next' });
  return offer.type === 'ambassador_eligibility'
    ? html`<p>${linkButton('#/access', 'View actual access and invitations')}</p>`
    : note('info', offer.reason);
};

export const offerPage = (offer: BenefitOffer): Markup => {
  const { details, requirements } = offer;
  // One eligible show is enough to replace the date range, since the chosen show then sets the
  // day. Otherwise both ends are printed, and a missing one is named: no start and no end gives
  // "No start date → No end date recorded".
  const usable = offer.events.length
    ? 'Only the selected show date'
    : `${dayLabel(details.usableFrom, { empty: 'No start date' })} → ${dayLabel(details.usableUntil, { empty: 'No end date recorded' })}`;
  // These lines go on the ticket itself, above the full terms, in this order. An ineligible member
  // reads the offer's reason in place of the confirmation that the requirements are met.
  const critical = [
    `Reservation deadline: ${timeLabel(offer.reservationDeadline)}`,
    `Usable: ${usable}`,
    offer.eligible ? 'Your accepted evidence meets the listed requirements.' : offer.reason,
    `${details.approval ? 'Confirmation needs staff approval.' : 'Confirm your temporary hold to finish the reservation.'} Hold lasts ${details.holdMinutes} minutes.`,
    `Benefit expiration: ${timeLabel(offer.expires)}`,
  ];
  // Only the exact value auto_return selects the first sentence; other values fall to the wording
  // about staff review, which also says what happens to holds that were not confirmed.
  const release =
    details.cancellationRule === 'auto_return'
      ? 'Expired temporary holds release allocation automatically.'
      : 'Cancelled or expired confirmed allocation waits for staff inventory review. Unconfirmed holds release when they expire.';
  // The step to take comes last, after eligibility and terms. The chip and the spent look of the
  // ticket both follow available, so they can't contradict each other.
  return html`<section class="benefit-page benefit-single stack">
    ${deskHead({ back: backToRewards, title: offer.name, line: html`${offerChip(offer)} ${offer.description}` })}
    ${ticket({ stub: stock(offer, 'available'), spent: !offer.available, body: critical.map((line) => html`<p>${line}</p>`) })}
    ${panel(
      'Eligibility',
      requirements.length
        ? html`<ul class="benefit-requirements">${requirements.map(({ met, label }) => html`<li data-tone="${met ? 'good' : 'attention'}"><b>${met ? 'Met' : 'Still needed'}</b> · ${label}</li>`)}</ul>`
        : html`<p>Any accepted member, within the stated limit and eligible show dates.</p>`,
    )}
    ${termsFacts(details)}
    ${panel('Terms and exclusions', [html`<p class="as-written">${offer.terms}</p>`, hint(`Per-member reservation limit: ${offer.limit}. ${release}`)])}
    ${nextStep(offer)}
  </section>`;
};
