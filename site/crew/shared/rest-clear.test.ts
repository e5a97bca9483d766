/*
 * Checks the distance calculation on bare numbers, then the listeners on a laid-out page that
 * really scrolls. The second test is one continuous run: the listeners keep their state between
 * steps, so each expectation depends on the scrolls, presses and pointer moves before it.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../../kit/markup.ts';
import { restAfterJumps, wayClear } from './rest-clear.ts';

const rows = (first: number) =>
  Array.from({ length: 12 }, (_, at) => ({ top: first + 50 * at, bottom: first + 50 * at + 36 }));

test('the page rests where the header cuts no control, by the shortest way', () => {
  // Under a header of 100, a control from 90 to 120 moves down 4, so that 24 pixels show, and one
  // from 70 to 106 moves up 6 and is hidden. The last case has a cut control at every distance,
  // hence 0.
  const cases: [Parameters<typeof wayClear>[0], number][] = [
    [rows(100), 0],
    [[{ top: 90, bottom: 120 }], -4],
    [[{ top: 70, bottom: 106 }], 6],
    [[{ top: 60, bottom: 400 }], 0],
    [[{ top: -4, bottom: 32 }], -4],
    [Array.from({ length: 400 }, (_, at) => ({ top: at - 200, bottom: at - 190 })), 0],
  ];
  for (const [spans, way] of cases) expect(wayClear(spans, 100)).toBe(way);
  // At the end of the page, it can only scroll back.
  expect(wayClear([{ top: 70, bottom: 106 }], 100, 3)).toBe(-18);
});

test('a page that jumped moves clear of its header, one that was scrolled by hand stays', async () => {
  fill(
    document.body,
    html`<main>
      <header class="production-sticky" style="position: sticky; top: 0; height: 100px"></header>
      <button style="position: absolute; top: 1000px; height: 40px">Save</button>
      <details>
        <summary style="position: absolute; top: 2000px">More</summary>
        <button style="position: absolute; top: 2030px; height: 40px">Drop</button>
      </details>
      <p style="height: 5000px"></p>
    </main>`,
  );
  const save = document.querySelector('button') as HTMLElement;
  const point = (at: Element) => at.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }));
  const goTo = async (top: number, before = () => {}) => {
    // Listens before it scrolls, so that the end of the scroll cannot be missed.
    const ended = new Promise((resolve) => addEventListener('scrollend', resolve, { once: true }));
    scrollTo(0, top);
    before();
    await ended;
    await new Promise(requestAnimationFrame);
    return scrollY;
  };
  restAfterJumps();

  expect(await goTo(920)).toBe(916);
  await goTo(0);
  // The pointer has moved to a button, which may be pressed at any moment.
  expect(await goTo(920, () => point(save))).toBe(920);
  point(document.body);
  await expect.poll(() => scrollY).toBe(916);

  const fold = document.querySelector('details') as HTMLDetailsElement;
  const toggle = async () => {
    const toggled = new Promise((resolve) => fold.addEventListener('toggle', resolve, { once: true }));
    fold.open = !fold.open;
    await toggled;
    await new Promise(requestAnimationFrame);
    return scrollY;
  };
  // The closed fold's summary is wholly hidden here. Once open, its button spans 80 to 120 and is
  // cut, but the press holds the page until the pointer moves away.
  expect(await goTo(1950)).toBe(1950);
  fold.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(await toggle()).toBe(1950);
  await toggle();
  point(document.body);
  expect(await toggle()).toBe(1946);

  dispatchEvent(new WheelEvent('wheel'));
  await goTo(0);
  expect(await goTo(920)).toBe(920);
  point(document.body);
  // The click records 920 as the resting place, so the move to 925 is too short to count as a
  // jump.
  save.click();
  expect(await goTo(925)).toBe(925);
});
