/** The page of replacement requests. */

import { consent } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { cluster, hint, note, panel } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import type { ShiftSwap, ShiftSwapList } from '../../records/shift-records.ts';
import { volunteerRequirementSummary } from '../shared/volunteer-brief.ts';
import { stateBadge } from '../shared/work-tools.ts';
import { noteField, type Place, scheduleBox, scheduleNotes, shiftForm, shiftFrame } from './shift-frame.ts';
import { type Labels, lines, moment, roleLabel, termsFacts } from './shift-words.ts';

/**
 * Builds the form with which the asked worker takes over the shift. The requirements box appears
 * when the terms carry `preparation`, the same condition under which `swapPanel` prints the
 * requirement summary that the box refers to.
 */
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

const swapPanel = (record: ShiftSwap, labels: Labels): Markup => {
  // The three `can…` flags come with the record and decide which parts the panel shows. They are
  // tested separately, so a record may have several groups of answers at once.
  const { id, role, title, status, from, to, terms, expires, changed, canReply, canReview, canCancel } = record;
  // Spreading `false` adds nothing, so `approve` gets the primary look and the other actions pass
  // no `kind`. Accepting has its own form, because it carries consents, schedule parts and a note.
  const form = (action: string, label: string) =>
    shiftForm({ hook: 'swap', record, action, label, ...(action === 'approve' && { kind: 'primary' }) });
  // Parts that do not apply are left as falsy entries in the list. With `canReview` alone, for
  // instance, the duties and the accept form drop out, and the answers are just approve and
  // reject. With no flag set the whole cluster is left out, so no empty row remains.
  return panel(
    `${roleLabel(role, labels)} · ${title}`,
    [
      termsFacts(terms, labels),
      // The duties are always shown, as nobody should accept work without seeing them.
      canReply && [lines(terms.briefing), lines(terms.terms)],
      terms.preparation && volunteerRequirementSummary(terms.preparation),
      hint(`Reply before ${moment(expires, terms)}`),
      changed && note('warning', 'Original shift changed. Resolve this request with the lead.'),
      canReply && acceptForm(record),
      (canReply || canReview || canCancel) &&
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
      actions: stateBadge(status),
      className: 'shift-swap',
      attributes: html`data-id="${id}" data-key="${id}"`,
    },
  );
};

/**
 * Either flag, `manager` or `canManage`, is enough for the frame's manager view, and `Boolean`
 * turns a missing value into `false`. An empty list gets a text that says where a request starts.
 */
export const swapsPage = (place: Place, { items, manager, canManage }: ShiftSwapList, labels: Labels): Markup =>
  shiftFrame(
    place,
    {
      title: 'Replacement requests',
      help: 'One responsible worker remains on the original slot until the replacement accepts and the lead approves.',
      manager: Boolean(manager || canManage),
      tab: '/swaps',
    },
    items.length
      ? items.map((swap) => swapPanel(swap, labels))
      : empty('No replacement requests', 'Request a replacement from your accepted or confirmed shift.'),
  );
