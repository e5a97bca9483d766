/*
 * Checks the notes that `bandMetricFacts` puts beside a band's figures. Each test hands partial
 * facts to `notesOf`, which completes them, picks one card by its label and returns its note as
 * plain text.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { BandBookingFacts } from '../../records/contact-records.ts';
import { bandMetricFacts } from './band-metrics.ts';

/**
 * `artist` is copied into a new object, so it exists even when a test gives none. The other facts
 * override the neutral defaults. A missing card gives undefined, which is different from a card
 * with an empty note.
 */
const notesOf = (label: string, { artist, ...more }: { artist?: object } & Record<string, unknown>) => {
  const facts = { artist: { ...artist }, penalty: 0, past: [], incidentCount: 0, incidents: [], ...more };
  const card = bandMetricFacts(facts as unknown as BandBookingFacts).find(([name]) => name === label);
  return card && built(card[2]).textContent;
};

// The last case pins the time zone: 03:00 UTC on January 6 is still January 5 in the Americas, as
// at 22:00 in UTC-5.
test.each([
  [undefined, 'unlinked', 'No count recorded · date unavailable. No Instagram account is linked.'],
  [{ source: 'missing' }, 'waiting', 'No count recorded. Waiting for the next successful refresh.'],
  [{ source: 'synced', date: '2026-01-06T03:00:00Z' }, 'synced', 'Last successful Instagram refresh · Jan 5, 2026.'],
])('a count from %o, %s, says where it comes from', (instagram, instagramStatus, note) =>
  expect(notesOf('Instagram followers', { artist: { metricSources: { instagram }, instagramStatus } })).toBe(note),
);

test('reliability shows its arithmetic, and its incidents only to those who may read them', () => {
  const incidents = [{ date: '2026-01-05', impact: 'High', title: 'Late!' }];
  const facts = { reliabilitySource: 'recorded', penalty: 1.23456, past: [{}, {}], incidentCount: 1, incidents };
  // The penalty 1.23456 is rounded to four decimals, and the two past shows are the divisor. The
  // closing `$` proves that no incident follows.
  expect(notesOf('Reliability', facts)).toMatch(/^100 × \(1 − 1\.2346 weighted points ÷ \(2 past.*every year\.$/);
  expect(notesOf('Reliability', { ...facts, canViewIncidentDetails: true })).toContain('2026 01 05 high late');
});

test('the contact card is there only when the contact was sent, be it empty', () => {
  expect(notesOf('Booking contact', {})).toBeUndefined();
  expect(notesOf('Booking contact', { artist: { contact: '' } })).toBeDefined();
});
