/*
 * Renders rows and their parts into elements and compares the text a reader would see. One fixed
 * state and one base show feed the tests, which spread further facts over that show. Expected
 * strings therefore cover the helpers in show-rows.ts together with the formatting they import.
 */
import { expect, test } from 'vitest';
import type { Markup } from '../../kit/markup.ts';
import { built } from '../../kit/markup.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { followedBill, savedUpdateMarkup, showRows } from './show-rows.ts';

/**
 * Band b2 is followed but missing from the catalogue, and b3 is in the catalogue but not followed,
 * so a wrong source or filter shows up in the text.
 */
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
  // Four changes go in, and the price must not come out.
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

// In the second case one band has no id, so the whole lineup is set aside for the catalogue.
// Velvet disappears although followed, and Kites is known but not followed.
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

// Fifty times "word " is 250 characters; the cut at 180 leaves 36 words and their last blank
// before the ellipsis.
test.each([
  [false, `${'word '.repeat(36)}…`],
  [true, 'word word word word word… read more'],
])(
  'below its title a row (of saved shows: %s) says its facts and the beginning of its description',
  (compact, about) => {
    const listed = {
      ...show,
      venue: 'Anvil',
      doorsTime: '19:00',
      age: '21+',
      genres: ['Punk'],
      flyer: { src: '/f.png', alt: '', width: 2, height: 3 },
    };
    const row = built(showRows(state, [{ ...listed, description: 'word '.repeat(50) }], { compact }));
    const bill = row.querySelector('.event-bill')?.textContent?.replace(/\s+/g, ' ');
    expect(bill).toContain(`Anvil · Doors 7:00 PM · 21+ · Punk ${about}`);
    expect(row.querySelector('img') !== null).toBe(!compact);
    expect(row.querySelector('.event-actions')?.textContent).toBe('infoSaved ✓');
    const postponed = { ...listed, occurrence: { state: 'postponed' } } as CommunityEvent;
    expect(textOf(showRows(state, [postponed]))).toContain('Anvil · New date unconfirmed · 21+');
  },
);
