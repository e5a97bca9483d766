/** Collects the links back on a page into one small menu. */
import './related-destinations.css';
import { pathOf } from '../kit/return-links.ts';
import { backLabel } from './pages.ts';

/** The names of places for links that only say "Back", by the last segment of their address. */
const placeNames = new Map([
  ['work', 'Calendar'],
  ['booking', 'Booking'],
  ['marketing', 'Promotion'],
  ['editorial', 'Editorial'],
  ['admin', 'Admin Desk'],
  ['shifts', 'Shifts'],
  ['lead', 'Lead Desk'],
  ['finance', 'Pay & finance'],
  ['closeout', 'Closeout'],
  ['technical', 'Technical'],
]);

const hrefOf = (link: Element): string => link.getAttribute('href') ?? '';

/**
 * Only counts links made by `pageBackLink`, as a show may be called "Back to School". Links inside a question or notice
 * (`data-way-out`) stay there.
 */
const leadsBack = (link: Element): boolean =>
  link.matches('.kx-back') && !link.closest('[data-way-out]') && /^(?:#\/|\/(?!\/))/.test(hrefOf(link));

/**
 * Whether a link is part of a visible navigation. Links in closed menus do not count. Neither does the tab "My Page"
 * for people who are not admitted, as they do not see it.
 */
const isOwner = (link: Element): boolean =>
  !link.matches('.kx-back') &&
  !link.closest('.work-nav, [hidden], details:not([open]), .community-gated [data-community-tab="me"]');

const nameOf = (link: Element): string => {
  const name = link.textContent ?? '';
  if (!/^back$/i.test(name)) return name;
  const place = pathOf(hrefOf(link)).split('/').at(-1) ?? '';
  return placeNames.get(place) ?? backLabel(place) ?? 'Overview';
};

/**
 * Moves the links back into the menu, with each place once. A link is removed if the navigation of the page or the
 * section tabs already lead there, or if it leads to the page itself.
 */
export const retainSectionNavigation = (root: HTMLElement, siteNav: HTMLElement): void => {
  for (const marked of siteNav.querySelectorAll('[data-community-back]')) marked.removeAttribute('data-community-back');
  const owners = [...root.querySelectorAll('nav a[href]'), ...siteNav.querySelectorAll('a[href]')].filter(isOwner);
  const taken = new Map<string, HTMLElement>();
  for (const link of root.querySelectorAll<HTMLElement>('a[href]')) {
    if (!leadsBack(link)) continue;
    const href = hrefOf(link);
    const owner = owners.find((other) => other !== link && hrefOf(other) === href);
    if (owner || taken.has(href) || href === location.hash) {
      link.remove();
      if (link.matches('[data-community-back]')) owner?.setAttribute('data-community-back', '');
      continue;
    }
    // The style sheet makes its first letter a capital.
    const name = document.createElement('span');
    name.textContent = nameOf(link);
    link.replaceChildren(name);
    link.className = 'kx-section-destination';
    taken.set(href, link);
  }
  if (!taken.size) return;
  const menu = document.createElement('nav');
  menu.className = 'kx-section-menu';
  menu.setAttribute('aria-label', 'Related destinations');
  menu.append(...taken.values());
  const header = root.querySelector('.production-sticky');
  if (header) header.append(menu);
  else root.prepend(menu);
};
