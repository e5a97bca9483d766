/** One reservation, with what its holder or the staff can do with it in its present state. */
import { checked, consent, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  button,
  deskHead,
  dotted,
  fold,
  foldList,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
} from '../../kit/parts.ts';
import type { BenefitReservation } from '../../records/benefit-records.ts';
import { benefitForm } from './benefit-form.ts';
import {
  backToRewards,
  headFromDesk,
  holderLabel,
  isUnused,
  quantityLabel,
  showLabel,
  stateChip,
  stateLabel,
  termsFacts,
  timeLabel,
} from './benefit-words.ts';
import { benefitMark, ticket } from './ticket.ts';

/**
 * Shows one reservation and picks the forms that fit its state and its viewer. reservationPage
 * draws the shared facts, then hands the last column to memberSteps or staffSteps depending on
 * staff; admin matters only within the staff steps. Those two combine small builders for
 * confirming, approving, redeeming, cancelling and returning, and the lookup code is part of both.
 * The page's root element carries the id, revision and state as data attributes, so the
 * reservation can be read from the element itself.
 */
export interface Viewer {
  staff: boolean;
  admin: boolean;
}

const next = (form: Markup, title = ''): Markup => panel(title, form, { className: 'benefit-next' });

/**
 * Holder and staff send the same cancel form; only the words differ, because a reason given by
 * staff is visible to the holder.
 */
const cancelFold = (label: string, submit: string): Markup =>
  fold('Cancel unused reservation', benefitForm('cancel', reasonField(label, 1000), submit));

/**
 * The reservation's own id serves as the code, and it is printed only in the confirmed state. A
 * confirmed reservation that is not ready still shows it, with the warning that it can't be used
 * early. The QR place starts empty, and the button for it is left out for staff. In other states
 * the support text from the terms takes over, or a general hint if there is none.
 */
const codeSection = ({ id, state, ready, terms }: BenefitReservation, staff: boolean): Markup =>
  state === 'confirmed'
    ? panel(
        'Reservation lookup',
        [
          html`<p>${ready ? 'Ready for staff verification.' : 'Confirmed for the stated usable date. It cannot be used early.'}</p><code>${id}</code>`,
          !staff && button('Show QR for staff', { kind: 'primary', attributes: html`data-benefit-code-button` }),
          html`<div data-benefit-qr></div>`,
          hint('A reservation code is not a purchased ticket or verified attendance.'),
        ],
        { className: staff ? '' : 'benefit-next', attributes: html`data-benefit-code` },
      )
    : hint(`No active redemption code for this state. ${terms.support || 'Use staff lookup for help.'}`);

/**
 * A reserved benefit with access data gets no confirm form here. Cancelling depends on isUnused
 * alone, and the lookup section comes last in every state.
 */
const memberSteps = (held: BenefitReservation): Value => [
  held.state === 'reserved' &&
    !held.access &&
    next(
      benefitForm(
        'confirm',
        checked(
          'accepted',
          'Confirm this exact holder, show date and included guest count.',
          false,
          html`required title="Confirm the exact reservation details first."`,
        ),
        'Confirm reservation',
      ),
    ),
  isUnused(held) && cancelFold('Reason', 'Cancel this reservation'),
  codeSection(held, false),
];

/**
 * The guest field appears only when guests were reserved, and it starts empty so that staff must
 * choose a count. With 1 guest the choices are the empty one and "1 guest(s) with holder"; the
 * number becomes text because option values are text.
 */
const redeemForm = ({ guests }: BenefitReservation): Markup =>
  benefitForm(
    'redeem',
    formGrid([
      checked(
        'verified',
        'I checked this holder and the actual admission / physical handoff.',
        false,
        html`required title="Verify the holder and actual handoff / admission first." data-consent`,
      ),
      guests > 0 &&
        selectField('guests', 'Guests actually included', [
          ['', 'Choose the verified count'],
          [String(guests), `${guests} guest(s) with holder`],
        ]),
      reasonField('How the handoff or admission was verified', 1000),
    ]),
    'Record actual redemption',
  );

/**
 * Returning the allocation and confirming that stock can really go back are separate inputs. The
 * second is marked optional, so a correction can be recorded without that statement.
 */
const returnFold = (): Markup =>
  fold('Inventory / redemption correction', [
    hint('This returns the allocation. It does not reverse actual attendance or a financial payment.'),
    benefitForm(
      'return',
      [
        reasonField('Correction and supporting evidence', 1000),
        consent('returnToStock', 'I verified that capacity / physical stock can actually be returned.', {
          optional: true,
        }),
      ],
      'Return allocation with audit record',
    ),
  ]);

/**
 * An entry without an earlier state is shown as coming from "new". The rows keep the order in
 * which the history arrives.
 */
const historyFold = ({ history }: BenefitReservation): Markup =>
  fold(
    'Recorded staff actions',
    recordList(
      history.map(({ at, from, to, actor, reason }) =>
        recordRow({ title: dotted(timeLabel(at), `${spaced(from || 'new')} → ${spaced(to)}`, actor), line: reason }),
      ),
    ),
  );

/**
 * The lookup section is shown to staff in general, while the actions also need canManage on this
 * reservation. Approval and redemption exclude each other, as they ask for different states, and a
 * confirmed reservation that is not ready gets neither. The correction is limited to admins and
 * disappears once the state is returned, so that form is not offered again for it.
 */
const staffSteps = (held: BenefitReservation, { admin }: Viewer): Value => [
  codeSection(held, true),
  held.canManage && [
    held.state === 'pending_approval' &&
      next(
        benefitForm('approve', reasonField('Approval explanation', 1000), 'Approve this benefit'),
        stateLabel(held.state),
      ),
    held.state === 'confirmed' && held.ready && next(redeemForm(held), 'Ready to redeem'),
    foldList([
      isUnused(held) && cancelFold('Reason visible to holder', 'Cancel reservation'),
      admin && held.state !== 'returned' && returnFold(),
      historyFold(held),
    ]),
  ],
];

/**
 * Without access data the whole block is left out. The sellout promise and the guest's name have
 * conditions of their own, while the link to the obligations is there whenever access is.
 */
const accessFacts = ({ access }: BenefitReservation): Value =>
  access && [
    access.reservedOnSellout &&
      html`<p>Confirmed reserved spots remain valid if public tickets sell out. Changed dates / cancellation still require review.</p>`,
    access.guestName && html`<p>Included guest: ${access.guestName}</p>`,
    html`<p><a href="#/work/ambassador?view=access">Ambassador access & obligations</a></p>`,
  ];

export const reservationPage = (held: BenefitReservation, viewer: Viewer): Markup => {
  const { id, state, revision, holdUntil, event } = held;
  const { staff } = viewer;
  // The hold deadline is given the event's time zone, and a reservation without an event passes
  // undefined instead of failing. An empty reason is replaced by a general instruction, so the
  // last line is not blank.
  const critical = html`${held.holder && html`<h2>${holderLabel(held)}</h2>`}
    <p><strong>${showLabel(event)}</strong></p>
    <p>${quantityLabel(held, 'plus')}</p>
    ${holdUntil && html`<p>Hold deadline: ${timeLabel(holdUntil, event?.timeZone)}</p>`}
    <p class="muted">${held.reason || 'Review the exact terms before taking the next action.'}</p>`;
  // The title is built once for both kinds of head. The chip sits in a marked span of its own, so
  // the state can be found and replaced without touching the name.
  const head = { title: html`<span>${held.name} <span data-benefit-live>${stateChip(state, staff)}</span></span>` };
  // The status element is empty from the start because screen readers announce text that is added
  // to a live region already on the page. The ticket's spent look and the cancel form both follow
  // isUnused, so they agree.
  return html`<section class="benefit-page stack${staff && ' work-space'}" data-benefit-detail="${id}" data-revision="${revision}" data-state="${state}">
    ${staff ? headFromDesk(head) : deskHead({ back: backToRewards, ...head })}
    <div role="status" data-benefit-live-message></div>
    <div class="benefit-columns">
      ${ticket({ stub: benefitMark(held.type), spent: !isUnused(held), body: critical })}
      <div class="stack benefit-terms">${accessFacts(held)}${termsFacts(held.terms)}<p>${held.restrictions}</p></div>
      <div class="stack benefit-steps">${staff ? staffSteps(held, viewer) : memberSteps(held)}</div>
    </div>
  </section>`;
};
