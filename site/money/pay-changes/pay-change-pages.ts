/** The list of pay change requests, and the pay receipt of one offer. */
import { preselected } from '../../kit/forms/decisions.ts';
import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  cluster,
  deskHead,
  dotted,
  facts,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  sectionHead,
  stamp,
  submitButton,
  tabs,
  workSpace,
} from '../../kit/parts.ts';
import { dateTime } from '../../kit/small-markup.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { PayChangeList, PayChangeRequest, PayTerms } from '../../records/pay-change-records.ts';
import { paymentMethods } from '../shared/payment-methods.ts';

/**
 * Wording for the stamps in the list, on the receipt and in the history of one offer. A state
 * added to the records needs an entry here; the history alone falls back to the raw key.
 */
const states: Record<string, string> = {
  pending: 'Awaiting staffing review',
  declined: 'Pay change declined',
  approved: 'Revised offer confirmed',
  superseded: 'Original offer answered or changed',
  expired: 'Original offer expired',
};

/**
 * Without a view in the address this is the link of the Pending tab; the history link and the
 * pager add theirs to it.
 */
const listed = '#/work/pay-changes';
const earlier = `${listed}?view=history`;

/**
 * Amounts are in cents. An hourly offer with rate 2500 and total 10000 shows both, the total as an
 * estimate; with any other basis the rate is the whole flat amount and the total is not shown. The
 * payment method is appended when there is one, under its own key if it has no label.
 */
const termsLabel = ({ basis, rate, total, currency = 'USD', method = '' }: PayTerms): string => {
  // The integer test turns away null, and also undefined, NaN and fractions of a cent. Zero passes
  // and is shown as an amount.
  const money = (cents: number | null) =>
    Number.isInteger(cents) ? moneyLabel(cents, { currency }) : 'Amount not recorded';
  const pay = basis === 'hourly' ? `${money(rate)} per hour · ${money(total)} estimated` : `${money(rate)} flat`;
  return method ? `${pay} · ${paymentMethods[method] ?? method}` : pay;
};

/**
 * The server sends one page at a time, counted from 1 with 30 requests each. With a total of 61,
 * page 2 offers more because 61 > 60; with a total of 60 it doesn't. The pager link carries the
 * mode, so turning the page stays within the same tab.
 */
export const payChangeList = ({ mode, page, total, items }: PayChangeList): Markup =>
  workSpace([
    deskHead({ title: 'Pay change requests', back: { href: '#/work/shifts', label: 'Back to shifts' } }),
    tabs('Pay change requests', [
      { href: listed, label: 'Pending', current: mode === 'pending' },
      { href: earlier, label: 'History', current: mode === 'history' },
    ]),
    recordList(
      items.map(({ href, title, event, state, deadline }) =>
        recordRow({
          href,
          title: `${title} · ${event}`,
          line: deadline && `Original reply due ${instantLabel(deadline)}`,
          stamp: stamp(state, states[state]),
        }),
      ),
      { empty: 'No requests in this view.' },
    ),
    pager({ hash: `${listed}?view=${mode}`, page, more: total > 30 * page }),
  ]);

/**
 * Frame shared by both forms. The attributes are the contract with the code that mounts and sends
 * them: the action tells a request from a decision, and the two revisions are read back when the
 * form is sent, so they must come from the receipt that is on screen.
 */
const payForm = (action: string, receipt: PayChangeRequest, body: Value, buttons: Value): Markup =>
  formFrame({
    boxed: true,
    attributes: html`data-pay-action="${action}" data-revision="${receipt.revision}" data-offer-revision="${receipt.offerRevision}"`,
    body,
    actions: buttons,
  });

/**
 * Only offers the fields that are still open for this offer, and adds the confirmations that its
 * schedule and requirements call for.
 */
const requestForm = (receipt: PayChangeRequest): Markup => {
  const { original, proposed, fixedHours, offeredHours, schedule, requiresPreparation } = receipt;
  // An earlier proposal fills the form as a whole, otherwise the original terms do. The two are
  // not mixed field by field, so a method missing from the proposal is not taken from the
  // original. The currency in the amount label does come from the original.
  const { basis, rate, minutes, method } = proposed ?? original;
  // Minutes become hours with two decimals: 100 minutes are 1.666… hours, times 100 and rounded
  // 167, so 1.67. Zero or missing minutes leave the field empty.
  const hours = minutes ? Math.round((minutes / 60) * 100) / 100 : '';
  const bases = [
    ['flat', 'Flat amount'],
    ['hourly', 'Hourly rate'],
  ] as const;
  // Limits for the amount in whole currency units, while the record holds cents: a rate of 2550 is
  // filled in as 25.50. The null test lets a rate of 0 appear as 0.00 where a missing one stays
  // blank.
  const amount = html`required min="0" max="9999999.99" step="0.01" inputmode="decimal"`;
  // Hours are asked for when they are neither fixed nor already offered; offered hours of 0 count
  // as offered, since the test is for null. The travel consent appears with at least one warning
  // and carries the schedule's `ack` value back.
  return payForm(
    'request',
    receipt,
    [
      sectionHead('Request a pay change'),
      formGrid(
        [
          selectField('basis', 'Pay type', bases, basis, { attributes: preselected }),
          input(
            'rate',
            `Amount (${original.currency ?? 'USD'})`,
            rate == null ? '' : (rate / 100).toFixed(2),
            'number',
            amount,
          ),
          !fixedHours &&
            offeredHours == null &&
            input('hours', 'Estimated hours', hours, 'number', html`required min="0.02" max="999" step="0.01"`),
          selectField(
            'method',
            'Payment method',
            [['', 'Use terms in the offer'], ...Object.entries(paymentMethods)],
            method,
          ),
        ],
        { columns: 3 },
      ),
      schedule?.warnings.map((warning) => note('warning', warning)),
      Boolean(schedule?.warnings.length) &&
        consent('scheduleAck', 'I reviewed the travel warning.', { value: schedule?.ack }),
      requiresPreparation &&
        consent(
          'requirementsConfirmed',
          'I reviewed the shift’s age, accessibility, physical requirements, training and breaks.',
        ),
      consent(
        'confirm',
        'If K.X approves this pay request, I accept this offer with the revised pay. The other terms stay the same.',
      ),
    ],
    submitButton('Send pay change request'),
  );
};

/**
 * Both buttons submit under the name `action`, so the form data holds the value of the one
 * pressed. The form's own action, "decision", merely marks it as not being a request.
 */
const decisionForm = (receipt: PayChangeRequest): Markup =>
  payForm(
    'decision',
    receipt,
    [
      sectionHead('Review requested pay'),
      area('note', 'Response (optional)', '', html`maxlength="2000"`),
      consent('confirm', 'I confirm my decision on these exact terms.'),
    ],
    [
      submitButton('Approve and confirm revised offer', { name: 'action', value: 'approve' }),
      button('Decline pay change', { submit: true, name: 'action', value: 'decline' }),
    ],
  );

/**
 * The first condition that holds wins, so the order matters: somebody who can decide is sent to
 * the form below even if the offer is also their own. The last sentence has no condition, which
 * guarantees a text.
 */
const nextStep = ({ canReview, state, own, offerActive }: PayChangeRequest): string =>
  (canReview && 'Review the requested terms below.') ||
  (state === 'approved' && 'Open the confirmed assignment to see the accepted terms.') ||
  (own && offerActive && 'Open the offer to respond to the original terms.') ||
  'Open the offer for its current status.';

/**
 * Also serves an offer for which no change was ever requested: without a state, proposal or
 * submission time those parts drop out and the original terms remain, with the request form if it
 * is allowed.
 */
export const payReceipt = (receipt: PayChangeRequest): Markup => {
  const { name, event, state, original, proposed, decision, submittedAt, decidedAt, acceptedVersion } = receipt;
  // What may be done comes from the server as flags. The two forms are tested separately and not
  // derived from the state here.
  const { originalHref, own, offerActive, canRequest, canReview, history } = receipt;
  return workSpace(
    [
      deskHead({
        title: `Offer pay receipt · ${name}`,
        line: event,
        back: { href: earlier, label: 'Pay receipt history' },
      }),
      panel('', [
        state &&
          html`<p role="status" data-state="${state === 'pending' ? 'review' : 'recorded'}">${stamp(state, states[state])}</p>`,
        facts([
          ['Original offer', termsLabel(original)],
          proposed && ['Requested pay', html`<strong>${termsLabel(proposed)}</strong>`],
        ]),
        decision && html`<p>${decision}</p>`,
        submittedAt &&
          hint(dotted(`Requested ${dateTime(submittedAt)}`, decidedAt && `Decision ${dateTime(decidedAt)}`)),
        acceptedVersion != null && hint(`Accepted offer version ${acceptedVersion}`),
        cluster(
          [
            html`<p>${nextStep(receipt)}</p>`,
            linkButton(originalHref, state === 'approved' ? 'Open confirmed assignment' : 'Open offer'),
          ],
          { apart: true },
        ),
        own &&
          offerActive &&
          (state === 'pending' || state === 'declined') &&
          note('info', 'The original offer is still available at its original rate.'),
      ]),
      canRequest && requestForm(receipt),
      canReview && decisionForm(receipt),
      history.length > 0 &&
        fold(
          'Previous pay requests',
          recordList(
            history.map((request) =>
              recordRow({
                title: dotted(states[request.state] ?? request.state, request.at && dateTime(request.at)),
                line: `${termsLabel(request.original)} → ${termsLabel(request.proposed)}`,
              }),
            ),
          ),
          { boxed: true },
        ),
    ],
    { width: 'form' },
  );
};
