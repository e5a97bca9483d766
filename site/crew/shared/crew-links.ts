/** The links of Crew HQ: its work tools, the tabs of its areas, and the tools of one show, as far as each person may use them. */
import { path } from '../../kit/answers.ts';
import { html, isEmpty, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { optional } from '../../kit/parts/extras.ts';
import { isPhone } from '../../kit/parts/folding-panel.ts';
import { readAddress } from '../../kit/places.ts';
import type { RouteParts } from '../../kit/room.ts';
import { badgeCount } from '../../kit/widgets/badges.ts';
import type { DeskShow } from '../../records/desk-records.ts';
import type { Permission, WorkspaceSummary } from '../../records/session-records.ts';
import { crewPage } from './crew-pages.ts';
import { workDestinationOf } from './crew-routes.ts';

export interface LinkItem {
  key: string;
  route: string;
  label: string;
  badge?: Markup;
  /** Tells two tools of one name apart, in the menu and over their pages. */
  apart?: string;
}

export type { DeskShow };

/** What the navigation is drawn from. */
export interface CrewPlace extends RouteParts {
  desk?: WorkspaceSummary;
  benefitsStaff?: boolean;
  permissions?: readonly Permission[];
}

/** A row that is offered only under a condition. */
type Offered<Row> = Row | false | undefined;

const offered = <Row>(...rows: Offered<Row>[]): Row[] => rows.filter((row): row is Row => Boolean(row));

const item = (key: string, route: string, label: string, badge?: Markup): LinkItem => ({
  key,
  route,
  label,
  ...(badge && { badge }),
});

const toldApart = (item: LinkItem, apart: string): LinkItem => ({
  ...item,
  apart,
  badge: html`<span class="muted small">&nbsp;· ${apart}</span>`,
});

const pageName = ({ label, apart }: LinkItem): string => (apart ? `${label} · ${apart}` : label);

export const link = ({ route, label, badge }: LinkItem, isCurrent: boolean, className?: string): Markup =>
  html`<a href="${route}"${optional('class', className)}${isCurrent && html` aria-current="page"`}>${label}${badge}</a>`;

const links = (items: readonly LinkItem[], active: string): Markup =>
  html`${items.map((item) => link(item, item.key === active))}`;

export const tabNav = (label: string, items: readonly LinkItem[], active: string): Markup =>
  html`<nav class="production-subnav" aria-label="${label}">${links(items, active)}</nav>`;

interface CompactTabs {
  /** Keys of the tabs that are always in view; the others stand in a menu. */
  primary: readonly string[];
  /** The key of one that stands in the menu on a phone. */
  roomy?: string;
  /** What the menu is called. A phone has room for the words outside its `span`. */
  more: Value;
  extra?: string;
  /** Stands first in the menu. */
  finder?: Markup;
  /** Further content of the menu. */
  tools?: Markup;
  /** Keys of the tabs that stand among `tools`. */
  grouped?: readonly string[];
  /** What the page that stands is called, where the menu holds it under another name. */
  here?: string | undefined;
}

export const compactTabNav = (
  label: string,
  items: readonly LinkItem[],
  active: string,
  { primary, roomy, more, extra = '', finder, tools = nothing, grouped = [], here }: CompactTabs,
): Markup => {
  const main = items.filter(({ key }) => primary.includes(key));
  const rest = items.filter(({ key }) => !primary.includes(key));
  const current = rest.find(({ key }) => key === active);
  const onPhone = main.filter(({ key }) => key === roomy).map((tab) => link(tab, tab.key === active, 'phone-only'));
  return html`<nav class="production-subnav comfort-subnav ${extra}" aria-label="${label}">${main.map((tab) =>
    link(tab, tab.key === active, tab.key === roomy ? 'wide-only' : undefined),
  )}${
    (rest.length > 0 || !isEmpty(tools)) &&
    html`<details class="comfort-more"${current && html` data-current-section`}>
      <summary${optional('data-here', (current && (here ?? pageName(current))) || undefined)}>${more}</summary>
      <div class="comfort-more-menu">${finder}<div data-work-more-links>${onPhone}${links(
        rest.filter(({ key }) => !grouped.includes(key)),
        here ? '' : active,
      )}</div>${tools}</div>
    </details>`
  }</nav>`;
};

/* ---- The work tools ---- */

const workTools = ({ desk, benefitsStaff }: CrewPlace): [title: string, items: LinkItem[]][] => {
  const areas = desk?.workAreas;
  /** Where the server does not tell areas apart, these are open. */
  const opens = (area: string) => !areas || areas[area];
  const unread = badgeCount(desk?.unread);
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
        desk?.available !== false && item('closeout', '#/work/closeout', 'Closeout'),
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

/** What the menu of work tools calls the one that stands; empty where it does not have it. */
export const workToolName = (place: CrewPlace): string =>
  workTools(place)
    .flatMap(([, items]) => items)
    .find(({ key }) => key === workDestinationOf(place))?.label ?? '';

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

export const productionDeskTabs = (active: string | undefined, { manage = false } = {}): Markup => {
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

interface Standing {
  manages: boolean;
  has(capability: string): boolean;
}

/** What the member may do in all shows. */
const standingOf = ({ desk, permissions = [] }: CrewPlace): Standing => {
  const has = (wanted: string) =>
    permissions.some(
      ({ capability, event_id }) => capability === 'admin' || (capability === wanted && event_id === '*'),
    );
  return { has, manages: Boolean(desk?.canManage) || has('content') || has('operations_lead') };
};

const showsTabs = (active: string, desk: WorkspaceSummary | undefined, { has, manages }: Standing): Markup => {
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

const tabsOf = ({ id, rights = {} }: DeskShow, active: string): LinkItem[] => {
  const { manage, day, positions } = rights;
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

const toolFinder = html`<label class="tool-finder">Find a tool<input type="search" autocomplete="off" data-tool-finder></label>`;

export const showTabs = (show: DeskShow, active: string, tools: Markup = nothing, here?: string): Markup => {
  const groups = isEmpty(tools) ? [] : showToolGroups(show, active);
  const grouped = new Set(groups.flatMap((group) => group.tools.map(({ route }) => route)));
  const tabs = tabsOf(show, active);
  return compactTabNav('Show workspace', tabs, active, {
    primary: ['overview', 'sheet', 'phases', 'tasks', 'day'],
    roomy: 'phases',
    more: html`More<span class="phone-sr-only"> for this show</span>`,
    extra: 'show-workspace-tabs',
    ...(groups.length > 2 && { finder: toolFinder }),
    tools,
    grouped: tabs.filter(({ route }) => grouped.has(route)).map(({ key }) => key),
    here,
  });
};

export interface ToolGroup {
  title: string;
  tools: LinkItem[];
}

/** Everything that can be done for a show beside the tabs that are always in view; what is much alike stands together. */
export const showToolGroups = (show: DeskShow, active = ''): ToolGroup[] => {
  const { id, rights = {}, listing, pilot, door } = show;
  const { manage, roster, vendor, audit, day, doorReport, financial, admin } = rights;
  const desk = (key: string, label: string) => item(key, path`#/operations/${id}/${key}`, label);
  const staff = (key: string, label: string) => item(key, path`#/staff-show/${id}/${key}`, label);
  const flow = (key: string, label: string) => item(key, path`#/work/flow/${key}/${id}`, label);
  const page = (key: string, label: string) => item(key, path`#/work/show/${id}/${key}`, label);
  const tabs = new Map(tabsOf(show, active).map((one) => [one.key, one]));
  const group = (title: string, ...tools: Offered<LinkItem>[]): ToolGroup => ({
    title,
    tools: offered(...tools),
  });
  return offered(
    !manage && roster && group('Booking', staff('roster', 'Band roster')),
    !manage && vendor && group('Vendors', staff('vendor-logistics', 'Vendor logistics')),
    manage &&
      group(
        'Booking',
        tabs.get('booking'),
        tabs.get('technical'),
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
        tabs.get('flyers'),
        desk('flyers', 'Flyer desk'),
        tabs.get('marketing'),
        desk('promotion', 'Promotion tasks'),
        desk('publishing', 'Publishing packs'),
        staff('promo-links', 'Tracked promo links'),
        flow('public', 'Public impact'),
      ),
    manage &&
      group(
        'Crew & logistics',
        desk('crew', 'Crew coverage'),
        desk('partners', 'Partner assignments'),
        staff('reconfirm', 'Reconfirm crew'),
        staff('briefs', 'Crew briefs'),
        staff('handoffs', 'Handoffs'),
        staff('gear', 'Show equipment'),
        staff('vendor-logistics', 'Vendor logistics'),
        tabs.get('ambassador'),
        tabs.get('volunteer'),
        tabs.get('safety'),
        tabs.get('positions'),
      ),
    manage &&
      group(
        'Show readiness',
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
        tabs.get('finance'),
        desk('budget', 'Budget'),
        staff('pace', 'Ticket pace'),
        staff('reconciliation', 'Ticket reconciliation'),
        staff('settlement', 'Settlement'),
        tabs.get('closeout'),
        toldApart(desk('closeout', 'Closeout'), 'totals & audit'),
        staff('debrief', admin ? 'Debrief & reusable plans' : 'Debrief'),
      ),
    group(
      'Files & settings',
      tabs.get('team'),
      page('assets', 'Asset library'),
      rights.review && page('approvals', 'Show approvals'),
      rights.showAdmin && staff('manage', 'Manage show'),
      manage && item('access', path`#/production/${id}/access`, 'Show settings & access'),
      rights.assign && flow('recipes', 'Apply a recipe'),
      audit && staff('audit', 'Show audit'),
      Boolean(listing) && item('listing', path`#/event/${listing ?? ''}`, 'Public listing'),
    ),
  );
};

/** The address of the present tool; the first of its kind stands open where the address names none. */
const currentTool = ({ segments }: RouteParts): string => {
  const operation = readAddress('operations/:show/:tool?', segments)?.places;
  if (operation) return path`#/operations/${operation.show}/${operation.tool ?? 'booking'}`;
  const staffTool = readAddress('staff-show/:show/:tool?', segments)?.places;
  if (staffTool) return path`#/staff-show/${staffTool.show}/${staffTool.tool ?? 'pilot'}`;
  return `#/${segments.map(encodeURIComponent).join('/')}`;
};

/** What the page of a show is called, where no tab names it. */
const toolName = (show: DeskShow, place: CrewPlace): string | undefined => {
  if (readAddress('work/show/:show/tools', place.segments)) return undefined;
  const route = currentTool(place);
  const tools = showToolGroups(show).flatMap((group) => group.tools);
  const tool = tools.find((one) => one.route === route);
  return tool ? pageName(tool) : workToolName(place);
};

/** The same tools in the menu of the show's tabs. A phone shows only the group of the present one open. */
export const relatedShowTools = (show: DeskShow, route: RouteParts, active = ''): Markup => {
  if (readAddress('work/show/:show/tools', route.segments)) return nothing;
  const here = [currentTool(route), tabsOf(show, active).find(({ key }) => key === active)?.route];
  return html`<div class="show-tool-switcher-grid">${showToolGroups(show, active).map(({ title, tools }) => {
    const isHere = (tool: LinkItem) => here.includes(tool.route);
    return html`<details class="comfort-show-tool-group"${(!isPhone() || tools.some(isHere)) && html` open`}>
      <summary>${title}</summary>
      <ul>${tools.map((tool) => html`<li>${link(tool, isHere(tool))}</li>`)}</ul>
    </details>`;
  })}</div>`;
};

/* ---- The tabs of a page ---- */

/** The tabs that a Crew HQ page stands among. */
export const localNavigation = (place: CrewPlace, show?: DeskShow): Markup => {
  const { area, tab, id, show: way } = crewPage(place.segments);
  if (show) {
    const named = ((id || way === 'asked') && tab) || 'tools';
    // Whoever may not read the sheet is shown the overview in its place.
    const active = named === 'sheet' && !show.rights?.manage ? 'overview' : named;
    return showTabs(
      show,
      active,
      relatedShowTools(show, place, active),
      active === 'tools' ? toolName(show, place) : undefined,
    );
  }
  // Whoever has no work would be refused behind every tab.
  if (place.desk?.available === false) return nothing;
  const standing = standingOf(place);
  if (area === 'crew')
    return crewTabs(tab ?? '', { staffing: standing.has('staffing_manager') || standing.has('operations_lead') });
  if (area === 'shows' && !id) return showsTabs(tab ?? '', place.desk, standing);
  return area === 'desk' ? productionDeskTabs(tab, { manage: standing.manages }) : nothing;
};
