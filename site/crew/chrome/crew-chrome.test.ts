/*
 * Checks the header of Crew HQ in a real browser: how it folds by window size, follows redraws,
 * answers Ctrl+K and adapts to access. `framed` puts a page into the document and mounts the
 * chrome around it, and the tests then look at where the pieces ended up. `life` ends that chrome
 * after each test; a test that frames twice aborts it in between, so that two never listen at
 * once. The last test goes through the room's own steps instead.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { takeApart } from '../../community/addresses.ts';
import { apiError } from '../../kit/answers.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { Visit } from '../../kit/room.ts';
import { syncCrewAccess } from './access-links.ts';
import { mountWorkspaceChrome } from './crew-chrome.ts';
import { type CrewChromeOptions, workspaceChrome } from './header.ts';
import { openChromeRoom } from './room.ts';
import './menus.ts';
import '../../community/crew-rooms.ts';
import '../../community/staff-desk-rooms.ts';

/**
 * 120 unread tasks are more than the badge shows, which stops at 99.
 */
const desk = { available: true, unread: 0, taskUnread: 120, canStart: true };
const shows: CrewChromeOptions = { ...takeApart('#/work/shows'), desk };
let life = new AbortController();
afterEach(() => life.abort());

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * Replaces the whole body and starts a new life for the chrome. It does not end the one before.
 */
const framed = (options: CrewChromeOptions, body: Markup = html`<input aria-label="Title">`): HTMLElement => {
  fill(document.body, html`<main><section class="work-space">${body}</section></main>`);
  life = new AbortController();
  mountWorkspaceChrome(find('main'), options, life.signal);
  return find('main');
};
/**
 * Gives the title of the menu group that holds the element, or undefined while it stands in the
 * header or page itself.
 */
const groupOf = (selector: string) => find(selector).closest('.crew-mobile-group')?.firstElementChild?.textContent;
const specialist = (name: string) => html`<nav data-specialist-nav aria-label="Desk"><a href="#/x">${name}</a></nav>`;

// Either a narrow window or a low one folds the pieces: 1000 wide is enough at a height of 700,
// but not at 480.
test.each([
  [700, 900, ['Shows pages', 'Specialist work', 'Workspace tools']],
  [1000, 480, ['Shows pages', 'Specialist work', 'Workspace tools']],
  [1000, 700, [undefined, undefined, undefined]],
])('at %i by %i the tabs and tools stand in %j', async (width, height, groups) => {
  await page.viewport(width, height);
  framed(shows, specialist('Queue'));
  expect(['.production-subnav', '[data-specialist-nav]', '.production-tools'].map(groupOf)).toEqual(groups);
});

test('folding waits for the menu to close', async () => {
  await page.viewport(700, 900);
  framed(shows);
  await userEvent.click(find('.crew-mobile-menu > summary'));
  find('.production-subnav a').focus();
  await page.viewport(1000, 700);
  // Gives the folding a frame in which it could act, so the next check shows that it really waits
  // while the menu is open.
  await new Promise(requestAnimationFrame);
  expect(groupOf('.production-subnav')).toBe('Shows pages');
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(find('.crew-mobile-menu > summary'));
  await expect.poll(() => groupOf('.production-subnav')).toBeUndefined();
});

test('what is empty in the menu is not shown, nor is a menu with nothing in it', async () => {
  await page.viewport(1000, 700);
  framed(shows);
  await userEvent.click(find('.crew-mobile-menu > summary'));
  const titles = [...document.querySelectorAll('.crew-mobile-group-title')].filter((title) => title.checkVisibility());
  // At this size the tools stand in the header, so their group is empty and its title must be
  // hidden.
  expect(titles.map((title) => title.textContent)).not.toContain('Workspace tools');
  life.abort();
  framed({ ...takeApart('#/admin'), desk });
  expect(find('.crew-mobile-menu').checkVisibility()).toBe(false);
});

test('a page that redraws itself keeps the header, and its lifted tabs follow', async () => {
  await page.viewport(1200, 800);
  const body = (name: string) =>
    html`<nav class="desk-tabs" aria-label="Views"><a href="#/x">${name}</a></nav><p>Rows</p>`;
  framed({ ...takeApart('#/work/home'), desk }, body('Open 2'));
  // The redraw puts new tabs into the page. The observer finds the lifted ones by the same
  // `aria-label`, gives them the new content and removes the copy, so one set remains. Observers
  // run later, hence the polling.
  redraw(find('.work-space'), body('Open 1'));
  await expect
    .poll(() => [...document.querySelectorAll('.desk-tabs')].map((tabs) => tabs.textContent))
    .toEqual(['Open 1']);
  expect(find('.production-sticky > .desk-tabs')).not.toBeNull();
  expect(find('[data-work-task-unread]').textContent).toBe('99');
});

test('Ctrl+K leads to the search, and is left to the browser on staff pages', () => {
  // `dispatchEvent` returns false when a listener has prevented the default, so true means that
  // the browser keeps the key. The capital K checks that case is ignored.
  const press = () =>
    find('input').dispatchEvent(
      new KeyboardEvent('keydown', { key: 'K', ctrlKey: true, bubbles: true, cancelable: true }),
    );
  framed({ ...takeApart('#/admin'), desk });
  expect(press()).toBe(true);
  life.abort();
  framed(shows);
  // Prevents the link from being followed, which would change the address of the test page.
  const followed = vi.fn((event: Event) => event.preventDefault());
  find('[data-production-search-link]').addEventListener('click', followed);
  expect(press()).toBe(false);
  expect(followed).toHaveBeenCalledOnce();
});

test('links come and go with access', () => {
  const place = { ...takeApart('#/work/show/a b'), desk: { ...desk, canStart: false, vendorDeskTab: true } };
  const main = framed(place);
  // The page was framed with the vendor desk and without the right to create; the header as drawn
  // now has it the other way round. One call must therefore remove one link and add the other.
  syncCrewAccess(main, built(workspaceChrome({ ...place, desk })));
  expect(find('[data-vendor-desk-tab]')).toBeNull();
  expect(find('.production-create').getAttribute('href')).toBe('#/work/create/a%20b');
});

test('a page whose show cannot be read has the tabs that every show has', async () => {
  const hash = '#/operations/s/booking';
  const { registry, main, open } = madeUpShell({
    '/workspace/desk/show/s/navigation': refusal(403, 'Not for you.'),
  });
  open(openChromeRoom);
  const visit = { ...takeApart(hash), hash, actor: 'juno', query: new URLSearchParams() } as unknown as Visit;
  const page = Promise.reject(apiError('Not for you.', 403));
  // The composing steps ask for the show's navigation, which is refused here. They must have ended
  // before the framing steps draw the header, and neither failure may stop that.
  await Promise.allSettled(registry.runSteps('composing', { visit, page }));
  fill(main, html`<section class="work-space"></section>`);
  registry.runSteps('framing', { root: main, visit });
  const primary = main.querySelectorAll('.show-workspace-tabs > a');
  expect([...primary].map((tab) => tab.textContent)).toEqual(['Overview', 'Tasks']);
});
