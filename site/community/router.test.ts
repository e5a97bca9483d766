/*
 * Runs the router in a browser with made-up routes and checks what ends up in `main`. Each call of
 * `open` makes a new state, registry and router, while `main`, `tabs` and `toast` are shared and
 * partly reset before each test. A visit goes through `at`, which sets the address and draws it.
 * Its answer is true for a drawn page, false for a failed one and undefined for one that a newer
 * visit overtook. Where the order of answers matters, a route hands its `resolve` to the test,
 * which decides when the page arrives.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../kit/answers.ts';
import { errorLine } from '../kit/forms/form-values.ts';
import { watchTyping } from '../kit/forms/typing.ts';
import { fill, html } from '../kit/markup.ts';
import { route } from '../kit/places.ts';
import type { Room, Route } from '../kit/room.ts';
import type { Session } from '../records/session-records.ts';
import { createCommunityNavigation } from './community-navigation.ts';
import { createRoomRegistry } from './room-registry.ts';
import { createRouter } from './router.ts';
import { createState } from './session-keeper.ts';

const main = document.createElement('main');
const tabs = document.createElement('nav');
fill(tabs, html`<a href="#/search">Scene</a><a href="#/me">My page</a>`);
const ines = { user: { id: 'ines', permissions: [] } } as unknown as Session;
const toast = vi.fn();

/**
 * Everything is in one room called `test`. `room` can give it steps and gates, and
 * `server.session` is what the server says about the session when the router asks again.
 */
const open = (routes: Route[], room: Partial<Room> = {}, server: { session?: Session } = {}) => {
  const state = createState();
  state.session = ines;
  // Stands for both ways of asking the server. Without a session in `server`, the member stays
  // signed in.
  const learnSession = async () => {
    state.session = server.session ?? state.session;
  };
  const router = createRouter({
    state,
    main,
    tabs,
    toast,
    registry: createRoomRegistry([{ name: 'test', routes, ...room }]),
    navigation: createCommunityNavigation(main, tabs),
    late: { forPage: async () => [], forMoment: async () => [] },
    header: () => {},
    communityReturn: () => '#/me',
    refresh: learnSession,
    checkSession: learnSession,
    catalog: { need: async () => {}, renew: async () => {}, isLight: () => false },
  });
  const at = (hash: string) => {
    // `replaceState` fires no `hashchange`, so the `render` below is the only one that a visit
    // starts.
    history.replaceState(null, '', hash);
    return router.render();
  };
  return { state, router, at };
};
const heading = () => main.querySelector('h1')?.textContent;

beforeEach(() => {
  // Appending the same element again only moves it, so there is never a second `main`.
  document.body.append(main);
  main.replaceChildren();
  watchTyping();
  toast.mockClear();
});

test('the newest navigation wins, however late the others answer', async () => {
  let arrive = () => {};
  const { at } = open([
    { path: 'slow', draw: () => new Promise((resolve) => (arrive = () => resolve(html`<h1>Slow</h1>`))) },
    { path: 'quick', draw: () => html`<h1>Quick</h1>` },
  ]);
  const slow = at('#/slow');
  // `arrive` does nothing until the slow route has been asked to draw, so the test waits until its
  // loading layout shows.
  await vi.waitFor(() => expect(main.querySelector('[data-loading-layout="rows"]')).not.toBeNull());
  expect(await at('#/quick')).toBe(true);
  // The slow page is ready only now, after the quick one was drawn. Its visit must end without
  // touching the page or its busy mark.
  arrive();
  expect(await slow).toBeUndefined();
  expect([heading(), main.getAttribute('aria-busy')]).toEqual(['Quick', 'false']);
});

test('the closest route is drawn; an address that names none says so', async () => {
  const { at } = open([
    { path: 'work/staff', draw: () => html`<h1>Staff</h1>` },
    route({ path: 'work/staff/:tool', draw: ({ params }) => html`<h1>${params.tool}</h1>` }),
    { path: 'work/staff/vendors', draw: () => html`<h1>Vendors</h1>` },
  ]);
  // The query does not count. `vendors/5` has a segment too many, yet goes to the route that
  // spells out `vendors`, not to `:tool`, although that one is listed earlier. `a%20b%25` is
  // decoded to `a b%`, while `50%` is no valid encoding and stays as it is.
  for (const [hash, title] of [
    ['#/work/staff?x=1', 'Staff'],
    ['#/work/staff/vendors/5', 'Vendors'],
    ['#/work/staff/a%20b%25', 'a b%'],
    ['#/work/staff/50%', '50%'],
  ] as const) {
    await at(hash);
    expect(heading()).toBe(title);
  }
  await at('#/nowhere');
  expect(main.textContent).toContain('Page not found');
});

test('a redraw that the old page asked for takes nothing from the page to come', async () => {
  let answer = (_: Promise<unknown>) => {};
  const { at, router } = open([
    { path: 'old', draw: () => html`<h1>Old</h1>` },
    {
      path: 'next',
      async draw() {
        await new Promise((resolve) => (answer = resolve));
        return html`<h1>Next</h1>`;
      },
    },
  ]);
  // Leaves the old page and asks for a redraw while the next one is still loading. Both promises
  // come back unsettled, inside an object, as an async function would otherwise wait for them.
  const leave = async () => {
    await at('#/old');
    history.replaceState(null, '', '#/next');
    const arrived = router.arrive().then(heading);
    await vi.waitFor(() => expect(main.querySelector('[data-loading-layout]')).not.toBeNull());
    // Each draw puts its own `resolve` into `answer`, so the one of the first draw has to be kept
    // before the redraw replaces it.
    const first = answer;
    const redrawn = router.render({ again: 'read' });
    await vi.waitFor(() => expect(answer).not.toBe(first));
    // Answers the draw that was overtaken. `arrived` must not settle with this, but wait for the
    // redraw.
    first(Promise.resolve());
    return { arrived, redrawn };
  };
  // Whoever waits to scroll to a place on the page also waits for the page.
  const { arrived } = await leave();
  answer(Promise.resolve());
  expect(await arrived).toBe('Next');
  // There is no page on the screen that could be kept.
  const { redrawn } = await leave();
  // A promise resolved with a rejected one rejects as well, so the `await` in `draw` throws the
  // 503.
  answer(Promise.reject(apiError('The server sleeps.', 503)));
  expect(await redrawn).toBe(false);
  expect(heading()).toBe('Page unavailable');
});

test('a redraw keeps half-typed forms and what they were refused for, also when it fails', async () => {
  let fails = false;
  const { at } = open([
    {
      path: 'edit',
      draw: () => {
        if (fails) throw apiError('The server sleeps.', 503);
        return html`<h1>Edit</h1><form id="profile-form"><textarea name="bio">old</textarea></form>`;
      },
    },
  ]);
  await at('#/edit');
  // Looks the field up anew each time, as a redraw may put another element in its place.
  const bio = () => main.querySelector('textarea') as HTMLTextAreaElement;
  await userEvent.fill(bio(), 'half a thought');
  // The message is written by hand, as if the form had been refused. The route never draws it, so
  // it can only be there later if the redraw carried it over.
  errorLine(bio().form as HTMLFormElement).textContent = 'Write a whole one.';
  await at('#/edit');
  expect(bio().value).toBe('half a thought');
  expect(main.querySelector('.form-error')?.textContent).toBe('Write a whole one.');
  fails = true;
  // The old page stays on the screen when its redraw fails. The failure shows as a toast instead
  // of a notice in place of the page.
  expect(await at('#/edit')).toBe(false);
  expect(bio().value).toBe('half a thought');
  expect(toast).toHaveBeenCalledWith('The server sleeps. Try again.');
});

test.each([
  ['#/lost', 403, 'Page unavailable', false],
  ['#/lost', 503, 'Page unavailable', true],
  ['#/work/lost', 403, 'Access required', false],
  ['#/work/lost', 404, 'Tool unavailable', false],
  ['#/work/lost', undefined, 'Tool unavailable', true],
])('%s refused with %s reads “%s”', async (hash, status, title, retry) => {
  const draw = () => {
    throw apiError('Not for you.', status);
  };
  const { at } = open([
    { path: 'lost', draw },
    { path: 'work/lost', draw },
  ]);
  // Nothing was drawn before, so the notice takes the whole page. Only 503 and a failure without a
  // status offer another try.
  expect(await at(hash)).toBe(false);
  expect(heading()).toBe(title);
  expect(main.textContent).toContain('Not for you.');
  // The link back stays under the message, although a section tab leads to the same page.
  expect(main.querySelector('.kx-route-notice .actions a:last-of-type')?.textContent).toMatch(
    /^Back to (Search|Community)$/,
  );
  expect(Boolean(main.querySelector('[data-action="page-retry"]'))).toBe(retry);
});

test('a lost record is followed to the one that took its place, and gates stand before members’ pages alone', async () => {
  const gate = vi.fn(() => undefined);
  const { at } = open(
    [
      route({
        path: 'event/:show',
        draw: ({ params }) => {
          if (params.show === 'old') throw apiError('Merged.', 404);
          return html`<h1>${params.show}</h1>`;
        },
      }),
      { path: 'help', for: 'everyone', draw: () => html`<h1>Help</h1>` },
    ],
    {
      steps: [
        { at: 'missing', place: 1, name: 'merged', run: async ({ hash }) => hash === '#/event/old' && '#/event/new' },
      ],
      gates: [{ place: 1, page: 'entry', ask: gate, failed: () => html`` }],
    },
  );
  // The draw throws a 404, the `missing` step answers with `#/event/new`, and the router goes
  // there. For other addresses the step answers false, which leads nowhere.
  await at('#/event/old');
  expect([location.hash, heading()]).toEqual(['#/event/new', 'new']);
  // The visits to the event may have asked the gate, so their calls are forgotten before the page
  // for everyone is opened.
  gate.mockClear();
  await at('#/help');
  expect(gate).not.toHaveBeenCalled();
});

test.each([401, 403])('whose session ended elsewhere gets the page as a visitor does, after a %i', async (status) => {
  const routes: Route[] = [
    {
      path: 'me',
      draw: () => {
        throw apiError('Sign in to continue.', status);
      },
    },
    { path: 'me', for: 'guests', draw: () => html`<h1>Join</h1>` },
  ];
  // With this gate, the refusal comes from the question before the page and not from its `draw`.
  // It must lead to the guests' page too, not to what `failed` draws.
  const ask = () => Promise.reject(apiError('Sign in to continue.', 401));
  const gates = [{ place: 1, page: 'entry', ask, failed: () => html`<h1>Question unavailable</h1>` }];
  for (const more of [{}, { gates }]) {
    await open(routes, more, { session: {} }).at('#/me');
    expect(heading()).toBe('Join');
  }
  // A refusal for another reason than the session is shown.
  await open(routes).at('#/me');
  expect(heading()).toBe('Page unavailable');
});

test('another room adds to a page and waits in its own way', async () => {
  let arrive = () => {};
  const waiting = vi.fn(() => true);
  const { at } = open(
    [{ path: 'series', draw: () => new Promise((resolve) => (arrive = () => resolve(html`<h1>Series</h1>`))) }],
    {
      steps: [
        { at: 'waiting', place: 1, name: 'book', run: waiting },
        { at: 'composing', place: 1, name: 'other pages', run: () => undefined },
        {
          at: 'composing',
          place: 2,
          name: 'links',
          run: async ({ page }) => html`${await page}<a href="#/prompts">Prompts</a>`,
        },
      ],
    },
  );
  const drawn = at('#/series');
  await vi.waitFor(() => expect(waiting).toHaveBeenCalled());
  // The `waiting` step returned true, which tells the router to leave out its own loading layout.
  expect(main.querySelector('[data-loading-layout]')).toBeNull();
  arrive();
  await drawn;
  // The first `composing` step returns undefined and so leaves the page as it is. The second gets
  // the page as a promise and puts its link behind it.
  expect(main.textContent).toBe('SeriesPrompts');
});

test('a confirming tick outlives a redraw only while the page says the same', async () => {
  let fee = 60;
  const draw = () => html`<h1>Fee ${fee}</h1><form id="terms"><input type="checkbox" name="confirm"></form>`;
  const { at } = open([{ path: 'terms', draw }]);
  const tick = () => main.querySelector('input') as HTMLInputElement;
  await at('#/terms');
  await userEvent.click(tick());
  await at('#/terms');
  expect(tick().checked).toBe(true);
  // `draw` reads the fee each time, so the next redraw says 40 where the member had agreed to 60.
  // The tick must not pass over to the new terms.
  fee = 40;
  await at('#/terms');
  expect(tick().checked).toBe(false);
});
