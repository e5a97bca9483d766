/** The two tabs of a commission with its agreement: the brief, and the terms with their payment. */

import { consent, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  cards,
  type Fact,
  factName,
  facts,
  fold,
  foldList,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
  toned,
} from '../../kit/parts.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { FlyerAgreement, FlyerCommission } from '../../records/flyer-records.ts';
import { paymentFields, priorPayments } from './claim-panels.ts';
import { revisionsRequested, termLabels } from './flyer-rules.ts';
import { actionForm, amountOf, noteField, olderWorkflow, termsOf, waitingOn, when, zoneOf } from './flyer-words.ts';

/**
 * An approval is tied to one version of the terms. If the approval holds version 2 and an
 * amendment makes the terms version 3, the comparison fails and the quote is waiting again. A
 * missing approval counts as not approved.
 */
const isQuoteApproved = ({ spendingApproval, terms }: FlyerAgreement): boolean =>
  spendingApproval?.version === terms.version;

const quoteLine = (commission: FlyerAgreement): Markup =>
  html`<p>${
    isQuoteApproved(commission)
      ? toned('good', 'Admin approved this exact quote.')
      : toned('waiting', 'Waiting for K.X admin approval of this quote.')
  }</p>`;

/**
 * The field key travels as a hidden value, so the typed question arrives already tied to one fact.
 * The question form in termsTab sends the same action and the same field name, but lets the artist
 * pick the field from a list.
 */
const factQuestion = (field: string, label: string): Markup =>
  fold(
    `Ask about ${label.toLowerCase()}`,
    actionForm('question', noteField('What do u need?', 2000), 'Request missing detail', {
      hidden: { field },
      quiet: true,
    }),
  );

/**
 * The rows come from factLabels, so a fact without a label is not shown. Value and confirmation
 * are read separately: the value falls back from the commission's terms to currentFacts and then
 * to a fixed word, while the confirmation looks at the terms alone. A fact can therefore show a
 * value and still be marked unconfirmed.
 */
const showFacts = ({ commission, changed, factLabels, currentFacts, reviewer, own }: FlyerCommission): Markup =>
  panel('Canonical show facts', [
    changed
      ? note('warning', 'Show facts changed. Ask K.X for an amendment before final approval.')
      : hint('Use only the accepted version; unknown details stay unconfirmed.'),
    recordList(
      Object.entries(factLabels).map(([field, label]) =>
        recordRow({
          title: label,
          line: [
            commission?.terms.facts[field] || currentFacts[field] || 'Unconfirmed',
            commission?.terms.confirmations[field]
              ? toned('good', 'Confirmed in brief')
              : toned('attention', `Unconfirmed · decision owner: ${reviewer?.name ?? 'K.X'}`),
          ],
          more: own && commission && factQuestion(field, label),
          attributes: html`data-key="${field}"`,
        }),
      ),
    ),
  ]);

/**
 * The commission is a parameter of its own because it is optional in the view. briefTab checks it
 * first, so the terms can be read here without further guards.
 */
const workingBrief = ({ own, status, missing }: FlyerCommission, commission: FlyerAgreement): Markup => {
  const { version, logos, sizes, formats, usage, revisions, creativeBrief } = commission.terms;
  // An empty text falls through as well as a missing one, so a term left blank is shown as
  // unconfirmed and not as a gap.
  const said = (words: string) => words || 'Unconfirmed';
  // Here ?? is needed and not ||, because an allowance of 0 is a real term and must be shown as 0.
  // With 2 revisions allowed and 1 requested, the line starts "2 · 1 requested for these terms."
  const allowance = `${revisions ?? 'Unconfirmed'} · ${revisionsRequested(commission)} requested for these terms. Additional scope needs an accepted amendment.`;
  const agreed = consent(
    'confirm',
    'I accept this exact brief, fee/currency, deadlines, usage and revision allowance.',
  );
  // Accepting passes on the version that is drawn here, so the consent names the exact terms the
  // artist has read. Both forms are there only for the artist's own commission, and only while it
  // is offered; after an answer the panel is for reading.
  return panel(`Working brief · v${version}`, [
    creativeBrief && asTyped(creativeBrief),
    quoteLine(commission),
    facts([
      [factName('Logos / credit'), said(logos)],
      [factName('Deliverables'), `${said(sizes)} · ${said(formats)}`],
      [factName('Usage'), said(usage)],
      [factName('Revision allowance'), allowance],
    ]),
    waitingOn(missing),
    own &&
      status === 'offered' && [
        actionForm('accept', agreed, 'Accept commission', { about: version }),
        actionForm('decline', noteField('Short decline reason', 2000), 'Decline commission', { quiet: true }),
      ],
  ]);
};

/**
 * Stands in for workingBrief when a view has no commission. With no versioned terms there is
 * nothing to accept or decline, so the panel shows the old brief, if there is one, and leaves the
 * rest to the older workflow.
 */
const olderBrief = ({ id, legacyTerms }: FlyerCommission): Markup =>
  panel('Existing assignment', [
    legacyTerms?.brief && asTyped(legacyTerms.brief),
    hint('This older job has no full commission contract. Existing accepted pay/history remain intact.'),
    olderWorkflow(id),
  ]);

/**
 * The amendment form arrives ready made, since its code is loaded asynchronously by tabOf and this
 * function has to return at once. The same manage flag that makes tabOf load it decides here
 * whether the fold is drawn, so the two conditions must stay in step.
 */
export const briefTab = (view: FlyerCommission, amendment: Value): Value => [
  cards([showFacts(view), view.commission ? workingBrief(view, view.commission) : olderBrief(view)], {
    className: 'flyer-pair',
  }),
  view.manage &&
    fold(
      view.commission ? 'Offer versioned amendment' : 'Configure versioned commission',
      [
        hint(
          'Existing accepted terms stay in history. The artist must explicitly accept this new version before submission or approval.',
        ),
        amendment,
      ],
      { boxed: true },
    ),
];

/**
 * Everything is read from the terms stored with this entry, including the time zone. An amendment
 * that changes the zone or the fee therefore leaves the older entries reading as they did when
 * they were accepted.
 */
const acceptedVersion = ({ version, at, terms }: FlyerAgreement['accepted'][number]): Markup => {
  const lines: Fact[] = [
    [factName('Usage'), terms.usage],
    [factName('Draft'), when(terms.draftDue, terms.timeZone)],
    [factName('Final'), when(terms.finalDue, terms.timeZone)],
    [factName('Payment due'), when(terms.paymentDue, terms.timeZone)],
    [factName('Revisions'), terms.revisions],
    [factName('Credit'), terms.credit?.name],
  ];
  return fold(`Terms v${version} · ${when(at, terms.timeZone)}`, [
    html`<strong>${amountOf(terms)}</strong>`,
    facts(lines),
  ]);
};

/**
 * Works with or without a commission: termsOf may give nothing, and each value then falls back to
 * a sentence saying it is unconfirmed or unrecorded.
 */
const termsAndPayment = (view: FlyerCommission): Markup => {
  const { id, own, status, directPay, commission, canRecordPaid } = view;
  const terms = termsOf(view);
  // The payment is separate from the terms and names the version it was recorded for. After an
  // amendment it can belong to an older version than the one shown above it, which is why that
  // version is printed.
  const payment = commission?.payment;
  // The approval form needs a commission, a viewer who may record payments and a quote that is not
  // yet approved. It goes away once the approved version matches, and comes back after an
  // amendment raises the version.
  return panel('Terms & payment', [
    payChangeLink(
      'task',
      id,
      own && directPay,
      status === 'offered' ? 'Request a pay change' : 'View offer pay receipt',
    ),
    html`<p class="flyer-amount">${amountOf(terms)}</p>`,
    commission && quoteLine(commission),
    commission &&
      canRecordPaid &&
      !isQuoteApproved(commission) &&
      actionForm('approve_spend', noteField('Admin fee/currency approval reason', 1800), 'Approve this exact quote'),
    html`<p>Payment due: ${when(terms?.paymentDue, zoneOf(view))}</p>`,
    asTyped(terms?.paymentTerms || 'Payment conditions unconfirmed'),
    html`<p>${stamp(payment?.state ?? 'unrecorded')}</p>`,
    asTyped(payment?.reference || 'No payment evidence/reference recorded.'),
    payment?.termsVersion &&
      hint(`Record applies to terms v${payment.termsVersion}; new amendments are not assumed paid.`),
    asTyped(payment?.note || 'Creative approval is not a payment receipt.'),
  ]);
};

export const termsTab = (view: FlyerCommission): Value => {
  const { own, commission, canPay, canRecordPaid } = view;
  const question = [
    selectField('field', 'Which term is missing?', Object.entries(termLabels)),
    noteField('What do u need confirmed?', 2000),
  ];
  // Two permissions work together: canPay decides below whether the form is drawn, while
  // canRecordPaid decides whether paid is among its choices. A viewer with only canPay can still
  // record a payment as due or disputed.
  const payment = paymentFields(canRecordPaid, {
    state: 'Record payment state',
    disputed: 'Disputed / needs review',
    reference: 'Actual evidence / reference',
    note: 'Payment note',
  });
  // Without a commission both forms drop out, and the list of accepted versions falls back to an
  // empty one, so its placeholder text is shown.
  const beside = [
    commission &&
      own &&
      fold(
        'Ask about fee, usage or payment terms',
        actionForm('question', question, 'Request terms detail', { about: 'terms' }),
        { boxed: true },
      ),
    commission && canPay && panel('', actionForm('payment', payment, 'Record payment state', { quiet: true })),
    section(
      'Accepted versions · immutable',
      foldList(commission?.accepted.map(acceptedVersion) ?? [], { empty: 'No accepted terms yet.' }),
    ),
  ];
  return [
    priorPayments(view),
    cards([termsAndPayment(view), stack(beside, { gap: 'loose' })], { className: 'flyer-pair' }),
  ];
};
