import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built, html } from '../../kit/markup.ts';
import { createOffersInbox } from '../../operations/inbox/offers-inbox.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { showWork } from './show-work.ts';

test('what was offered stands open above the rest, not among what is confirmed', () => {
  const event = { title: 'Rust Carnival', date: '2027-03-05', venue: '', timeZone: 'America/Los_Angeles' };
  const items = Object.entries({ door: 'offered', stage: 'confirmed' }).map(
    ([id, status]) => ({ id, kind: 'shift', eventId: 'show', event, data: { role: id, status } }) as InboxItem,
  );
  const { advanceMarkup } = createOffersInbox(madeUpShell({}).shell);
  const page = built(html`<div>${showWork(advanceMarkup).draw({ eventId: 'show', shows: [], items }, '')}</div>`);
  const panels = [...page.querySelectorAll('.crew-advance-actions')].map((panel) => [
    panel.querySelector('h2')?.textContent,
    panel.querySelector('details')?.dataset.id,
    panel.querySelector('details')?.open,
  ]);
  expect(panels).toEqual([
    ['Your offers, briefs and deliveries', 'door', true],
    ['What’s confirmed', 'stage', false],
  ]);
});
