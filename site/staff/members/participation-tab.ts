/** A member's verified attendance with its corrections, and what they reported themselves. */
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  dotted,
  emptyLine,
  filterBar,
  formFrame,
  recordList,
  recordRow,
  section,
  stamp,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { AttendanceItem, MemberAttendance } from '../../records/member-desk-records.ts';
import { attendanceLimit } from '../shared/member-vocabulary.ts';
import { codeTitle } from '../shared/staff-words.ts';
import { formHook, keyChoices, reasonArea } from './change-forms.ts';
import type { Corrections, MemberView } from './desk-view.ts';

/**
 * The total comes from the record, while the visible number is the length of the page in hand: a
 * total of 45 with 20 items gives a count of 45 and "20 visible". The bar has its own form hook,
 * so pressing its button submits the filters and leaves the attendance form alone.
 */
const filterForm = ({ filters, total, items }: MemberAttendance): Markup =>
  filterBar({
    attributes: formHook('attendance-filters'),
    search: input('q', 'Find a show', filters.q, 'search'),
    filters: [
      selectField('checked', 'Recorded verification', keyChoices(['all', 'checked', 'unchecked']), filters.checked),
      input('month', 'Month / optional', filters.month, 'month'),
      selectField('order', 'Actual show date', keyChoices(['newest', 'oldest']), filters.order),
      button('Filter shows', { submit: true }),
    ],
    count: `${counted(total, 'matching show')} · ${items.length} visible. Changes stay selected when u filter or change pages.`,
  });

/**
 * Reads the recorded state only. A pending correction changes the checkbox and the row's class,
 * but this stamp keeps showing what is on record until the correction is saved.
 */
const statusStamp = ({ checked, canAdd }: AttendanceItem): Markup => {
  // The recorded entry is tested first, so a verified show still reads as verified when it can
  // take no new verification.
  if (checked) return stamp('verified', 'Recorded verified entry');
  return canAdd
    ? stamp('unknown', 'Not verified')
    : html`<span class="muted small">Future/cancelled / no new verification</span>`;
};

/**
 * Draws one show from two sources: the record gives the title, date and stamp, and the pending
 * corrections decide the tick and the changed look.
 */
const showRow = (item: AttendanceItem, { changes }: Corrections): Markup => {
  const { id, title, date, timeZone, checked, canAdd } = item;
  // Ties the title's label to the checkbox, so a press on the title also ticks the box.
  const box = `attended-${id}`;
  // A pending correction wins over the record. The `??` matters here: for a recorded entry with a
  // correction to false, `||` would fall back to the record and tick the box again. The box is
  // disabled only when the show is unverified and cannot be added, so an entry on record can still
  // be unticked.
  return recordRow({
    attributes: html`data-id="${id}"`,
    lead: html`<label class="tick"><input type="checkbox" id="${box}" name="shows" value="${id}" data-mm-attendance ${(changes.get(id)?.active ?? checked) && html`checked`} ${!checked && !canAdd && html`disabled`}></label>`,
    title: html`<label for="${box}">${title}</label>`,
    line: [dayLabel(date), eventLocalTimeLabel(timeZone)],
    stamp: statusStamp(item),
    className: changes.has(id) ? 'is-changed' : undefined,
  });
};

/**
 * Used for the first drawing and again after each tick in noteCorrection, so both give the same
 * wording.
 */
const countLine = ({ changes }: Corrections): string =>
  `${counted(changes.size, 'changed show')} · only changed records will be saved`;

/**
 * The size covers corrections from all pages of shows, not just the visible one. None at all, or
 * more than attendanceLimit, keeps the review button disabled.
 */
const canReview = ({ changes: { size } }: Corrections): boolean => size > 0 && size <= attendanceLimit;

/**
 * Draws the editable attendance first, then two read-only lists. A record without attendance gives
 * an empty text instead of the whole tab, so the two lists are left out as well.
 */
export const participationTab = ({ hash, record, corrections }: MemberView): Value => {
  const { attendance, selfReported = [], otherEvidence = [] } = record;
  if (!attendance) return '';
  const { items, page, more } = attendance;
  // The form is drawn from the stored corrections, so ticks, count, reason and button state
  // survive a redraw. noteCorrection later finds the count by data-mm-changed and the button by
  // its submit type, so both must stay inside this form.
  const form = formFrame({
    attributes: formHook('attendance'),
    body: [
      items.length
        ? recordList(items.map((item) => showRow(item, corrections)))
        : emptyLine('No shows match these filters.'),
      statusLine(countLine(corrections), { attributes: html`data-mm-changed` }),
      reasonArea('Verification / correction reason — required', corrections.reason),
    ],
    actions: submitButton('Review changed attendance', { disabled: !canReview(corrections) }),
    // Corrections are kept when the page of shows is turned, so these links need no question about unsaved edits.
    bar: pager({ hash, page, more, previous: 'Previous shows', next: 'More shows' }),
  });
  return [
    section('Verified attendance ≠ self report', [filterForm(attendance), form], {
      level: 3,
      line: 'Checked shows are recorded verified entries. Change only the shows with reviewed evidence. A purchase, save or self-reported memory never checks these boxes.',
    }),
    section(
      'Self-reported history / never verified automatically',
      recordList(
        selfReported.map(({ show, date, state, detail }) =>
          recordRow({
            title: show,
            line: [dayLabel(date), capitalised(state)],
            body: detail && html`<p>${detail}</p>`,
          }),
        ),
        { empty: 'No self-reported show history recorded.' },
      ),
      { level: 3 },
    ),
    section(
      'Other contribution records',
      recordList(
        otherEvidence.map(({ type, state, show }) =>
          recordRow({ title: dotted(capitalised(type), codeTitle(state), show) }),
        ),
        { empty: 'No other contribution evidence in this account.' },
      ),
      { level: 3 },
    ),
  ];
};

/**
 * Keeps the rule that the map holds only shows whose wanted state differs from the record. The
 * count, the changed look and the review button all depend on it.
 */
const remember = ({ changes }: Corrections, { id, checked, version }: AttendanceItem, active: boolean): void => {
  // Returning to the recorded state removes the correction. For a show recorded as false, a tick
  // stores active true, and unticking it deletes the entry instead of storing active false.
  if (active === checked) changes.delete(id);
  else changes.set(id, { eventId: id, active, expectedVersion: version });
};

/** Applies the corrections to the newest record. One that somebody else has already made is dropped. */
export const followRecord = ({ record, corrections }: MemberView): void => {
  // Only the shows on the record's current page are visited. Corrections for shows on other pages
  // stay as they are, with the version they were stored with.
  for (const item of record.attendance?.items ?? []) {
    const change = corrections.changes.get(item.id);
    // The wanted state stays the same but is measured against the newest item: it is either
    // dropped as already reached or stored again with the item's current version.
    if (change) remember(corrections, item, change.active);
  }
};

/** Stores a correction that was made in the attendance form. */
export const noteCorrection = ({ record, corrections }: MemberView, field: HTMLInputElement): void => {
  // One handler serves both kinds of field: a reason is stored and ends at the check below, and a
  // checkbox goes on to update the page.
  const { form, name, value, checked } = field;
  if (name === 'reason') corrections.reason = value;
  const item = name === 'shows' && record.attendance?.items.find(({ id }) => id === value);
  if (!item || !form) return;
  // This must come before the next three statements, because the row's class, the count and the
  // button are all worked out from the updated map.
  remember(corrections, item, checked);
  field.closest('li')?.classList.toggle('is-changed', corrections.changes.has(item.id));
  (form.querySelector('[data-mm-changed]') as Element).textContent = countLine(corrections);
  (form.querySelector('[type=submit]') as HTMLButtonElement).disabled = !canReview(corrections);
};
