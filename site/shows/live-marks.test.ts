/*
 * Checks that marks on an open page follow the server without a reload. Real buttons and rows are
 * drawn into `main`, a stub `api` returns a fixed record, and the refresh functions then change
 * the page in place. `main` stays in the document throughout, as the functions under test search
 * the document and not a given root.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import { followButton } from '../kit/widgets/follow-button.ts';
import { refreshPendingFollows, refreshSavedMarks } from './live-marks.ts';

const main = document.createElement('main');
document.body.append(main);

test('a request that was accepted reads "Following" without a reload, and opens the page it locked', async () => {
  const state = {
    following: new Set<string>(),
    followers: new Set<string>(),
    requested: new Set(['u1', 'u2']),
    connectionCounts: { following: 1 },
  };
  let actor = 'me';
  const render = vi.fn();
  // Only `u1` has accepted. `u2` is missing from the record and has to stay requested.
  const record = { follows: [{ type: 'profile', id: 'u1' }], counts: { following: 2 } };
  const shell = { state, render, dialog: { open: false }, userId: () => actor, api: async () => record } as never;
  fill(
    main,
    html`<div class="locked-profile">${followButton(state, 'profile', 'u1')}</div>${followButton(state, 'profile', 'u2')}`,
  );
  const texts = () => [...main.querySelectorAll('button')].map(({ textContent }) => textContent);

  // The call runs up to its first wait and has noted `me` by then. The account changes before the
  // answer is handled, so the answer must be dropped.
  const late = refreshPendingFollows(shell);
  actor = 'other';
  await late;
  expect(texts()).toEqual(['Requested ✓', 'Requested ✓']);
  actor = 'me';
  await refreshPendingFollows(shell);
  expect(texts()).toEqual(['Following ✓', 'Requested ✓']);
  expect([...state.requested]).toEqual(['u2']);
  // The count is taken over from the record, not added up here.
  expect(state.connectionCounts.following).toBe(2);
  // `u1` has its button inside `.locked-profile`, so the page is drawn again, once. The dropped
  // answer before it must not have drawn anything.
  expect(render).toHaveBeenCalledOnce();
});

test('saved shows are marked when they change, and no longer once they were seen', async () => {
  // `s1` starts without a dot and `s2` with one. The answer turns this round: `s1` has an unread
  // update and `s2` has none.
  fill(
    main,
    html`${['s1', 's2'].map((id) => html`<article data-saved-event="${id}"><h3>${id}${id === 's2' && html`<i class="saved-update-dot"></i>`}</h3><div class="event-bill"><p class="muted">Anvil</p></div></article>`)}`,
  );
  const updateDetails = [{ key: 'venue', label: 'Venue', before: '', after: 'Union Hall' }];
  const events = [{ id: 's1', unreadUpdate: true, updateDetails }, { id: 's2' }];
  await refreshSavedMarks({ api: async () => ({ events }) as never });
  expect([...main.querySelectorAll('.saved-update-dot')].map((dot) => dot.parentElement?.textContent)).toEqual(['s1']);
  expect(main.querySelector('.muted + .saved-update-detail')?.textContent).toBe('Venue · Updated · Union Hall');
});
