/** One show's page of Security & care. */

import { path } from '../../kit/answers.ts';
import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  asTyped,
  button,
  cards,
  clearsForm,
  deskHead,
  dotted,
  filterBar,
  fold,
  foldList,
  hint,
  linkButton,
  note,
  panel,
  section,
  stamp,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import type { Visit } from '../../kit/room.ts';
import { liveLine } from '../../kit/sync/live-page.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { SafetyBriefField, SafetyShift, SafetyShowView } from '../../records/safety-records.ts';
import { personLabel, timeLabel } from '../shared/desk-words.ts';
import { reportCard, reportForm } from './report-cards.ts';
import { safetyForm, safetySpace } from './safety-frame.ts';

/**
 * The route has to supply `show`. It goes into the link that clears the report filters and, for a
 * manager, into the frame around the page.
 */
type ShowVisit = Visit<{ show: string }>;

/**
 * The entries become the options of the status filter in this order. The empty key comes first and
 * means no filter: `reports` treats an empty `filter` as an unfiltered list when it picks its
 * empty message.
 */
const statuses = {
  '': 'All statuses',
  draft: 'Draft',
  submitted: 'Waiting for acknowledgement',
  acknowledged: 'Acknowledged',
  resolved: 'Follow-up recorded',
};

/**
 * Gives a section the id that a jump button names in `data-safety-jump`, so the name passed here
 * must equal a key of `jumps` in `showPage`. With `tabindex="-1"` a script can focus the section,
 * while the Tab key still skips it.
 */
const anchored = (name: string) => ({
  className: 'jump-target',
  attributes: html`id="safety-${name}" tabindex="-1"`,
});

/**
 * A missing place or briefing is spelled out instead of left blank, so that a gap is noticed
 * before the shift. The shift keeps its own date: if it is not the same string as the show's date,
 * a warning to contact the lead joins the date line.
 */
const shiftPanel = ({ id, role, date, call, out, location, briefing }: SafetyShift, showDate: string): Markup =>
  panel(
    `Call ${timeLabel(call)} – end ${timeLabel(out)}`,
    [
      html`<p><strong>${location || 'Post / coverage zone not supplied'}</strong></p>`,
      asTyped(briefing || 'Shift instructions not supplied'),
      linkButton(path`#/work/shifts/${id}`, 'Your shift terms', { small: true }),
    ],
    {
      line: dotted(dayLabel(date), date !== showDate && 'accepted shift date differs; contact the lead'),
      actions: stamp('confirmed', spaced(role)),
    },
  );

/**
 * A changed venue takes precedence over any value in the card's text, because a policy of the old
 * venue must not be read as current. The previous value then appears only as a marked reference.
 * Managers also get an edit form for each field; the field's key is part of its name and its
 * `data-detail`, which keeps the forms of the cards apart.
 */
const briefCard = (field: SafetyBriefField, { manage, event }: SafetyShowView): Markup => {
  const { key, label, value, source, updated, changedVenue, previousValue } = field;
  const fields = [
    area('value', 'Actual supplied information', value, html`maxlength="3000"`),
    input('source', 'Source / venue contact / policy reference', source, 'text', html`maxlength="300"`),
  ];
  // Only for display. The form above receives the raw `value`, so this sentence never lands in the
  // text area, where it could be saved as if it were venue information.
  const said = value || 'Not supplied. Ask the show lead to obtain the actual venue information.';
  return panel(
    label,
    [
      html`<p>${value ? stamp('received', 'Supplied · review source') : stamp('missing', 'Missing · lead to obtain')}</p>`,
      asTyped(
        changedVenue ? 'Venue changed. The old policy is not current; obtain the new venue’s information.' : said,
      ),
      hint(
        dotted(`Source: ${source || 'Not supplied'}`, updated && `updated ${recordedLabel(updated, event.timeZone)}`),
      ),
      changedVenue && previousValue && hint(`Previous venue reference · not current: ${previousValue}`),
      manage &&
        fold(
          'Edit sourced detail',
          safetyForm('brief', `brief-${key}`, fields, submitButton('Save brief detail'), html`data-detail="${key}"`),
        ),
    ],
    { level: 3, attributes: html`data-id="${key}"` },
  );
};

/**
 * These sections need `canReport`, which `showPage` checks before the call. Assistance requests
 * and incident drafts share `reportForm`; its second argument is true for a request for help and
 * false for an incident.
 */
const reporting = (view: SafetyShowView): Value => {
  const { lead, fields, acknowledged, visibility } = view;
  // The help section repeats the brief field with the key `escalation`. The optional chaining
  // covers a brief without that field and `||` covers an empty value, so in both cases the reader
  // gets an instruction instead of a blank.
  const procedure =
    fields.find(({ key }) => key === 'escalation')?.value ||
    'Venue procedure has not been supplied. Contact the assigned show lead for the actual procedure; do not wait for an inbox response.';
  // The acknowledgement form stays on the page after the brief was read; `acknowledged` changes
  // only the label of its button.
  return [
    section(
      'Your brief',
      [
        cards(fields.map((field) => briefCard(field, view))),
        safetyForm(
          'ack',
          'brief-ack',
          consent(
            'confirm',
            'I read the current brief, including missing details. This does not confirm readiness or emergency response.',
          ),
          button(acknowledged ? 'Current version read' : 'Acknowledge current brief', { submit: true }),
        ),
      ],
      {
        line: `Show lead: ${personLabel(lead)}. Only explicitly supplied contact methods appear below; account emails are not disclosed.`,
        ...anchored('brief'),
      },
    ),
    section(
      'Get help',
      [
        asTyped([html`<strong>Urgent real-world assistance: </strong>`, procedure]),
        foldList([fold('Record a private assistance request', reportForm(view, true))]),
      ],
      anchored('help'),
    ),
    section(
      'Report an incident',
      foldList([
        fold('Start a private draft', reportForm(view, false), { attributes: html`data-safety-details="new"` }),
      ]),
      {
        line: visibility,
        ...anchored('report'),
      },
    ),
  ];
};

/**
 * Nothing is filtered or sorted here: the reports, the search text, the filter and the page number
 * all come from `view`, and the controls only show them again. The count uses `total` rather than
 * the length of the list, since the list can be one page of several.
 */
const reports = (view: SafetyShowView, { params: at, hash, query, actor }: ShowVisit): Markup => {
  const { q, filter, total, page, hasMore } = view;
  // An address with `?report=` and an id singles out one report: the card with that id receives
  // true as its last argument, the others false.
  const opened = query.get('report');
  // The empty message depends on the search. With the filter `draft` and no hits it says that
  // nothing matches; with neither text nor filter it explains that other people's reports stay
  // restricted.
  return section(
    'Reports & handoffs',
    [
      filterBar({
        attributes: html`data-safety-filter`,
        search: input('q', 'Search your authorized reports', q, 'search'),
        filters: [
          selectField('status', 'Status', Object.entries(statuses), filter),
          button('Filter', { submit: true }),
          linkButton(path`#/work/safety/show/${at.show}`, 'Clear filters', { kind: 'text', attributes: clearsForm }),
        ],
        count: `${total} visible reports`,
      }),
      foldList(
        view.reports.map((report) => reportCard(view, report, actor, report.id === opened)),
        {
          empty:
            q || filter
              ? 'No reports match these filters.'
              : 'No reports visible to u. Private drafts and other crew reports stay restricted.',
        },
      ),
      pager({ hash, page, more: hasMore }),
    ],
    { line: view.visibility, ...anchored('handoff') },
  );
};

/** `done` is the message after the last write. */
export const showPage = (view: SafetyShowView, visit: ShowVisit, done: string): Markup => {
  // `canReport` decides twice, for the jump buttons and for the sections they lead to. Both must
  // follow the same flag, or a button would point to a section that is not on the page.
  const { event, shifts, canReport } = view;
  // Keys are the names given to `anchored`, in the order of the sections. Spreading false adds
  // nothing, so without `canReport` only `handoff` remains.
  const jumps = {
    ...(canReport && { brief: 'Brief', help: 'Get help', report: 'Report incident' }),
    handoff: 'Handoff',
  };
  // A cancelled show keeps its whole page, because duties and incident history outlast it; only a
  // warning is added on top. The last argument is the show's id for a manager and an empty string
  // for everyone else.
  return safetySpace(
    [
      deskHead({
        eyebrow: `Private crew · ${eventLocalTimeLabel(event.timeZone)}`,
        title: 'Security & care',
        show: dotted(event.title, dayLabel(event.date), event.venue),
      }),
      event.status === 'cancelled' &&
        note(
          'warning',
          'Show cancelled. Confirm any remaining duty directly with the lead. Retained incident history is still available.',
        ),
      shifts.length
        ? cards(shifts.map((shift) => shiftPanel(shift, event.date)))
        : hint('Lead / production view. No personal security shift assigned.'),
      html`<nav class="page-jumps" aria-label="On this page">${Object.entries(jumps).map(([name, label]) =>
        button(label, { small: true, attributes: html`data-safety-jump="safety-${name}"` }),
      )}</nav>`,
      note('warning', view.urgent),
      liveLine(html`data-safety-live`),
      actions(
        button('Review latest updates · keep typing', {
          small: true,
          action: 'page-retry',
          attributes: html`data-safety-refresh`,
        }),
      ),
      statusLine(done, { attributes: html`data-safety-success` }),
      canReport && reporting(view),
      reports(view, visit),
    ],
    view.manage ? visit.params.show : '',
  );
};
