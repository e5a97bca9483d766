/*
 * Checks on plain numbers, with no page drawn, how far and which way `wayClear` scrolls.
 */
import { expect, test } from 'vitest';
import { wayClear } from './rest-clear.ts';

const rows = (first: number) =>
  Array.from({ length: 12 }, (_, at) => ({ top: first + 50 * at, bottom: first + 50 * at + 36 }));

test('the page rests where the header cuts no control, by the shortest way', () => {
  // With the header's edge at 100, a control from 70 to 106 is hidden whole after 6; going back
  // takes 18, until 24 show.
  const cases: [Parameters<typeof wayClear>[0], number][] = [
    [rows(100), 0],
    [[{ top: 90, bottom: 120 }], -4],
    [[{ top: 70, bottom: 106 }], 6],
    [[{ top: 60, bottom: 400 }], 0],
    [[{ top: -4, bottom: 32 }], -4],
    [Array.from({ length: 400 }, (_, at) => ({ top: at - 200, bottom: at - 190 })), 0],
  ];
  for (const [spans, way] of cases) expect(wayClear(spans, 100)).toBe(way);
  // At its end the page can only go back.
  expect(wayClear([{ top: 70, bottom: 106 }], 100, 3)).toBe(-18);
});
