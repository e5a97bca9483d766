/*
 * Checks how admissions survive in an encrypted device copy when the connection, the tab or the
 * signed-in member changes. Most tests prepare one stored copy and open it in a second vault,
 * which stands for another tab or a reload. Admissions then go through `sendAdmission` or straight
 * into the vault, with a fake `send` in place of the server, and the tests compare the entry
 * states that remain. Copies are real stored records shared by the whole browser, so each test has
 * to leave none behind.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { currentCopies, deleteCopy, putCopy, type StoredCopy } from '../../door-offline/copy-store.ts';
import { createDoorVault, type DoorPayload, type DoorVault } from '../../door-offline/queue.ts';
import { syncAs } from '../../door-offline/replay.ts';
import { apiError, unanswered } from '../../kit/answers.ts';
import type { DoorAdmission, DoorVerdict } from '../../records/door-records.ts';
import { sendAdmission } from './admissions.ts';

const passphrase = 'a long night at the door';
/**
 * Counts from the current clock, which may be a mocked one: after the time has been set, a second
 * call adds to that time and not to the real one.
 */
const hours = (count: number) => Date.now() + count * 3_600_000;
const bodyOf = (operationId: string, evidence = '') => ({ operationId, evidence }) as DoorAdmission;
const admitted: DoorVerdict = { status: 'admitted', message: 'In.' };
const states = (vault: DoorVault) => vault.state().operations.map(({ state }) => state);
/**
 * Returns a sender that makes a new rejection per call: a server's refusal if a status is given,
 * otherwise a request without an answer.
 */
const failing = (status?: number) => () => Promise.reject(status ? apiError('No.', status) : unanswered('unknown'));

/**
 * The returned vault is already open, as `create` leaves it. The first current copy is taken as
 * the new one, which holds only if earlier tests have cleaned up.
 */
const prepared = async () => {
  const vault = createDoorVault();
  const event = { closeAt: new Date(hours(2)).toISOString() };
  await vault.create({ actorId: 'tomas', event, roster: { entries: [{ label: 'Odile' }] } } as DoorPayload, passphrase);
  const [stored] = (await currentCopies()) as [StoredCopy];
  const reopened = async () => {
    const other = createDoorVault();
    await other.unlock(stored.id, passphrase, 'tomas');
    return other;
  };
  return { vault, stored, reopened };
};

// Restores the clock first, so that a test that failed while the time was mocked does not affect
// the cleanup or the next test.
afterEach(async () => {
  vi.useRealTimers();
  for (const { id } of await currentCopies()) await deleteCopy(id);
});

test('a copy opens to its owner’s passphrase alone, holds no name in the clear, and goes after 48 hours', async () => {
  const { stored, reopened } = await prepared();
  // The sealed bytes are decoded separately, because JSON would show them as numbers at best and a
  // readable name in them would go unnoticed.
  expect(JSON.stringify(stored) + new TextDecoder().decode(stored.sealed)).not.toContain('Odile');
  const other = createDoorVault();
  await expect(other.unlock(stored.id, 'another long passphrase', 'tomas')).rejects.toThrow('does not open');
  await expect(other.unlock(stored.id, passphrase, 'lena')).rejects.toThrow();
  // Deliberately not awaited: the lock comes while the unlock is still running, and the late
  // result must not open the vault again.
  const overtaken = other.unlock(stored.id, passphrase, 'tomas');
  other.lock();
  await expect(overtaken).rejects.toThrow('locked in the meantime');
  expect([other.opened, await other.files('lena')]).toEqual([false, []]);

  // With a changed expiry date even the right passphrase fails, so a stored record cannot be given
  // a longer life by editing it. The original is put back for the checks that follow.
  await putCopy({ ...stored, expiresAt: new Date(hours(500)).toISOString() });
  await expect(reopened()).rejects.toThrow('does not open');
  await putCopy(stored);
  // The door closes 2 hours after the start and the copy lasts 48 hours more, 50 in all. It is
  // still listed at 49.9 hours. The next step adds 0.2 to the mocked time, which makes 50.1, and
  // the copy is gone.
  vi.setSystemTime(hours(49.9));
  expect(await other.files('tomas')).toHaveLength(1);
  vi.setSystemTime(hours(0.2));
  expect(await other.files()).toEqual([]);
  // Back in real time the copy would be valid again, so an empty list shows that it was deleted
  // and not just filtered out.
  vi.useRealTimers();
  expect(await other.files('tomas')).toEqual([]);
});

test('two tabs lose none of each other’s entries, and do not bring a deleted copy back', async () => {
  const { vault, reopened } = await prepared();
  const companion = await reopened();
  // The companion adds a and c while the vault adds b and d, all at once. A vault that wrote back
  // its own older list would drop entries of the other.
  await Promise.all(['a', 'b', 'c', 'd'].map((id, at) => (at % 2 ? vault : companion).add(bodyOf(id), id)));
  await vault.update();
  expect(states(vault)).toHaveLength(4);
  await vault.remove();
  await expect(companion.add(bodyOf('e'), 'e')).rejects.toThrow('deleted');
  expect([companion.opened, await currentCopies()]).toEqual([false, []]);
});

test('a refused admission is never replayed, and another press is the same entry', async () => {
  const { vault } = await prepared();
  // All four rows reuse operation `a`, so the list must keep one entry with the latest evidence. A
  // 503 after the 400 returns it to pending, since each press adds it anew. The last row must be a
  // final refusal, because the sync below expects nothing to send.
  for (const [status, state] of [
    [400, 'needs_review'],
    [503, 'pending'],
    [429, 'pending'],
    [403, 'needs_review'],
  ] as const) {
    await expect(sendAdmission(vault, bodyOf('a', `try ${status}`), 'Ana', failing(status))).rejects.toThrow('No.');
    expect(vault.state().operations).toMatchObject([{ state, body: { evidence: `try ${status}` } }]);
  }
  const send = vi.fn(async () => admitted);
  await vault.sync(send);
  expect(send).not.toHaveBeenCalled();
  await sendAdmission(vault, bodyOf('a'), 'Ana', send);
  expect(states(vault)).toEqual(['synced']);
});

test('entries wait for the member who made them, whoever is signed in', async () => {
  const { vault } = await prepared();
  await vault.add(bodyOf('a'), 'Ana');
  // The session belongs to lena, and any other request gets a 403. As a 403 is a final refusal, an
  // entry that is still pending shows that her session did not use it up.
  const server = vi
    .spyOn(window, 'fetch')
    .mockImplementation(async (route) =>
      String(route).endsWith('/session')
        ? Response.json({ user: { id: 'lena' } })
        : Response.json({ error: 'This door was opened by somebody else.' }, { status: 403 }),
    );
  await expect(syncAs(vault, 'tomas')).rejects.toThrow('Sign in as the member who prepared this copy');
  server.mockRestore();
  expect(states(vault)).toEqual(['pending']);
});

test('what the line dropped outlives a reload, and a sync that is cut goes on where it stopped', async () => {
  const { vault, reopened } = await prepared();
  // The caller is told `needs_review`, but the stored entry stays pending, and that is what a
  // later sync sends.
  for (const id of ['a', 'b', 'c', 'd'])
    expect((await sendAdmission(vault, bodyOf(id), id, failing())).status).toBe('needs_review');
  // One answer per request, across three syncs. The first admits a, has b refused and loses the
  // line at c. The second stops at c again, on the 401. The third admits c and d. That makes the
  // order abcccd.
  const answers = [
    async () => admitted,
    failing(409),
    failing(),
    failing(401),
    async () => admitted,
    async () => admitted,
  ];
  const sent: string[] = [];
  // `push` returns the new length, so the first request takes answer 0. Requests beyond the list
  // get no answer.
  const send = ({ operationId }: DoorAdmission) => (answers[sent.push(operationId) - 1] ?? failing())();
  await expect((await reopened()).sync(send)).rejects.toThrow('stay pending');
  // This vault was opened before the other one synced, yet it must go on at c and not send a
  // again.
  await expect(vault.sync(send)).rejects.toThrow('stay pending');
  expect(states(vault)).toEqual(['synced', 'needs_review', 'pending', 'pending']);
  await vault.sync(send);
  expect([sent.join(''), states(vault)]).toEqual(['abcccd', ['synced', 'needs_review', 'synced', 'synced']]);
});

test('two tabs that send the same copy at once send each entry once', async () => {
  const { vault, reopened } = await prepared();
  await vault.add(bodyOf('a'), 'Ana');
  const send = vi.fn(async () => admitted);
  const companion = await reopened();
  await Promise.all([vault.sync(send), companion.sync(send)]);
  expect(send).toHaveBeenCalledOnce();
  // Whichever vault did the sending, the companion must end up with the result.
  expect(states(companion)).toEqual(['synced']);
});

test('without a copy an entry that got no answer is the form’s to tell, and nothing of it is kept', async () => {
  await expect(sendAdmission(createDoorVault(), bodyOf('a'), 'Ana', failing())).rejects.toThrow('could not be reached');
  expect(await currentCopies()).toEqual([]);
  // Other tests in the same browser may have stored something of their own.
  expect(JSON.stringify(localStorage)).not.toContain('Ana');
});
