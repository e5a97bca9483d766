import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { ReviewQueue } from '../../records/review-records.ts';
import { decisionPanel } from './decision-preview.ts';

const wim = { name: 'Wim Oster', username: 'wim.o' };
const orla = { name: 'Orla Ito', username: 'orla.ito' };

test('a batch lists what it does first, and each reason to leave something out once', () => {
  const pages = { attic: 'Attic Ferns', eel: 'Eel Season', cold: 'Cold Laundry' };
  const items = Object.entries(pages).map(([key, pageName]) => ({ key, pageName, person: wim }));
  const { body } = decisionPanel(
    {
      signature: '',
      decision: 'approve',
      memberMessage: 'Welcome.',
      selected: 5,
      included: [{ person: orla, pageName: 'Paper Lanterns', effect: 'Membership only.' }],
      excluded: [
        { key: 'attic', person: wim, reason: 'More than membership.' },
        { key: 'eel', reason: 'More than membership.' },
        { key: 'cold', person: wim, reason: 'Nobody could edit it.' },
        { key: 'gone', reason: 'It is no longer in this queue.' },
      ],
    },
    { items } as ReviewQueue,
  );
  const panel = built(html`${body}`);
  expect([...panel.querySelectorAll('.note li')].map(({ textContent }) => textContent)).toEqual([
    'More than membership.Wim Oster (Attic Ferns, Eel Season)',
    'Wim Oster (Cold Laundry): Nobody could edit it.',
    'Unavailable request: It is no longer in this queue.',
  ]);
  expect(panel.textContent).toMatch(/Orla Ito.*Excluded/s);
});
