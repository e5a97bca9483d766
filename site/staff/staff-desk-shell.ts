/** The frame of the Admin Desk: the way to its sections, and what the present one is for. */
import { statusOf } from '../kit/answers.ts';
import { html, type Markup, type Value } from '../kit/markup.ts';
import { deskHead, rail, stack, tabs, withRail } from '../kit/parts.ts';
import { pathOf } from '../kit/return-links.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { approvalSourceBadge, badgeCount, showCount } from '../kit/widgets/badges.ts';
import type { Session } from '../records/session-records.ts';
import type { AdminOverview } from '../records/staff-records.ts';
import {
  type SectionPage,
  type StaffSection,
  sectionGroups,
  sectionPages,
  sectionRoute,
  sectionsInReach,
  staffSections,
} from './staff-sections.ts';
import './staff-desk-shell.css';

const nameOf = ({ id, title }: StaffSection): string => (id === 'overview' ? 'Overview' : title);

const counted = (name: string, count: unknown): string => (badgeCount(count) ? `${name} (${badgeCount(count)})` : name);

const grouped = (sections: readonly StaffSection[]): [title: string | undefined, held: StaffSection[]][] =>
  [undefined, ...sectionGroups]
    .map((title): [string | undefined, StaffSection[]] => [title, sections.filter(({ group }) => group === title)])
    .filter(([, held]) => held.length);

/** A group's name is read aloud only where its one page has the same. */
const groupName = (title: string | undefined, [first, ...others]: readonly StaffSection[]): Value =>
  title && first?.title === title && !others.length ? html`<span class="sr-only">${title}</span>` : title;

/** It stands beside the page and, for phones, in the menu. */
const sideBar = (
  sections: readonly StaffSection[],
  active: StaffSection,
  session: Session,
  /** A page with a name of its own is another one than that of the section that holds it. */
  page: SectionPage | undefined,
  label: string,
  className: string,
): Markup =>
  rail(
    label,
    grouped(sections).map(([title, held]) => ({
      title: groupName(title, held),
      items: held.map((section) => ({
        href: sectionRoute(section),
        label: [nameOf(section), section.queue && approvalSourceBadge(session, section.queue)],
        ...(section === active && { attributes: html`aria-current="${page ? 'true' : 'page'}"` }),
      })),
    })),
    { className },
  );

const sectionSelect = (
  sections: readonly StaffSection[],
  active: StaffSection,
  { approvalCounts }: AdminOverview,
): Markup => {
  const option = (section: StaffSection) => {
    const { queue } = section;
    const name = nameOf(section);
    return html`<option value="${sectionRoute(section)}" ${queue && html`data-staff-route-queue="${queue}" data-title="${name}"`} ${section === active && html`selected`}>${counted(name, queue && approvalCounts?.[queue])}</option>`;
  };
  return html`<label class="staff-select">Admin Desk section<select data-staff-route>${grouped(sections).map(
    ([title, held]) => (title ? html`<optgroup label="${title}">${held.map(option)}</optgroup>` : held.map(option)),
  )}</select></label>`;
};

/** One tab stands for all queues of approvals, and leads to the first that somebody may open. */
const isApproval = ({ id }: StaffSection): boolean =>
  ['account approvals', 'profile approvals', 'band access'].includes(id);

const currentInBar = (section: StaffSection, active: StaffSection): Value => {
  if (section === active) return html` aria-current="page"`;
  return isApproval(section) && isApproval(active) && html` aria-current="true"`;
};

const waitingIn = (queues: readonly string[], counts: AdminOverview['approvalCounts']): number =>
  badgeCount(queues.reduce((sum, queue) => sum + badgeCount(counts?.[queue]), 0));

/** What waits in all the queues that the one tab stands for. */
const approvalsBadge = (sections: readonly StaffSection[], session: Session): Markup => {
  const queues = sections.filter(isApproval).flatMap(({ queue }) => queue ?? []);
  const count = waitingIn(queues, session.approvalCounts);
  return html`<b class="approval-count approval-source-count" data-staff-approvals="${queues.join(' ')}" aria-label="${count} pending" ${!count && html`hidden`}>${count}</b>`;
};

/** The lower bar of a phone. */
const barInReach = (sections: readonly StaffSection[], active: StaffSection, session: Session): Markup =>
  html`<nav class="staff-quick" aria-label="Admin Desk destinations">${sectionsInReach
    .flatMap((id) => sections.find((section) => (id === 'approvals' ? isApproval(section) : section.id === id)) ?? [])
    .slice(0, 5)
    .map((section) => {
      const words = isApproval(section)
        ? ['Approvals', approvalsBadge(sections, session)]
        : [nameOf(section), section.queue && approvalSourceBadge(session, section.queue)];
      return html`<a href="${sectionRoute(section)}"${currentInBar(section, active)}>${words}</a>`;
    })}</nav>`;

/** By their own names they would not fit beside each other on a phone. */
const queueNames: Record<string, string | undefined> = {
  'account approvals': 'Accounts',
  'profile approvals': 'Profiles',
  'band access': 'Access',
};

/** The one tab of the lower bar leads to these. */
const queueTabs = (sections: readonly StaffSection[], active: StaffSection, session: Session): Value => {
  const queues = sections.filter(isApproval);
  return (
    isApproval(active) &&
    queues.length > 1 &&
    tabs(
      'Approval queues',
      queues.map((section) => ({
        href: sectionRoute(section),
        label: [queueNames[section.id], section.queue && approvalSourceBadge(session, section.queue)],
        current: section === active,
      })),
      { className: 'staff-queues' },
    )
  );
};

interface Desk {
  overview: AdminOverview;
  session: Session;
  /** The page that the desk begins with. */
  landing: string;
}

export const staffDeskLayout = (
  { overview, session, landing }: Desk,
  sections: readonly StaffSection[],
  active: StaffSection,
  body: Markup,
  /** The page itself, where it is not the section's own. */
  page?: SectionPage,
  /** The ways to the section's own pages, above such a page. */
  sectionTabs?: Markup,
): Markup => {
  const ownTitle = page?.title;
  const destinations = sections.filter(({ id }) => id !== 'overview' || landing === '#/admin');
  // Whoever has one section has nowhere else to go.
  const single = destinations.length === 1 ? destinations[0] : undefined;
  const { staffScope, deploymentVersion } = overview;
  const isOverview = active.id === 'overview';
  // Nobody sees it, so the keyboard does not stop there; the menu leads to the same page.
  const trail = html`<span class="staff-trail sr-only"><a href="${landing}" tabindex="-1">Admin Desk</a> <span aria-hidden="true">/</span> ${active.group}</span>`;
  const isWhole = overview.permissions?.some(({ capability, event_id }) => capability === 'admin' && event_id === '*');
  const scope = html`<span class="${isWhole ? 'staff-scope sr-only' : 'staff-scope'}"><span class="${!isOverview && 'phone-sr-only'}">Current scope</span> <b>${staffScope?.label ?? 'Granted Admin Desk sections'}</b>${isOverview && deploymentVersion && html` <span>v${deploymentVersion}</span>`}</span>`;
  const bringsHead = page && !ownTitle;
  const head =
    !bringsHead &&
    deskHead({
      eyebrow: [!isOverview && trail, scope],
      // The menu shows the count; here it is read out with the title.
      title: [
        ownTitle ?? active.title,
        active.queue && html`<span class="sr-only">${approvalSourceBadge(session, active.queue)}</span>`,
      ],
      titleAttributes: html`tabindex="-1" data-staff-heading`,
      line: !ownTitle && active.description,
    });
  return withRail(
    !single && sideBar(destinations, active, session, page, 'Admin Desk sections', 'staff-side'),
    [
      queueTabs(sections, active, session),
      sectionTabs,
      head,
      stack(body, { gap: 'loose', className: 'staff-content', attributes: html`data-staff-content` }),
    ],
    {
      className: 'staff-console',
      narrow:
        !single &&
        html`<div class="staff-mobile-nav">${sectionSelect(destinations, active, overview)}${sideBar(destinations, active, session, page, 'Admin Desk pages', 'staff-sections')}</div>${barInReach(destinations, active, session)}`,
      attributes:
        single && html`data-staff-single-title="${single.title}" data-staff-single-route="${sectionRoute(single)}"`,
    },
  );
};

/** The page that somebody's desk begins with. */
const landingOf = ({ deskOverview, staffScope }: AdminOverview, otherwise = '#/admin'): string =>
  deskOverview?.landing ?? staffScope?.landing ?? otherwise;

/**
 * A bare address leads on to the landing; where none is named, to the door for whoever may work it. Door staff have no
 * other tab, and are never sent to where they stand.
 */
export const leadsOnTo = (overview: AdminOverview, tab: string | undefined, hash: string): string | undefined => {
  const { permissions } = overview;
  const hasDoor = staffSections(permissions).some(({ id }) => id === 'door');
  const landing = landingOf(overview, hasDoor ? '#/admin/door' : '#/admin');
  const worksDoorOnly = permissions.length > 0 && permissions.every(({ capability }) => capability === 'checkin');
  if (worksDoorOnly && tab !== 'door') return ['#/admin', pathOf(hash)].includes(landing) ? '#/admin/door' : landing;
  return !tab && landing !== '#/admin' ? landing : undefined;
};

/** The ways to the section's own pages. The Content Desk's other pages bring theirs, and so does Record Review. */
const tabsAbove = async (active: StaffSection, page: SectionPage | undefined): Promise<Markup | undefined> => {
  if (page?.section === 'content') return (await import('./content/content-sections.ts')).sectionTabs(page.contentTab);
  if (active.id === 'duplicate-shows' && !page)
    return (await import('./shared/duplicate-pairs.ts')).duplicateTabs('event');
  return undefined;
};

/** Puts a page into the frame. Whoever may not open its section sees the page alone, as far as the server gives it. */
export const frameStaffPage = async (
  shell: Pick<ScreenHelpers, 'state' | 'updateLiveStatus'>,
  asked: Promise<AdminOverview>,
  name: string,
  body: Markup,
): Promise<Markup> => {
  const overview = await asked.catch((failure) => {
    if (statusOf(failure) === 403) return undefined;
    throw failure;
  });
  const sections = staffSections(overview?.permissions);
  const page = sectionPages[name];
  const active = sections.find(({ id }) => id === (page?.section ?? name));
  if (!overview || !active) return body;
  shell.updateLiveStatus(countsIn(overview));
  const desk = { overview, session: shell.state.session, landing: landingOf(overview) };
  const above = await tabsAbove(active, page);
  return html`<section class="staff-desk-surface">${staffDeskLayout(desk, sections, active, body, page, above)}</section>`;
};

/** The live counts that came with an overview. */
export const countsIn = ({ approvalCounts, pendingApprovals }: AdminOverview): Record<string, unknown> =>
  approvalCounts && pendingApprovals !== undefined ? { approvalCounts, pendingApprovals } : {};

/** Brings new counts to the section select and to the tab of all approvals. */
export const updateSectionCounts = (root: ParentNode, counts: AdminOverview['approvalCounts']): void => {
  for (const option of counts ? root.querySelectorAll<HTMLElement>('[data-staff-route-queue]') : []) {
    const { title = '', staffRouteQueue = '' } = option.dataset;
    const words = counted(title, counts?.[staffRouteQueue]);
    if (option.textContent !== words) option.textContent = words;
  }
  for (const badge of counts ? root.querySelectorAll<HTMLElement>('[data-staff-approvals]') : []) {
    const count = waitingIn((badge.dataset.staffApprovals ?? '').split(' '), counts);
    showCount(badge, count);
    const words = `${count} pending`;
    if (badge.ariaLabel !== words) badge.ariaLabel = words;
  }
};
