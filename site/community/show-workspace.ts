/** What stays between pages of Crew HQ: their header, and the link back to where the reader came from. */
import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import { built, fill } from '../kit/markup.ts';
import { readAddress } from '../kit/places.ts';
import { pageBackLink, showWorkspaceReturn, withReturn } from '../kit/return-links.ts';
import type { RouteParts, Visit } from '../kit/room.ts';
import { takeApart } from './addresses.ts';
import type { CommunityNavigation } from './community-navigation.ts';
import { loadingPage } from './page-frame.ts';

const removeAllBut = (kept: Element): void => {
  for (const other of [...(kept.parentNode?.childNodes ?? [])]) if (other !== kept) other.remove();
};

/** Shows the skeleton of the next page. Between two pages of Crew HQ, the header stays. */
export const loadWorkspaceRoute = (root: HTMLElement, { page, hash, actor }: Visit): void => {
  const skeleton = loadingPage(hash);
  const header = root.querySelector(':scope > .production-workspace > .production-sticky');
  const workspace = header?.parentElement;
  if (!header || !workspace || !actor || root.dataset.workspaceActor !== actor || !isCrewHQ(page)) {
    fill(root, skeleton);
    return;
  }
  removeAllBut(workspace);
  removeAllBut(header);
  header.querySelector('[data-phase-switcher]')?.setAttribute('inert', '');
  workspace.append(built(skeleton));
};

/** The show whose workspace a page belongs to. */
const workspaceShow = ({ segments }: RouteParts): string | undefined =>
  (readAddress('production/:show', segments) ?? readAddress('work/show/:show', segments))?.places.show;

/** Adds the link back below the header of a show's workspace, and passes it on to the other pages of the show. */
export const mountShowReturn = (root: HTMLElement, visit: Visit, navigation: CommunityNavigation): void => {
  const back = showWorkspaceReturn(visit.hash);
  const show = workspaceShow(visit);
  const surface = root.querySelector(':scope > .production-workspace');
  if (!back || !show || !surface) return;
  const link = pageBackLink(back.href, back.label, { contextual: navigation.hasParent(back.href) });
  surface.querySelector('.production-sticky')?.after(built(link));
  for (const other of surface.querySelectorAll('a[href^="#/production/"], a[href^="#/work/show/"]')) {
    const href = other.getAttribute('href') as string;
    if (workspaceShow(takeApart(href)) === show) other.setAttribute('href', withReturn(href, back.href));
  }
};
