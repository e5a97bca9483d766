/** The crew pilot of a show: what is still to set up, and the walkthrough of each role. */

import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  badge,
  cards,
  deskHead,
  dotted,
  facts,
  linkButton,
  panel,
  section,
  titleOfShow,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PilotRow, PilotView } from '../../records/staff-home-records.ts';
import { printControl } from '../shared/print-control.ts';
import { buttonRow } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { webLink } from '../shared/web-link.ts';
import { pilotFriction } from './pilot-friction.ts';
import './home.css';

/**
 * Draws an item in one of three ways, and the order of the tests matters. A finished item is plain
 * text even if it has an `href`. An open item with an `href` is a link. An open item without one
 * becomes a feedback button.
 */
const checkLine = ({ label, done, href }: PilotView['checklist'][number], show: string): Markup => {
  const stateBadge = done ? badge('ready', 'ready') : badge('open', 'to review');
  const words = html`${stateBadge} <strong>${label}</strong>`;
  if (done) return html`<div class="ops-link">${words}</div>`;
  if (href) return html`<a class="ops-link" href="${href}">${words} <span aria-hidden="true">→</span></a>`;
  // This text fills the feedback body. The two line breaks leave an empty line after the label, so
  // that the member's own words start on a line of their own.
  const request = `Pilot readiness request: ${label}\n\n`;
  return html`<button type="button" class="ops-link" data-action="feedback" data-kind="information" data-id="${show}" data-body="${request}">${words} <small>Ask K.X staff</small></button>`;
};

/**
 * Each key is the last part of an operations address and each value the label of its button. The
 * buttons follow the order written here.
 */
const deskTabs = {
  schedule: 'Run of show',
  partners: 'Band offers',
  crew: 'Door assignment',
  changes: 'Review changes',
};

/**
 * Lists the set-up checks, then the links for acting on them. The checklist and the cutoff line
 * don't depend on the viewer's rights; the desk links need `manage`, and the print control needs
 * `room`. An empty deadline label falls back to the hint as a missing deadline does.
 */
const readiness = (view: PilotView, { shell, show }: StaffPlace): Value => {
  // True only if the viewer is the member in the 'lead' row and that row is ready. It is used
  // inside the `manage` block, so it adds the Backup lead button for a manager who isn't an admin;
  // by itself it shows nothing.
  const leads = view.rows.some(({ key, memberId, ready }) => key === 'lead' && ready && memberId === shell.userId());
  return [
    html`<div class="ops-checklist">${view.checklist.map((item) => checkLine(item, show))}</div>`,
    buttonRow(webLink(view.source, 'Open Notion source', 'pill')),
    kit.line('Guestlist cutoff', view.deadline?.label || 'Confirm the show date and start time to set the cutoff.'),
    view.manage &&
      actions([
        Object.entries(deskTabs).map(([tab, label]) => linkButton(path`#/operations/${show}/${tab}`, label)),
        (view.admin || leads) && linkButton(kit.showLink(show, 'backup-lead'), 'Backup lead'),
      ]),
    view.room && printControl(show, view.canPrintGuests),
  ];
};

/**
 * Picks the links by the row's key; a key other than 'lead', 'band' or 'door' yields none. The
 * rules differ by role: the lead link depends on `manage` and the door links on the view, while
 * the band link is for the assigned member alone, because it leads to that member's own offers.
 * The door role can have two links at once, the show day and the separate drill.
 */
const roleLinks = ({ key, memberId, assignment }: PilotRow, view: PilotView, { shell, show }: StaffPlace): Value[] => [
  key === 'lead' && view.manage && linkButton(path`#/production/${show}`, 'Open show plan'),
  key === 'band' &&
    memberId === shell.userId() &&
    (assignment
      ? linkButton(path`#/work/partners/${assignment}`, 'Open Brisklane assignment')
      : linkButton('#/work/partners', 'Open partner offers')),
  key === 'door' && view.room && kit.dayLink(show),
  key === 'door' && view.drillId && linkButton(path`#/show-day/${view.drillId}`, 'Open separate door drill'),
];

/**
 * A logged walkthrough is tested first, so it keeps its 'done' badge even if the row is no longer
 * ready. Readiness only matters before that.
 */
const stateOf = ({ completed, ready }: PilotRow): Markup => {
  if (completed) return badge('done', 'walkthrough logged');
  return ready ? badge('assigned', 'role ready') : badge('needed', 'setup needed');
};

/**
 * Shows a role to each viewer but gives the log form only to its assigned member. After a first
 * log, the form opens with the saved minutes and friction, so sending it again starts from those
 * values. The role's key travels with the form, because one member may hold several roles and each
 * card has a form of its own.
 */
const roleCard = (row: PilotRow, view: PilotView, place: StaffPlace): Markup => {
  const { key, title, memberId, person, check, completed } = row;
  const { shell, show } = place;
  const body = [
    facts([
      ['Assigned account', person ? `@${person.username}` : 'Unassigned'],
      ['Walkthrough', check],
      completed && ['Friction observed', completed.friction],
      completed && ['Time spent', `${completed.minutes} min`],
    ]),
    buttonRow(roleLinks(row, view, place)),
    memberId === shell.userId() &&
      kit.form(
        kit.showPath(show, 'pilot'),
        [
          kit.input('minutes', 'Minutes spent', completed?.minutes, 'number', true),
          kit.area('friction', 'What got stuck or needed a DM? (optional)', completed?.friction, 2000),
        ],
        'Log walkthrough',
        { action: 'report', role: key, revision: view.revision },
      ),
  ];
  // The row's key marks the panel itself, which tells the role cards apart in the page.
  return panel(title, body, { level: 3, actions: stateOf(row), attributes: html`data-key="${key}"` });
};

/**
 * Each field is named after its row's key, so the form sends one member for each role, with the
 * current holder already chosen. All roles are saved by one submit.
 */
const accountsForm = ({ rows, members, revision }: PilotView, { show }: StaffPlace): Markup =>
  html`<div data-pilot-accounts>${kit.form(
    kit.showPath(show, 'pilot'),
    rows.map(({ key, title, memberId }) => kit.people(key, title, members, memberId)),
    'Save pilot assignments',
    { action: 'assign', revision },
  )}</div>`;

/**
 * Puts the page together from one view. The walkthrough, friction and account forms go to the same
 * path and carry the same revision; their `action` ('report', 'friction' or 'assign') is what
 * tells them apart, so these words must stay distinct.
 */
export const crewPilot: StaffTool<PilotView> = {
  draw(view, place) {
    const { title, date, venue, time } = view.event;
    const { show } = place;
    return [
      deskHead({
        title: titleOfShow(title, 'Crew pilot'),
        show: dotted(dayLabel(date), venue),
        line: clockText(time),
        actions: view.canAssign && assignTaskButton(show),
      }),
      panel('Pilot readiness', readiness(view, place)),
      section('Walk through each role', cards(view.rows.map((row) => roleCard(row, view, place)))),
      pilotFriction(view, place),
      view.admin && panel('Assign pilot accounts', accountsForm(view, place)),
    ];
  },
};
