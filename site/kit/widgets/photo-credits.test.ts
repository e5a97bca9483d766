/*
 * Compares the credit line, as finished markup, for linked, plain, label-only and empty photos.
 */
import { expect, test } from 'vitest';
import { type CreditedPhoto, photoCreditsMarkup } from './photo-credits.ts';

// The slash in `v/1` must become `%2F`, or it would split the address.
test.each([
  [
    { venue: 'Anvil & Co', venueId: 'v/1' },
    '<a href="/community/#/venue/v%2F1" data-photo-credit-link>Anvil &amp; Co</a>',
  ],
  [{ band: 'Marrow', photographer: 'Ines' }, 'Marrow\u00a0• Ines'],
  [{ label: 'A full room' }, 'A full room'],
  [{}, ''],
] as [CreditedPhoto, string][])('the credits of %o', (photo, line) =>
  expect(photoCreditsMarkup(photo).toString()).toBe(line),
);
