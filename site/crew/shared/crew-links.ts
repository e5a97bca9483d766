/** The links of Crew HQ that a member may use: its work tools, the tabs of its areas, and the tools of one show. */
import { path } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, nothing } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';
import type { RouteParts } from '../../kit/room.ts';
import { badgeCount } from '../../kit/widgets/badges.ts';
import type { DeskShow } from '../../records/desk-records.ts';
import type { Permission, WorkspaceSummary } from '../../records/session-records.ts';
import { crewPage, workDestinationOf } from './crew-pages.ts';

/**
 * One link as plain data. The navigation functions compare `key` with the active key to mark the
 * current link, `route` becomes its href, and `badge` is drawn inside the link, directly after the
 * label.
 */
export interface LinkItem {
  key: string;
  route: string;
  label: string;
  badge?: Markup;
}

export type { DeskShow };

/** The data that the navigation is drawn from. */
export interface CrewPlace extends RouteParts {
  /**
   * May be missing. The tools and tabs below then fall back to what needs no desk data, and
   * `opens` in workTools treats every area as open.
   */
  desk?: WorkspaceSummary;
  benefitsStaff?: boolean;
  /**
   * The member's rights, each for one show or for all. A missing list counts as no rights in
   * rightsOf.
   */
  permissions?: readonly Permission[];
}

/** A row that is only offered under a condition. */
type Offered<Row> = Row | false | undefined;

/**
 * Keeps the rows in their order and drops the falsy ones, so that a condition can stand directly
 * before its row: `offered(a, false, b)` gives `[a, b]`. The type guard also removes `false` and
 * `undefined` from the result type.
 */
const offered = <Row>(...rows: Offered<Row>[]): Row[] => rows.filter((row): row is Row => Boolean(row));

/**
 * Leaves the `badge` property out altogether when none is given, instead of setting it to
 * undefined.
 */
const item = (key: string, route: string, label: string, badge?: Markup): LinkItem => ({
  key,
  route,
  label,
  ...(badge && { badge }),
});

/** Adds a hint to one of two tools with the same name. */
const toldApart = (item: LinkItem, apart: string): LinkItem => ({
  ...item,
  badge: html`<span class="muted small">&nbsp;· ${apart}</span>`,
});

/**
 * Relies on the template drawing nothing for `false` and `undefined`, which are what a link that
 * is not current and an item without a badge pass in.
 */
export const link = ({ route, label, badge }: LinkItem, isCurrent: boolean): Markup =>
  html`<a href="${route}"${isCurrent && html` aria-current="page"`}>${label}${badge}</a>`;

/**
 * Marks every item whose key equals `active`, so keys must be unique within one list. A key that
 * no item has leaves all links unmarked.
 */
const links = (items: readonly LinkItem[], active: string): Markup =>
  html`${items.map((item) => link(item, item.key === active))}`;

export const tabNav = (label: string, items: readonly LinkItem[], active: string): Markup =>
  html`<nav class="production-subnav" aria-label="${label}">${links(items, active)}</nav>`;

interface CompactTabs {
  /** Keys of the tabs that are always visible; the others are in a menu. */
  primary: readonly string[];
  /** The name of the menu. */
  more: string;
  /**
   * Further class names for the nav element.
   */
  extra?: string;
  /** Further content of the menu. */
  tools?: Markup;
}

/**
 * Divides one list of tabs between the visible row and a menu. Both parts keep the order of
 * `items`; the order of the keys in `primary` has no effect, and a primary key without an item is
 * ignored.
 */
export const compactTabNav = (
  label: string,
  items: readonly LinkItem[],
  active: string,
  { primary, more, extra = '', tools = nothing }: CompactTabs,
): Markup => {
  const main = items.filter(({ key }) => primary.includes(key));
  const rest = items.filter(({ key }) => !primary.includes(key));
  // Puts a mark on the menu itself when the current tab is inside it, because the marked link
  // cannot be seen while the menu is closed.
  const holdsCurrent = rest.some(({ key }) => key === active);
  // The menu is drawn if tabs are left over or there are further tools. With neither, the nav
  // contains only the main tabs.
  return html`<nav class="production-subnav comfort-subnav ${extra}" aria-label="${label}">${links(main, active)}${
    (rest.length > 0 || !isEmpty(tools)) &&
    html`<details class="comfort-more"${holdsCurrent && html` data-current-section`}>
      <summary>${more}</summary>
      <div class="comfort-more-menu"><div data-work-more-links>${links(rest, active)}</div>${tools}</div>
    </details>`
  }</nav>`;
};

/* ---- The work tools ---- */

const workTools = ({ desk, benefitsStaff }: CrewPlace): [title: string, items: LinkItem[]][] => {
  // Two kinds of condition use this. `opens(...)` also passes when the areas are missing, while
  // `areas?.roles` and its like need an explicit yes. Without desk data a member is therefore
  // offered Booking and Photography, but not Roles & work or Lead Desk.
  const areas = desk?.workAreas;
  /** If the server does not distinguish areas, these are open. */
  const opens = (area: string) => !areas || areas[area];
  // A falsy count hides the badge but keeps its element in the page, with the `data-work-unread`
  // hook still on it.
  const unread = badgeCount(desk?.unread);
  // The keys must equal the `tool` of the pages they stand for, since workspaceToolGroups
  // highlights the one that workDestinationOf returns. The title of the last group is also
  // compared as text there, to add an attribute to its nav, so change both places together.
  return [
    [
      'Personal work',
      offered(
        item('shifts', '#/work/shifts', 'Shifts'),
        item(
          'updates',
          '#/work/notifications',
          'Updates',
          html` <b class="production-count" data-work-unread${!unread && html` hidden`}>${unread}</b>`,
        ),
        item('availability', '#/work/availability', 'Availability'),
        item('qualifications', '#/work/qualifications', 'Qualifications'),
        areas?.roles && item('roles', '#/work/roles', 'Roles & work'),
        item('participation', '#/participation', 'My participation'),
        benefitsStaff && item('benefits', '#/work/benefits', 'Redemptions'),
      ),
    ],
    [
      'Show operations',
      offered(
        areas?.positions && item('positions', '#/work/positions', 'Show positions'),
        opens('production') && item('promoter', '#/work/promoter', 'My shows'),
        opens('production') && item('booking', '#/work/booking', 'Booking'),
        opens('production') && item('today', '#/work/today', 'Today'),
        areas?.leadDesk && item('lead', '#/work/lead', 'Lead Desk'),
        (opens('production') || opens('marketing')) && item('marketing', '#/work/marketing', 'Promotion'),
        item('closeout', '#/work/closeout', 'Closeout'),
        item('finance', '#/work/finance', 'Pay & finance'),
        opens('production') && item('review', '#/work/flow/decisions', 'Decisions'),
        opens('production') && item('views', '#/work/flow/views', 'Saved views'),
        opens('production') && item('advance', '#/work/flow/advance', 'Show work'),
        opens('production') && item('rehearsal', '#/work/flow/rehearsal', 'Rehearsal'),
      ),
    ],
    [
      'Specialist work',
      offered(
        opens('photography') && item('photography', '#/work/photography', 'Photography'),
        opens('video') && item('video', '#/work/video', 'K.X TV'),
        desk?.flyerAssignments && item('flyers', '#/work/flyer-assignments', 'My flyers'),
        item('vending', '#/work/vending', 'Vending'),
      ),
    ],
  ];
};

/** The groups of the Work tools menu. */
export const workspaceToolGroups = (place: CrewPlace): Markup =>
  html`${workTools(place).map(
    ([title, items]) =>
      html`<div class="crew-mobile-group">
        <span class="crew-mobile-group-title">${title}</span>
        <nav aria-label="${title}"${title === 'Specialist work' && html` data-work-specialists`}>${links(items, workDestinationOf(place))}</nav>
      </div>`,
  )}`;

/* ---- The tabs of an area ---- */

export const crewTabs = (active: string, { staffing = false } = {}): Markup =>
  tabNav(
    'Crew sections',
    offered(
      item('crew', '#/work/crew', 'Overview'),
      item('offers', '#/work/partners', 'Offers & availability'),
      item('coverage', '#/work/staff/coverage', 'Coverage'),
      item('workload', '#/work/staff/workload', 'Workload'),
      staffing && item('staffing', '#/work/staff/staffing', 'Staffing manager'),
    ),
    active,
  );

/**
 * An undefined `active` becomes `none`, a key that no tab here has, so that no tab is marked as
 * current.
 */
export const productionDeskTabs = (active: string | undefined, { manage = false } = {}): Markup => {
  // Built on every call, but only added, after the two tabs that everyone gets, when `manage` is
  // set.
  const managed = [
    item('gear', '#/work/staff/gear', 'Inventory'),
    item('waiting', '#/work/staff/waiting', 'Waiting on'),
    item('review', '#/work/staff/review', 'Weekly review'),
    item('closeout', '#/work/staff/closeout', 'Closeout'),
    item('insights', '#/work/staff/insights', 'Bottlenecks'),
  ];
  return tabNav(
    'Production desk sections',
    [
      item('', '#/work/staff', 'Tools overview'),
      item('booking', '#/work/staff/booking', 'Booking inquiries'),
      ...(manage ? managed : []),
    ],
    active ?? 'none',
  );
};

/**
 * Answers for areas that are not about one show. The rights within a single show come with the
 * show itself, as `rights` of DeskShow.
 */
interface GlobalRights {
  manages: boolean;
  has(capability: string): boolean;
}

/** The member's rights in all shows. */
const rightsOf = ({ desk, permissions = [] }: CrewPlace): GlobalRights => {
  // An `admin` permission satisfies every wanted capability, whatever show it is for. Any other
  // capability counts only if it is held for all shows: `content` with the event id `*` passes,
  // `content` for `s1` alone does not.
  const has = (wanted: string) =>
    permissions.some(
      ({ capability, event_id }) => capability === 'admin' || (capability === wanted && event_id === '*'),
    );
  // Because `has` accepts administrators for any capability, they manage even when the desk data
  // is missing.
  return { has, manages: Boolean(desk?.canManage) || has('content') || has('operations_lead') };
};

/**
 * The first two tabs are for everyone. The planner is also open to members who may start a booking
 * without managing, and the contacts to those who may view the roster.
 */
const showsTabs = (active: string, desk: WorkspaceSummary | undefined, { has, manages }: GlobalRights): Markup => {
  const leads = has('operations_lead');
  return tabNav(
    'Shows sections',
    offered(
      item('todays-shows', '#/work/todays-shows', 'Today’s show'),
      item('shows', '#/work/shows', 'All shows'),
      leads && item('show-queue', '#/work/staff/show-queue', 'Show queue'),
      leads && item('duplicate-shows', '#/work/duplicate-shows', 'Duplicate shows'),
      (manages || desk?.canStart) && item('month', '#/work/flow/month', 'Booking planner'),
      (desk?.canViewRoster || has('content') || leads) && item('directory', '#/work/directory', 'Booking contacts'),
    ),
    active,
  );
};

/* ---- One show ---- */

const tabsOf = ({ id, rights }: DeskShow, active: string): LinkItem[] => {
  // A show without `rights` leaves all three undefined, so only the tabs without a condition and
  // the active one remain.
  const { manage, day, positions } = rights ?? {};
  // Sheet, phases, day and positions are also listed when they are the active tab, so that a
  // reader who has such a page open finds it marked. Without any rights and with `sheet` active,
  // the list is overview, sheet, tasks, tools and team.
  return offered(
    item('overview', path`#/work/show/${id}`, 'Overview'),
    (manage || active === 'sheet') && item('sheet', path`#/work/show/${id}/sheet`, 'Show sheet'),
    (manage || active === 'phases') && item('phases', path`#/production/${id}`, 'Phases'),
    item('tasks', path`#/work/show/${id}/tasks`, 'Tasks'),
    (day || active === 'day') && item('day', path`#/show-day/${id}`, 'Show Day'),
    manage && item('booking', path`#/work/booking/${id}`, 'Booking & advance'),
    manage && item('marketing', path`#/work/marketing/show/${id}`, 'Promotion'),
    manage && item('finance', path`#/work/finance/show/${id}`, 'Pay & finance'),
    manage && toldApart(item('closeout', path`#/work/closeout/show/${id}`, 'Closeout'), 'checklist'),
    item('tools', path`#/work/show/${id}/tools`, 'Show tools'),
    manage && item('flyers', path`#/work/flyers?scope=manage&show=${id}`, 'Flyer commissions'),
    manage && item('ambassador', path`#/work/ambassador?view=review&show=${id}`, 'Ambassador access'),
    manage && item('volunteer', path`#/work/volunteer?view=review&show=${id}`, 'Volunteer work'),
    manage && item('safety', path`#/work/safety/show/${id}`, 'Security & care'),
    manage && item('technical', path`#/work/technical/show/${id}`, 'Technical packet'),
    item('team', path`#/work/show-team/${id}`, 'Show team'),
    (positions || active === 'positions') && item('positions', path`#/work/positions/${id}`, 'Show positions'),
  );
};

/**
 * The menu is drawn for every show, since the tools and team tabs have no condition and are not
 * primary. Without rights, the visible row is just Overview and Tasks, plus the active tab if it
 * is a primary one.
 */
export const showTabs = (show: DeskShow, active: string, tools: Markup = nothing): Markup =>
  compactTabNav('Show workspace', tabsOf(show, active), active, {
    primary: ['overview', 'sheet', 'phases', 'tasks', 'day'],
    more: 'More for this show',
    extra: 'show-workspace-tabs',
    tools,
  });

/**
 * Tools under a common heading. relatedShowTools draws the title and the tools, and leaves the
 * description out.
 */
export interface ToolGroup {
  title: string;
  description: string;
  tools: LinkItem[];
}

/** All tools of a show that are not in its tabs. */
export const showToolGroups = ({ id, rights, listing, pilot, door }: DeskShow): ToolGroup[] => {
  const { manage, roster, vendor, audit, day, doorReport, financial, admin } = rights ?? {};
  // In these four helpers the key is also a part of the address. It comes last for `desk`, `staff`
  // and `page`, but before the show for `flow`: `staff('roster', …)` leads to
  // `#/staff-show/s1/roster`, `flow('terms', …)` to `#/work/flow/terms/s1`. currentTool builds the
  // same forms, so change them together.
  const desk = (key: string, label: string) => item(key, path`#/operations/${id}/${key}`, label);
  const staff = (key: string, label: string) => item(key, path`#/staff-show/${id}/${key}`, label);
  const flow = (key: string, label: string) => item(key, path`#/work/flow/${key}/${id}`, label);
  const page = (key: string, label: string) => item(key, path`#/work/show/${id}/${key}`, label);
  // A group is an object and thus truthy, so the outer `offered` would keep it even with an empty
  // list of tools. Every group below therefore has at least one tool that needs no condition
  // beyond the group's own.
  const group = (title: string, description: string, ...tools: Offered<LinkItem>[]): ToolGroup => ({
    title,
    description,
    tools: offered(...tools),
  });
  // Members who do not manage the show get the roster and the vendor tool as small groups of their
  // own, because the larger groups that contain them need `manage`. Likewise, incidents are under
  // Booking for managers and under Show Day tools for others, so nobody sees the same tool twice.
  return offered(
    !manage && roster && group('Booking', 'Roster and show history', staff('roster', 'Band roster')),
    !manage && vendor && group('Vendors', 'Vendor arrivals and setup', staff('vendor-logistics', 'Vendor logistics')),
    audit && group('Show audit', 'Ratings, observations and follow-up', staff('audit', 'Show audit')),
    manage &&
      group(
        'Booking',
        'Lineup, dates and agreements',
        desk('booking', 'Lineup & venue offers'),
        roster && staff('roster', 'Band roster'),
        staff('booking-grid', 'Date × venue'),
        flow('terms', 'Booking terms'),
        staff('incidents', 'Production incidents'),
        financial && staff('agreements', 'Deal memos'),
        desk('changes', 'Review show changes'),
      ),
    manage &&
      group(
        'Artwork & promotion',
        'Flyers, publishing and the public listing',
        desk('flyers', 'Flyer desk'),
        desk('promotion', 'Promotion tasks'),
        desk('publishing', 'Publishing packs'),
        staff('promo-links', 'Tracked promo links'),
        flow('public', 'Public impact'),
      ),
    manage &&
      group(
        'Crew & logistics',
        'Coverage, equipment and handoffs',
        desk('crew', 'Crew coverage'),
        desk('partners', 'Partner assignments'),
        staff('reconfirm', 'Reconfirm crew'),
        staff('briefs', 'Crew briefs'),
        staff('handoffs', 'Handoffs'),
        staff('gear', 'Show equipment'),
        staff('vendor-logistics', 'Vendor logistics'),
      ),
    manage &&
      group(
        'Show readiness',
        'Schedule, checklists and rehearsal',
        desk('schedule', 'Run of Show'),
        staff('readiness', 'Readiness'),
        staff('waiting', 'Waiting on'),
        staff('rehearsal', 'Readiness drill'),
        pilot && staff('pilot', 'Crew pilot'),
        financial && staff('backup-lead', 'Backup lead'),
      ),
    (manage || day) &&
      group(
        'Show Day tools',
        'Live cues, contingency and door operations',
        flow('day', 'Crew dispatch'),
        staff('packet', 'Outage packet'),
        staff('cues', 'Show-day cues'),
        !manage && staff('incidents', 'Incidents'),
        (manage || door) && staff('door-tally', 'Door tally'),
        doorReport && staff('door-report', 'Door report'),
        doorReport && staff('set-crowds', 'Set crowd counts'),
      ),
    financial &&
      group(
        'Finances & closeout',
        'Tickets, receipts and follow-up',
        desk('budget', 'Budget'),
        staff('pace', 'Ticket pace'),
        staff('reconciliation', 'Ticket reconciliation'),
        staff('settlement', 'Settlement'),
        toldApart(desk('closeout', 'Closeout'), 'totals & audit'),
        staff('debrief', admin ? 'Debrief & reusable plans' : 'Debrief'),
      ),
    group(
      'Files & settings',
      'Assets and access for this show',
      page('assets', 'Asset library'),
      rights?.review && page('approvals', 'Show approvals'),
      rights?.showAdmin && staff('manage', 'Manage show'),
      manage && item('access', path`#/production/${id}/access`, 'Show settings & access'),
      rights?.assign && flow('recipes', 'Apply a recipe'),
      Boolean(listing) && item('listing', path`#/event/${listing ?? ''}`, 'Public listing'),
    ),
  );
};

/** The address of the current tool; the first of its kind if the address names none. */
const currentTool = ({ segments }: RouteParts): string => {
  // The result is compared as text with the routes of showToolGroups, so a missing tool must be
  // filled in: `#/operations/s1` becomes `#/operations/s1/booking`, the route of the lineup tool.
  const operation = readAddress('operations/:show/:tool?', segments)?.places;
  if (operation) return path`#/operations/${operation.show}/${operation.tool ?? 'booking'}`;
  // Here the default is the crew pilot. Its link exists only for managers of a show with a pilot;
  // for others no group is opened by this address.
  const staffTool = readAddress('staff-show/:show/:tool?', segments)?.places;
  if (staffTool) return path`#/staff-show/${staffTool.show}/${staffTool.tool ?? 'pilot'}`;
  const flow = readAddress('work/flow/:tool/:show', segments)?.places;
  return flow ? path`#/work/flow/${flow.tool}/${flow.show}` : '';
};

/** The same tools for the menu of the show's tabs. The group of the current tool is open. */
export const relatedShowTools = (show: DeskShow, route: RouteParts): Markup => {
  // The show's tools page gets no tool groups in its menu, only the remaining tabs.
  if (readAddress('work/show/:show/tools', route.segments)) return nothing;
  const current = currentTool(route);
  // Compares routes instead of keys, because a key such as `booking` or `closeout` occurs both
  // among the tabs and among the tools.
  return html`<div class="show-tool-switcher-grid">${showToolGroups(show).map(
    ({
      title,
      tools,
    }) => html`<details class="comfort-show-tool-group"${tools.some((tool) => tool.route === current) && html` open`}>
      <summary>${title}</summary>
      <ul>${tools.map((tool) => html`<li>${link(tool, tool.route === current)}</li>`)}</ul>
    </details>`,
  )}</div>`;
};

/* ---- The tabs of a page ---- */

const cityOperations = html`<nav class="workspace-subnav" aria-label="City operations"><a class="pill" href="#/work/cities">Cities &amp; operators</a></nav>`;

/** The tabs around a Crew HQ page. */
export const localNavigation = (place: CrewPlace, show?: DeskShow): Markup => {
  // The page's `show` says how it finds its show. It is renamed here because the parameter `show`
  // is the show itself.
  const { area, tab, id, show: way } = crewPage(place.segments);
  // A given show takes precedence over the area. The page's tab is a tab of the show only if the
  // address names the show or the page asks for it; in all other cases, and for a page without a
  // tab, Show tools is marked.
  if (show) return showTabs(show, ((id || way === 'asked') && tab) || 'tools', relatedShowTools(show, place));
  const rights = rightsOf(place);
  if (area === 'cities') return cityOperations;
  if (area === 'crew')
    return crewTabs(tab ?? '', { staffing: rights.has('staffing_manager') || rights.has('operations_lead') });
  // A page with a show in its path also has the area `shows`. If the show itself was not passed
  // in, it gets no tabs at all, not those of the list of shows.
  if (area === 'shows' && !id) return showsTabs(tab ?? '', place.desk, rights);
  return area === 'desk' ? productionDeskTabs(tab, { manage: rights.manages }) : nothing;
};
