/** The title of a page, and its tone: the kind of work it belongs to, which decides its colours. */

import { isCrewHQ } from '../crew/shared/crew-routes.ts';
import type { PageStyle, PageTone } from '../kit/page-tone.ts';
import type { RouteParts } from '../kit/room.ts';
import { settleTabs } from './current-tab.ts';
import { pageFacts } from './pages.ts';

/** Loads with the rooms of Crew HQ. */
let crew: PageStyle | undefined;
export const styleCrewPages = (style: PageStyle): void => {
  crew = style;
};

export const pageTone = (route: RouteParts): PageTone =>
  (isCrewHQ(route.page) ? crew?.tone(route) : pageFacts(route.page).tone) ?? 'reference';

/** The title of a page, without the name of the site. */
export const workspacePageTitle = (route: RouteParts): string =>
  (isCrewHQ(route.page) ? crew?.title(route) : pageFacts(route.page).title) ?? 'Community';

/* ---- After a page was drawn ---- */

const isTyping = (): boolean => document.activeElement?.matches('input, textarea, select') ?? false;

/**
 * Sets the title and the colours of a page. People who come from another page get the focus on its heading, or on the
 * tab that led here.
 */
export const finishPage = (root: HTMLElement, route: RouteParts): void => {
  const tone = pageTone(route);
  root.dataset.visualRoom = tone;
  document.title = `${workspacePageTitle(route)} | Morvane Nightfold`;
  const heading = [...root.querySelectorAll('h1')].find((found) => !found.closest('dialog, [hidden], .sr-only'));
  // Before anything is measured, as this changes the size of the heading.
  if (heading && isCrewHQ(route.page)) crew?.mark(heading, tone);

  const tab = settleTabs(root);
  if (!heading) return;
  const previous = root.dataset.focusedPath;
  const path = location.hash.split('?', 1)[0] as string;
  root.dataset.focusedPath = path;
  if (previous !== undefined && (tab || previous !== path) && !document.querySelector('dialog[open]') && !isTyping()) {
    heading.tabIndex = -1;
    (tab ?? heading).focus({ preventScroll: true });
  }
};
