/** Gathers the ways back that stand scattered over a page into one small menu. */
import './related-destinations.css';
import { pathOf } from '../kit/return-links.ts';
import { backLabel } from './pages.ts';

/** Names for ways back that only say "Back", by the last segment of their address. */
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
 * Only what `pageBackLink` has drawn: a show may be called "Back to School". The ways out of a question or a notice
 * (`data-way-out`) stay beside it.
 */
const leadsBack = (link: Element): boolean =>
  link.matches('.kx-back') && !link.closest('[data-way-out]') && /^(?:#\/|\/(?!\/))/.test(hrefOf(link));

/** A link in a folded menu is out of sight, and so no way back. Whoever is not let in has no tabs, and no other way to their page. */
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
 * A way back whose place the page's own navigation or the section tabs name already is left to them, and one that
 * leads to the page itself is dropped; the others stand together, each place once.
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
    // Its first letter is a capital by style alone.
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
