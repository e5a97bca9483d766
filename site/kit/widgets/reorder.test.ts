/*
 * Checks the three ways to move a card: the browser's own dragging, a long press with a finger,
 * and the step buttons. Three cards, a, b and c, are drawn from order; a move goes through the
 * cards object, which changes order and redraws, so the tests can read the result from order or
 * from the page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { bindReorder, moved, type Reorder, stepCard } from './reorder.ts';

let order: string[];
let stop: () => void;
const list = document.createElement('div');
const draw = () =>
  fill(
    list,
    html`${order.map(
      (id, at) =>
        html`<div draggable="true" id="${id}" style="display:inline-block;width:100px;height:80px"><button ${at === 0 && html`disabled`}>←</button><button ${at === 2 && html`disabled`}>→</button></div>`,
    )}`,
  );
const cards: Reorder = {
  card: '[draggable]',
  idOf: ({ id }) => id,
  // Draws before it returns, because stepCard looks for the new button right afterwards to focus
  // it.
  move(id, target, after) {
    order = moved(order, id, target, after);
    draw();
  },
};
const card = (id: string) => document.getElementById(id) as HTMLElement;

beforeEach(() => {
  order = ['a', 'b', 'c'];
  document.body.replaceChildren(list);
  draw();
  stop = bindReorder(list, cards);
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

// Cards are 100px wide, so 80 lies past the middle and drops after c, while 20 drops before it.
test.each([
  [80, 'bca'],
  [20, 'bac'],
])('a card dropped %i px into the last one', async (x, result) => {
  // The press at 60px down is meant to miss the buttons, as a drag that starts on a control is
  // refused.
  await userEvent.dragAndDrop(card('a'), card('c'), { sourcePosition: { x: 50, y: 60 }, targetPosition: { x, y: 60 } });
  expect(order.join('')).toBe(result);
  expect(list.querySelector('.dragging, [data-drop-side]')).toBeNull();
});

test.each([
  ['held long enough', 260, 0, 'bca'],
  ['lifted too early', 259, 0, 'abc'],
  ['moved to scroll', 260, 11, 'abc'],
])('a finger that is %s', (_, wait, travel, result) => {
  vi.useFakeTimers();
  const touch = (type: string, id: string, x: number) => {
    const { left, top } = card(id).getBoundingClientRect();
    const at = { clientX: left + x, clientY: top + 60 };
    card('a').dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch', ...at }));
  };
  touch('pointerdown', 'a', 50);
  touch('pointermove', 'a', 50 + travel);
  vi.advanceTimersByTime(wait);
  const scrolls = card('a').dispatchEvent(new Event('touchmove', { bubbles: true, cancelable: true }));
  touch('pointerup', 'c', 80);
  // dispatchEvent returns false when the touchmove was cancelled, which happens only while a card
  // is lifted.
  expect([order.join(''), scrolls]).toEqual([result, result === 'abc']);
});

test('the focus follows a card that buttons move, and stays on it at the end of the list', () => {
  const forward = () => card('a').lastElementChild as HTMLElement;
  stepCard(forward(), 1, cards);
  expect(document.activeElement).toBe(forward());
  stepCard(forward(), 1, cards);
  // At the end "→" is disabled, so the focus falls to "←".
  expect([order.join(''), document.activeElement]).toEqual(['bca', card('a').firstElementChild]);
});
