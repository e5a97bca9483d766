/*
 * Tests the page's parts in a real browser. Some tests query built markup or call a helper
 * directly; the others draw through `show` with the look's stylesheet loaded, then measure boxes,
 * colours and focus. The body is emptied after each test, so drawings never meet those of another
 * test.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { built, fill, html, type Markup } from './markup.ts';
import { pageOf, pager } from './parts/pager.ts';
import {
  amount,
  button,
  facts,
  fold,
  moreMenu,
  recordList,
  recordRow,
  stamp,
  table,
  toneOf,
  workSpace,
} from './parts.ts';
import '../look/look.css';

/**
 * Each call adds another container, so several drawings can stand at once; query the returned
 * element to keep them apart.
 */
const show = (markup: Markup, width = '60rem'): HTMLElement => {
  const place = document.body.appendChild(document.createElement('div'));
  place.style.width = width;
  fill(place, markup);
  return place;
};
afterEach(() => document.body.replaceChildren());

/**
 * An array, because a NodeList has no `map`; it is empty where nothing matches, as for a pager
 * without links.
 */
const all = (root: ParentNode, hook: string) => [...root.querySelectorAll<HTMLElement>(hook)];

// Links come in the order back, then on. From offset 20 a step of 50 back stops at 0, not -30. A
// given `page` of 2 outweighs the 99 in the address, so back leads to 1.
test.each<[string, Parameters<typeof pager>[0], string[]]>([
  ['alone', { hash: '#/a', more: false }, []],
  ['first', { hash: '#/a?q=x%26y', more: true }, ['#/a?q=x%26y&page=2']],
  ['last', { hash: '#/a?page=3&tag=a&tag=b', more: false }, ['#/a?page=2&tag=a&tag=b']],
  [
    'beside another',
    { hash: '#/a?page=4&past=1', key: 'past', first: 0, more: true },
    ['#/a?page=4&past=0', '#/a?page=4&past=2'],
  ],
  ['by offset', { hash: '#/a?from=20', key: 'from', first: 0, step: 50, more: false }, ['#/a?from=0']],
  ['as the server counts', { hash: '#/a?page=99', page: 2, more: false }, ['#/a?page=1']],
])('the pager keeps the query: %s', (_, paging, links) => {
  // The attribute is read because the `href` property would give the full resolved address.
  expect(all(built(pager(paging)), 'a').map((link) => link.getAttribute('href'))).toEqual(links);
});

test('an address that names no possible page asks for the first', () => {
  // `1e9` is a whole number to `Number`, yet it must give 1 as well.
  expect(['0', '-2', '1.5', 'x', '1e9', '7'].map((asked) => pageOf(`#/a?page=${asked}`))).toEqual([1, 1, 1, 1, 1, 7]);
});

test('a state has its tone however it is written, and an unknown one is quiet', () => {
  // Every plain object inherits `constructor`, so a bare lookup by name would find a function
  // instead of no tone.
  expect(['In progress', 'no-show', 'expired', 'constructor'].map(toneOf)).toEqual([
    'waiting',
    'stopped',
    'quiet',
    'quiet',
  ]);
  const stamps = show(html`${['done', 'sent', 'due', 'failed', 'void'].map((state) => stamp(state))}`);
  // If two of the five states shared a colour, the set would shrink to 4.
  expect(new Set(all(stamps, '.stamp').map((drawn) => getComputedStyle(drawn).color)).size).toBe(5);
});

test('nought is a fact; nothing is none', () => {
  // 0 is as falsy as the other values, so a plain truth check would lose `Sold`.
  const drawn = built(facts([['Sold', 0], ['Held', ''], ['Left', null], false]));
  expect(all(drawn, 'dt').map(({ textContent }) => textContent)).toEqual(['Sold']);
});

test('rows are low and their amounts line up; in a narrow place nothing sticks out', async () => {
  // The window stays this wide throughout, so the narrow cases depend on the container's width
  // alone.
  await page.viewport(1280, 800);
  // The rows differ in second line, buttons and length of amount, so equal right edges cannot come
  // from equal content.
  const desk = (title: string) =>
    workSpace([
      recordList([
        recordRow({
          title,
          line: 'Mara V.',
          due: amount(5),
          stamp: stamp('changes_requested'),
          actions: button('Open'),
        }),
        recordRow({ title, due: amount(-123_456), stamp: stamp('paid') }),
      ]),
      table({
        label: 'Costs',
        rows: [title],
        columns: [
          { label: 'What', cell: (what) => what },
          { label: 'Who', cell: (who) => who },
          { label: 'Amount', kind: 'number', cell: () => amount(100) },
        ],
      }),
    ]);
  const wide = show(desk('Poster run'));
  for (const row of all(wide, '.record-row, tbody tr')) expect(row.offsetHeight).toBeLessThanOrEqual(50);
  expect(new Set(all(wide, '.record-due').map((due) => due.getBoundingClientRect().right)).size).toBe(1);
  for (const width of ['20rem', '40rem']) {
    // Ninety letters without a space offer no ordinary place to break the line.
    const narrow = show(desk('W'.repeat(90)), width);
    expect(narrow.scrollWidth).toBe(narrow.clientWidth);
  }
});

test('a menu closes on a choice, on a press or a Tab elsewhere, and on Escape', async () => {
  const place = show(html`<p>Elsewhere</p>${moreMenu('More', button('Print'))}<input>`);
  const [menu, summary] = all(place, 'details, summary') as [HTMLDetailsElement, HTMLElement];
  // Wrapped in functions, so that each click waits until the loop has opened the menu.
  const clicks = ['button', 'p'].map((hook) => () => userEvent.click(place.querySelector(hook) as Element));
  // The first Tab goes from the summary to the button inside, the second to the input outside.
  for (const leave of [...clicks, () => userEvent.keyboard('{Tab}{Tab}'), () => userEvent.keyboard('{Escape}')]) {
    await userEvent.click(summary);
    expect(menu.open).toBe(true);
    await leave();
    expect(menu.open).toBe(false);
  }
  // Escape came last in the loop, so this is the focus it leaves behind.
  expect(document.activeElement).toBe(summary);
});

test.each(['60rem', '20rem'])('a row’s buttons and its fold do not cover each other at %s', (width) => {
  const row = recordRow({ title: 'Load-in', actions: button('Done'), more: fold('Correct this', 'A form') });
  const place = show(recordList([row]), width);
  const box = (hook: string) => (place.querySelector(hook) as Element).getBoundingClientRect();
  expect(box('.fold').top).toBeGreaterThanOrEqual(box('.record-actions').bottom);
});

test('in a row that leads on as a whole, a button and a box can still be pressed', () => {
  const box = html`<label class="checkbox-line"><input type="checkbox">Done</label>`;
  const place = show(recordList([recordRow({ title: 'Load-in', href: '#/x', actions: [button('Print'), box] })]));
  for (const control of all(place, 'button, input')) {
    // `elementFromPoint` counts from the window's corner and finds nothing outside the window, so
    // scroll first and measure afterwards.
    control.scrollIntoView({ block: 'center' });
    const { left, top } = control.getBoundingClientRect();
    // The topmost element is returned, so a link lying over the control would be found in its
    // place.
    expect(document.elementFromPoint(left + 5, top + 5)).toBe(control);
  }
});
