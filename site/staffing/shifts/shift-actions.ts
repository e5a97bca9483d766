/** The actions on a shift, for its worker and for those who staff the show. */
import { path } from '../../kit/answers.ts';
import { consent, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, fold, foldList, hint, linkButton, panel, statusLine } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { CrewShift, ShiftAction, ShiftStatus } from '../../records/shift-records.ts';
import { noteField, scheduleBox, scheduleNotes, shiftForm } from './shift-frame.ts';
import { moment } from './shift-words.ts';

/**
 * Builds the panels in which a worker answers an offer or asks for a replacement, and in which a
 * manager runs the slot. Each one picks its forms by the status of the shift and by whether a
 * change is pending; the two for the worker give '' or false when there is nothing to do.
 * `formsOf` ties the forms with the `action` hook to one record, so a panel names just the action,
 * its fields and its label. The replacement request calls `shiftForm` itself because it uses the
 * `swap` hook.
 */
const formsOf =
  (record: CrewShift) =>
  (action: ShiftAction, body: Value, label: string, kind?: 'primary' | 'danger'): Markup =>
    shiftForm({ hook: 'action', record, action, label, body, ...(kind && { kind }) });

/**
 * An accepted shift has a reply panel while a proposed change is open. Once that change has
 * expired, the same shift gives ''.
 */
export const replyPanel = (shift: CrewShift): Value => {
  const { id, status, terms, pending, schedule, directPay } = shift;
  if (status !== 'offered' && !(pending && !pending.expired)) return '';
  const form = formsOf(shift);
  // During a change the worker answers the proposed version, so the deadline and the Street Team
  // hint follow its terms. Without one they follow the terms of the offer.
  const asked = pending?.terms ?? terms;
  // One set of fields serves both ways of accepting. The consent to the requirements is included
  // if either version has a preparation, so a change that drops it still shows the box.
  const accepting = [
    (asked.preparation || terms.preparation) &&
      consent(
        'requirementsConfirmed',
        'I reviewed the age, physical/accessibility requirements, training and breaks. Contact the supervisor about arrangements.',
        { optional: true },
      ),
    consent('confirmTerms', 'I reviewed the exact terms and commitment', { value: 'true', optional: true }),
    scheduleBox(schedule),
    noteField('Private note for authorized staffing staff (optional)'),
  ];
  const declining = noteField('Private note (optional)');
  // A pending change swaps both forms: declining it uses `decline_changes`, which leaves the
  // agreement standing, whereas `decline` turns down the shift itself.
  return panel(
    'Your reply',
    [
      asked.role === 'street_team' &&
        hint(
          'Named offer for this Street Team assignment. Review the displayed effort, pay and requirements before accepting. Use the supervisor contact for private access questions.',
        ),
      html`<p>Reply before <strong>${moment(asked.responseUntil, terms)}</strong> · ${eventLocalTimeLabel(terms.timeZone)}</p>`,
      scheduleNotes(schedule),
      pending
        ? [
            form('accept_changes', accepting, 'Accept proposed version', 'primary'),
            form('decline_changes', declining, 'Decline change; keep original agreement'),
          ]
        : [form('accept', accepting, 'Accept shift', 'primary'), form('decline', declining, 'Decline shift')],
      payChangeLink('shift', id, directPay && !pending && status === 'offered'),
    ],
    { className: 'shift-reply' },
  );
};

/**
 * Gives false unless the worker holds the shift and no change is pending. The `datalist` starts
 * empty; its id has to match the `list` of the username field for suggestions to appear there. The
 * button carries the hook that the room's click listener waits for.
 */
export const replacementRequest = (record: CrewShift): Value =>
  (record.status === 'accepted' || record.status === 'confirmed') &&
  !record.pending &&
  fold(
    'Request a replacement',
    [
      hint(
        'Your responsibility stays in place until the replacement accepts and the lead approves. This does not release u immediately.',
      ),
      shiftForm({
        hook: 'swap',
        record,
        action: 'request',
        label: 'Request replacement',
        kind: 'primary',
        body: [
          input(
            'replacement',
            'Replacement username',
            '',
            'text',
            html`required autocomplete="off" autocapitalize="none" list="shift-replacements"`,
          ),
          html`<datalist id="shift-replacements"></datalist>`,
          button('Find qualified replacements', { small: true, attributes: html`data-find-replacements` }),
          statusLine(),
          noteField('Private note for staffing staff (optional)'),
        ],
      }),
    ],
    { boxed: true },
  );

/**
 * The tests do not exclude each other, so several forms can stand side by side. A confirmed shift
 * has the edit link, the cancel fold and both work records; an attended one keeps only "Mark shift
 * done" of these. Whether coverage can be confirmed is read from the record and not derived from
 * the status here.
 */
export const managerPanel = (shift: CrewShift): Markup => {
  const { id, eventId, status, pending, canConfirm } = shift;
  const form = formsOf(shift);
  const isIn = (...states: ShiftStatus[]) => states.includes(status);
  // Declined and expired shifts count as open: they can be edited or cancelled as well as
  // reopened. A cancelled one can just be reopened.
  const isOpen = !isIn('attended', 'completed', 'cancelled');
  return panel('Manage this slot', [
    actions([
      isOpen && linkButton(path`#/work/shifts/${id}/edit`, 'Propose / edit offer terms'),
      linkButton(path`#/work/show/${eventId}/sheet`, 'Open Show Sheet'),
    ]),
    canConfirm && form('confirm', '', 'Confirm coverage', 'primary'),
    pending && form('withdraw_changes', '', 'Withdraw proposed change'),
    isIn('cancelled', 'declined', 'expired') && form('reopen', '', 'Reopen uncovered place', 'primary'),
    foldList([
      isOpen &&
        fold('Cancel this shift', [
          hint('Notify the worker and preserve the receipt. Reopening this place is a separate action.'),
          form('cancel', noteField('Cancellation reason', true), 'Cancel shift', 'danger'),
        ]),
      isIn('confirmed', 'attended') &&
        fold('Record actual work', [
          isIn('confirmed') && form('arrive', '', 'Record arrival'),
          form('complete', noteField('Completion notes', true), 'Mark shift done'),
        ]),
    ]),
  ]);
};
