/** Reschedules and lineup changes: proposing one, deciding on it, and following who has seen it. */

import { path } from '../../kit/answers.ts';
import { clockAfter } from '../../kit/forms/clock-fields.ts';
import { box } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, cluster, emptyLine, fieldset, hint, note, panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { compareShowDetails, compareValues } from '../../production/shared/review-comparisons.ts';
import type {
  ChangeData,
  MovedItem,
  ShowChangeProposal,
  ShowOperationsView as View,
} from '../../records/operations-records.ts';
import { offerHours } from '../../staffing/shared/shift-rules.ts';
import { area, fld, form, opt } from '../shared/desk-form.ts';
import { bullets, details, joined, lines, pill, recordHeading, records, showPath } from '../shared/desk-parts.ts';

/**
 * Builds the panel where a change to a show is proposed, decided and followed up. changesTab puts
 * the proposal form, for readers with the edit right, above one fold for each recorded change. The
 * status of the change picks the last part of its fold: a proposed one ends in the decision form
 * for administrators, an applied one in the acknowledgements. The proposal, decision and reminder
 * forms share the 'change' path and differ in their fields, their record and their fixed values.
 * Nothing is kept between drawings, since all content comes from the view that is passed in.
 */
const proposalForm = (view: View): Markup => {
  const { event, venues, confirmedBands, schedule } = view;
  // Names are trimmed before they enter the set, so a band that is both confirmed and on the bill
  // appears once: confirmed 'A' with the lineup 'A / B' gives A and B. Splitting needs the spaces
  // around the slash, which keeps a name such as 'C/D' whole. An empty lineup splits into one
  // blank name, and the filter drops it.
  const bands = new Set([...confirmedBands, ...event.lineup.split(' / ')].map((name) => name.trim()).filter(Boolean));
  // The option value is the position in the whole schedule, not among the sets. With the entries
  // doors, set, set, the two sets get '1' and '2'. Filtering the entries before numbering them
  // would shift these values to '0' and '1' and point at other entries.
  const sets = schedule.entries.flatMap(({ kind, time, activity }, step) =>
    kind === 'set' ? [[String(step), joined(clockText(time), activity)] as const] : [],
  );
  const fields = [
    fld('date', 'New date', 'date'),
    fld('time', 'New show start', 'time'),
    opt('venueId', 'New venue', [['', 'Keep venue'], ...venues.map(({ id, name }) => [id, name] as const)], false),
    opt(
      'drop',
      'Remove from confirmed lineup',
      [['', 'Keep lineup'], ...[...bands].map((name) => [name, name] as const)],
      false,
    ),
    area('reason', 'Reason for the change'),
    event.publicEventId !== undefined && fld('doorsTime', 'New doors', 'time'),
    opt('setStep', 'Move a set', [['', 'Keep set times'], ...sets], false),
    { ...fld('setTime', 'New set start', 'time'), attributes: clockAfter(event.time) },
    fld('setEnd', 'New set end (optional)', 'time'),
  ];
  // The result container is drawn empty with the form because a polite live region has to exist
  // before its text changes for screen readers to announce it.
  return form(showPath(view, 'change'), fields, {
    values: { reviewRevision: '' },
    after: html`${actions(button('Preview what needs updating', { attributes: html`data-change-preview` }))}
      <div data-change-result aria-live="polite"></div>`,
    button: 'Submit change for review',
  });
};

const moved = ({ title, old, proposed }: MovedItem): string => `${title} · ${dayLabel(old)} → ${dayLabel(proposed)}`;

/**
 * Returns false for an empty list, so no fieldset with a legend but no boxes is drawn.
 */
const choices = (
  name: string,
  legend: string,
  items: (MovedItem & { id: string; relative: boolean; reconfirm?: boolean })[],
): Value => {
  const line = (item: (typeof items)[number]) => {
    // An item that follows the show date says so even if it is also marked for reconfirming; the
    // request to the crew appears only on items with a date of their own.
    const label = joined(moved(item), item.relative ? 'follows show date' : item.reconfirm && 'ask crew to reconfirm');
    // Items that follow the show date cannot be chosen here. Browsers leave disabled controls out
    // of a submission, so the ids that arrive under this name belong to the other items.
    return box(name, label, item.id, item.relative, item.relative ? html`disabled` : undefined);
  };
  return items.length > 0 && fieldset(legend, html`<div class="change-choices">${items.map(line)}</div>`);
};

const decision = (view: View, record: ShowChangeProposal): Value => {
  const { old, next, deadlines, shifts } = record.data;
  const { publicEventId } = view.event;
  // One differing fact is enough. The comparison is strict, so a missing time against an empty one
  // also counts as a difference. A proposal that only moves a set leaves all five equal, and the
  // warning about the public listing stays away even for a public show.
  const isPublicNews = (['date', 'time', 'doorsTime', 'venue', 'lineup'] as const).some(
    (fact) => old[fact] !== next[fact],
  );
  // The list starts with an empty choice, so that neither applying nor declining is preselected.
  // The proposal's own status, 'proposed', is not among the options, and the form below gets an
  // empty data object instead of the proposal's data.
  const fields = [
    opt('status', 'Decision', [
      ['', 'Choose…'],
      ['applied', 'Apply reviewed change'],
      ['declined', 'Decline'],
    ]),
    area('note', 'Decision note'),
  ];
  return [
    publicEventId &&
      isPublicNews &&
      note(
        'warning',
        'Applying updates the public listing on K.X. Update Ticket Tailor and any distributed promo as a follow-up.',
        {
          actions: pill(path`#/event/${publicEventId}`, 'Open public show'),
        },
      ),
    form(showPath(view, 'change'), fields, {
      record,
      data: {},
      after: [
        choices('deadlineIds', 'Move selected assignment deadlines', deadlines),
        shifts.length > 0 &&
          hint(
            `For already accepted shifts, selected changes send a new version for acceptance. Original terms remain. Reply window: up to ${offerHours} hours, ending no later than the revised call. Unaccepted offers update directly.`,
          ),
        choices('shiftIds', 'Propose selected crew shift changes', shifts),
      ],
      button: 'Record decision',
    }),
  ];
};

/**
 * Shows progress as a fraction, for example '3 / 5' for three acknowledgements among five
 * recipients, then the names still awaited. The reminder form has no fields to fill in: its fixed
 * action value tells it apart from a proposal or decision on the same path.
 */
const acknowledgements = (view: View, record: ShowChangeProposal): Value => [
  lines(['Acknowledgements', `${record.acks} / ${record.data.recipients.length}`]),
  bullets(record.outstanding.map((name) => `Waiting for ${name}`)),
  record.canRemind &&
    form(showPath(view, 'change'), [], {
      record,
      values: { action: 'remind' },
      quiet: true,
      button: 'Remind outstanding recipients',
    }),
  cluster(record.data.work.map(({ id, label }) => pill(path`#/assignment/${id}`, `Open follow-up · ${label}`))),
];

/**
 * Each count is listed, zeros included, but only sections with something in them get a link. With
 * 2 shifts and 0 flyers there are two bullets and one link. The empty line appears only when there
 * are no counts at all, not when they are all zero.
 */
const relatedRecords = ({ event }: View, { counts }: ChangeData): Value =>
  counts.length
    ? [
        bullets(counts.map(({ label, count }) => joined(label, String(count)))),
        cluster(
          counts
            .filter(({ count }) => count > 0)
            .map(({ label, section }) => pill(path`#/operations/${event.id}/${section}`, label)),
        ),
      ]
    : emptyLine('No related records yet.');

const proposalFold = (view: View, record: ShowChangeProposal): Markup => {
  const { id, data } = record;
  const { old, next, status, set, phaseDeadlines, deadlines, scheduleWarnings } = data;
  const doorsOf = ({ doorsTime }: typeof old) => clockText(doorsTime) || 'Pending';
  const phases = phaseDeadlines.map(
    (phase) => moved(phase) + (phase.preserved ? ' / existing exception retained' : ''),
  );
  // The fallback heading is used only when neither a date nor a time yields text. Sections without
  // content evaluate to false or a missing value and are left out. The inner folds derive their
  // ids from the record id, which keeps them distinct between changes. Only undecided changes
  // start open.
  return details(
    recordHeading(
      joined(dayLabel(next.date), clockText(next.time)) || 'Date unrecorded',
      status,
      joined(next.venue, next.lineup),
    ),
    [
      compareShowDetails(old, next, [['Doors', doorsOf(old), doorsOf(next)]]),
      lines(['Reason', data.reason], ['Decision', data.decision]),
      relatedRecords(view, data),
      lines(['Guestlist cutoff after change', data.cutoff.label]),
      set &&
        compareValues([[set.entry.activity, clockText(set.entry.time), clockText(set.start)]], {
          caption: 'Set time change',
        }),
      scheduleWarnings.length > 0 && note('warning', bullets(scheduleWarnings)),
      phases.length > 0 && details('Phase deadlines / reviewed date change', bullets(phases), { id: `${id}-phases` }),
      deadlines.length > 0 &&
        details('Proposed assignment deadlines', bullets(deadlines.map(moved)), { id: `${id}-deadlines` }),
      status === 'applied' && acknowledgements(view, record),
      status === 'proposed' && view.rights.admin && decision(view, record),
    ],
    { id, open: status === 'proposed' },
  );
};

export const changesTab = (view: View): Value =>
  panel(
    'Reschedules and lineup changes',
    [view.rights.edit && proposalForm(view), records(view.changes, (record) => proposalFold(view, record))],
    { actions: pill(path`#/work/flow/public/${view.event.id}`, 'Preview public impact') },
  );
