/*
 * Pins down how schedule text becomes rows of title and offset, and which lines make the whole
 * text fail.
 */
import { expect, test } from 'vitest';
import { templateRows } from './template-lines.ts';

test('only the first bar divides, no offset is the show day, and blank lines go', () => {
  expect(templateRows(' -21 | Post | pin \r\n  \n| Doors')).toEqual([
    ['Post | pin', -21],
    ['Doors', 0],
  ]);
});

// The third case has a typographic minus, which Number turns into NaN.
test.each(['Announce', '7', '−21 | Announce', 'soon | Announce'])('“%s” is refused', (line) => {
  expect(() => templateRows(`-1 | Fine\n${line}`)).toThrow('Use day offset | task title on each line.');
});
