/** One show's page of Security & care. */

import { path } from '../../kit/answers.ts';
import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { saidOnce } from '../../kit/parts/said-once.ts';
import {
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
  recordList,
  recordRow,
  section,
  stack,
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

const statuses = {
  '': 'All statuses',
  draft: 'Draft',
  submitted: 'Waiting for acknowledgement',
  acknowledged: 'Acknowledged',
  resolved: 'Follow-up recorded',
};

const anchored = (name: string) => ({
  className: 'jump-target',
  attributes: html`id="safety-${name}" tabindex="-1"`,
});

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

const sourceOf = ({ source, updated }: SafetyBriefField, { event }: SafetyShowView): Value[] => [
  `Source: ${source || 'Not supplied'}`,
  updated && `updated ${recordedLabel(updated, event.timeZone)}`,
];

/** `told` is what only this row says of its source. */
const briefRow = (field: SafetyBriefField, told: Value[], { manage }: SafetyShowView): Markup => {
  const { key, label, value, source, changedVenue, previousValue } = field;
  const fields = [
    area('value', 'Actual supplied information', value, html`maxlength="3000"`),
    input('source', 'Source / venue contact / policy reference', source, 'text', html`maxlength="300"`),
  ];
  const said = value || 'Not supplied. Ask the show lead to obtain the actual venue information.';
  return recordRow({
    title: label,
    line: html`<span class="as-typed">${
      changedVenue ? 'Venue changed. The old policy is not current; obtain the new venue’s information.' : said
    }</span> ${told.length > 0 && html`<small>${dotted(...told)}</small>`}${changedVenue && previousValue && html` <small>Previous venue reference · not current: ${previousValue}</small>`}`,
    stamp: value
      ? html`<span class="phone-sr-only">${stamp('received', html`Supplied<span class="sr-only"> · review source</span>`)}</span>`
      : stamp('missing', html`Missing<span class="sr-only"> · lead to obtain</span>`),
    more:
      manage &&
      fold(
        html`Edit<span class="sr-only"> sourced detail</span>`,
        safetyForm('brief', `brief-${key}`, fields, submitButton('Save brief detail'), html`data-detail="${key}"`),
      ),
    attributes: html`data-id="${key}"`,
  });
};

const reporting = (view: SafetyShowView): Value => {
  const { lead, fields, acknowledged, visibility } = view;
  const procedure =
    fields.find(({ key }) => key === 'escalation')?.value ||
    'Venue procedure has not been supplied. Contact the assigned show lead for the actual procedure; do not wait for an inbox response.';
  const sourced = fields.filter(({ value, source }) => value || source);
  const { common, own, unless } = saidOnce(sourced.map((field) => sourceOf(field, view)));
  return [
    section(
      'Your brief',
      [
        recordList(
          fields.map((field) => briefRow(field, own[sourced.indexOf(field)] ?? [], view)),
          { className: 'told-rows in-columns' },
        ),
        hint([
          `Show lead: ${personLabel(lead)}. Only explicitly supplied contact methods appear below; account emails are not disclosed. `,
          common.length > 0 && [unless, ' ', dotted(...common)],
        ]),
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
      anchored('brief'),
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

const reports = (view: SafetyShowView, { hash, actor }: Visit, opened: string): Markup => {
  const { q, filter, total, page, hasMore, event } = view;
  const isFiltered = Boolean(q || filter);
  const finder = filterBar({
    attributes: html`data-safety-filter`,
    search: input('q', 'Search your authorized reports', q, 'search'),
    filters: [selectField('status', 'Status', Object.entries(statuses), filter), button('Filter', { submit: true })],
    count:
      isFiltered &&
      linkButton(path`#/work/safety/show/${event.id}`, 'Clear filters', { kind: 'text', attributes: clearsForm }),
  });
  return section(
    'Reports & handoffs',
    [
      (total > 0 || isFiltered) &&
        fold('Search & status', finder, { due: `${total} visible reports`, open: isFiltered }),
      foldList(
        view.reports.map((report) => reportCard(view, report, actor, report.id === opened)),
        {
          empty: isFiltered
            ? 'No reports match these filters.'
            : 'No reports visible to u. Private drafts and other crew reports stay restricted.',
        },
      ),
      pager({ hash, page, more: hasMore }),
    ],
    { line: !view.canReport && view.visibility, ...anchored('handoff') },
  );
};

/** `done` is what came of the last write, and the report that it was about. */
export const showPage = (view: SafetyShowView, visit: Visit, done?: { words: string; report: string }): Markup => {
  const { event, shifts, canReport } = view;
  const jumps = {
    ...(canReport && { brief: 'Brief', help: 'Get help', report: 'Report incident' }),
    handoff: 'Handoff',
  };
  const ownPost =
    !shifts.length && `${view.manage ? 'Lead / production view. ' : ''}No personal security shift assigned.`;
  const refresh = button('Review latest updates · keep typing', {
    kind: 'text',
    action: 'page-retry',
    attributes: html`data-safety-refresh`,
  });
  return safetySpace(
    [
      deskHead({
        title: 'Security & care',
        show: dotted(event.title, dayLabel(event.date), event.venue),
      }),
      event.status === 'cancelled' &&
        note(
          'warning',
          'Show cancelled. Confirm any remaining duty directly with the lead. Retained incident history is still available.',
        ),
      stack([
        note('warning', view.urgent),
        html`<nav class="page-jumps" aria-label="On this page">${Object.entries(jumps).map(([name, label]) =>
          button(label, { small: true, attributes: html`data-safety-jump="safety-${name}"` }),
        )}</nav>`,
      ]),
      liveLine(html`data-safety-live`),
      statusLine(done?.words, { attributes: html`data-safety-success` }),
      shifts.length > 0 && cards(shifts.map((shift) => shiftPanel(shift, event.date))),
      canReport && reporting(view),
      reports(view, visit, done?.report || (visit.query.get('report') ?? '')),
      hint(dotted(`Private crew · ${eventLocalTimeLabel(event.timeZone)}`, html`${ownPost} ${refresh}`)),
    ],
    view.manage ? event.id : '',
  );
};
