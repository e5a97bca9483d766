/*
 * Checks signup invites through the workspace routes, each test in a freshly opened town. One test
 * follows an invite from the form that asked for help to the link that resumes this form with the
 * new member; the other checks what a co-promoter may send and see.
 */
import { expect, test } from 'vitest';
import type { SignupInviteView } from '../../site/records/account-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';

// Each row holds the source, the role and the start of the expected link. The start ends in `?` or
// `&`, so that the member can be appended directly.
test.each([
  ['flyer', 'flyer', '#/operations/exit-sign/flyers?'],
  ['promoter', 'promoter', '#/work/show/exit-sign?'],
  ['task', 'promo', '#/work/show/exit-sign/tasks?resume=task&inviteRole=promo&'],
  ['shift', 'sound', '#/work/shifts/new?show=exit-sign&inviteRole=sound&'],
])(
  'work for somebody who was invited from “%s” goes on in the form that asked for them',
  async (source, role, form) => {
    const town = openTown();
    const { call } = await visit(createApp(town), 'ines.k');
    const invite = { action: 'send', source, role, email: 'theo.l@example.org', showId: 'exit-sign' };
    expect((await call('POST', '/workspace/signup-invites', invite)).status).toBe(200);
    // Sets the invitee directly in the store, in place of a real signup; the expected link carries
    // this id.
    for (const sent of town.invites.values()) if (sent.email === invite.email) sent.invitee = 'person-theo-l';
    const { items } = (await call<SignupInviteView>('GET', '/workspace/signup-invites?show=exit-sign')).body;
    expect(items.find(({ email }) => email === invite.email)?.resume).toBe(`${form}inviteMember=person-theo-l`);
  },
);

test('a co-promoter who assigns nothing looks for help on the day, and sees no other invite', async () => {
  const { call } = await visit(createApp(openTown()), 'rafa.d');
  // The two calls differ only in their source.
  const send = async (source: string) => {
    const invite = { action: 'send', source, role: '', email: 'theo.l@example.org', showId: 'rust-carnival' };
    return (await call('POST', '/workspace/signup-invites', invite)).status;
  };
  expect([await send('day'), await send('shift')]).toEqual([200, 400]);
  // The single item shows that the refused invite was not kept and that invites of others stay
  // hidden.
  const { sources, items } = (await call<SignupInviteView>('GET', '/workspace/signup-invites?show=rust-carnival')).body;
  expect([sources, items.map(({ email }) => email)]).toEqual([['day'], ['theo.l@example.org']]);
});
