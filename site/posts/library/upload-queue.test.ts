/*
 * Drives the real upload queue with a fake reader and sender, so that each test decides when an
 * upload ends and who is signed in. `setUp` queues small pictures and records each request in
 * `sent`; a test waits with `goneOut`, then resolves or rejects those records and looks at the
 * statuses. The wait is needed because a file is read asynchronously before it is sent.
 */
import { expect, test, vi } from 'vitest';
import { createUploadQueue } from './upload-queue.ts';

const photo = (name: string, size = 9, type = 'image/png') => new File([new Uint8Array(size)], name, { type });

const setUp = (...names: string[]) => {
  const world = { member: 'mara' };
  const sent: (PromiseWithResolvers<void> & { name: string; requestId: string; signal: AbortSignal })[] = [];
  const reloaded = vi.fn(async () => {});
  const queue = createUploadQueue({
    member: () => world.member,
    read: async ({ name }) => name,
    send({ base64: name, requestId }, { signal }) {
      sent.push({ ...Promise.withResolvers<void>(), name, requestId, signal });
      return sent.at(-1)?.promise ?? Promise.reject();
    },
    thumbnail: async () => undefined,
    changed() {},
    sent: reloaded,
  });
  queue.choose(names.map((name) => photo(name)));
  const statuses = () => queue.entries().map(({ status }) => status);
  const goneOut = (count: number) => vi.waitFor(() => expect(sent).toHaveLength(count), { interval: 1 });
  return { queue, world, sent, reloaded, statuses, goneOut };
};

test('only pictures of up to 4 MB are ever sent, and no more than twenty are listed', async () => {
  const { queue, sent, statuses, goneOut } = setUp();
  // The first file is exactly at the limit and passes; one byte more is refused.
  queue.choose([photo('full', 4_194_304), photo('over', 4_194_305), photo('empty', 0), photo('gif', 9, 'image/gif')]);
  expect(statuses()).toEqual(['queued', 'failed', 'failed', 'failed']);
  const run = queue.run(() => true);
  await goneOut(1);
  sent[0]?.resolve();
  await run;
  expect(sent).toHaveLength(1);
  // Four files are listed, so 16 of these 17 fit and the answer is `false`.
  expect(queue.choose(Array.from({ length: 17 }, () => photo('more')))).toBe(false);
  expect(queue.entries()).toHaveLength(20);
  queue.clearFinished();
  // The sent file and the three refused ones go, which leaves the 16 queued.
  expect(queue.entries()).toHaveLength(16);
});

test('two go at a time; a cancel wins over a late answer; a retry is the same request', async () => {
  const { queue, sent, statuses, goneOut } = setUp('a', 'b', 'c');
  const run = queue.run(() => true);
  await goneOut(2);
  expect(statuses()).toEqual(['uploading', 'uploading', 'queued']);
  // The failure frees one of the two places, and "c" takes it.
  sent[0]?.reject(new Error('No line.'));
  await goneOut(3);
  for (const entry of queue.entries().slice(1, 2)) queue.cancel(entry);
  expect(sent[1]?.signal.aborted).toBe(true);
  // The second upload is already cancelled, so its late success must not change the status.
  for (const { resolve } of sent) resolve();
  await run;
  expect(statuses()).toEqual(['failed', 'cancelled', 'complete']);
  // Just "a" is unfinished. The run is not awaited, as its request is never answered.
  void queue.run(() => true);
  await goneOut(4);
  expect(sent[3]).toMatchObject({ name: 'a', requestId: sent[0]?.requestId });
});

test.each(['while a file is read', 'before a failure'])(
  'nothing goes out once somebody else signed in %s',
  async (when) => {
    const { queue, world, sent, reloaded, goneOut } = setUp('a', 'b', 'c');
    const run = queue.run(() => true);
    if (when === 'before a failure') await goneOut(2);
    // Nothing has been sent in the first case, two files in the second. The count must not grow
    // after the change of member.
    const before = sent.length;
    world.member = 'juno';
    for (const { reject } of sent) reject(new Error('Signed out.'));
    await run;
    expect([sent.length, reloaded.mock.calls.length]).toEqual([before, 0]);
    // `adoptMember` is called first and empties the queue before `entries` is read.
    expect([queue.adoptMember(), queue.entries()]).toEqual([true, []]);
  },
);
