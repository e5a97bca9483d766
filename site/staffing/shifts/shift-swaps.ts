/** The page of replacement requests. */

import { consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { cluster, facts, fold, foldList, hint, note } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import type { ShiftSwap, ShiftSwapList } from '../../records/shift-records.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { stateBadge } from '../shared/work-tools.ts';
import { noteField, type Place, scheduleBox, scheduleNotes, shiftForm, shiftFrame } from './shift-frame.ts';
import { type Labels, lines, moment, roleLabel, termsFacts } from './shift-words.ts';

const acceptForm = (record: ShiftSwap): Markup =>
  shiftForm({
    hook: 'swap',
    record,
    action: 'accept',
    label: 'Accept replacement request',
    kind: 'primary',
    body: [
      record.terms.preparation &&
        consent(
          'requirementsConfirmed',
          'I reviewed the age, physical/accessibility requirements, training and breaks',
          { optional: true },
        ),
      consent('confirmTerms', 'I reviewed and accept this replacement’s terms', { value: 'true', optional: true }),
      scheduleNotes(record.schedule),
      scheduleBox(record.schedule),
      noteField('Private note (optional)'),
    ],
  });

const swapFold = (record: ShiftSwap, labels: Labels): Markup => {
  const { id, role, title, status, from, to, terms, expires, changed, canReply, canReview, canCancel, notes } = record;
  const form = (action: string, label: string) =>
    shiftForm({ hook: 'swap', record, action, label, ...(action === 'approve' && { kind: 'primary' }) });
  const isWaiting = canReply || canReview;
  return fold(
    html`<h2>${roleLabel(role, labels)} · ${title}</h2>`,
    [
      termsFacts(terms, labels),
      // Nobody should take on work without having seen its duties.
      canReply && [lines(terms.briefing), lines(terms.terms)],
      terms.preparation && volunteerRequirementSummary(terms.preparation),
      facts(notes?.map(({ name, text }) => [`Note from ${name}`, lines(text)] as const) ?? []),
      hint(`Reply before ${moment(expires, terms)}`),
      changed && note('warning', 'Original shift changed. Resolve this request with the lead.'),
      canReply && acceptForm(record),
      (isWaiting || canCancel) &&
        cluster(
          [
            canReply && form('decline', 'Decline replacement'),
            canReview && [form('approve', 'Approve responsibility transfer'), form('reject', 'Reject replacement')],
            canCancel && form('cancel', 'Cancel replacement request'),
          ],
          { className: 'shift-answers' },
        ),
    ],
    {
      line: `${from} → ${to}`,
      stamp: stateBadge(status),
      open: isWaiting,
      className: 'shift-swap',
      attributes: html`data-id="${id}"`,
    },
  );
};

export const swapsPage = (place: Place, { items, canManage }: ShiftSwapList, labels: Labels): Markup =>
  shiftFrame(
    place,
    {
      title: 'Replacement requests',
      help: 'One responsible worker remains on the original slot until the replacement accepts and the lead approves.',
      manager: canManage,
      tab: '/swaps',
    },
    items.length
      ? foldList(items.map((swap) => swapFold(swap, labels)))
      : empty('No replacement requests', 'Request a replacement from your accepted or confirmed shift.'),
  );
