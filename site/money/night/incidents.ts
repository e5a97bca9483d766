/** The private incident log of a show: reporting one, and following it up. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { box, hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { entriesOf, type Post } from '../../kit/forms/path-form.ts';
import { html, type Value } from '../../kit/markup.ts';
import {
  asTyped,
  badge,
  dotted,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  wide,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday, nightInZone, now } from '../../kit/time/scene-clock.ts';
import { startInstant, wallClock } from '../../kit/time/show-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type { IncidentReport, ShowIncidents } from '../../records/night-records.ts';
import { incidentCategories, incidentImpacts, incidentStates } from '../shared/incident-choices.ts';
import './night.css';

/**
 * Draws a form for a new incident and, below it, each earlier report with its facts and, where the
 * viewer may edit, a follow-up form. Both forms post to the same show path, and the presence of an
 * id is what marks a follow-up. The check on posted data relies on that: it tests new reports
 * only. Its error texts are tied by wording to the table of refusals at the end, which names the
 * field concerned.
 */
const choices = (none: string, list: ShowIncidents['bands']): [string, string][] => [
  ['', none],
  ...list.map(({ id, name }): [string, string] => [id, name]),
];

/**
 * Every part is optional here. Which fields may be combined is tested on submission by
 * checkReport, not by the form itself. The staff choice is left out when nobody is listed for the
 * show.
 */
const reliabilityFields = ({ bands, staff }: ShowIncidents): Value =>
  formGrid([
    kit.select('bandId', 'Band on this bill', choices('No band impact', bands)),
    staff.length > 0 && kit.select('staffId', 'Staff on this show', choices('No staff impact', staff)),
    kit.select('impact', 'Impact', [['', 'Choose severity'], ...Object.entries(incidentImpacts)]),
    box('communicated', 'The band communicated well about the incident', '1'),
    kit.input('notice', 'Days of notice (optional)', '', 'number'),
    wide(hint('Band scores update on submission. Staff incidents affect reliability after Operations reviews them.')),
  ]);

const reportForm = (view: ShowIncidents, place: StaffPlace): Value => {
  const { show, tab } = place;
  const { bands, staff, day } = view;
  // The artist category makes sense only with a band on the bill, so it is dropped when there are
  // none.
  const categories = incidentCategories
    .filter((category) => category !== 'artist' || bands.length > 0)
    .map((category) => [category, capitalised(category)] as const);
  // The date starts as the show's day once that is before the current night, since such a report
  // is most likely about the show; otherwise it starts as today. The reliability part appears if
  // there is at least one band or staff member to choose.
  return kit.form(
    kit.showPath(show, tab),
    [
      selectField('category', 'Category', categories, 'operations', { attributes: preselected }),
      kit.input('day', 'Incident date', day && day < nightInZone() ? day : localToday(), 'date', true),
      kit.input('time', 'Morvane time', wallClock(now()).time, 'time', true),
      bands.length + staff.length > 0 && wide(foldList([kit.sub('Reliability (optional)', reliabilityFields(view))])),
      wide(kit.input('title', 'Summary', '', 'text', true)),
      kit.area('body', 'What happened', '', 4000),
      kit.area('immediate', 'Immediate action', '', 2000),
      box('sensitive', 'Restrict to admins and the assigned show lead', '1'),
    ],
    'Submit private report',
  );
};

/** People round times up, so a report may be up to an hour ahead. */
const rounding = 3_600_000;

/** Refuses an incident in the future, and an impact or praise without the name that it counts for. */
const checkReport = ({ data }: Post): void => {
  // Fields that were not posted come out undefined. Day and time get empty text, so that the calls
  // below always receive strings.
  const { id, day = '', time = '', bandId, staffId, impact, communicated } = entriesOf(data);
  // A follow-up carries the id of its report and has none of the fields tested below.
  if (id) return;
  // At 21:30 a time of 22:30 still passes and 22:31 is refused. If no instant can be made of the
  // day and time, 0 stands in and this test lets the report through.
  if ((startInstant(day, time) ?? 0) > now() + rounding)
    throw new Error(`${dayLabel(day)}, ${clockText(time)} is still to come. Check the date.`);
  // One name is enough, a band or a staff member. Praise for communication is stricter and needs
  // the band.
  if (impact && !bandId && !staffId)
    throw new Error('The impact needs a name: choose the band or the staff member, or clear it.');
  if (communicated && !bandId) throw new Error('Choose the band that communicated well, or clear the checkbox.');
};

/**
 * The band line needs both a band and an impact, and a voided score shows as excluded in place of
 * the impact. The staff line needs only a staff member and reads pending until the score is
 * approved.
 */
const reportFacts = ({ data, staffName, assignee }: IncidentReport): Value => {
  // Passes empty text on as it is, so that no block for typed text is made around nothing.
  const passage = (text: string) => text && asTyped(text);
  return facts([
    ['Category', dotted(capitalised(data.category), data.sensitive && 'sensitive')],
    ['When', `${dayLabel(data.day)} · ${clockText(data.time)}`],
    ['What happened', passage(data.body)],
    ['Immediate action', passage(data.immediate)],
    ['Days of notice', data.notice],
    ['Staff reliability', data.staffId && `${staffName} · ${data.staffScoreApproved ? 'Included' : 'Pending review'}`],
    ['Band reliability', data.bandId && data.impact && (data.scoreVoided ? 'Excluded' : `${data.impact} impact`)],
    ['Owner', assignee],
    ['Follow-up due', dayLabel(data.due)],
    ['Resolution', passage(data.followup)],
  ]);
};

const followUpForm = (report: IncidentReport, view: ShowIncidents, { show, tab }: StaffPlace): Value => {
  const { id, revision, data, assignees, canScore } = report;
  // A report without a list of assignees may go to any member. An empty list is different: it
  // matches nobody and leaves no owner to choose.
  const owners = view.members.filter((member) => assignees?.includes(member.id) ?? true);
  // An unticked checkbox posts nothing. The hidden field beside each score box is posted either
  // way, and so tells a cleared box from a form that never offered it. The right to the band score
  // comes from the report, the right to the staff score from the view.
  return kit.form(
    kit.showPath(show, tab),
    [
      kit.select('status', 'Status', incidentStates, data.status),
      kit.people('assignee', 'Follow-up owner', owners, data.assignee),
      kit.input('due', 'Due', data.due, 'date'),
      kit.area('followup', 'Follow-up / resolution', data.followup, 2400),
      canScore &&
        data.bandId && [
          hiddenField('scoreControls', '1'),
          box('scoreVoided', 'Exclude this report from band reliability', '1', data.scoreVoided),
        ],
      view.canReviewStaff &&
        data.staffId && [
          hiddenField('staffScoreControls', '1'),
          box('staffScoreApproved', 'Include in staff reliability', '1', data.staffScoreApproved),
        ],
    ],
    'Save follow-up',
    { id, revision },
  );
};

export const showIncidents: StaffTool<ShowIncidents> = {
  draw(view, place) {
    const { show } = place;
    // The report's id serves as the key of its block, which identifies it independently of its
    // place in the list.
    const records = view.records.map((report) =>
      fold(report.data.title, [reportFacts(report), report.editable && followUpForm(report, view, place)], {
        stamp: badge(report.data.status),
        className: 'agency-record',
        attributes: html`data-key="${report.id}"`,
      }),
    );
    return [
      kit.showTop('Show incidents', view.title, [
        kit.dayLink(show),
        linkButton(path`#/work/show/${show}/sheet`, 'Show sheet'),
      ]),
      panel('Report an incident', reportForm(view, place)),
      records.length > 0 && panel('Incident follow-up', foldList(records)),
    ];
  },
  // The rule runs for both forms of this tool. The keys of the refusals repeat phrases from the
  // messages in checkReport, so a message and its key have to be reworded together.
  rules: () => [{ convert: checkReport }],
  refusals: { 'still to come': 'day', 'needs a name': 'bandId', 'communicated well': 'bandId' },
};
