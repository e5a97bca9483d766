/** The header of Crew HQ: word mark, quick destinations, tools and the Work tools menu. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { optional } from '../../kit/parts/extras.ts';
import { badgeCount } from '../../kit/widgets/badges.ts';
import { type CrewPlace, type DeskShow, localNavigation, workspaceToolGroups } from '../shared/crew-links.ts';
import { type CrewArea, crewPage, showRouteId, workspaceLocation } from '../shared/crew-pages.ts';

/**
 * Input for the whole header, passed to workspaceChrome. The fields inherited from CrewPlace say
 * where the reader is and what the desk allows; those added here name the show or, on staff pages,
 * the section.
 */
export interface CrewChromeOptions extends CrewPlace {
  /**
   * May hold nothing but an id, as room.ts passes when the address names a show whose facts are
   * not known. The line with the show's title is then left out, while the local navigation still
   * gets the id.
   */
  show?: DeskShow | undefined;
  /** The show for "+ New" if there is none in the address. */
  eventId?: string | undefined;
  /** Title and address of the section, for a staff member who has only one. */
  staffSection?: string | undefined;
  /**
   * Read on staff pages only; without it the word mark leads to #/admin.
   */
  staffHref?: string | undefined;
}

export const isStaffPage = ({ page }: CrewPlace): boolean => ['admin', 'records', 'integrations'].includes(page);

/**
 * Besides styling, the aria-current set here has readers: namePage adds a link of its own to the
 * Work tools menu only while no link there carries it.
 */
const link = (href: string, label: Value, current: boolean, attributes?: Markup): Markup =>
  html`<a href="${href}"${optional('aria-current', current && 'page')} ${attributes}>${label}</a>`;

/**
 * Needs a single root element: mountFolding calls this without a body, takes the first element of
 * the result and appends the moved parts behind the title.
 */
export const menuGroup = (title: string, body: Markup = nothing): Markup =>
  html`<div class="crew-mobile-group"><span class="crew-mobile-group-title">${title}</span>${body}</div>`;

/**
 * The small area label is dropped when it would repeat the title: "Admin Desk" in the area "Admin
 * Desk" shows once, whereas a staff section of another name keeps the label beside it.
 */
const wordMark = (href: string, name: string, title: string, area: string): Markup =>
  html`<a class="production-wordmark" href="${href}" aria-label="${name}"><b>K.X</b> <strong>${title}</strong> ${title !== area && html`<small>${area}</small>`}</a>`;

const offersNavigation = (place: CrewPlace): Markup => {
  const { desk } = place;
  const { area, tool } = crewPage(place.segments);
  return html`<nav aria-label="Production workspace">
    ${link('#/work/partners', desk?.available ? 'Crew offers' : 'Offers', tool === 'offers')}
    ${link('#/work/partners/roles', 'Crew role interest', tool === 'role-interest')}
    ${desk?.vendorDeskTab && link('#/work/staff/vendors', 'Vendor Desk', area === 'vendors', html`data-vendor-desk-tab`)}
  </nav>`;
};

const workspaceTools = (options: CrewChromeOptions): Markup => {
  const { desk, eventId } = options;
  const { area, tool } = crewPage(options.segments);
  const makes = desk?.canManage || desk?.canStart;
  // A show in the address wins over eventId. With neither, "+ New" leads to the create page
  // without a show.
  const show = showRouteId(options) || eventId;
  // Vendor pages light Tools only if the desk has no Vendor Desk tab. Otherwise offersNavigation
  // lights that tab, and two links would claim the same page.
  const inTools = area === 'desk' || (area === 'vendors' && !desk?.vendorDeskTab);
  return html`<div class="production-tools">
    ${link('#/work/search', 'Search', area === 'search', html`class="production-tool" data-production-search-link`)}
    ${(makes || desk?.canViewRoster) && link('#/work/staff', 'Tools', inTools, html`class="production-tool"`)}
    ${makes && link(show ? path`#/work/create/${show}` : '#/work/create', '+ New', tool === 'create', html`class="production-tool production-create"`)}
  </div>`;
};

/**
 * Falls back to 'home', so My work is lit wherever no other destination fits. The area is asked
 * before the tool: a page in the area 'shows' lights Shows whatever its tool is.
 */
const destinationOf = ({ segments }: CrewPlace): string => {
  const { area, tool } = crewPage(segments);
  if (area === 'calendar' || area === 'shows') return area;
  return tool === 'opportunities' || tool === 'tasks' ? tool : 'home';
};

const quickDestinations = (place: CrewPlace): Markup => {
  const { desk } = place;
  const here = destinationOf(place);
  const unread = badgeCount(desk?.taskUnread);
  // Without unread tasks the badge is hidden but still in the markup, so its element can be found
  // by the data attribute either way.
  const badge = html`<b class="production-count" data-work-task-unread${!unread && html` hidden`}>${unread}</b>`;
  // Missing rights leave false or undefined in the list. They must be filtered out before the
  // count below: a member without canManage, canStart and openRoles gets three links and a count
  // of 3, one with all of them gets five.
  const links = [
    link('#/work/home', 'My work', here === 'home'),
    link('#/work/assignments', html`My tasks ${badge}`, here === 'tasks'),
    link('#/work', 'Calendar', here === 'calendar'),
    (desk?.canManage || desk?.canStart) && link('#/work/shows', 'Shows', here === 'shows'),
    desk?.openRoles &&
      link('#/work/opportunities', 'Open work', here === 'opportunities', html`aria-label="Apply for open work"`),
  ].filter(Boolean) as Markup[];
  return html`<nav class="kx-work-quick" aria-label="Workspace destinations" style="--kx-destination-count:${links.length}">${links}</nav>`;
};

/**
 * Other code relies on this shape. mountFolding finds the menu by its data attribute and appends
 * to its last child, and mountMenus measures that same child, so the body must stay last.
 */
const toolsMenu = (name: string, groups: Markup = nothing): Markup =>
  html`<details class="crew-mobile-menu kx-work-tools-menu" data-crew-mobile-menu>
    <summary aria-label="${name}">${name} <span aria-hidden="true">⌄</span></summary>
    <div class="crew-mobile-menu-body">${groups}</div>
  </details>`;

/** All of the sticky header, except what the page adds to it. */
export const workspaceChrome = (options: CrewChromeOptions): Markup => {
  const { desk, show, staffHref = '#/admin', staffSection } = options;
  if (isStaffPage(options))
    return html`<div class="production-chrome">
      ${wordMark(staffHref, staffSection ?? 'Admin Desk home', staffSection ?? 'Admin Desk', 'Admin Desk')}
      ${toolsMenu('Admin tools')}
    </div>`;
  // The offers group comes first because namePage adds its link to the first nav in the menu.
  return html`<div class="production-chrome">
      ${wordMark('#/work/home', 'My work home', desk?.title || 'Crew HQ', 'Production')}
      ${quickDestinations(options)}
      ${workspaceTools(options)}
      ${toolsMenu('Work tools', html`${menuGroup('Offers & access', offersNavigation(options))}${workspaceToolGroups(options)}`)}
    </div>
    ${show?.title && html`<div class="production-show-context"><a href="${path`#/work/show/${show.id}`}">${show.title}</a></div>`}
    ${localNavigation(options, show)}`;
};

/**
 * The Record type makes a new CrewArea without a name here a type error.
 */
const areaNames: Record<CrewArea, string> = {
  calendar: 'Calendar',
  shows: 'Shows',
  work: 'Work',
  cities: 'Work',
  crew: 'Crew',
  offers: 'Crew offers',
  vendors: 'Vendors',
  desk: 'Tools',
  search: 'Search',
  create: 'New',
  admin: 'Admin Desk',
  none: 'Crew HQ',
};

export const areaName = (place: CrewPlace): string => areaNames[workspaceLocation(place)];
