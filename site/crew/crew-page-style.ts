/** What the pages of Crew HQ are called, and their tones: the kind of work that colours them and marks their headings. */
import { built, html, type Markup } from '../kit/markup.ts';
import { type PageStyle, type PageTone, tonesOf } from '../kit/page-tone.ts';
import type { RouteParts } from '../kit/room.ts';
import '../kit/parts.ts';

const showTools = tonesOf({
  booking: 'booking booking-grid roster',
  artwork: 'flyers promotion publishing promo-links photo-delivery',
  crew: 'partners crew handoffs gear reconfirm briefs backup-lead',
  review: 'changes readiness manage waiting',
  live: 'schedule packet rehearsal door-tally cues set-crowds',
  money: 'budget closeout agreements pace door-report settlement reconciliation',
  reference: 'audit pilot debrief save-plan',
  safety: 'incidents',
  vendors: 'vendor-logistics',
});
const staffTools = tonesOf({
  booking: 'booking routing',
  crew: 'coverage workload staffing gear',
  review: 'show-queue review waiting',
  money: 'closeout insights',
  reference: 'notion-sheets reference reference-organization venue-advance rollout show-plans cutover',
  vendors: 'vendors',
});
const crewFlow = tonesOf({
  booking: 'month relationships terms',
  artwork: 'public',
  crew: 'advance',
  review: 'decisions',
  live: 'day rehearsal',
  money: 'money results',
  reference: 'views recipes',
});
const showSheet = tonesOf({
  booking: 'booking lineup',
  artwork: 'artwork',
  crew: 'logistics',
  live: 'week run-of-show',
  money: 'closeout',
});
const staffDesk = tonesOf({
  booking: 'band-access',
  artwork: 'content',
  crew: 'members',
  review: 'account-approvals profile-approvals inbox duplicate-shows',
  live: 'door',
  money: 'redemptions',
  reference: 'audit',
  safety: 'moderation',
});
const work = tonesOf({
  booking: 'shows create new-show directory booking',
  artwork: 'flyer-assignments templates',
  crew: 'crew assignments board partners',
  review: 'today approvals notifications phase-reports',
  live: 'todays-shows',
  reference: 'getting-started search rules presets',
  safety: 'cases',
});
const pages = tonesOf({
  crew: 'assignment',
  review: 'production',
  live: 'show-day',
});

const workTone = ({ id, section, detail, focus }: RouteParts): PageTone => {
  if (!id) return 'booking';
  if (id === 'staff') return staffTools.get(section) ?? 'reference';
  if (id === 'flow') return crewFlow.get(section) ?? 'reference';
  if (id !== 'show') return work.get(id) ?? 'reference';
  if (detail === 'sheet') return showSheet.get(focus) ?? 'reference';
  return detail === 'tasks' ? 'crew' : detail === 'closeout' ? 'money' : 'review';
};

const toneOf = (route: RouteParts): PageTone => {
  const { page, id, section } = route;
  if (page === 'admin') return staffDesk.get(id) ?? 'review';
  if (page === 'operations') return showTools.get(section) ?? 'booking';
  if (page === 'staff-show') return showTools.get(section) ?? 'reference';
  return page === 'work' ? workTone(route) : (pages.get(page) ?? 'reference');
};

/** Drawn in strokes, 24 by 24. */
const toneMarks: Partial<Record<PageTone, string>> = {
  booking: 'M4 6h16v14H4zM8 3.5v5M16 3.5v5M4 11h16M8 14.5h2M14 14.5h2M8 17.5h2',
  people: 'M12 11.5a4 4 0 1 0 0-8 4 4 0 0 0 0 8ZM4 20.5c.7-4.2 3.7-6 8-6s7.3 1.8 8 6',
  artwork: 'M5.5 3.5h9l4 4v13h-13zM14.5 3.5v4h4M8.5 12.5h7M8.5 16h5',
  crew: 'M8 5H4.5v15H8M16 5h3.5v15H16M8.5 13l2.5 2.5 4.5-5M10 7.5h4',
  review: 'M5.5 3.5h13v17h-13zM8.5 8h7M8.5 14l2.5 2.5 4.5-4.5',
  live: 'M2.5 12.5h4l2.5-7 5 13.5 2.5-6.5h5',
  money: 'M3 6h18v12H3zM6.5 10h5M6.5 14h3M15.5 12h2.5',
  reference: 'M5.5 3.5h13v17h-13zM8.5 8h7M8.5 12h7M8.5 16h4.5',
  safety: 'M12 3l7.5 2.8V12c0 4.5-3 7.5-7.5 9-4.5-1.5-7.5-4.5-7.5-9V5.8zM12 8v5M12 16v.5',
  vendors: 'M4 4h16l1.5 5.5h-19zM4.5 9.5v11h15v-11M9.5 20.5v-6h5v6',
};

const markOf = (drawing: string): Markup =>
  html`<svg class="kx-room-mark" viewBox="0 0 24 24" width="24" height="24" fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${drawing}"/></svg>`;

/* ---- Titles ---- */

const titles = (table: Record<string, string>): ReadonlyMap<string | undefined, string> =>
  new Map(Object.entries(table));

const pageTitles = titles({
  production: 'Production Phases',
  assignment: 'Assignment',
  'show-day': 'Show Day',
  'staff-show': 'Show Operations',
});

const workTitles = titles({
  positions: 'Show positions',
  home: 'My Work',
  lead: 'Lead Desk',
  'duplicate-shows': 'Production duplicate shows',
  photography: 'Photography',
  video: 'K.X TV',
  roles: 'Roles & Work',
  opportunities: 'Open Opportunities',
  volunteer: 'Volunteer Work',
  shifts: 'Crew Shifts',
  technical: 'Technical Work',
  vending: 'Vendor Work',
  assignments: 'Assignments',
  cities: 'City Operations',
  promoter: 'Promoter Desk',
  calendar: 'Show Calendar',
  ambassador: 'Ambassador Offers',
  flyers: 'Flyer Work',
  staff: 'Staff Work',
  search: 'Work Search',
  partners: 'Crew Offers',
});

const staffTitles = titles({
  door: 'Door',
  inbox: 'Inbox',
  content: 'Content Desk',
  'duplicate-shows': 'Duplicate shows',
  members: 'Members',
  moderation: 'Moderation',
  audit: 'Audit',
  reviews: 'Staff Reviews',
  'account-approvals': 'Account Approvals',
  'profile-approvals': 'Profile Approvals',
  'band-access': 'Page Access',
  redemptions: 'Redemptions',
});

const titleOf = ({ page, id, section, detail }: RouteParts): string => {
  if (page === 'admin') return staffTitles.get(id) ?? 'Admin Desk';
  if (page !== 'work') return pageTitles.get(page) ?? 'Community';
  if (!id) return 'Show Calendar';
  if (id === 'show') return detail === 'sheet' ? 'Show Sheet' : 'Show Workspace';
  return id === 'staff' && section === 'vendors' ? 'Vendor Desk' : (workTitles.get(id) ?? 'Crew HQ');
};

export const crewPageStyle: PageStyle = {
  tone: toneOf,
  title: titleOf,
  mark(heading, tone) {
    heading.classList.add('kx-room-heading');
    const drawing = toneMarks[tone];
    if (drawing && !heading.querySelector('.kx-room-mark')) heading.prepend(built(markOf(drawing)));
  },
};
