import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { createOffersInbox } from './offers-inbox.ts';
import { openRoom } from './room.ts';

const { advanceMarkup } = createOffersInbox(madeUpShell({}).shell);

const offered = (kind: string, data: object, more = {}) =>
  ({
    id: 'one',
    revision: 3,
    kind,
    eventId: 'show',
    data: { status: 'offered', ...data },
    ...more,
    event: { title: 'Rust Carnival', date: '2027-03-05', venue: '', timeZone: 'America/Los_Angeles' },
  }) as InboxItem;

test.each([
  ['a shift', offered('shift', { role: 'door' }), ['Review complete shift terms / history', 'Accept offer', 'Decline']],
  [
    'a shift with a brief',
    offered('shift', { role: 'door', preparation: {} }),
    ['Review complete shift terms / history'],
  ],
  [
    'paid partner work',
    offered('partner', { type: 'flyer_artist' }, { directPay: true }),
    ['Accept offer', 'Decline', 'Request a pay change', 'Send question'],
  ],
  ['a vendor booking', offered('partner', { vendorApplicationId: 'two' }), ['Open vendor agreement & setup packet']],
])('on another room’s page, %s stands open with its own answers', (_, item, answers) => {
  const card = built(advanceMarkup([item]));
  expect([...card.querySelectorAll('.agency-space :is(a, button)')].map(({ textContent }) => textContent)).toEqual(
    answers,
  );
  expect(card.querySelector('details:not([open])')).toBeNull();
});

test('only work that is still to be done is overdue', () => {
  observeServerTime('2027-03-04T12:00:00Z');
  const deadline = (status: string) =>
    built(advanceMarkup([offered('campaign', { status, due: '2027-03-01' })])).querySelector('time')?.textContent;
  expect(deadline('approved')).toMatch(/^Overdue/);
  expect(deadline('published')).toMatch(/^Due/);
});

test('who comes for one open role finds it apart from the others', async () => {
  const openRoles = ['door', 'video', 'sound'].map((role) => ({ id: `${role}-1`, role, title: 'Salt' }));
  const { open, pageAt, main } = madeUpShell({
    '/workspace/agency/inbox': { items: [], swaps: [], changes: [], unavailable: [], openRoles },
  });
  open(openRoom);
  const seen = () =>
    [...main.querySelectorAll<HTMLElement>('[data-id]:not(details *)')].map(({ dataset }) => dataset.id);
  await pageAt('#/work/opportunities/role/video-1');
  expect(seen()).toEqual(['video-1']);
  await pageAt('#/work/opportunities/role/taken');
  expect(seen()).toHaveLength(3);
});
