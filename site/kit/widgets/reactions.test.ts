/*
 * Runs the reaction bars, their picker and the loading of counts in a real browser, with hand-made
 * summaries and answers that never leave the page. The tests share one main element: page draws
 * empty bars into it, server answers the counts route and notes how many items were asked for, and
 * the mounting functions fill the bars. The bars remembered from the last page live in the module,
 * not in main, so they outlast a test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ReactionKind, ReactionSummary } from '../../records/reaction-records.ts';
import { initPublicReactions } from '../../shows/shared/public-reactions.ts';
import type { Api } from '../answers.ts';
import { fill, html } from '../markup.ts';
import { mountPageReactions, mountReactions } from './reaction-bars.ts';
import { installReactionDismissal, reactionButtons, updateReactionBar } from './reactions.ts';

const main = document.createElement('main');
document.body.append(main);
// Empties main but leaves its data attributes, so a test that depends on the page name or the
// member sets it itself.
afterEach(() => {
  vi.restoreAllMocks();
  fill(main, html``);
});

/**
 * Gives the listed kinds a count of 3. The own choice adds nothing: summary('tired', 'dead') has
 * tired as choice with a count of 0.
 */
const summary = (mine: ReactionKind | null, ...kinds: ReactionKind[]): ReactionSummary => ({
  type: 'event',
  id: 's1',
  mine,
  counts: kinds.map((kind) => ({ kind, count: 3 })),
});
/**
 * The child selector leaves out the picker's buttons, whose parent is a span.
 */
const labels = () => [...main.querySelectorAll('div > [data-react]')].map((button) => button.ariaLabel);

test('a bar holds love and every face that somebody chose', () => {
  fill(main, html`<div>${reactionButtons(summary('tired', 'dead'))}</div>`);
  expect(labels()).toEqual(['Love <3', 'Dead (x.x) · 3']);
  // Tired has no count and so no button in the bar; the selected one found here is in the picker.
  expect(main.querySelector('.selected')?.ariaLabel).toBe('Tired (9_9)');
});

test('a reaction that was set plays its effect, one that was taken back does not', async () => {
  const bar = document.createElement('div');
  main.append(bar);
  // Picked is love but mine is null, as after taking love back: the focus is restored, but no
  // effect plays.
  updateReactionBar(bar, summary(null, 'love'), { picked: 'love', restoreFocus: true });
  expect(bar.querySelector('.reaction-effect')).toBeNull();
  expect(document.activeElement).toBe(bar.firstElementChild);
  updateReactionBar(bar, summary('love', 'love'), { picked: 'love' });
  expect(bar.querySelector('.reaction-picked > .reaction-effect')).not.toBeNull();
  // A timer ends the effect after 1000 ms even if no animation does, so 1500 ms is long enough.
  await vi.waitFor(() => expect(bar.querySelector('.reaction-effect, .reaction-picked')).toBeNull(), 1500);
});

test('the picker stays in sight of its trigger and leaves with Escape', async () => {
  installReactionDismissal();
  fill(
    main,
    html`<div class="reaction-bar" style="position: fixed; bottom: 2px; left: 50px">${reactionButtons(summary(null))}</div>`,
  );
  const trigger = main.querySelector('[data-reaction-trigger]') as HTMLElement;
  const options = main.querySelector('.reaction-options') as HTMLElement;
  await userEvent.click(trigger);
  expect(options.matches(':popover-open')).toBe(true);
  // With 2px left under the bar the picker goes above its trigger, at the gap of 5px.
  expect(options.getBoundingClientRect().bottom).toBeCloseTo(trigger.getBoundingClientRect().top - 5, 0);
  await userEvent.click(trigger);
  expect(options.matches(':popover-open')).toBe(false);
  trigger.focus();
  // Enter on a button gives a click with detail 0, which is what moves the focus into the picker.
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toBe(options.firstElementChild);
  await userEvent.keyboard('{Escape}');
  expect([options.matches(':popover-open'), document.activeElement]).toEqual([false, trigger]);
  expect(trigger.ariaExpanded).toBe('false');
});

test('a browser without popovers opens one picker at a time, and closes it beside itself', () => {
  const frame = document.createElement('iframe');
  main.append(frame);
  const old = frame.contentDocument as Document;
  // An own undefined property hides the inherited method. It must be set before the installation,
  // which looks for popovers once per document.
  Object.assign(old.body, { showPopover: undefined });
  installReactionDismissal(old);
  fill(old.body, html`${reactionButtons(summary(null))}${reactionButtons(summary(null))}<p>Elsewhere</p>`);
  const [first, second] = old.querySelectorAll<HTMLElement>('[data-reaction-trigger]');
  const open = () => [...old.querySelectorAll('[data-reaction-trigger]')].map(({ ariaExpanded }) => ariaExpanded);
  first?.click();
  expect(open()).toEqual(['true', 'false']);
  second?.click();
  expect(open()).toEqual(['false', 'true']);
  old.querySelector('p')?.click();
  expect(open()).toEqual(['false', 'false']);
});

const page = (count: number, name: string) => {
  main.dataset.page = name;
  fill(
    main,
    html`${Array.from({ length: count }, (_, at) => html`<p style="min-height: 400px"><span data-reaction-type="post" data-reaction-id="${at}"></span></p>`)}`,
  );
};
const server = () => {
  const asked: number[] = [];
  const api = async (route: string) => {
    // Splitting at "=" is safe because the items are encoded, so the first one is the only one.
    const items = JSON.parse(decodeURIComponent(route.split('=')[1] as string)) as { id: string }[];
    asked.push(items.length);
    return { items: items.map(({ id }) => ({ ...summary(null), id, unavailable: id === '1' })) };
  };
  return { asked, api: api as Api };
};

test('a short page asks for all counts at once, and items that take none stay empty', async () => {
  page(3, 'shows');
  const { asked, api } = server();
  await mountPageReactions(api, main);
  expect(asked).toEqual([3]);
  // Two children are the love button and the picker. Item 1 is marked unavailable by server, so
  // its bar is emptied.
  expect([...main.querySelectorAll('[data-reaction-type]')].map(({ childElementCount }) => childElementCount)).toEqual([
    2, 0, 2,
  ]);
});

test('counts stay in sight while their page is drawn again, but not for another member', async () => {
  const { api } = server();
  const buttons = () => main.querySelectorAll('[data-reaction-id="0"] > [data-react]').length;
  main.dataset.workspaceActor = 'juno';
  page(1, 'band');
  await mountPageReactions(api, main);
  page(1, 'band');
  // Not awaited, because the old counts are copied in before the first answer can arrive.
  const again = mountPageReactions(api, main);
  expect(buttons()).toBe(1);
  await again;
  main.dataset.workspaceActor = 'ines';
  page(1, 'band');
  void mountPageReactions(api, main);
  // The remembered bar is filed under "juno post:0", and "ines post:0" finds nothing.
  expect(buttons()).toBe(0);
});

test('a long page asks only for the cards near the window', async () => {
  page(60, 'shows');
  const { asked, api } = server();
  await mountPageReactions(api, main);
  // Mounting a long page resolves once the cards are observed, before a request is made.
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  expect(asked[0]).toBeLessThan(10);
  // Cleared in place, since api keeps adding to this same array.
  asked.length = 0;
  await mountReactions(api, main.querySelectorAll<HTMLElement>('[data-reaction-type]'));
  expect(asked).toEqual([25, 25, 10]);
});

test('the home page reads the session with the first pick, and tells a failure on the button', async () => {
  const calls: [string, RequestInit | undefined][] = [];
  const answers: Record<string, () => Response> = {
    '/session': () => Response.json({ csrf: 'token', user: { id: 'me' } }),
    '/react': () => new Response('', { status: 503 }),
  };
  vi.spyOn(window, 'fetch').mockImplementation(async (address, request) => {
    const route = String(address).replace('/api/community', '').split('?')[0] as string;
    calls.push([route, request]);
    // Counts are matched to bars by position, so the id "s1" in this answer does no harm.
    return answers[route]?.() ?? Response.json({ items: [summary(null)] });
  });
  page(1, 'home');
  await initPublicReactions(main);
  const love = main.querySelector<HTMLElement>('[data-react=love]') as HTMLElement;
  love.click();
  await vi.waitFor(() => expect(love.title).toBe('Could not save reaction. Try again.'));
  expect(calls.map(([route]) => route)).toEqual(['/reaction-counts', '/session', '/react']);
  expect(new Headers(calls[2]?.[1]?.headers).get('X-CSRF-Token')).toBe('token');
});
