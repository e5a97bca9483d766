/** The frame of the Admin Desk: the links to its sections, and the purpose of the current one. */
import { statusOf } from '../kit/answers.ts';
import { html, type Markup } from '../kit/markup.ts';
import { deskHead, rail, stack, withRail } from '../kit/parts.ts';
import { pathOf } from '../kit/return-links.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { approvalSourceBadge, badgeCount } from '../kit/widgets/badges.ts';
import type { Session } from '../records/session-records.ts';
import type { AdminOverview } from '../records/staff-records.ts';
import { type StaffSection, sectionGroups, sectionRoute, staffSections } from './staff-sections.ts';
import './staff-desk-shell.css';

/**
 * The overview's own title is "Admin Desk", the name of the whole desk, so links to it use a
 * different word.
 */
const nameOf = ({ id, title }: StaffSection): string => (id === 'overview' ? 'Overview' : title);

/**
 * Anything for which badgeCount gives nothing leaves the bare name: "Inbox (99)" for 150 items,
 * "Inbox" without a count.
 */
const counted = (name: string, count: unknown): string => (badgeCount(count) ? `${name} (${badgeCount(count)})` : name);

/**
 * Headings follow the order of sectionGroups, not the order of the section list. The leading
 * undefined collects sections without a group, so the overview comes first and has no heading.
 * Groups in which the member holds no section are dropped.
 */
const grouped = (sections: readonly StaffSection[]): [title: string | undefined, held: StaffSection[]][] =>
  [undefined, ...sectionGroups]
    .map((title): [string | undefined, StaffSection[]] => [title, sections.filter(({ group }) => group === title)])
    .filter(([, held]) => held.length);

/**
 * The current entry is found by object identity, so the active section must come from the same
 * list of objects as the sections. A copy with an equal id would not be marked. Badges count from
 * the session here, not from the overview.
 */
const sideBar = (sections: readonly StaffSection[], active: StaffSection, session: Session): Markup =>
  rail(
    'Admin Desk sections',
    grouped(sections).map(([title, held]) => ({
      title,
      items: held.map((section) => ({
        href: sectionRoute(section),
        label: [nameOf(section), section.queue && approvalSourceBadge(session, section.queue)],
        current: section === active,
      })),
    })),
    { className: 'staff-side' },
  );

/**
 * Offers the same destinations as the side bar, for narrow screens. Its counts come from the
 * overview at first and are later replaced by updateSectionSelect.
 */
const sectionSelect = (
  sections: readonly StaffSection[],
  active: StaffSection,
  { approvalCounts }: AdminOverview,
): Markup => {
  const option = (section: StaffSection) => {
    const { queue } = section;
    const name = nameOf(section);
    // The queue name lets updateSectionSelect find this option again, and data-title keeps the
    // name without its count, so that the text can be rebuilt instead of having an old number cut
    // out of it.
    return html`<option value="${sectionRoute(section)}" ${queue && html`data-staff-route-queue="${queue}" data-title="${name}"`} ${section === active && html`selected`}>${counted(name, queue && approvalCounts?.[queue])}</option>`;
  };
  return html`<label class="staff-select staff-mobile-nav">Admin Desk section<select data-staff-route>${grouped(
    sections,
  ).map(([title, held]) =>
    title ? html`<optgroup label="${title}">${held.map(option)}</optgroup>` : held.map(option),
  )}</select></label>`;
};

interface Desk {
  overview: AdminOverview;
  session: Session;
  /** The address of the desk's first page. */
  landing: string;
}

/**
 * Builds the navigation, the head and the body around one active section. It checks no permissions
 * itself: the caller passes sections that are already filtered, and an active one taken from them.
 */
export const staffDeskLayout = (
  { overview, session, landing }: Desk,
  sections: readonly StaffSection[],
  active: StaffSection,
  body: Markup,
): Markup => {
  // The overview is a destination only for members whose desk starts there. Someone who lands on
  // '#/admin/door' with nothing but checkin rights is left with the door alone, which then counts
  // as the single section below.
  const destinations = sections.filter(({ id }) => id !== 'overview' || landing === '#/admin');
  // With a single section there is nothing to choose.
  const single = destinations.length === 1 ? destinations[0] : undefined;
  const { staffScope, deploymentVersion } = overview;
  const isOverview = active.id === 'overview';
  const trail = html`<span class="staff-trail"><a href="${landing}">Admin Desk</a> <span aria-hidden="true">/</span> ${active.group}</span>`;
  // The version appears on the overview page only, and only when the server sent one.
  const scope = html`<p class="staff-scope hint">Current scope <b>${staffScope?.label ?? 'Granted Admin Desk sections'}</b>${isOverview && deploymentVersion && html` <span>v${deploymentVersion}</span>`}</p>`;
  const head = deskHead({
    eyebrow: !isOverview && trail,
    title: [active.title, active.queue && approvalSourceBadge(session, active.queue)],
    titleAttributes: html`tabindex="-1" data-staff-heading`,
    line: active.description,
    actions: scope,
  });
  // With a single section, both the side bar and the select are left out, and the frame carries
  // that section's title and route as data attributes instead.
  return withRail(
    !single && sideBar(destinations, active, session),
    [head, stack(body, { gap: 'loose', className: 'staff-content', attributes: html`data-staff-content` })],
    {
      className: 'staff-console',
      narrow: !single && sectionSelect(destinations, active, overview),
      attributes:
        single && html`data-staff-single-title="${single.title}" data-staff-single-route="${sectionRoute(single)}"`,
    },
  );
};

/** The first page of a member's desk. */
const landingOf = ({ deskOverview, staffScope }: AdminOverview, otherwise = '#/admin'): string =>
  deskOverview?.landing ?? staffScope?.landing ?? otherwise;

/**
 * Redirects an address without a section to the member's first page, or to the door for members who may work it. Door
 * staff have no other tab, so they are never redirected to the page they are on.
 */
export const leadsOnTo = (overview: AdminOverview, tab: string | undefined, hash: string): string | undefined => {
  const { permissions } = overview;
  const hasDoor = staffSections(permissions).some(({ id }) => id === 'door');
  // The door is only a fallback: a landing from deskOverview comes first, then one from
  // staffScope.
  const landing = landingOf(overview, hasDoor ? '#/admin/door' : '#/admin');
  // The length check matters because every() is true for an empty list, which would make a member
  // without permissions count as door staff.
  const worksDoorOnly = permissions.length > 0 && permissions.every(({ capability }) => capability === 'checkin');
  // A landing on '#/admin' or on the address already open would lead nowhere new, so the door
  // takes its place. With the landing '#/admin/inbox' and that same page open, the result is
  // '#/admin/door'.
  if (worksDoorOnly && tab !== 'door') return ['#/admin', pathOf(hash)].includes(landing) ? '#/admin/door' : landing;
  // Others are moved only from an address without a section, and not when their landing is that
  // same '#/admin'.
  return !tab && landing !== '#/admin' ? landing : undefined;
};

/**
 * Puts a page into the frame. Members without access to its section see the page alone, as far as the server sends it.
 */
export const frameStaffPage = async (
  shell: Pick<ScreenHelpers, 'state' | 'updateLiveStatus'>,
  asked: Promise<AdminOverview>,
  name: string,
  body: Markup,
): Promise<Markup> => {
  // Only a refusal turns into a missing overview; other failures are thrown on, so an outage is
  // not mistaken for a lack of rights.
  const overview = await asked.catch((failure) => {
    if (statusOf(failure) === 403) return undefined;
    throw failure;
  });
  const sections = staffSections(overview?.permissions);
  const active = sections.find(({ id }) => id === name);
  // Both checks are needed: without an overview the section list still holds the always open
  // overview section, so a page named 'overview' would find an active section with no data to
  // frame it.
  if (!overview || !active) return body;
  shell.updateLiveStatus(countsIn(overview));
  const desk = { overview, session: shell.state.session, landing: landingOf(overview) };
  return html`<section class="staff-desk-surface">${staffDeskLayout(desk, sections, active, body)}</section>`;
};

/** The live counts that came with an overview. */
export const countsIn = ({ approvalCounts, pendingApprovals }: AdminOverview): Record<string, unknown> =>
  approvalCounts && pendingApprovals !== undefined ? { approvalCounts, pendingApprovals } : {};

/** Updates the counts in the section select. */
export const updateSectionSelect = (root: ParentNode, counts: AdminOverview['approvalCounts']): void => {
  // Without counts the loop runs over nothing and the old numbers stay. With counts, a queue
  // missing from them loses its number.
  for (const option of counts ? root.querySelectorAll<HTMLElement>('[data-staff-route-queue]') : []) {
    const { title = '', staffRouteQueue = '' } = option.dataset;
    const words = counted(title, counts?.[staffRouteQueue]);
    // Writing only on a difference spares the page needless changes to an option that already
    // reads correctly.
    if (option.textContent !== words) option.textContent = words;
  }
};
