/*
 * Checks which announcement a save gets, by the show's listing mode and the submitted fields.
 */
import { expect, test } from 'vitest';
import type { GuidedView } from '../../records/production-records.ts';
import { publishingWords } from './publishing-words.ts';

/**
 * Holds only the fields that `publishingWords` reads, hence the cast. The lineup is filled in but
 * not confirmed, and there is no flyer.
 */
const view = (mode: string) =>
  ({
    project: { data: { checks: { lineup: 'waiting' } } },
    guide: {
      homepageTicket: { eligible: true, mode },
      sheetFacts: { venueId: 'kiln', doorsTime: '19:00', startTime: '20:00', lineup: 'Marrow', description: 'Loud.' },
    },
  }) as unknown as GuidedView;

const form = (fields: Record<string, string>) => {
  const data = new FormData();
  for (const [name, value] of Object.entries(fields)) data.set(name, value);
  return data;
};

// In the first case the emptied `age` counts as missing, while doors and venue, absent from the
// form, come from the saved facts.
test.each([
  [
    'private',
    { url: 'https://buytickets.at/x', age: '', price: '$9' },
    /public at once, still without: ages, flyer, a confirmed/,
  ],
  ['private', { url: ' ', sneakPeek: 'on' }, /Sneak Peek/],
  ['teaser', { url: '', sneakPeek: 'on' }, /^$/],
  ['listing', { url: 'https://buytickets.at/x' }, /^$/],
])('a save of a show that is %s with %o', (mode, fields, said) =>
  expect(publishingWords(view(mode), form({ age: '18+', price: '', ...fields }))).toMatch(said),
);
