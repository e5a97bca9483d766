/** The addresses of Crew HQ: its own pages, and the way back to the community page that the reader came from. */

/** The last three are the pages of the Admin Desk. */
const workspacePages = new Set([
  ...['work', 'production', 'assignment', 'operations', 'show-day', 'staff-show'],
  ...['admin', 'records', 'integrations'],
]);

/** The same as address beginnings, for the table of rooms. */
export const crewHQ = [...workspacePages].join(' ');

export const isCrewHQ = (page: string): boolean => workspacePages.has(page);

const pageOf = (hash: string): string => hash.replace(/^#\/?/, '').split(/[/?]/, 1)[0] as string;

/** The community page to return to, if the reader is entering Crew HQ; otherwise an empty text. */
export const communityOrigin = (previous: string, next: string): string => {
  if (isCrewHQ(pageOf(previous)) || !isCrewHQ(pageOf(next))) return '';
  return /^#\/[a-z\d]\P{Cc}*$/iu.test(previous) ? previous : '#/me';
};

const guideView = /^#\/production\/([^/]+)(?:\/(?!access(?:\/|$))[^/]+)?(?:\/focus-[A-Za-z\d-]+)?$/;
const guidedShow = (hash: string): string | undefined => guideView.exec(hash.split('?', 1)[0] as string)?.[1];

/** Whether to keep the scroll position: the reader moves between phases of one show's guide. */
export const preservePhaseScroll = (previous: string, next: string): boolean => {
  const show = guidedShow(next);
  return show !== undefined && show === guidedShow(previous) && !next.includes('/focus-');
};
