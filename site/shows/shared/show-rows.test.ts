import { expect, test } from 'vitest';
import type { Markup } from '../../kit/markup.ts';
import { built } from '../../kit/markup.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { followedBill, savedUpdateMarkup, showRows } from './show-rows.ts';

const state = {
  saved: new Set(['s1']),
  following: new Set(['artist:b2', 'artist:b1']),
  catalogue: {
    artists: [
      { id: 'b1', name: 'Marrow' },
      { id: 'b3', name: 'Kites' },
    ],
  },
} as never;
const textOf = (markup: Markup) => built(markup).textContent?.replace(/\s+/g, ' ').trim();
const show: CommunityEvent = { id: 's1', title: 'Low Tide', date: '2026-05-08' };

test('a saved show tells its first three changes, in times people read', () => {
  const updateDetails = [
    { key: 'time', label: 'Start', before: '19:00', after: '20:00' },
    { key: 'venue', label: 'Venue', before: '', after: 'Anvil' },
    { key: 'age', label: 'Age', before: '18+', after: '' },
    { key: 'price', label: 'Price', before: '', after: '$5' },
  ];
  const news = { unreadUpdate: true, updateDetails };
  expect(textOf(savedUpdateMarkup(news))).toBe('Start · 7:00 PM → 8:00 PMVenue · Updated · AnvilAge · 18+ → Removed');
  expect(textOf(savedUpdateMarkup({ updateDetails }))).toBe('');
  expect(textOf(showRows(state, [{ ...show, ...news }], { compact: true }))).toContain('Venue · Updated');
});

test.each([
  [
    [
      { id: 'b1', name: 'Marrow' },
      { id: 'b2', name: 'Velvet' },
    ],
    'u follow Marrow, Velvet',
  ],
  [[{ name: 'Somebody' }, { id: 'b2', name: 'Velvet' }], 'u follow Marrow'],
])('the followed bands of the bill %o', (lineup, line) =>
  expect(textOf(followedBill(state, { lineup, artistIds: ['b1', 'b3'] }))).toBe(line),
);

test('a saved show says who plays, where and when, and what it takes to get in', () => {
  const row = built(
    showRows(state, [
      {
        ...show,
        lineup: [{ name: 'Marrow' }, { name: 'Kites' }],
        venue: 'Anvil',
        location: { neighborhood: 'Gasworks' },
        doorsTime: '19:00',
        age: '21+',
        price: '$10',
      },
    ]),
  );
  const words = (place: string) => row.querySelector(place)?.textContent;
  expect(words('.muted')).toBe('Marrow / Kites');
  expect(words('.show-facts p')).toBe('Anvil · Gasworks');
  expect(words('.show-times')).toBe('Doors 7:00 PM');
  expect(words('.show-door span')).toBe('21+ · $10.00 · fees unconfirmed');
  expect(words('[data-action=save]')).toBe('Saved ✓');
});
