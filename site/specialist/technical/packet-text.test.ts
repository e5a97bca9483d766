/*
 * Draws one sparse packet as a page and as plain text, and checks that gaps in the data do not
 * leak into either. The record `bare` leaves out optional fields but grants every permission, so
 * the forms for editing are drawn and tested too.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { TechnicalPacket } from '../../records/technical-records.ts';
import { packetPage } from './packet-page.ts';
import { packetText } from './packet-text.ts';

const at = '2027-01-05T18:00:00Z';

/** Each list has one record with only its required fields. */
const bare: TechnicalPacket = {
  event: { id: 'tide', title: 'Low Tide', date: '2027-01-08', venue: 'The Lighthouse', timeZone: 'UTC', status: '' },
  version: '3',
  generatedAt: at,
  basis: 'b',
  activityRevision: 'a',
  manage: true,
  canEdit: true,
  canAcknowledge: true,
  canConfirmCompletion: true,
  acknowledgement: { current: false, needsReview: false },
  publicTiming: null,
  shifts: [
    {
      id: 's',
      role: 'sound',
      date: '2027-01-08',
      call: '17:00',
      start: '',
      out: '23:00',
      status: 'confirmed',
      pendingTerms: false,
    },
  ],
  schedule: [{ time: '20:00', kind: 'set', activity: 'Velvet Hinge', owner: '' }],
  lead: null,
  contact: null,
  contactId: '',
  contactRevision: 0,
  people: [{ id: 'kit', name: 'Kit', username: 'kit.a' }],
  artists: [{ id: 'hinge', name: 'Velvet Hinge' }],
  documents: [
    {
      artistId: 'hinge',
      artist: 'Velvet Hinge',
      kind: 'stage-plot',
      name: 'plot.pdf',
      href: '/plot',
      updated: at,
      external: false,
    },
  ],
  files: [{ artistId: '', name: 'patch.pdf', href: '/patch', at, external: true }],
  sections: [
    { key: 'power', label: 'Power', status: 'missing', value: '', changed: false, canonical: false, revision: 0 },
  ],
  issues: [{ id: 'i', kind: 'arrival', status: 'confirmed', at, packetVersion: '3', revision: 1 }],
  legacyAdvance: [{ artist: 'Velvet Hinge' }],
};

// Covers two risks at once: missing values printed as words, and a select field that silently
// picks the only person on offer.
test('a packet says nothing of what it does not know, on the page and in its copy, and names nobody by itself', () => {
  const page = built(packetPage(bare));
  const copy = packetText(bare);
  // "Updated" is on the list because the one fact has no time of change, so its row must be
  // absent. The match is case-sensitive and leaves "updated" in running text alone.
  for (const words of [page.textContent, copy]) expect(words).not.toMatch(/undefined|null|NaN|Invalid|Updated/);
  // The document has neither version nor source, so both pieces must vanish with their dots. The
  // line break at the end proves that nothing follows the time.
  expect(copy).toContain('Document: Velvet Hinge stage-plot · plot.pdf · 2027-01-05T18:00:00Z\n');
  const chosen = [...page.querySelectorAll('select')].filter(({ name }) => /^(owner|contact)Id$/.test(name));
  // One select is the fact's responsible person, the other the production contact. Kit could be
  // chosen in both, yet each must stay empty.
  expect(chosen.map(({ value }) => value)).toEqual(['', '']);
});
