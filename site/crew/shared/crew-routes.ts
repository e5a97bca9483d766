/** The addresses of Crew HQ: which pages are its own, which show a page is about, and what to remember on the way in. */
import type { RouteParts } from '../../kit/room.ts';

/** The last three are the pages of the Admin Desk. */
const workspacePages = new Set([
  ...['work', 'production', 'assignment', 'operations', 'show-day', 'staff-show'],
  ...['admin', 'records', 'integrations'],
]);

/** The same as address beginnings, for the table of rooms. */
export const crewHQ = [...workspacePages].join(' ');

export const isCrewHQ = (page: string): boolean => workspacePages.has(page);

const showPages = ['production', 'operations', 'staff-show', 'show-day'];
/** `#/work/<area>/<show>` */
const showAreas = ['show', 'create', 'show-team', 'booking', 'lead', 'positions'];
/** `#/work/<area>/show/<show>` */
const showWorkAreas = ['marketing', 'finance', 'closeout', 'safety', 'technical'];
/** `#/work/flow/<section>/<show>` */
const showFlow = ['terms', 'public', 'day', 'recipes'];
/** `#/work/<area>?show=<show>` */
const showQueryAreas = ['flyers', 'ambassador', 'volunteer', 'photography', 'video'];

/** The id of the show that a page is about, or nothing. */
export const showRouteId = (
  { page, id = '', section = '', detail = '', focus }: RouteParts,
  query?: URLSearchParams,
): string => {
  if (showPages.includes(page)) return id;
  if (page !== 'work') return '';
  // A band's own pages: its members have no way into the show.
  if (id === 'booking' && section === 'artist') return '';
  if (id === 'technical' && focus === 'artist') return '';
  if (showAreas.includes(id)) return section;
  if (section === 'show' && showWorkAreas.includes(id)) return detail;
  if (id === 'flow' && showFlow.includes(section)) return detail;
  return showQueryAreas.includes(id) ? (query?.get('show') ?? '') : '';
};

/** The work destination that a `#/work/<id>` page belongs to, where it is not named alike. */
const workAliases = new Map([
  ['cities', 'home'],
  ['measurements', 'home'],
  ['exports', 'home'],
  ['assignments', 'tasks'],
  ['board', 'tasks'],
  ['task', 'tasks'],
  ['flyer-assignments', 'flyers'],
  ['approvals', 'review'],
  ['notifications', 'updates'],
]);

const workPages = [
  ...['positions', 'closeout', 'finance', 'marketing', 'booking', 'promoter', 'roles', 'lead', 'shifts'],
  ...['opportunities', 'availability', 'qualifications', 'home', 'vending', 'flyers', 'ambassador', 'volunteer'],
  ...['safety', 'technical', 'benefits', 'participation', 'video', 'photography', 'today'],
];

/** The work destination of `#/work/flow/<section>`. */
const workFlow = new Map([
  ['decisions', 'review'],
  ['views', 'views'],
  ['advance', 'advance'],
  ['rehearsal', 'rehearsal'],
]);

/** The key of the work destination that a page belongs to, or nothing. */
export const workDestinationOf = ({ page, id = '', section = '' }: RouteParts): string => {
  if (page === 'assignment') return 'tasks';
  if (id === 'flow') return workFlow.get(section) ?? '';
  return workAliases.get(id) ?? (workPages.includes(id) ? id : '');
};

const crewSections = ['coverage', 'workload', 'staffing'];
const showLists = ['shows', 'todays-shows', 'directory', 'duplicate-shows'];
const deskPages = ['staff', 'cases', 'phase-reports', 'rules', 'presets', 'templates'];

/** The area of Crew HQ that a page stands in: `shows`, `work`, `calendar`, `crew`, `vendors`, `desk`, or a page of its own. */
export const workspaceLocation = (route: RouteParts): string => {
  const { page, id = '', section = '' } = route;
  if (showRouteId(route)) return 'shows';
  if (page !== 'work') return page === 'assignment' ? 'work' : 'shows';
  if (!id || id === 'new-show') return 'calendar';
  if (id === 'flow') return workFlow.has(section) ? 'work' : section === 'month' ? 'shows' : 'desk';
  if (id === 'staff') {
    if (crewSections.includes(section)) return 'crew';
    if (section === 'show-queue') return 'shows';
    if (section === 'vendors') return 'vendors';
  }
  if (['getting-started', 'crew', 'partners'].includes(id)) return 'crew';
  if (workDestinationOf(route)) return 'work';
  if (showLists.includes(id)) return 'shows';
  return deskPages.includes(id) ? 'desk' : id;
};

const pageOf = (hash: string): string => hash.replace(/^#\/?/, '').split(/[/?]/, 1)[0] as string;

/** The community page to come back to, told when somebody enters Crew HQ; otherwise nothing. */
export const communityOrigin = (previous: string, next: string): string => {
  if (isCrewHQ(pageOf(previous)) || !isCrewHQ(pageOf(next))) return '';
  return /^#\/[a-z\d]\P{Cc}*$/iu.test(previous) ? previous : '#/me';
};

const guideView = /^#\/production\/([^/]+)(?:\/(?!access(?:\/|$))[^/]+)?(?:\/focus-[A-Za-z\d-]+)?$/;
const guidedShow = (hash: string): string | undefined => guideView.exec(hash.split('?', 1)[0] as string)?.[1];

/** Whether the reader stays where they are: they move between the phases of one show's guide. */
export const preservePhaseScroll = (previous: string, next: string): boolean => {
  const show = guidedShow(next);
  return show !== undefined && show === guidedShow(previous) && !next.includes('/focus-');
};
