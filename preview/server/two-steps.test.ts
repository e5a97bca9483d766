/*
 * Takes one ledger entry through preview and confirmation over the app's own routes, then checks
 * in the town's stores that it was written and audited exactly once.
 */
import { expect, test } from 'vitest';
import { visit } from '../../testing/visits.ts';
import { createApp } from './app.ts';
import { openTown } from './town.ts';

test('a signature confirms one body once; a repeat is answered again, and the decision is written down', async () => {
  const town = openTown();
  const app = createApp(town);
  const { call } = await visit(app, 'sol');
  const entry = { category: 'support_minutes', date: town.clock.day(), value: '45', reference: '', actual: true };
  const fact = { intent: 'record', reason: 'Phone', entry };
  const post = (sent: object) => call('POST', '/measurements/ledger', { ...fact, ...sent });
  const before = { facts: town.ledger.size, lines: town.audit.size };
  const { signature } = (await post({ action: 'preview' })).body;
  const confirmed = { action: 'apply', confirm: true, preview: signature, requestId: 'one' };

  // The order matters. The three refusals come first and must leave the signature usable; the
  // fourth attempt spends it. The fifth repeats request id `one` and gets the stored answer, while
  // `two` is a new request whose signature is gone, hence 409.
  const attempts: [string, object, number][] = [
    ['unconfirmed', { confirm: false }, 400],
    ['a made-up signature', { preview: 'mine' }, 409],
    ['another body', { entry: { ...entry, value: '450' } }, 409],
    ['what was seen', {}, 200],
    ['its repeat', {}, 200],
    ['its signature a second time', { requestId: 'two' }, 409],
  ];
  for (const [name, change, status] of attempts)
    expect([name, (await post({ ...confirmed, ...change })).status]).toEqual([name, status]);
  // Six attempts, two of them answered with 200, add a single fact and a single audit line.
  expect([town.ledger.size, town.audit.size]).toEqual([before.facts + 1, before.lines + 1]);
  expect([...town.audit.values()].at(-1)?.entry).toMatchObject({
    reason: 'Phone',
    technical: { action: 'ledger.record' },
  });
});
