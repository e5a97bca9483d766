/*
 * Passes listings to `admissionPrice` and compares the price that comes out. The rows cover the
 * structured `admission` first, including invalid ones that fall back to the older fields, and
 * then listings that have only those older fields.
 */
import { expect, test } from 'vitest';
import type { PriceInfo, PublicShow } from '../../records/show-records.ts';
import { admissionPrice } from './show-price.ts';

/**
 * Free entry is always reported in USD, even for a listing in EUR. In the range upside down, 20 is
 * taken as the lower end and 10 as the upper, so the listing is refused and `$15` gives the price.
 * An `unknown` listing is a valid answer, so its `$5` is never read.
 */
const listings: [string, Pick<PublicShow, 'admission' | 'price' | 'priceType'>, Partial<PriceInfo>][] = [
  [
    'fixed at nothing is free',
    { admission: { type: 'fixed', amount: 0, currency: 'EUR' } },
    { type: 'free', label: 'Free entry', min: 0, cap: 0, currency: 'USD' },
  ],
  [
    'a starting price leaves the top open',
    { admission: { type: 'from', amount: 12, currency: 'USD', feesIncluded: false } },
    { label: 'From $12.00 + fees', min: 12, cap: null },
  ],
  [
    'a range',
    { admission: { type: 'range', min: 8, max: 15, currency: 'USD', feesIncluded: true } },
    { label: '$8.00–$15.00 · fees included', min: 8, cap: 15 },
  ],
  [
    'unsaid fees are unconfirmed',
    { admission: { type: 'fixed', amount: 18, currency: 'EUR' } },
    { label: '€18.00 · fees unconfirmed', cap: 18, currency: 'EUR' },
  ],
  [
    'a range upside down gives the older price the word',
    { admission: { type: 'range', amount: 20, max: 10, currency: 'USD' }, price: '$15' },
    { type: 'fixed', label: '$15.00 · fees unconfirmed', cap: 15 },
  ],
  [
    'a bad currency without an older price',
    { admission: { type: 'fixed', amount: 5, currency: 'usd' } },
    { type: 'unknown', label: 'Price unconfirmed', cap: null },
  ],
  [
    'an unknown listing stays unknown whatever else is there',
    { admission: { type: 'unknown', amount: 5, currency: 'USD' }, price: '$5' },
    { type: 'unknown', label: 'Price unconfirmed' },
  ],
  [
    'pay what you can',
    { admission: { type: 'pwyc', currency: 'USD' } },
    { type: 'pwyc', label: 'Pay what u can', cap: null, currency: 'USD' },
  ],
  ['the older pay-what-you-can', { priceType: 'pay-what-you-can', price: '$5' }, { type: 'pwyc', currency: '' }],
  ['the number nought', { price: 0 }, { type: 'free' }],
  ['free in words', { price: ' Free Entry ' }, { type: 'free' }],
  ['a price without its currency', { price: '15' }, { type: 'unknown', label: '15 · price basis unconfirmed' }],
];

// `%s` prints only the first element of a row as the test's name, which is why the callback
// ignores it.
test.each(listings)('%s', (_, show, price) => {
  // Compares only the fields that a row names; the others may have any value.
  expect(admissionPrice(show)).toMatchObject(price);
});
