/*
 * Draws inbox cards from invented items through `advanceMarkup`, which needs no loading, and
 * checks what a reader would find in them. One group of cases compares the links and buttons of a
 * card with an exact list, and the last test compares the wording of a deadline before and after
 * publication.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { InboxItem } from '../../records/offers-inbox-records.ts';
import { createOffersInbox } from './offers-inbox.ts';

const { advanceMarkup } = createOffersInbox(madeUpShell({}).shell);

/**
 * `data` can replace the offered status, as the deadline test does. The event comes after `more`,
 * so a case cannot change it that way.
 */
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
  // The comparison is exact, in order and number. It would also fail if the link to the single
  // assignment appeared.
  expect([...card.querySelectorAll('.agency-space :is(a, button)')].map(({ textContent }) => textContent)).toEqual(
    answers,
  );
  expect(card.querySelector('details:not([open])')).toBeNull();
});

test('only work that is still to be done is overdue', () => {
  // This sets the clock three days past the due date, so only the status can make the difference.
  observeServerTime('2027-03-04T12:00:00Z');
  const deadline = (status: string) =>
    built(advanceMarkup([offered('campaign', { status, due: '2027-03-01' })])).querySelector('time')?.textContent;
  expect(deadline('approved')).toMatch(/^Overdue/);
  expect(deadline('published')).toMatch(/^Due/);
});
