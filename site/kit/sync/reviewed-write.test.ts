/*
 * Tests the preview and confirmation steps without a page, against a fake server kept in memory.
 * `desk` joins the two and collects each review that would be shown. A preview returns a signature
 * made of text and version, the confirmation sends it back, and the server compares it before
 * saving. `fail`, `change` and `hold` set the conditions for later calls, and `written` tells what
 * was really saved.
 */
import { expect, test } from 'vitest';
import { type Api, apiError } from '../answers.ts';
import { type Review, reviewedWrite, signed } from './reviewed-write.ts';

interface Note {
  text: string;
  password?: string;
}

/** A fake server that signs its previews, recognises repeated requests, and can be told how to answer the next call. */
const server = () => {
  const written: string[] = [];
  const answered = new Map<string, object>();
  const calls: Record<string, unknown>[] = [];
  let version = 1;
  let trouble: 'lost' | 'refused' | undefined;
  const wait: (() => void)[] = [];
  let slow = false;
  const api = (async (_route: string, _method: string, body: Record<string, unknown>) => {
    calls.push(body);
    if (slow) await new Promise<void>((go) => wait.push(go));
    // For example "a@1" for the text "a" at version 1. After `change` the same text gives "a@2",
    // and a new request with the older signature is a conflict.
    const signature = `${body.text}@${version}`;
    if (body.action === 'preview') {
      if (!body.text) throw apiError('Write something.', 400);
      return { signature };
    }
    // Fails before anything is saved, whereas "lost" further down fails after saving.
    if (trouble === 'refused') throw apiError('Out of service.', 503);
    const id = String(body.requestId);
    // A known request id skips both the signature check and the saving, and gets its first answer
    // again.
    if (!answered.has(id)) {
      if (body.preview !== signature) throw apiError('This changed.', 409);
      written.push(String(body.text));
      answered.set(id, { count: written.length });
    }
    if (trouble === 'lost') throw apiError('No answer.');
    return answered.get(id);
  }) as unknown as Api;
  return {
    api,
    written,
    calls,
    fail: (kind?: 'lost' | 'refused') => {
      trouble = kind;
    },
    change: () => version++,
    hold: () => {
      slow = true;
    },
    // Lets go only the calls that already wait. Later ones are held as before.
    release: () => wait.splice(0).forEach((go) => void go()),
  };
};

const desk = (behind: ReturnType<typeof server>) => {
  const shown: Review<{ signature: string }, unknown>[] = [];
  const write = reviewedWrite<Note, { signature: string }, unknown>({
    ...signed(behind.api, '/notes'),
    texts: { refused: ' Kept.', failed: ' Stays.' },
    show: (review) => shown.push(review),
  });
  return { ...write, shown, last: () => shown.at(-1) };
};

test('a write is shown first, and done once when it is confirmed', async () => {
  const town = server();
  const { preview, confirm, last, shown } = desk(town);
  await confirm();
  expect(shown).toEqual([]);
  await preview({ text: '' });
  expect(last()).toMatchObject({ at: 'input', message: 'Write something. Kept.' });
  await preview({ text: 'a' });
  expect(last()).toEqual({ at: 'preview', preview: { signature: 'a@1' }, message: '' });
  expect(town.written).toEqual([]);
  // The second confirmation comes while the first is on its way and is not sent: the last call
  // still has the first one's password.
  await Promise.all([confirm({ password: 'x' }), confirm()]);
  expect(town.calls.at(-1)).toMatchObject({ text: 'a', password: 'x', action: 'apply', preview: 'a@1', confirm: true });
  expect(last()).toEqual({ at: 'done', answer: { count: 1 } });
  await confirm();
  expect(town.written).toEqual(['a']);
});

test('a lost answer does no harm, and the same wish later is a new request', async () => {
  const town = server();
  const { preview, confirm, drop, last } = desk(town);
  await preview({ text: 'a' });
  town.fail('refused');
  await confirm();
  expect(last()).toMatchObject({ at: 'preview', message: 'Out of service. Stays.' });
  town.fail('lost');
  await confirm();
  town.fail();
  // After looking at it again, the person still asks for the same write.
  drop();
  await preview({ text: 'a' });
  // The same text reuses the id of the lost try, so the server finds its answer and writes nothing
  // new. That answer ends the attempt, so the next round gets a new id and writes a second "a".
  await confirm();
  expect(last()).toMatchObject({ at: 'done' });
  expect(town.written).toEqual(['a']);
  await preview({ text: 'a' });
  await confirm();
  expect(town.written).toEqual(['a', 'a']);
});

test('what changed since the preview must be looked at again', async () => {
  const town = server();
  const { preview, confirm, last } = desk(town);
  await preview({ text: 'a' });
  town.change();
  await confirm();
  expect(last()).toMatchObject({ at: 'input', message: 'This changed. Stays.', failure: { status: 409 } });
  // The conflict used up the preview, so there is nothing left to confirm.
  await confirm();
  expect(town.written).toEqual([]);
  await preview({ text: 'a' });
  await confirm();
  expect(town.written).toEqual(['a']);
});

test('a preview that meets what a lost confirmation changed says whose change it may be', async () => {
  const town = server();
  let isChanged = false;
  const steps = signed<Note, { signature: string }>(town.api, '/notes');
  const shown: Review<unknown, unknown>[] = [];
  const { preview, confirm } = reviewedWrite({
    ...steps,
    preview: (note) => (isChanged ? Promise.reject(apiError('This changed.', 409)) : steps.preview(note)),
    texts: { refused: ' Kept.', failed: ' Stays.' },
    show: (review) => shown.push(review),
  });
  const lookAgain = async () => {
    await preview({ text: 'b' }, 'note');
    return shown.at(-1);
  };
  await preview({ text: 'a' }, 'note');
  town.fail('refused');
  await confirm();
  isChanged = true;
  // After the 503, "a" may have been saved, so the first conflict may be the person's own change.
  // That conflict ends the attempt, and the second one gets the plain message. Attempts are kept
  // by sender, so both steps must use "note".
  expect(await lookAgain()).toMatchObject({ message: expect.stringMatching(/^This changed\. This may be your own/) });
  expect(await lookAgain()).toMatchObject({ message: 'This changed. Kept.' });
});

test('typing on drops a preview, also one that is still on its way', async () => {
  const town = server();
  const { preview, confirm, drop, shown } = desk(town);
  town.hold();
  const looking = preview({ text: 'a' });
  // Dropped before the answer arrives, so the late preview is neither shown nor open to
  // confirmation.
  drop();
  town.release();
  await looking;
  await confirm();
  expect(shown).toEqual([]);
  expect(town.written).toEqual([]);
});
