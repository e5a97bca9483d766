/*
 * Drives the connections dialog in a browser, through the account room and a made-up shell that
 * answers each call from a table. The keys of that table are exact addresses, so they also check
 * which tab and search the dialog asks for. The tests cover what goes wrong between two loads: an
 * answer that arrives late, a request that was already decided, and a change of member.
 */
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { ConnectionsView } from '../../records/connection-records.ts';
import { openRoom as openAccountRoom } from '../room.ts';

/**
 * Can be followed and is not followed yet, so a row gets a follow button unless it is the
 * signed-in member's own.
 */
const person = (id: string) => ({
  id,
  type: 'profile',
  display_name: id,
  canFollow: true,
  following: false,
  requested: false,
});
/**
 * Private by default, so that the requests tab is drawn. `more` is spread last and can override
 * any of the defaults.
 */
const view = (items: string[], more: Partial<ConnectionsView> = {}): ConnectionsView => ({
  privacy: 'private',
  counts: { followers: 2, following: 1, requests: 1 },
  items: items.map(person),
  total: items.length,
  ...more,
});

/**
 * `text` is a function because the dialog's content is replaced with each drawing.
 */
const open = (answers: Record<string, unknown>) => {
  const made = madeUpShell(answers, {
    user: { id: 'me', username: 'me', email: '', verified: true, permissions: [] },
  });
  made.open(openAccountRoom);
  return { ...made, connections: made.shell.screen('connections'), text: () => made.shell.dialog.textContent ?? '' };
};

test('the newest tab wins, the search goes along, and nobody follows themselves', async () => {
  let late: (answer: ConnectionsView) => void = () => {};
  const { connections, shell, text } = open({
    '/connections?tab=followers&q=': view(['me', 'ada']),
    '/connections?tab=followers&q=bo': () => new Promise((resolve) => (late = resolve)),
    '/connections?tab=following&q=bo': view([]),
  });
  await connections.call('show');
  // Both people are in the answer, but `me` is the signed-in member and gets no button.
  expect([...shell.dialog.querySelectorAll('.follow-button')].map((button) => button.getAttribute('data-id'))).toEqual([
    'ada',
  ]);
  await screen.getByRole('searchbox', { name: 'Find someone' }).fill('bo');
  await userEvent.click(screen.getByRole('button', { name: 'find' }));
  await userEvent.click(screen.getByRole('button', { name: 'following 1' }));
  await vi.waitFor(() => expect(text()).toContain('No matches.'));
  // The search for `bo` is answered only now, after the newer tab was drawn.
  late(view(['bo']));
  // Gives the late answer time to be drawn. Without the pause, the last check would pass before a
  // wrong drawing could happen.
  await new Promise((settled) => setTimeout(settled, 20));
  expect(text()).toContain('No matches.');
});

test.each([
  ['an answer', {}],
  ['one that was given before', refusal(404, 'This request is no longer open.')],
])('requests are there for private pages only, and %s redraws the list', async (_, answer) => {
  const { answers, connections, shell, sent, text } = open({
    '/connections?tab=requests&q=': view(['theo']),
    '/connections?tab=followers&q=': view(['theo'], { privacy: 'public' }),
    'POST /follow-requests': answer,
  });
  shell.render.mockResolvedValue(true);
  await connections.call('show', 'requests');
  // Changed after the first drawing, so the empty text can appear only if the list is loaded
  // again.
  answers['/connections?tab=requests&q='] = view([]);
  await userEvent.click(screen.getByRole('button', { name: 'approve' }));
  await vi.waitFor(() => expect(text()).toContain('No pending requests.'));
  expect(sent).toContainEqual({ call: 'POST /follow-requests', body: { requesterId: 'theo', decision: 'approve' } });
  await connections.call('show', 'followers');
  expect(text()).not.toContain('requests');
});

test('one member’s search is not shown to the next', async () => {
  const { connections, shell, text } = open({
    '/connections?tab=followers&q=secret': view([]),
    '/connections?tab=followers&q=': view(['ada']),
  });
  // The next `show` passes no search. If `secret` were kept, the empty list would come back and
  // `ada` would be missing.
  await connections.call('show', 'followers', 'secret');
  Object.assign(shell.state.session.user ?? {}, { id: 'next' });
  await connections.call('show', 'followers');
  expect(text()).toContain('ada');
});
