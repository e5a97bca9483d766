/*
 * Checks how the links back on a page are gathered into one menu at its top, and which of them
 * stay where they are. Each test fills a page and a set of tabs first and then calls
 * `retainSectionNavigation` with both, as it works on the links it finds there. A link whose
 * address a tab already has is dropped from the page, unless the page is gated or the link is a
 * marked way out.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import { redraw } from '../kit/redraw.ts';
import { pageBackLink } from '../kit/return-links.ts';
import { retainSectionNavigation } from './related-destinations.ts';

test('scattered ways back become one menu, and those that a tab names already are left to it', () => {
  const page = document.createElement('main');
  const tabs = document.createElement('nav');
  // The mark on Updates stands for one left by an earlier page. Afterwards it must have moved to
  // Shows.
  fill(tabs, html`<a href="#/shows">Shows</a><a href="#/feed" data-community-back>Updates</a>`);
  fill(
    page,
    html`${pageBackLink('#/shows', 'Back to Shows', { contextual: true })}<h1>Tide</h1>${pageBackLink('#/work/finance?x=1', 'Back')}
      ${pageBackLink('#/work/odd', 'Back')}${pageBackLink('#/venue/anvil', 'Back to the Anvil')}${pageBackLink('#/venue/anvil', 'Anvil')}
      <a href="#/event/school">Back to School Bash</a>${pageBackLink('//elsewhere.example', 'Back to elsewhere')}
      <details><summary>Tools</summary><nav><a href="#/work/odd">Odd</a></nav></details>
      <p data-way-out>${pageBackLink('#/shows', 'Back to Community')}</p>`,
  );
  retainSectionNavigation(page, tabs);
  const menu = page.firstElementChild as HTMLElement;
  expect(menu.ariaLabel).toBe('Related destinations');
  // Five links come down to three: Shows is left to its tab, and the second link to the Anvil
  // repeats an address. A bare "Back" says nothing in a menu, so those two are listed under a name
  // for their destination.
  expect([...menu.children].map(({ textContent }) => textContent)).toEqual(['Pay & finance', 'Overview', 'the Anvil']);
  expect([...tabs.children].map((tab) => tab.hasAttribute('data-community-back'))).toEqual([true, false]);
  // These stay in place: an ordinary link, although its text begins with "Back to", an address
  // outside the site, and a marked way out, even though a tab leads to the same address.
  expect([...page.querySelectorAll(':scope > a, p > a')].map(({ textContent }) => textContent)).toEqual([
    'Back to School Bash',
    'elsewhere',
    'Community',
  ]);
});

test('whoever is not let in, and so sees no tabs, keeps the way back to their own page', () => {
  const page = document.createElement('main');
  // The class goes on an element around the tabs, just as the page frame sets it on the body.
  const frame = document.createElement('div');
  fill(frame, html`<nav><a href="#/me" data-community-tab="me">My page</a></nav>`);
  // Fills the page again each time, because the call before may have removed the link.
  const waysBack = () => {
    fill(page, pageBackLink('#/me', 'Back to your page'));
    retainSectionNavigation(page, frame.firstElementChild as HTMLElement);
    return page.querySelectorAll('a').length;
  };
  expect(waysBack()).toBe(0);
  frame.className = 'community-gated';
  expect(waysBack()).toBe(1);
});

test('a way back that was gathered does not return with a redraw of its page', () => {
  const page = document.createElement('main');
  // Both draws contain the same two links; only the news differs.
  const section = (news: string) =>
    html`${pageBackLink('#/cases', 'Back to your cases')}<p data-way-out>${pageBackLink('#/cases', 'Cases')}</p>${news}`;
  fill(page, html`<section>${section('')}</section>`);
  document.body.append(page);
  // Empty tabs, so that no tab can take over the link and it has to go into the menu.
  retainSectionNavigation(page, document.createElement('nav'));
  redraw(page.querySelector('section') as Element, section('A reply came.'));
  // The menu comes first with its one link, followed by the way out in the section. If the redraw
  // had brought the gathered link back, "your cases" would be listed twice.
  expect([...page.querySelectorAll('a')].map(({ textContent }) => textContent)).toEqual(['your cases', 'Cases']);
  page.remove();
});
