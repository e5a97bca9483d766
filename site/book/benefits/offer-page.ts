/** The page of one offer. */
import { checked, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { deskHead, formGrid, hint, linkButton, note, panel, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BenefitOffer } from '../../records/benefit-records.ts';
import { benefitForm } from './benefit-form.ts';
import { backToRewards, showLabel, termsFacts, timeLabel } from './benefit-words.ts';
import { offerChip, stock } from './rewards-page.ts';
import { ticket } from './ticket.ts';

/**
 * Builds the page where a member reads one offer's terms and, if it is available, reserves it.
 * offerPage first works out the sentences that depend on the offer's dates, approval and
 * cancellation rule, then places them in a ticket, the requirements list and the terms. The last
 * block comes from nextStep, which shows the reservation form, a link or the reason for refusal.
 * All of it is computed from the one offer passed in, with no state kept between calls.
 */
const reserveForm = ({ id, events, details }: BenefitOffer): Markup => {
  // Cancelled shows are left out of the choices, but the select itself depends on the full list.
  // An offer with two shows, one of them cancelled, gives the empty choice and one show.
  const shows = events.filter(({ cancelled }) => !cancelled).map((show) => [show.id, showLabel(show)] as const);
  const fields = [
    events.length > 0 && selectField('eventId', 'Eligible show', [['', 'Choose a show'], ...shows]),
    details.plusOne &&
      selectField('guests', 'Included guest', [
        ['0', 'Just me'],
        ['1', 'Me + one guest'],
      ]),
    checked(
      'accepted',
      'I reviewed the exact show, holder / guest rule and terms.',
      false,
      html`required title="Review and accept the exact terms first."`,
    ),
  ];
  return benefitForm(
    'reserve',
    html`<input type="hidden" name="rewardId" value="${id}">${formGrid(fields)}`,
    'Reserve temporary hold',
  );
};

/**
 * Availability is tested first, so an available offer gets the form whatever its type. The type
 * matters only for an unavailable one, where ambassador eligibility leads to the access page
 * instead of showing the reason.
 */
const nextStep = (offer: BenefitOffer): Markup => {
  if (offer.available) return panel('', reserveForm(offer), { className: 'benefit-next' });
  return offer.type === 'ambassador_eligibility'
    ? html`<p>${linkButton('#/access', 'View actual access and invitations')}</p>`
    : note('info', offer.reason);
};

/**
 * The tone and the words both follow met, so the state can be read without relying on colour.
 */
const requirementRow = ({ met, label }: BenefitOffer['requirements'][number]): Markup =>
  html`<li data-tone="${met ? 'good' : 'attention'}"><b>${met ? 'Met' : 'Still needed'}</b> · ${label}</li>`;

export const offerPage = (offer: BenefitOffer): Markup => {
  const { details, requirements } = offer;
  // Eligible shows take precedence over the date range: as soon as there is one, usableFrom and
  // usableUntil are not shown here. Without shows, a missing end of the range gets its own words.
  const usable = offer.events.length
    ? 'Only the selected show date'
    : `${dayLabel(details.usableFrom, { empty: 'No start date' })} → ${dayLabel(details.usableUntil, { empty: 'No end date recorded' })}`;
  const approval = details.approval
    ? 'Confirmation needs staff approval.'
    : 'Confirm your temporary hold to finish the reservation.';
  // The third line is either the confirmation or the offer's reason. The fourth joins two facts:
  // without approval and with 30 minutes it reads "Confirm your temporary hold to finish the
  // reservation. Hold lasts 30 minutes."
  const critical = [
    `Reservation deadline: ${timeLabel(offer.reservationDeadline)}`,
    `Usable: ${usable}`,
    offer.eligible ? 'Your accepted evidence meets the listed requirements.' : offer.reason,
    `${approval} Hold lasts ${details.holdMinutes} minutes.`,
    `Benefit expiration: ${timeLabel(offer.expires)}`,
  ];
  // Anything other than auto_return, a missing rule included, gets the staff review wording.
  const release =
    details.cancellationRule === 'auto_return'
      ? 'Expired temporary holds release allocation automatically.'
      : 'Cancelled or expired confirmed allocation waits for staff inventory review. Unconfirmed holds release when they expire.';
  // The ticket looks spent when the offer is unavailable, even if the member is eligible. An empty
  // requirements list is put into words, so that it reads as open to accepted members and not as a
  // gap.
  return html`<section class="benefit-page benefit-offer stack loose">
    ${deskHead({ back: backToRewards, title: offer.name, line: html`${offerChip(offer)} ${offer.description}` })}
    ${ticket({
      stub: stock(offer, 'available'),
      spent: !offer.available,
      body: critical.map((line) => html`<p>${line}</p>`),
    })}
    <div class="benefit-columns">
      <div class="stack loose">
        ${section(
          'Eligibility',
          requirements.length
            ? html`<ul class="benefit-requirements">${requirements.map(requirementRow)}</ul>`
            : html`<p>Any accepted member, within the stated limit and eligible show dates.</p>`,
        )}
        ${termsFacts(details)}
      </div>
      <div class="stack">
        ${panel('Terms and exclusions', [html`<p>${offer.terms}</p>`, hint(`Per-member reservation limit: ${offer.limit}. ${release}`)])}
        ${nextStep(offer)}
      </div>
    </div>
  </section>`;
};
