/** The frame of the Admin Desk: the way to its sections, and what the present one is for. */
import { statusOf } from '../kit/answers.ts';
import { html, type Markup, nothing } from '../kit/markup.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { approvalSourceBadge, badgeCount } from '../kit/widgets/badges.ts';
import type { Session } from '../records/session-records.ts';
import type { AdminOverview } from '../records/staff-records.ts';
import { type StaffSection, sectionGroups, sectionRoute, staffSections } from './staff-sections.ts';
import './staff-desk-shell.css';

const nameOf = ({ id, title }: StaffSection): string => (id === 'overview' ? 'Overview' : title);

const grouped = (sections: readonly StaffSection[]): [title: string | undefined, held: StaffSection[]][] =>
  [undefined, ...sectionGroups]
    .map((title): [string | undefined, StaffSection[]] => [title, sections.filter(({ group }) => group === title)])
    .filter(([, held]) => held.length);

const sideBar = (sections: readonly StaffSection[], active: StaffSection, session: Session): Markup =>
  html`<nav class="staff-side" aria-label="Admin Desk sections">${grouped(sections).map(
    ([title, held]) =>
      html`<section>${title && html`<h2>${title}</h2>`}${held.map(
        (section) =>
          html`<a href="${sectionRoute(section)}" ${section === active && html`aria-current="page"`}>${nameOf(section)}${section.queue ? approvalSourceBadge(session, section.queue) : nothing}</a>`,
      )}</section>`,
  )}</nav>`;

const sectionSelect = (
  sections: readonly StaffSection[],
  active: StaffSection,
  { approvalCounts }: AdminOverview,
): Markup => {
  const option = (section: StaffSection) => {
    const { queue } = section;
    const name = nameOf(section);
    const count = queue ? badgeCount(approvalCounts?.[queue]) : 0;
    return html`<option value="${sectionRoute(section)}" ${queue && html`data-staff-route-queue="${queue}" data-title="${name}"`} ${section === active && html`selected`}>${name}${count > 0 && ` (${count})`}</option>`;
  };
  return html`<label class="staff-select">Admin Desk section<select data-staff-route>${grouped(sections).map(
    ([title, held]) => (title ? html`<optgroup label="${title}">${held.map(option)}</optgroup>` : held.map(option)),
  )}</select></label>`;
};

interface Desk {
  overview: AdminOverview;
  session: Session;
  /** The page that the desk begins with, where there is one. */
  landing: string | undefined;
}

export const staffDeskLayout = (
  { overview, session, landing }: Desk,
  sections: readonly StaffSection[],
  active: StaffSection,
  body: Markup,
): Markup => {
  const destinations = sections.filter(({ id }) => id !== 'overview' || landing === '#/admin');
  // Whoever has one section has nowhere else to go.
  const single = destinations.length === 1 ? destinations[0] : undefined;
  const { staffScope, deploymentVersion } = overview;
  const isOverview = active.id === 'overview';
  return html`<div class="staff-console" ${single && html`data-staff-single-title="${single.title}" data-staff-single-route="${sectionRoute(single)}"`}>
    ${!single && html`${sectionSelect(destinations, active, overview)}${sideBar(destinations, active, session)}`}
    <div class="staff-main"><header class="staff-head">
      ${!isOverview && html`<p class="staff-trail">${landing ? html`<a href="${landing}">Admin Desk</a>` : 'Admin Desk'} <span aria-hidden="true">/</span> ${active.group}</p>`}
      <h1 tabindex="-1" data-staff-heading>${active.title}${active.queue ? approvalSourceBadge(session, active.queue) : nothing}</h1>
      <p class="muted">${active.description}</p>
      <p class="staff-scope"><span>Current scope</span> ${staffScope?.label ?? 'Granted Admin Desk sections'}${isOverview && deploymentVersion && html` <span>v${deploymentVersion}</span>`}</p></header>
      <div class="staff-content" data-staff-content>${body}</div></div></div>`;
};

/** Puts a page into the frame. Whoever may not open its section sees the page alone, as far as the server gives it. */
export const frameStaffPage = async (
  { api, state, hasPage }: Pick<ScreenHelpers, 'api' | 'state' | 'hasPage'>,
  name: string,
  body: Markup,
): Promise<Markup> => {
  const overview = await api<AdminOverview>('/admin/overview').catch((failure) => {
    if (statusOf(failure) === 403) return undefined;
    throw failure;
  });
  const granted = staffSections(overview?.permissions);
  const built = await Promise.all(granted.map((section) => hasPage(sectionRoute(section))));
  const sections = granted.filter((_, index) => built[index]);
  const active = sections.find(({ id }) => id === name);
  if (!overview || !active) return body;
  const landing = overview.staffScope?.landing ?? '#/admin';
  const desk = { overview, session: state.s, landing: (await hasPage(landing)) ? landing : undefined };
  return html`<section class="staff-desk-surface">${staffDeskLayout(desk, sections, active, body)}</section>`;
};
