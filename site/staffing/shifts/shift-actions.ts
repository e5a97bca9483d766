/** What the worker and those who staff the show can do with a shift. */
import { path } from '../../kit/answers.ts';
import { consent, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import {
  actions,
  button,
  fold,
  foldList,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  statusLine,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { now } from '../../kit/time/scene-clock.ts';
import { payChangeLink } from '../../money/shared/payout-terms.ts';
import type { CrewShift, ShiftAction, ShiftStatus } from '../../records/shift-records.ts';
import { noteField, scheduleBox, scheduleNotes, shiftForm } from './shift-frame.ts';
import { moment } from './shift-words.ts';

const formsOf =
  (record: CrewShift) =>
  (action: ShiftAction, body: Value, label: string, kind?: 'primary' | 'danger'): Markup =>
    shiftForm({ hook: 'action', record, action, label, body, ...(kind && { kind }) });

/** The worker has an offer, or new terms, to answer. */
export const awaitsReply = ({ mine, cancelled, status, pending }: CrewShift): boolean =>
  mine && !cancelled && (status === 'offered' || Boolean(pending && !pending.expired));

export const replyPanel = (shift: CrewShift): Value => {
  const { id, status, terms, pending, schedule, directPay } = shift;
  if (!awaitsReply(shift)) return '';
  const asked = pending?.terms ?? terms;
  const body = [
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
  const answers = pending
    ? {
        action: 'accept_changes',
        label: 'Accept proposed version',
        other: { action: 'decline_changes', label: 'Decline change; keep original agreement' },
      }
    : { action: 'accept', label: 'Accept shift', other: { action: 'decline', label: 'Decline shift' } };
  return panel(
    'Your reply',
    [
      asked.role === 'street_team' &&
        hint(
          'Named offer for this Street Team assignment. Review the displayed effort, pay and requirements before accepting. Use the supervisor contact for private access questions.',
        ),
      html`<p>Reply before <strong>${moment(asked.responseUntil, terms)}</strong> · ${eventLocalTimeLabel(terms.timeZone)}</p>`,
      scheduleNotes(schedule),
      shiftForm({ hook: 'action', record: shift, kind: 'primary', body, ...answers }),
      payChangeLink('shift', id, directPay && !pending && status === 'offered'),
    ],
    { className: 'shift-reply' },
  );
};

/** Where this kind of work is done. */
const workplace = (shift: CrewShift): [address: string, label: string] | undefined => {
  const { id, eventId, status, owner, canOpenTools, doorReadiness, terms } = shift;
  const { role } = terms;
  if (doorReadiness === 'ready') return ['#/admin/door', 'Open Door'];
  if (owner && (role === 'other' || role === 'street_team'))
    return [path`#/work/volunteer/shift/${id}`, 'Prepare / complete task'];
  if (canOpenTools && role === 'security' && (status === 'confirmed' || status === 'attended'))
    return [path`#/work/safety/show/${eventId}`, 'Security & care'];
  if (canOpenTools && owner && role === 'photo')
    return [path`#/work/photography/${id}`, 'Photo brief / access / delivery'];
  return undefined;
};

/** The tools of the work, and what it pays. */
export const toolsPanel = (shift: CrewShift): Value => {
  const { id, eventId, status, pending, mine, directPay, doorReadiness, terms } = shift;
  const isDoorOpen = doorReadiness === 'ready';
  const place = workplace(shift);
  const leads = place && mine && !awaitsReply(shift);
  const links = [
    place && linkButton(...place, { kind: leads ? 'primary' : undefined }),
    isDoorOpen &&
      terms.cashDuties &&
      linkButton(path`#/work/show-tools/door-drawer/${eventId}`, 'Hand over the drawer'),
    payChangeLink('shift', id, directPay && !pending && status !== 'offered', 'View offer pay receipt'),
    mine &&
      status === 'attended' &&
      terms.compensation === 'paid' &&
      terms.payoutBasis === 'hourly' &&
      linkButton('#/work/finance', 'Your hours & pay'),
  ];
  if (!isGiven(links)) return '';
  return panel(
    'For this shift',
    [isDoorOpen && html`<p>Door access granted. Check the show window in Door.</p>`, actions(links)],
    { className: leads ? 'shift-tools shift-next' : 'shift-tools' },
  );
};

const openRequest = panel('Replacement requested', [
  hint('The shift stays yours until they accept and the lead approves.'),
  linkButton('#/work/shifts/swaps', 'Open the request'),
]);

const requestForm = (record: CrewShift): Markup =>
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

export const replacementRequest = (record: CrewShift): Value =>
  (record.status === 'accepted' || record.status === 'confirmed') &&
  !record.pending &&
  (record.swapRequested ? openRequest : requestForm(record));

export const confirmation = (shift: CrewShift): Markup => formsOf(shift)('confirm', '', 'Confirm coverage', 'primary');

export const managerPanel = (shift: CrewShift): Markup => {
  const { id, eventId, status, terms, pending } = shift;
  const form = formsOf(shift);
  const isIn = (...states: ShiftStatus[]) => states.includes(status);
  const isOpen = !isIn('attended', 'completed', 'cancelled');
  return panel('Manage this slot', [
    pending && form('withdraw_changes', '', 'Withdraw proposed change'),
    isIn('cancelled', 'declined', 'expired') && form('reopen', '', 'Reopen uncovered place', 'primary'),
    recordList(
      [
        ...(isOpen
          ? [
              recordRow({ href: path`#/work/shifts/${id}/edit`, title: 'Propose / edit offer terms' }),
              recordRow({ href: path`#/work/shifts/new?show=${eventId}`, title: 'Offer another shift' }),
            ]
          : []),
        recordRow({ href: path`#/work/show/${eventId}/sheet`, title: 'Open Show Sheet' }),
      ],
      { className: 'titled-rows' },
    ),
    foldList([
      isOpen &&
        fold('Cancel this shift', [
          hint('Notify the worker and preserve the receipt. Reopening this place is a separate action.'),
          form('cancel', noteField('Cancellation reason', true), 'Cancel shift', 'danger'),
        ]),
      isIn('confirmed', 'attended') &&
        fold(
          'Record actual work',
          [
            isIn('confirmed') && form('arrive', '', 'Record arrival'),
            form('complete', noteField('Completion notes', true), 'Mark shift done'),
          ],
          { open: Date.parse(terms.endsAt) <= now() },
        ),
    ]),
  ]);
};
