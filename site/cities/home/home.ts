/** The home of the production desk: the tools that a member may use, their next handoffs and their shows. */
import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { cards, cluster, fold, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AssignedShow, HomeRight, ShowTool, StaffHomeView } from '../../records/staff-home-records.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './home.css';

// biome-ignore format: a table
const launchGroups: Record<string, [HomeRight, href: string, name: string, description: string][]> = {
  Planning: [
    ['content', '#/work/staff/routing', 'Booking routing', 'Match inquiries to available staff.'],
    ['content', '#/work/templates', 'Promotion templates', 'Set the default promo schedule.'],
    ['plans', '#/work/staff/show-plans', 'Reusable show plans', 'Start a show from a saved production plan.'],
    ['canManage', '#/work/flow/recipes', 'Show recipes', 'Build reusable sequences of tasks.'],
    ['canManage', '#/work/flow/relationships', 'Roster relationships', 'Check past work and contact preferences.'],
  ],
  Review: [
    ['canManage', '#/work/flow/money', 'Reimbursements', 'Review receipts and payment approvals.'],
    ['canManage', '#/work/flow/results', 'Show comparisons', 'Compare results from similar shows.'],
    ['cases', '#/work/cases', 'Case desk', 'Review private community submissions.'],
  ],
  Administration: [
    ['admin', '#/work/phase-reports', 'Phase reports', 'Read submitted reports and review decisions.'],
    ['admin', '#/work/rules', 'Promoter rules', 'Set defaults from the promoter SOP.'],
    ['admin', '#/work/presets', 'Show presets', 'Set crew suggestions and deadlines.'],
    ['admin', '#/work/staff/cutover', 'Calendar field import', 'Compare new calendar rows against existing workspaces.'],
    ['admin', '#/work/staff/rollout', 'Workflow rollout', 'Track the crew pilot and recovery readiness.'],
  ],
};

/**
 * Each entry pairs a flag of the assigned show with the tab that its button opens. Flag and tab
 * are not interchangeable: 'crew' opens 'reconfirm' and 'backup' opens 'backup-lead'. Buttons
 * appear in the order of this table, since filtering keeps it.
 */
const showTools: [ShowTool, tab: string, label: string][] = [
  ['pilot', 'pilot', 'Crew pilot'],
  ['readiness', 'readiness', 'Readiness'],
  ['crew', 'reconfirm', 'Reconfirm shift'],
  ['briefs', 'briefs', 'Crew briefs'],
  ['handoffs', 'handoffs', 'Handoffs'],
  ['agreement', 'agreements', 'Agreements'],
  ['gear', 'gear', 'Equipment'],
  ['backup', 'backup-lead', 'Backup lead'],
  ['photo', 'photo-delivery', 'Photo delivery'],
  ['vendor', 'vendor-logistics', 'Vendor logistics'],
];

/**
 * Without a description the small text is left out, as with the Vendor desk tile.
 */
const tile = (href: string, name: string, description?: string): Markup =>
  html`<a class="ops-link" href="${href}"><strong>${name}</strong> ${description && html`<small>${description}</small>`} <span aria-hidden="true">→</span></a>`;

/** Empty if the member may not use any of its tools. */
const group = (title: string, tiles: readonly Markup[]): Value =>
  tiles.length > 0 && section(title, html`<div class="ops-links">${tiles}</div>`);

/**
 * Uses the first column of the launch table as a key into the view, and keeps a tile when that
 * right is truthy. A member whose only right is `plans` gets a Planning section with the single
 * tile 'Reusable show plans', while Review and Administration become false. The Vendor desk tile
 * also needs `vendorDeskTab` to be off.
 */
const launchers = (view: StaffHomeView): Value => {
  const groups = [
    ...Object.entries(launchGroups).map(([title, tools]) =>
      group(
        title,
        tools.filter(([right]) => view[right]).map(([, href, name, description]) => tile(href, name, description)),
      ),
    ),
    view.vendorDesk && !view.vendorDeskTab && group('Vendors', [tile('#/work/staff/vendors', 'Open Vendor desk')]),
    view.reference && group('Reference', [tile('#/work/staff/reference', 'Role guides, lingo and useful links')]),
  ];
  // The array holds five entries even when each of them is false, so its length can't tell whether
  // there is something to show. `isGiven` is asked instead.
  return isGiven(groups) && cards(groups, { className: 'ops-launch' });
};

/**
 * Pools the handoffs of the given shows into one list, so an early one from the second show comes
 * before a late one from the first. The dates are compared as text, which gives the right order
 * only while they are written like '2030-03-09' and '2030-03-10', year first and padded. `flatMap`
 * makes a new array, so sorting leaves the view as it was. `show` is added after the spread and so
 * wins over a handoff field of that name.
 */
const nextHandoffs = (shows: readonly AssignedShow[]): Markup =>
  recordList(
    shows
      .flatMap((show) => show.next.map((handoff) => ({ ...handoff, show })))
      .sort((one, other) => one.due.localeCompare(other.due))
      .map(({ title, due, show }) =>
        recordRow({
          title,
          href: kit.showLink(show.id, 'handoffs'),
          line: [show.title, `due ${dayLabel(due)}`],
        }),
      ),
    { empty: 'No handoffs waiting on you.', columns: true },
  );

/** Managers of a show find its tools in its workspace. */
const showRow = (show: AssignedShow): Markup => {
  // `show.manage` is the same for each entry of the table, so a manager's list comes out empty and
  // the row has no tool buttons, only the workspace link. For other members the flags of the show
  // decide.
  const tools = showTools.filter(([flag]) => !show.manage && show[flag]);
  // A show may have no date yet, so the line has its own words for that case.
  return recordRow({
    title: show.title,
    line: dayLabel(show.date, { empty: 'Date not set' }),
    actions: linkButton(path`#/work/show/${show.id}`, 'Open show workspace', { small: true }),
    body:
      tools.length > 0 &&
      cluster(tools.map(([, tab, label]) => linkButton(kit.showLink(show.id, tab), label, { small: true }))),
  });
};

/**
 * Draws from the view alone and needs no `mount`. The handoff list and the show list both come
 * from `view.shows`, so a handoff can appear here only through a show that is listed below it. The
 * `plans` right governs two places: the show plans tile and the archive fold.
 */
export const deskHome: StaffTool<StaffHomeView> = {
  draw: (view) => [
    kit.top(
      'Production desk',
      'Book shows, fill coverage, and keep handoffs moving.',
      view.canAssign && assignTaskButton(),
    ),
    launchers(view),
    view.plans && fold('Reference archive', tile('#/work/staff/notion-sheets', 'Imported Notion show sheets')),
    section('My next handoffs', nextHandoffs(view.shows)),
    section(
      'Your shows',
      recordList(view.shows.map(showRow), {
        empty: 'Assigned shows will appear here.',
        columns: true,
        oneButton: true,
      }),
    ),
  ],
};
