/*
 * Lays out cards of fixed heights in a grid 700px wide, then changes a card or the width and reads
 * the positions again. packedLayout packs at once when called, but later changes pass through a
 * ResizeObserver and an animation frame, so those checks wait.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../markup.ts';
import { packedLayout } from './packed-grid.ts';

test('a card that grows pushes down only those below it', async () => {
  const page = document.createElement('main');
  document.body.append(page);
  page.style.width = '700px';
  fill(
    page,
    html`<div class="feed-grid">${[40, 400, 60, 80].map((height) => html`<div style="height:${height}px"></div>`)}</div>`,
  );
  const grid = page.firstElementChild as HTMLElement;
  const [first, second, third, fourth] = [...grid.children] as HTMLElement[];
  packedLayout(grid);
  const lefts = () => [first, second, third, fourth].map((card) => card?.getBoundingClientRect().left);
  const before = lefts();
  const below = fourth?.getBoundingClientRect().top ?? 0;
  // With a gap of 12 the first two cards leave rows 53 and 413 free. The third card starts at 53
  // and the fourth at 53 + 72 = 125, both in the first column.
  expect(before[3]).toBe(before[0]);
  (first as HTMLElement).style.height = '900px';
  await vi.waitFor(() => expect(fourth?.getBoundingClientRect().top).toBeGreaterThan(below + 800));
  // Placed afresh, the third card would go to the second column, free from row 413 instead of 913.
  // The column stored at the first packing prevents that.
  expect(lefts()).toEqual(before);
});

test('cards of different heights are packed, follow their content and give up in one column', async () => {
  const page = document.createElement('main');
  document.body.append(page);
  page.style.width = '700px';
  fill(
    page,
    html`<div class="feed-grid">${[40, 400, 60].map((height) => html`<div style="height:${height}px"></div>`)}</div>`,
  );
  const grid = page.firstElementChild as HTMLElement;
  const [first, , third] = [...grid.children] as [HTMLElement, HTMLElement, HTMLElement];
  const layout = packedLayout(grid);
  const gap = () => third.getBoundingClientRect().top - first.getBoundingClientRect().bottom;
  expect(gap()).toBe(12);
  first.style.height = '200px';
  // The span is the height plus the gap: 200 + 12.
  await vi.waitFor(() => expect(first.style.gridRowEnd).toBe('span 212'));
  page.style.width = '300px';
  await vi.waitFor(() => expect(grid.className).toBe('feed-grid'));
  expect(first.style.gridRowEnd).toBe('');
  layout.destroy();
  page.style.width = '700px';
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  // The width has room for two columns again, but destroy has disconnected the observer, so the
  // class stays away.
  expect(grid.className).toBe('feed-grid');
});
