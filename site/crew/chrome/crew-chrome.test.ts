import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { takeApart } from '../../community/addresses.ts';
import { apiError } from '../../kit/answers.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { deskHead, tabs, titleOfShow } from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { closedPage } from '../../kit/small-markup.ts';
import { syncCrewAccess } from './access-links.ts';
import { mountWorkspaceChrome } from './crew-chrome.ts';
import { type CrewChromeOptions, workspaceChrome } from './header.ts';
import { openChromeRoom } from './room.ts';
import './menus.ts';
import '../../community/crew-rooms.ts';
import '../../community/staff-desk-rooms.ts';

const desk = { available: true, unread: 0, taskUnread: 120, canStart: true };
const shows: CrewChromeOptions = { ...takeApart('#/work/shows'), desk };
let life = new AbortController();
afterEach(() => life.abort());

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
const framed = (options: CrewChromeOptions, body: Markup = html`<input aria-label="Title">`): HTMLElement => {
  fill(document.body, html`<main><section class="work-space">${body}</section></main>`);
  life = new AbortController();
  mountWorkspaceChrome(find('main'), options, life.signal);
  return find('main');
};
const groupOf = (selector: string) => find(selector).closest('.crew-mobile-group')?.firstElementChild?.textContent;
const specialist = (name: string) => html`<nav data-specialist-nav aria-label="Desk"><a href="#/x">${name}</a></nav>`;

test.each([
  [700, 900, ['Shows pages', 'Specialist work', 'Workspace tools']],
  [1000, 480, ['Shows pages', 'Specialist work', 'Workspace tools']],
  [1000, 700, [undefined, undefined, undefined]],
])('at %i by %i the tabs and tools stand in %j', async (width, height, groups) => {
  await page.viewport(width, height);
  framed(shows, specialist('Queue'));
  expect(['.production-subnav', '[data-specialist-nav]', '.production-tools'].map(groupOf)).toEqual(groups);
});

test.each([
  ['#/work/board', 'Board', undefined],
  ['#/work/volunteer', 'Rust Carnival', 'Specialist work'],
])('at %s of "%s" a page’s further links take no row of their own', async (hash, title, specialistGroup) => {
  await page.viewport(1200, 800);
  const show = specialistGroup && { show: { id: 's', title, rights: { manage: true } } };
  const further = html`<nav class="work-nav" aria-label="Workspace"><a href="#/work/approvals">Approvals</a></nav>`;
  framed({ ...takeApart(hash), desk, ...show }, html`${further}${specialist('Queue')}`);
  expect(['.work-nav', '[data-specialist-nav]'].map(groupOf)).toEqual(['More pages', specialistGroup]);
});

test('on a phone the tabs of a specialist’s desk stand on its page and in the menu', async () => {
  await page.viewport(390, 844);
  const pages = [{ href: '#/work/flyers', label: 'My flyers' }];
  framed(shows, tabs('Flyer work', pages, { level: 2, attributes: html`data-specialist-nav` }));
  const places = () =>
    [...document.querySelectorAll('[data-specialist-nav]')].map((one) => one.parentElement?.className);
  expect(places()).toEqual(['crew-mobile-group', 'work-space']);
  await page.viewport(1200, 800);
  await expect.poll(places).toEqual(['work-space']);
});

test('folding waits for the menu to close', async () => {
  await page.viewport(700, 900);
  framed(shows);
  await userEvent.click(find('.crew-mobile-menu > summary'));
  find('.production-subnav a').focus();
  await page.viewport(1000, 700);
  await new Promise(requestAnimationFrame);
  expect(groupOf('.production-subnav')).toBe('Shows pages');
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(find('.crew-mobile-menu > summary'));
  await expect.poll(() => groupOf('.production-subnav')).toBeUndefined();
});

test('a page that redraws itself keeps the header, and its lifted tabs follow', async () => {
  await page.viewport(1200, 800);
  const body = (name: string) =>
    html`<nav class="desk-tabs" aria-label="Views"><a href="#/x">${name}</a></nav><p>Rows</p>`;
  framed({ ...takeApart('#/work/home'), desk }, body('Open 2'));
  redraw(find('.work-space'), body('Open 1'));
  await expect
    .poll(() => [...document.querySelectorAll('.desk-tabs')].map((tabs) => tabs.textContent))
    .toEqual(['Open 1']);
  expect(find('.production-sticky > .desk-tabs')).not.toBeNull();
  expect(find('[data-work-task-unread]').textContent).toBe('99');
});

test('a tool of a show is found by its name, in whichever group it stands', async () => {
  await page.viewport(1200, 800);
  framed({ ...takeApart('#/work/show/a'), desk, show: { id: 'a', rights: { manage: true } } });
  await userEvent.click(page.getByText('More for this show'));
  const offered = () =>
    [...document.querySelectorAll('.comfort-more-menu a')]
      .filter((link) => !link.closest('[hidden], .comfort-show-tool-group:not([open])'))
      .map(({ textContent }) => textContent);
  const before = offered();
  await userEvent.fill(page.getByLabelText('Find a tool'), 'flyer');
  await expect.poll(offered).toEqual(['Flyer commissions', 'Flyer desk']);
  await userEvent.fill(page.getByLabelText('Find a tool'), 'running order');
  await expect.poll(offered).toEqual(['Run of Show']);
  // What asks for people comes before what lists their work.
  await userEvent.fill(page.getByLabelText('Find a tool'), 'volunteer');
  await expect.poll(offered).toEqual(['Crew coverage', 'Volunteer work']);
  await userEvent.fill(page.getByLabelText('Find a tool'), 'guest list');
  await expect.poll(offered).toEqual(['Partner assignments']);
  await userEvent.fill(page.getByLabelText('Find a tool'), 'trombone');
  await expect.element(page.getByText('No tool of this show is called that.')).toBeVisible();
  await userEvent.clear(page.getByLabelText('Find a tool'));
  await expect.poll(offered).toEqual(before);
});

test.each([
  ['Rust Carnival', 'Flyer desk'],
  ['Flyers of Rust Carnival', ''],
])('under the headline "%s" a show’s tool is named "%s", with the day and place of the show', (title, tool) => {
  const head = (line: string) => deskHead({ title, show: 'Rust Carnival', line });
  framed(
    {
      ...takeApart('#/operations/s/flyers'),
      desk,
      show: {
        id: 's',
        title: 'Rust Carnival',
        date: '2027-01-08',
        venue: 'The Tin Cathedral',
        rights: { manage: true },
      },
    },
    head('Three to review'),
  );
  redraw(find('.work-space'), head('Two to review'));
  expect(find('.tool-name').textContent?.trim()).toBe(tool);
  expect(find('.head-line').textContent).toBe('Jan 8 · The Tin Cathedral · Two to review');
});

test('a show’s page leaves the way back to a list of all shows to the menu, and its name is told there', () => {
  const ways = [pageBackLink('#/work/booking', 'Booking'), pageBackLink('#/work/booking/s?panel=offers', 'Offers')];
  framed(
    { ...takeApart('#/work/show-tools/door-drawer/s'), desk, show: { id: 's', title: 'Rust Carnival' } },
    html`${ways}${deskHead({ title: titleOfShow('Rust Carnival', 'Drawer handoff') })}`,
  );
  expect([...document.querySelectorAll('.kx-back')].map(({ textContent }) => textContent)).toEqual(['Offers']);
  expect(find('.comfort-more > summary').dataset.here).toBe('Drawer handoff');
});

test('a notice gives its title to no tab', () => {
  framed(
    { ...takeApart('#/work/show-tools/door-drawer/s'), desk, show: { id: 's', title: 'Rust Carnival' } },
    closedPage('Access required', 'Only the people who produce this show can open this.', html``),
  );
  expect(find('.comfort-more > summary').dataset.here).toBeUndefined();
});

test.each([
  ['#/work/home', undefined, undefined, 'My work'],
  ['#/work/shows', undefined, undefined, 'Shows'],
  ['#/work/booking', 'Booking', undefined, undefined],
  ['#/work/exports', 'Exports', undefined, undefined],
  ['#/work/staff/gear', '', undefined, undefined],
  ['#/work/staff/routing', '', 'Booking routing', undefined],
])(
  'at %s the menu of tools names %j, the tabs end with %j, and %j is current',
  async (hash, tool, tab, destination) => {
    framed({ ...takeApart(hash), desk });
    const named = () => [
      find('.kx-work-tools-menu > summary').dataset.here,
      document.querySelector('.production-subnav > .tab-here')?.textContent,
      document.querySelector('.kx-work-quick > [aria-current]')?.textContent,
    ];
    await expect.poll(named).toEqual([tool, tab, destination]);
  },
);

test('Ctrl+K leads to the search, and is left to the browser on staff pages', () => {
  const press = () =>
    find('input').dispatchEvent(
      new KeyboardEvent('keydown', { key: 'K', ctrlKey: true, bubbles: true, cancelable: true }),
    );
  framed({ ...takeApart('#/admin'), desk });
  expect(press()).toBe(true);
  life.abort();
  framed(shows);
  const followed = vi.fn((event: Event) => event.preventDefault());
  find('[data-production-search-link]').addEventListener('click', followed);
  expect(press()).toBe(false);
  expect(followed).toHaveBeenCalledOnce();
});

test('links come and go with access', () => {
  const place = { ...takeApart('#/work/show/a b'), desk: { ...desk, canStart: false, vendorDeskTab: true } };
  const main = framed(place);
  syncCrewAccess(main, built(workspaceChrome({ ...place, desk })));
  expect(find('[data-vendor-desk-tab]')).toBeNull();
  expect(find('.production-create').getAttribute('href')).toBe('#/work/create/a%20b');
});

test.each([
  ['#/operations/s/booking', 403, []],
  ['#/work/show/s', 403, []],
  ['#/operations/s/booking', 503, ['Overview', 'Tasks']],
])('%s refused with %i has the tabs %j', async (hash, status, tabs) => {
  const { house, main, open } = madeUpShell({
    '/workspace/desk/show/s/navigation': refusal(status, 'Not for you.'),
  });
  open(openChromeRoom);
  const visit = { ...takeApart(hash), hash, actor: 'juno', query: new URLSearchParams() } as unknown as Visit;
  const page = Promise.reject(apiError('Not for you.', status));
  await Promise.allSettled(house.moment('composing', { visit, page }));
  fill(main, html`<section class="work-space"></section>`);
  house.moment('framing', { root: main, visit });
  const primary = main.querySelectorAll('.show-workspace-tabs > a');
  expect([...primary].map((tab) => tab.textContent)).toEqual(tabs);
});
