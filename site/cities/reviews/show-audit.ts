/** A show's audits: auditors score the show, and operations staff track the follow-up. */

import { path } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, facts, fieldset, foldList, linkButton, panel, stamp, wide } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  AuditText,
  AuditTime,
  ShowAuditData,
  ShowAuditReport,
  ShowAuditView,
} from '../../records/show-review-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

/**
 * The names are both form field names and keys of the audit's data, so the form and the report
 * read the same list.
 */
const times: [AuditTime, string][] = [
  ['doors', 'Doors'],
  ['firstSet', 'First set'],
  ['headliner', 'Headliner'],
  ['end', 'End'],
];

/**
 * The third entry is a shorter label for the report. Where it is missing the form's label is used,
 * so "What went well" reads the same in both, while "Top follow-up actions" becomes "Top actions".
 */
const observations: [name: AuditText, inForm: string, inReport?: string][] = [
  ['wentWell', 'What went well'],
  ['needsFixing', 'What needs fixing'],
  ['highlights', 'Notable moments'],
  ['redFlags', 'Operational red flags'],
  ['actions', 'Top follow-up actions', 'Top actions'],
  ['notes', 'Additional notes', 'Notes'],
];

/**
 * Turns a record into pairs of value and label, in the order they are written.
 */
const choices = (labels: Record<string, string>) => Object.entries(labels);
/**
 * The values are strings, as a select's values are; the empty one stands for an area without a
 * score.
 */
const ratings = [['', 'Unrated'] as const, ...['1', '2', '3', '4', '5'].map((rating) => [rating, rating] as const)];
const priorities = choices({ '': 'Choose if needed', low: 'Low', medium: 'Mid', high: 'High', urgent: 'Urgent' });
const followupStates = choices({ todo: 'To do', in_progress: 'In progress', done: 'Done' });

/**
 * Serves new audits and edits alike: without a report the data is an empty object, so the fields
 * start blank.
 */
const auditForm = ({ criteria }: ShowAuditView, { show }: StaffPlace, report?: ShowAuditReport): Markup => {
  const data: Partial<ShowAuditData> = report?.data ?? {};
  // Each select takes its criterion's key as its field name. Those keys share one form with names
  // such as `attendance` and `notes`, so they must not clash with them.
  const scores = criteria.map(
    ([key, name, hint]) => html`<div class="audit-score" role="group" aria-label="${name}">
      <p><strong>${name}</strong> <small>${hint}</small></p>
      <label>Rating<select name="${key}">${options(ratings, String(data.scores?.[key] ?? ''))}</select></label>
    </div>`,
  );
  // Attendance falls back with `??`, so an estimate of 0 stays in its field. An unticked checkbox
  // sends no `immediate` value at all. The choice under "When saving" starts at the draft,
  // whatever state the report is in.
  const fields = [
    wide(fieldset('Score each area from 1 to 5', html`<div class="audit-scores">${scores}</div>`)),
    kit.input('attendance', 'Estimated attendance', data.attendance ?? '', 'number'),
    times.map(([name, label]) => kit.input(name, label, data[name], 'time')),
    observations.map(([name, label]) => kit.area(name, label, data[name], 3500)),
    kit.select('priority', 'Follow-up priority', priorities, data.priority),
    kit.input('followupDue', 'Follow-up due', data.followupDue, 'date'),
    wide(
      html`<label class="checkbox-line"><input type="checkbox" name="immediate" value="1" ${data.immediate && html`checked`}>Needs an immediate operations fix</label>`,
    ),
    kit.select('action', 'When saving', choices({ draft: 'Save draft', submitted: 'Submit audit' }), 'draft'),
  ];
  // Both are undefined for a new audit; for an edit they name the report and the revision that the
  // form was filled from.
  const named = { id: report?.id, revision: report?.revision };
  return kit.form(kit.showPath(show, 'audit'), fields, 'Save audit', named);
};

/**
 * The read-only view of the answers that `auditForm` edits. A score of 4 reads "4 / 5", while an
 * area without a score gets no "/ 5". Priority and follow-up status fall back to an empty text
 * before they are capitalised.
 */
const reportLines = ({ criteria }: ShowAuditView, { author, data }: ShowAuditReport): Value => [
  html`<div class="audit-figures">
    ${facts([
      ['Auditor', author],
      ['Estimated attendance', data.attendance],
      ...times.map(([name, label]) => [label, clockText(data[name])] as const),
    ])}
    ${facts(criteria.map(([key, name]) => [name, data.scores[key] && `${data.scores[key]} / 5`]))}
  </div>`,
  facts([
    ...observations.map(([name, label, inReport = label]) => [inReport, data[name]] as const),
    ['Priority', capitalised(data.priority ?? '')],
    ['Immediate fix', data.immediate && 'Required'],
    ['Follow-up', capitalised(data.followupStatus ?? '')],
    ['Due', dayLabel(data.followupDue)],
    ['Operations notes', data.followupNote],
  ]),
];

/**
 * Posts to the same address as the audit itself; the fields from `recordAction` mark the request
 * as a follow-up to this report.
 */
const followupForm = (report: ShowAuditReport, { show }: StaffPlace): Markup =>
  kit.form(
    kit.showPath(show, 'audit'),
    [
      kit.select('followupStatus', 'Follow-up status', followupStates, report.data.followupStatus),
      kit.area('followupNote', 'Operations notes', report.data.followupNote, 3000),
    ],
    'Save follow-up',
    kit.recordAction(report, 'followup'),
  );

/**
 * Two rights are decided apart: `canEdit` on the report chooses between form and read-only lines,
 * and `operations` on the view adds the follow-up form. One person can therefore see both forms in
 * a single fold.
 */
const reportFold = (view: ShowAuditView, report: ShowAuditReport, place: StaffPlace): Markup => {
  const { id, author, canEdit, data } = report;
  // A draft gets no follow-up form, even for operations staff.
  const isSubmitted = data.status === 'submitted';
  return recordFold(
    id,
    [data.title || author],
    [
      canEdit ? auditForm(view, place, report) : reportLines(view, report),
      view.operations && isSubmitted && followupForm(report, place),
    ],
    { stamp: stamp(data.status) },
  );
};

export const showAudit: StaffTool<ShowAuditView> = {
  // The form for a new audit is built without a report and only for those who may write. The place
  // goes along to each report because the forms take their address from its show.
  draw(view, place) {
    const { show } = place;
    const { title, date } = view.event;
    const reports = view.reports.map((report) => reportFold(view, report, place));
    return [
      kit.showTop('Show audit', dotted(title, dayLabel(date)), linkButton(path`#/work/show/${show}`, 'Show workspace')),
      view.mayWrite && kit.sub('Start a new audit', auditForm(view, place)),
      panel('Reports', foldList(reports, { empty: 'No audits yet.' })),
    ];
  },
};
