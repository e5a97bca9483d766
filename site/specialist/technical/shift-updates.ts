/** Reports of technicians on their shifts, and the lead's answers. They are not printed. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import {
  asTyped,
  dotted,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  sectionHead,
} from '../../kit/parts.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { ShiftUpdate, TechnicalPacket } from '../../records/technical-records.ts';
import { stateBadge } from '../../staffing/shared/work-tools.ts';
import { personLabel, timeLabel } from '../shared/desk-words.ts';
import { packetForm } from './technical-frame.ts';

/**
 * The keys are sent as the report's kind and come back in the packet's issues, where `updateRow`
 * compares them with `arrival` and `completion`. Renaming one here alone would break those tests.
 */
const kinds = {
  arrival: 'I have arrived',
  equipment: 'Equipment issue → production contact + show lead',
  schedule: 'Schedule change request → show lead',
  completion: 'Work completed → show lead review',
};

/**
 * Offers the report form for one of the viewer's shifts. The shift's id goes with it, and the
 * technical screen adds the packet version that was on the page. The message may stay empty, since
 * an arrival needs no words.
 */
const shiftFold = ({ id, role, date, call }: TechnicalPacket['shifts'][number]): Markup =>
  fold(
    `${spaced(role)} · ${dayLabel(date)} / Call ${timeLabel(call)}`,
    [
      linkButton(path`#/work/shifts/${id}`, 'Your agreement & pay terms', { small: true }),
      packetForm(
        'issue',
        id,
        [
          selectField('kind', 'What happened?', Object.entries(kinds), '', { attributes: preselected }),
          area('message', 'Factual details / requested change / completion notes', '', html`maxlength="2000"`),
        ],
        'Record shift update',
      ),
    ],
    { attributes: html`data-id="${id}"` },
  );

/**
 * Shows one report with its answer, and the review form only where a decision is still open.
 */
const updateRow = (update: ShiftUpdate, { manage, canConfirmCompletion, event }: TechnicalPacket): Markup => {
  const { id, kind, status, owner, at, packetVersion, message, response } = update;
  // Spreading `false` adds nothing, so the third outcome exists only for a completion, and only
  // for someone who can confirm it. An equipment report offers two outcomes, a completion up to
  // three.
  const outcomes = {
    resolved: 'Resolve / acknowledge',
    changes_requested: 'Ask for an update',
    ...(kind === 'completion' &&
      canConfirmCompletion && { confirm_completion: 'Confirm actual work + participation credit' }),
  };
  const fields = formGrid(
    [
      selectField('action', 'Review outcome', Object.entries(outcomes), '', { attributes: preselected }),
      area('response', 'Resolution / next step', '', html`required maxlength="2000"`),
    ],
    { columns: 2 },
  );
  // The form needs `manage`, a report that is not resolved and a kind other than arrival, which
  // asks for no decision. A report with status `changes_requested` therefore keeps its form until
  // it is resolved. A report without a message reads as a confirmed arrival.
  return recordRow({
    title: capitalised(kind),
    line: dotted(personLabel(owner), recordedLabel(at, event.timeZone), `reviewed packet ${packetVersion}`),
    stamp: stateBadge(status),
    body: [
      asTyped(message || 'Actual arrival confirmed.'),
      response && asTyped(`Response: ${response}`),
      manage && status !== 'resolved' && kind !== 'arrival' && packetForm('resolve', id, fields, 'Save review'),
    ],
    attributes: html`data-id="${id}"`,
  });
};

/**
 * Puts the viewer's own shifts, where reports are written, above the reports already sent. Without
 * a shift a hint takes the place of the forms, but the list below is still drawn, so a lead
 * without a shift can review. `manage` changes the heading here and the forms in the rows, not
 * which reports are listed.
 */
export const shiftUpdates = (packet: TechnicalPacket): Markup =>
  section(
    'Your shift updates',
    [
      packet.shifts.length
        ? foldList(packet.shifts.map(shiftFold))
        : hint('Only the assigned technician records their arrival or submits their completion.'),
      sectionHead(packet.manage ? 'Technical submissions' : 'Your submitted updates', { level: 3 }),
      recordList(packet.issues.map((update) => updateRow(update, packet))),
    ],
    {
      className: 'screen-only',
      line: 'Arrival, equipment issues, schedule requests and completion are separate records. Completion needs lead confirmation; it does not mark payment as made.',
    },
  );
