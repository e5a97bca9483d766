import { expect, test } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import { pageBackLink } from '../kit/return-links.ts';
import { retainSectionNavigation } from './related-destinations.ts';

test('scattered ways back become one menu, and those that a tab names already are left to it', () => {
  const page = document.createElement('main');
  const tabs = document.createElement('nav');
  fill(tabs, html`<a href="#/shows">Shows</a><a href="#/feed" data-community-back>Updates</a>`);
  fill(
    page,
    html`${pageBackLink('#/shows', 'Back to Shows', { contextual: true })}<h1>Tide</h1><a href="#/work/finance?x=1">← Back</a>
      <a href="#/work/odd">Back</a><a href="#/venue/anvil">Back to the Anvil</a><a class="kx-back" href="#/venue/anvil">Anvil</a>
      <a href="#/band/backline">Backline</a><a href="//elsewhere.example">Back to elsewhere</a>
      <details><summary>Tools</summary><nav><a href="#/work/odd">Odd</a></nav></details>
      <a href="#/shows" data-way-out>Back to Community</a>`,
  );
  retainSectionNavigation(page, tabs);
  const menu = page.firstElementChild as HTMLElement;
  expect(menu.ariaLabel).toBe('Related destinations');
  expect([...menu.children].map(({ textContent }) => textContent)).toEqual(['Pay & finance', 'Overview', 'the Anvil']);
  expect([...tabs.children].map((tab) => tab.hasAttribute('data-community-back'))).toEqual([true, false]);
  expect(page.querySelectorAll(':scope > a')).toHaveLength(3);
});
