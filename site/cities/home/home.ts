/** The home of the production desk: the tools that a member may use, their next handoffs and their shows. */
import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { cards, fold, linkButton, moreMenu, recordList, recordRow, section, stack, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { AssignedShow, HomeRight, ShowTool, StaffHomeView } from '../../records/staff-home-records.ts';
import type { StaffOpsKit } from '../shared/staff-ops-kit.ts';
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

const tile = (href: string, name: string, description?: string): Markup =>
  html`<a class="ops-link" href="${href}"><strong>${name}</strong> ${description && html`<small>${description}</small>`} <span aria-hidden="true">→</span></a>`;

/** A heading and its tools; nothing where the member may use none of them. */
const group = (title: string, tiles: readonly Value[]): Markup | false =>
  isGiven(tiles) && section(title, html`<div class="ops-links">${tiles}</div>`);

const launchers = (view: StaffHomeView): Markup => {
  const launch = (title: string) =>
    group(
      title,
      (launchGroups[title] ?? [])
        .filter(([right]) => view[right])
        .map(([, href, name, description]) => tile(href, name, description)),
    );
  const vendors = group('Vendors', [
    view.vendorDesk && !view.vendorDeskTab && tile('#/work/staff/vendors', 'Open Vendor desk'),
  ]);
  const reference = group('Reference', [
    view.reference && tile('#/work/staff/reference', 'Role guides, lingo and useful links'),
    view.plans && fold('Reference archive', tile('#/work/staff/notion-sheets', 'Imported Notion show sheets')),
  ]);
  const administration = launch('Administration');
  // The columns end about evenly, whatever the member may use.
  const columns = [
    [launch('Planning')],
    [launch('Review'), vendors, administration && reference],
    [administration || reference],
  ];
  return cards(
    columns.filter(isGiven).map((groups) => stack(groups, { gap: 'loose' })),
    { className: 'ops-launch' },
  );
};

const nextHandoffs = (shows: readonly AssignedShow[], kit: StaffOpsKit): Markup =>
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
    { empty: 'No handoffs waiting on you.', className: 'titled-rows in-columns' },
  );

/** Whoever manages a show finds its tools in the workspace. */
const showRow = (show: AssignedShow, kit: StaffOpsKit): Markup => {
  const tools = showTools.filter(([flag]) => !show.manage && show[flag]);
  return recordRow({
    title: show.title,
    line: dayLabel(show.date, { empty: 'Date not set' }),
    stamp: show.date && show.date < localToday() && toned('quiet', 'Past'),
    actions: [
      tools.length > 0 &&
        moreMenu(
          html`Tools <span class="sr-only">for ${show.title}</span>`,
          tools.map(([, tab, label]) => linkButton(kit.showLink(show.id, tab), label)),
          { small: true },
        ),
      linkButton(path`#/work/show/${show.id}`, 'Open show workspace', { small: true }),
    ],
  });
};

const yourShows = ({ shows }: StaffHomeView, kit: StaffOpsKit): Markup =>
  section(
    'Your shows',
    longList(
      recordList(
        shows.map((show) => showRow(show, kit)),
        {
          empty: 'Assigned shows will appear here.',
          className: 'whole-rows in-columns one-button long-list first-five',
        },
      ),
      shows.length,
      'All shows',
    ),
  );

export const deskHome: StaffTool<StaffHomeView> = {
  draw(view, { kit }) {
    const handoffs = section('My next handoffs', nextHandoffs(view.shows, kit));
    const waits = view.shows.some(({ next }) => next.length > 0);
    return [
      kit.top(
        'Production desk',
        'Book shows, fill coverage, and keep handoffs moving.',
        view.canAssign && assignTaskButton(),
      ),
      // What waits for somebody, and the shows it is for, come before the tools. That nothing waits is said last.
      stack([waits && handoffs, yourShows(view, kit), launchers(view), !waits && handoffs], {
        gap: 'loose',
        className: waits ? 'ops-groups beside-handoffs' : 'ops-groups',
      }),
    ];
  },
};
