/*
 * Pins down which admission state, label and link a show gets at a fixed moment, when its night
 * counts as over, and which addresses may become links. Most cases lay a few fields over one base
 * show, so each case shows just the facts that decide it. The public-page variant is compared with
 * the general one on the same postponed show.
 */
import { expect, test } from 'vitest';
import type { PublicShow } from '../../records/show-records.ts';
import { communityAdmission, eventAdmission, hasEnded, publicLink, ticketPlatform } from './event-admission.ts';

/**
 * This is the evening of the base show's own date, so June 6 is still on while June 5 is over.
 */
const time = Date.parse('2026-06-06T20:00:00-07:00');
const seller = 'https://buytickets.at/morvane/1';
const base: PublicShow = { id: 'a', title: 'A', date: '2026-06-06', status: 'available' };

// A row holds the changed fields, then the expected state, label and link. A row without a link
// expects an empty one, even where the show has a seller's address.
test.each<[Partial<PublicShow>, string, string, string?]>([
  [{ status: 'cancelled', date: '2026-06-01' }, 'cancelled', 'Show cancelled'],
  [{ date: '2026-06-05', url: seller }, 'archive', 'Show archive'],
  [{ occurrence: { state: 'completed', date: '2026-06-06' } }, 'archive', 'Show archive'],
  [{ occurrence: { state: 'completed', date: '2026-05-01' } }, 'link_unavailable', 'Admission unconfirmed'],
  [{ occurrence: { state: 'postponed' } }, 'postponed', 'Postponed · date pending'],
  [{ ticketing: { state: 'on_sale_later' }, url: seller }, 'on_sale_later', 'Tickets on sale later'],
  [
    { ticketing: { state: 'on_sale_later', onSaleAt: '2026-06-06T19:00:00-07:00' }, url: seller },
    'available',
    'Tickets on Ticket Tailor',
    seller,
  ],
  [{ ticketing: { state: 'on_sale_later', onSaleAt: 'soon' } }, 'link_unavailable', 'Admission unconfirmed'],
  [
    { ticketing: { state: 'waitlist', waitlistUrl: 'https://eventbrite.com/w' }, url: seller },
    'waitlist',
    'Join waitlist on Eventbrite',
    'https://eventbrite.com/w',
  ],
  [
    { ticketing: { state: 'waitlist', waitlistUrl: 'https://tickets.example/w' }, url: seller },
    'available',
    'Tickets on Ticket Tailor',
    seller,
  ],
  [{ status: 'unavailable', statusNote: 'SOLD-OUT!', url: seller }, 'sold_out', 'Sold out'],
  [{ ticketing: { state: 'no_ticket' }, price: 0 }, 'no_ticket', 'Free entry'],
  [{ price: 0, url: seller }, 'available', 'Free tickets on Ticket Tailor', seller],
  [{ status: 'unavailable', url: seller }, 'information', 'Ticket info on Ticket Tailor', seller],
  [{ priceType: 'pay-what-you-can' }, 'link_unavailable', 'Pay what u can listed'],
])('%j: %s', (more, state, label, href = '') => {
  expect(eventAdmission({ ...base, ...more }, time)).toMatchObject({ state, label, href });
});

// An afternoon show lasts until midnight, even with a listed end at 3 PM. An end after midnight
// counts to the minute, and a late show without an end lasts until four in the morning.
test.each<[string, string, boolean]>([
  ['1 PM to 3 PM', '06T23:59', false],
  ['1 PM to 3 PM', '07T00:00', true],
  ['10 PM to 1:20 AM', '07T01:19', false],
  ['10 PM to 1:20 AM', '07T01:20', true],
  ['11 AM', '07T00:00', true],
  ['10 PM', '07T03:59', false],
  ['10 PM', '07T04:00', true],
])('a show of June 6, “%s”, is over at %s: %s', (time, at, over) => {
  const show: PublicShow = { ...base, url: seller, time };
  const instant = Date.parse(`2026-06-${at}:00-07:00`);
  expect(hasEnded(show, instant)).toBe(over);
  // Honolulu is three hours behind these instants, so even 4 AM is only 1 AM there and no show is
  // over yet.
  expect(hasEnded({ ...show, timeZone: 'Pacific/Honolulu' }, instant)).toBe(false);
  // An unknown zone falls back to the scene's clock. Four hours after 23:59 is 03:59, still on;
  // four hours after midnight is 04:00, over.
  expect(hasEnded({ ...show, time: '10 PM', timeZone: 'Pacific' }, instant + 4 * 3_600_000)).toBe(at.startsWith('07'));
  expect(eventAdmission(show, instant).href).toBe(over ? '' : seller);
});

test('the day a sale opens is told in the show’s own zone', () => {
  // In July New York is four hours behind UTC, so 17:00 becomes 1:00 PM.
  const ticketing = { state: 'on_sale_later', onSaleAt: '2026-07-01T17:00:00Z' } as const;
  const { message } = eventAdmission({ ...base, ticketing, timeZone: 'America/New_York' }, time);
  expect(message).toBe('On sale Jul 1, 2026, 1:00 PM · America/New_York');
});

test('a postponed show never turns into the archive on public pages', () => {
  const show: PublicShow = { ...base, date: '2026-05-01', occurrence: { state: 'postponed' } };
  // The general answer checks the date before the postponement, so the same show is archived here.
  expect(eventAdmission(show, time).state).toBe('archive');
  expect(communityAdmission(show, time)).toMatchObject({
    state: 'postponed',
    past: false,
    label: 'Postponed · date pending',
  });
});

test('only safe outside addresses become links, and only sellers sell', () => {
  const refused = [
    'http://buytickets.at/a',
    'https://me:pw@buytickets.at/a',
    '/a',
    'javascript:alert(1)',
    '',
    undefined,
  ];
  expect(refused.map(publicLink)).toEqual(refused.map(() => ''));
  // The whole host name must match: an unlisted subdomain, a seller's name with more behind it,
  // and a word that every object inherits all find nothing.
  expect(
    ['https://shop.eventbrite.com/a', 'https://eventbrite.com.evil.example/a', 'https://constructor/a'].map(
      ticketPlatform,
    ),
  ).toEqual(['', '', '']);
  // The port is not part of the host name that is compared.
  expect(ticketPlatform('https://www.eventbrite.com:8443/a')).toBe('Eventbrite');
});
