/*
 * Draws the member's page from three made-up shift offers, using the real inbox cards, and checks
 * the order of headings, the listed rows and the opened details. A second drawing covers the text
 * for an empty list.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built, html } from '../../kit/markup.ts';
import { createOffersInbox } from '../../operations/inbox/offers-inbox.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { showWork } from './show-work.ts';

test('what is confirmed comes first, then the cards of every offer that still counts', () => {
  const event = { title: 'Rust Carnival', date: '2027-03-05', venue: '', timeZone: 'America/Los_Angeles' };
  // Each key serves as both id and role. The offers have no title of their own, so `door` is
  // listed as "Door".
  const items = Object.entries({ door: 'offered', stage: 'confirmed', photo: 'withdrawn' }).map(
    ([id, status]) => ({ id, kind: 'shift', eventId: 'show', event, data: { role: id, status } }) as InboxItem,
  );
  const { advanceMarkup } = createOffersInbox(madeUpShell({}).shell);
  const draw = (some: InboxItem[]) =>
    built(html`<div>${showWork(advanceMarkup).draw({ eventId: 'show', shows: [], items: some }, '')}</div>`);
  const texts = (page: ParentNode, hook: string) => [...page.querySelectorAll(hook)].map((one) => one.textContent);
  const page = draw(items);
  expect(texts(page, 'h2')).toEqual([
    'Your part of this show',
    'What’s confirmed',
    'Your assignments',
    'Your offers, briefs and deliveries',
    'Your assignment',
  ]);
  expect(texts(page, '.record-row')).toEqual([
    expect.stringMatching(/Door.*Offered/),
    expect.stringMatching(/Stage.*Confirmed/),
  ]);
  expect(page.querySelectorAll('.crew-advance-actions details[open]')).toHaveLength(2);
  // Only the withdrawn photo offer is left after the slice. It is filtered out, so the confirmed
  // list falls back to its empty text.
  expect(draw(items.slice(2)).textContent).toContain('Assignment statuses are below.');
});
