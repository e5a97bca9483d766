/** The claims on an open commission: the current one, and payments still due for earlier ones. */
import { decisionField } from '../../kit/forms/decisions.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  cards,
  dotted,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  panel,
  section,
  stamp,
} from '../../kit/parts.ts';
import type { FlyerCommission, OpenClaimState } from '../../records/flyer-records.ts';
import { amountOf, boardForm, noteField, when, zoneOf } from './flyer-words.ts';

/**
 * Shared by the terms tab and by the payments for earlier claims. Spreading false adds no key, so
 * without mayBePaid the choices are just due and disputed. The reference is required for each
 * state, also for one that is merely due.
 */
export const paymentFields = (
  mayBePaid: boolean,
  labels: Record<'state' | 'disputed' | 'reference' | 'note', string>,
): Value => [
  decisionField('state', labels.state, {
    due: 'Due',
    ...(mayBePaid && { recorded_paid: 'Recorded paid · evidence required' }),
    disputed: labels.disputed,
  }),
  input('reference', labels.reference, '', 'text', html`required maxlength="1000"`),
  noteField(labels.note, 2000),
];

const quiet = { quiet: true };

/**
 * A paused claim can only be resumed, and that takes a new deadline. A running one can be
 * extended, which also takes a deadline, or paused, which takes just a reason.
 */
const claimForms = ({ state, current }: OpenClaimState): Value => {
  const options = { ...quiet, about: current?.id ?? '' };
  // The deadline is typed in the time of the device. bodyOf in the form code turns it into an
  // instant before it is sent, so the field has to stay a datetime-local input.
  const later = [
    input('deadline', 'Later first-draft deadline · device time', '', 'datetime-local', html`required`),
    noteField('Missing K.X information / reason', 1800),
  ];
  if (state === 'paused') return boardForm('resume', later, 'Resume with revised deadline', options);
  return [
    boardForm('extend', later, 'Extend first-draft deadline', options),
    boardForm(
      'pause',
      noteField('Missing information / pause reason', 1800),
      'Pause for missing K.X information',
      options,
    ),
  ];
};

/**
 * Used while nobody holds the claim. Changing the window and closing the commission are separate
 * forms, each with its own reason.
 */
const windowForms = (): Value => {
  // Each of the two value fields is tied through chooses to the rule it belongs to: days to
  // from_claim, and fixedDue to fixed. The number input takes whole days from 1 to 90, and a day
  // means 24 hours, so 2 days are 48 hours from the claim.
  const window = formGrid([
    selectField(
      'rule',
      'Deadline rule',
      Object.entries({ from_claim: 'Days from claim', fixed: 'Fixed early deadline' }),
    ),
    input(
      'days',
      'Days · 24-hour periods',
      1,
      'number',
      html`min="1" max="90" step="1" ${chooses('rule', 'from_claim')}`,
    ),
    input('fixedDue', 'Fixed deadline · device time', '', 'datetime-local', chooses('rule', 'fixed')),
  ]);
  const heading = html`<h3>Revise the unclaimed deadline window</h3>`;
  return [
    boardForm('set_window', [heading, window, noteField('Reason', 1800)], 'Revise claim window', quiet),
    boardForm('close', noteField('Closure reason', 1800), 'Close unclaimed commission', quiet),
  ];
};

/**
 * Draws nothing for a commission without open claim data, so the page can call it for any view.
 */
export const deadlinePanel = (view: FlyerCommission): Value => {
  const { open, commission, status, manage } = view;
  if (!open) return undefined;
  const { state, current, attempts } = open;
  const at = (instant?: string) => when(instant, zoneOf(view));
  // Missing pieces are dropped before joining, so a change without a reason or a new deadline
  // leaves no stray separators.
  const line = (...pieces: (string | undefined)[]) => asTyped(pieces.filter(Boolean).join(' · '));
  // Stays undefined without a current claim, and the panel then shows the bare state in its place.
  const claim = current && [
    `Claimed ${at(current.claimedAt)}`,
    current.startedAt ? `Started ${at(current.startedAt)}` : 'Not started yet',
    html`<strong>First draft due ${at(current.deadline)}</strong>`,
    current.firstSubmittedAt ? `Submitted ${at(current.firstSubmittedAt)}` : 'First draft not submitted',
  ];
  // The submitted status is tested before the feedback. When a new draft comes in after earlier
  // feedback, the line therefore goes back to waiting and does not report the old decision.
  const review =
    status === 'draft_submitted'
      ? 'Waiting on decision owner'
      : commission?.feedback.length
        ? 'Decision recorded'
        : 'Not yet';
  const changes = current?.extensions?.map(({ action, reason, to, ...change }) =>
    line(action, at(change.at), reason, to && `new deadline ${at(to)}`),
  );
  const ended = (attempts ?? []).map(({ claimedAt, endedAt, reason }) =>
    line(`${at(claimedAt)} → ${at(endedAt)}`, reason),
  );
  // Managers can steer the deadline only until the first draft is in. Without a current claim
  // there is no submission either, so the window forms are offered until the state is closed.
  const isSteered = manage && state !== 'closed' && !current?.firstSubmittedAt;
  return panel('Claim timeline', [
    cards(
      [
        claim ? html`<div class="stack tight">${claim.map((words) => html`<p>${words}</p>`)}</div>` : stamp(state),
        facts([
          ['Review:', review],
          ['Final:', commission?.delivery ? 'Delivered' : 'Not delivered'],
          ['Payment:', stamp(commission?.payment?.state ?? 'unrecorded')],
        ]),
      ],
      { className: 'flyer-pair' },
    ),
    hint('Upload and submit your draft by the deadline.'),
    Boolean(changes?.length) && fold('Deadline changes', changes),
    isSteered && cards(current ? claimForms(open) : windowForms(), { className: 'flyer-pair' }),
    ended.length > 0 && fold(`Internal attempt history · ${ended.length}`, ended),
  ]);
};

/**
 * Earlier attempts carry their own commission, with its own terms and payment. The amounts are
 * read from there and not from the current agreement, which may differ.
 */
export const priorPayments = (view: FlyerCommission): Value => {
  // The fallback covers both a viewer who does not manage, where the chain gives false, and a
  // commission without attempts, where it gives undefined.
  const attempts = (view.manage && view.commission?.open?.attempts) || [];
  // Paid can be offered without a check here, because the form that holds these fields is drawn
  // only when canRecordPaid is set.
  const fields = paymentFields(true, {
    state: 'Payment state',
    disputed: 'Disputed / review',
    reference: 'Actual reference',
    note: 'Note',
  });
  // The hidden attemptId says which attempt the evidence is for, since the folds share the same
  // fields and action. In the heading a state such as recorded_paid reads "recorded paid".
  const folds = attempts.map(({ id, claimedAt, commission: { terms, payment } }) =>
    fold(
      `Claim ${when(claimedAt, zoneOf(view))} · ${payment?.state.replaceAll('_', ' ') ?? 'unrecorded'}`,
      [
        asTyped(dotted(`Accepted ${amountOf(terms)}`, terms.paymentTerms)),
        asTyped(payment?.reference || 'No evidence recorded'),
        view.canRecordPaid &&
          boardForm('prior_payment', fields, 'Record prior-claim payment evidence', {
            ...quiet,
            hidden: { attemptId: id },
          }),
      ],
      { attributes: html`data-id="${id}"` },
    ),
  );
  const line =
    'Expiry releases the assignment. It does not settle compensation or grant reuse of another artist’s work. Review each agreement separately.';
  return folds.length > 0 && section('Prior claim obligations', foldList(folds), { line });
};
