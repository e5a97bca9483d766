/** Names the page that stands where no link of the header has its name. */
import { built, html } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';

const names: readonly (readonly [path: string, name: string])[] = Object.entries({
  'work/ambassador': 'Ambassador offers',
  'work/approvals': 'Reviews',
  'work/cities': 'Cities',
  'work/create': 'Create',
  'work/crew': 'Crew',
  'work/exports': 'Exports',
  'work/flow/money': 'Reimbursements',
  'work/flow/recipes': 'Show recipes',
  'work/flow/relationships': 'Roster relationships',
  'work/flow/results': 'Show comparisons',
  'work/flyer-assignments': 'My flyers',
  'work/flyers': 'My flyers',
  'work/getting-started': 'Getting started',
  'work/learnings': 'Learnings',
  'work/measurements': 'Measurement',
  'work/partners': 'Crew offers',
  'work/partners/roles': 'Crew role interest',
  'work/pay-changes': 'Pay changes',
  'work/phase-reports': 'Phase reports',
  'work/presets': 'Show presets',
  'work/rules': 'Promoter rules',
  'work/safety': 'Security & care',
  'work/search': 'Search',
  'work/signup-invites': 'Signup invites',
  'work/staff/closeout': 'Closeout',
  'work/staff/coverage': 'Crew',
  'work/staff/cutover': 'Notion cutover',
  'work/staff/gear': 'Inventory',
  'work/staff/insights': 'Bottlenecks',
  'work/staff/notion-sheets': 'Notion show sheets',
  'work/staff/reference': 'Crew reference',
  'work/staff/reference-organization': 'Organization',
  'work/staff/review': 'Weekly review',
  'work/staff/rollout': 'Workflow rollout',
  'work/staff/routing': 'Booking routing',
  'work/staff/show-plans': 'Reusable show plans',
  'work/staff/staffing': 'Crew',
  'work/staff/vendors': 'Vendor Desk',
  'work/staff/venue-advance': 'Venue advances',
  'work/staff/waiting': 'Waiting on',
  'work/staff/workload': 'Crew',
  'work/technical': 'Technical work',
  'work/templates': 'Promotion templates',
  'work/video': 'K.X TV',
  'work/volunteer': 'Volunteer work',
});

/**
 * The menu of work tools is called after the page. Where the tabs of the production desk stand below it, they name the
 * page, the last of them if none of the others does. Some tools stand in the menu only for those who use them often.
 */
export const namePage = (sticky: HTMLElement, segments: readonly string[]): void => {
  const tabs = sticky.querySelector('[aria-label="Production desk sections"]');
  const [path, name] = names.findLast(([one]) => readAddress(one, segments)) ?? [];
  if (tabs) {
    if (!name || tabs.querySelector('[aria-current]')) return;
    tabs.append(built(html`<span class="tab-here">${name}</span>`));
    // Its words grow with their own type.
    void document.fonts.ready.then(() => tabs.scrollTo(tabs.scrollWidth, 0));
    return;
  }
  const menu = sticky.querySelector('.kx-work-tools-menu');
  const title = sticky.parentElement?.querySelector('.desk-heading h1')?.textContent?.trim();
  menu?.querySelector('summary')?.setAttribute('data-here', name ?? title ?? '');
  // Whoever opens the menu finds there what it is called after.
  if (path && !menu?.querySelector('[aria-current]'))
    menu?.querySelector('nav')?.append(built(html`<a href="#/${path}" aria-current="page">${name}</a>`));
};
