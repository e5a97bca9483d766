/*
 * Builds the page of one saved entry into real elements, and checks both the words made from raw
 * field values and the addresses that become links. The sample mixes lists of rows, an unticked
 * box, an empty note and `javascript:` addresses.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import { reportsMarkup } from './phase-reports.ts';

test('a saved submission reads as words, and links only to https addresses', () => {
  const entry = {
    id: 'e',
    title: 'Show week',
    status: 'submitted',
    phase: 'showweek',
    actor: 'Ines',
    created: '',
    event: { id: 's', title: 'Exit Sign' },
  };
  const snapshot = {
    fields: {
      guestList: [{ band: '__promoter__', first: 'Ada' }],
      isReady: false,
      note: '',
      runOfShow: [
        { dayOffset: 0, time: '19:00', end: '', kind: 'doors', activity: 'Doors', owner: 'Ada' },
        { dayOffset: 1, time: '00:30', end: '', kind: 'set', activity: 'Marrow', owner: 'Band' },
      ],
    },
    report: { logId: 'e' },
    links: ['javascript:alert(1)', 'https://a.example/ (the teaser)'],
    evidence: [{ id: 't', title: 'Flyer', deliveries: [{ version: 1, stage: 'final', url: 'javascript:alert(2)' }] }],
  };
  const page = built(html`${reportsMarkup({ entry, snapshot }, { show: '', phase: '', type: '' })}`);
  expect([...page.querySelectorAll('dl > div')].map(({ textContent }) => textContent)).toEqual([
    'Guest List Promoter · Ada',
    'Is Ready Unchecked',
    'Note —',
    'Run Of Show 7:00 PM · Doors · AdaNext day · 12:30 AM · Set time · Marrow · Band',
  ]);
  // Neither `javascript:` address gives a link. The `logId` equals the id of the entry, so there
  // is no link to a submitted snapshot either.
  expect([...page.querySelectorAll('.panel a')].map((link) => link.getAttribute('href'))).toEqual([
    'https://a.example/',
    '#/assignment/t',
  ]);
});
