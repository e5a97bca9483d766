/*
 * Draws small pieces of markup into one shared main element, triggers a change and counts the
 * animations that run below it. The element has to be in the document, as positions and animations
 * are read from the browser. Mocks are restored after each test, so that a faked motion preference
 * does not reach the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { rollCount } from '../../posts/feed/roll-count.ts';
import { fill, html } from '../markup.ts';
import { setActionLabel } from './action-label.ts';
import { moveTabIndicator } from './motion.ts';

const page = document.createElement('main');
const find = (selector: string) => page.querySelector(selector) as HTMLElement;
const moving = () => page.getAnimations({ subtree: true }).length;

beforeEach(() => document.body.append(page));
afterEach(() => vi.restoreAllMocks());

/**
 * motionAllowed asks matchMedia anew on each call, so faking the answer here works although the
 * module is already loaded.
 */
const preferNoMotion = () => vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);

test('a count rolls only between two numbers of things', async () => {
  fill(page, html`<b></b>`);
  const count = find('b');
  // The rows build on each other: the empty element to 0 and 0 to 3 do not roll, 3 to 4 does. The
  // repeated 4 still finds the outgoing number, and going to 0 leaves none.
  for (const [next, rolls] of [
    [0, false],
    [3, false],
    [4, true],
    [4, true],
    [0, false],
  ] as const) {
    rollCount(count, next);
    expect(count.firstElementChild?.textContent).toBe(String(next));
    expect(Boolean(count.querySelector('.kx-count-outgoing')), `to ${next}`).toBe(rolls);
  }
  rollCount(count, 7);
  rollCount(count, 8);
  await vi.waitFor(() => expect(count.textContent).toBe('8'));
});

test('the plate slides from the old tab to the new one', () => {
  const draw = (tab: string) =>
    fill(
      page,
      html`<nav id="community-nav">${['shows', 'feed'].map((key) => html`<a href="#/${key}"${key === tab && html` class="active" aria-current="page"`}><svg></svg>${key}</a>`)}</nav>`,
    );
  draw('shows');
  moveTabIndicator(page, undefined);
  const before = find('.kx-nav-plate').getBoundingClientRect();
  expect([before.width > 0, moving()]).toEqual([true, 0]);
  draw('feed');
  moveTabIndicator(page, before);
  // Read at once, the plate is still at its first keyframe, which moves it back by the distance
  // between the tabs. The comparison allows half a pixel.
  expect(find('.kx-nav-plate').getBoundingClientRect().left).toBeCloseTo(before.left, 0);
  // One animation is the sliding plate, the other the stroke of the icon in the new tab.
  expect(moving()).toBe(2);
});

test('only the pressed button plays', () => {
  fill(page, html`<button type="button" data-action="save"></button>`);
  setActionLabel(find('button'), 'Saved', true);
  expect([find('button').textContent, moving()]).toEqual(['Saved ✓', 0]);
  setActionLabel(find('button'), 'Saved', true, true);
  expect(find('.kx-action-check').getAnimations()).toHaveLength(1);
});

test('nothing moves for people who want no motion', () => {
  preferNoMotion();
  fill(page, html`<b data-count="3">3</b><button type="button" data-action="save"></button>`);
  rollCount(find('b'), 4);
  setActionLabel(find('button'), 'Saved', true, true);
  expect([find('b').textContent, find('button').textContent, moving()]).toEqual(['4', 'Saved ✓', 0]);
});
