/*
 * Holds the wording of the batch preview: counts first, then the included request, the member
 * message and last the excluded requests. A hand-made batch and queue go through `decisionPanel`,
 * and the text is read back from the built markup.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { ReviewQueue } from '../../records/review-records.ts';
import { decisionPanel } from './decision-preview.ts';

const wim = { name: 'Wim Oster', username: 'wim.o' };
const orla = { name: 'Orla Ito', username: 'orla.ito' };

test('a batch lists what it does first, and whoever it leaves out by name', () => {
  const { body, blocked } = decisionPanel(
    {
      signature: '',
      decision: 'approve',
      memberMessage: 'Welcome.',
      selected: 4,
      included: [{ person: orla, pageName: 'Paper Lanterns', effect: 'Membership only.' }],
      excluded: [
        { key: 'attic', person: orla, reason: 'More than membership.' },
        { key: 'eel', reason: 'Nobody could edit it.' },
        { key: 'gone', reason: 'It is no longer in this queue.' },
      ],
    },
    { items: [{ key: 'eel', person: wim }] } as ReviewQueue,
  );
  const panel = built(html`${body}`);
  // The three names come about differently: attic carries its own person, eel is found by its key
  // among the queue's items, and gone is in neither, so fixed words stand in.
  expect([...panel.querySelectorAll('.note li')].map(({ textContent }) => textContent)).toEqual([
    'Orla Ito: More than membership.',
    'Wim Oster: Nobody could edit it.',
    'Unavailable request: It is no longer in this queue.',
  ]);
  expect(panel.textContent).toMatch(/4 selected · 1 ready · 3 excluded.*Paper Lanterns.*Welcome\..*Excluded/s);
  expect(blocked).toBe(false);
});
