/*
 * Checks when `underRequestId` sends a body again under the same id, gives it a new one or holds
 * it back. `sender` gathers the ids that reach the sending function and turns failures into their
 * messages, so a test can tell a try that was held back from one that was sent. Earlier tries are
 * remembered by name, so each sender has a name of its own.
 */
import { expect, test } from 'vitest';
import { apiError, messageOf, unanswered } from '../answers.ts';
import { fileId, holdBackAgain, lookFirstMessage, underRequestId } from './request-ids.ts';

/** A form or button whose tries end as the test says. */
const sender = (name: string) => {
  const ids: string[] = [];
  const attempt = (body: string, outcome?: Error) =>
    underRequestId(name, body, async (requestId) => {
      ids.push(requestId);
      if (outcome) throw outcome;
      return 'saved';
    }).catch(messageOf);
  return { attempt, ids };
};

test.each([
  ['a lost connection', unanswered('unknown')],
  ['a failing server', apiError('Out of service.', 503)],
])('after %s the same body keeps its id; a corrected one is held back once, and has its own', async (name, failure) => {
  const { attempt, ids } = sender(name);
  await attempt('a', failure);
  await attempt('a', failure);
  expect(await attempt('b')).toBe(lookFirstMessage);
  expect(new Set(ids)).toHaveProperty('size', 1);
  expect(await attempt('b')).toBe('saved');
  // An id is not used again after a success: one for both tries of `a` and one for each saved `b`
  // make 3.
  expect(await attempt('b')).toBe('saved');
  expect(new Set(ids)).toHaveProperty('size', 3);
});

test.each([
  ['a press without any connection', unanswered('unsent')],
  ['a refusal', apiError('Name it.', 400)],
  ['a form that is not complete', new Error('Tick a day.')],
  ['a conflict', apiError('Changed.', 409)],
])('after %s a corrected body goes out at once, under an id of its own', async (name, failure) => {
  const { attempt, ids } = sender(name);
  await attempt('a', failure);
  // Getting this conflict's own message back shows that `b` was sent and not held back.
  expect(await attempt('b', apiError('Changed.', 409))).toBe('Changed.');
  expect(ids[1]).not.toBe(ids[0]);
});

test('a conflict of the same body may be one’s own change', async () => {
  const { attempt } = sender('own');
  await attempt('a', unanswered('unknown'));
  expect(await attempt('a', apiError('Changed.', 409))).toMatch(/^Changed\. This may be your own change: /);
  expect(await attempt('b', apiError('Changed.', 409))).toBe('Changed.');
});

test('whoever could not see the newest records is held back again', async () => {
  const { attempt } = sender('unseen');
  await attempt('a', unanswered('unknown'));
  // Called directly, since `attempt` would turn the failure into a message before `holdBackAgain`
  // could get it.
  await underRequestId('unseen', 'b', async () => {}).catch(holdBackAgain);
  expect(await attempt('b')).toBe(lookFirstMessage);
  expect(await attempt('b')).toBe('saved');
});

test('another photo under the same name is another upload', () => {
  const form = {};
  const photo = new File(['one'], 'pit.jpg', { lastModified: 1 });
  expect(fileId(form, new File(['one'], 'pit.jpg', { lastModified: 1 }))).toBe(fileId(form, photo));
  // Name and time are the same here; the content has 4 bytes instead of 3.
  expect(fileId(form, new File(['two!'], 'pit.jpg', { lastModified: 1 }))).not.toBe(fileId(form, photo));
  expect(fileId({}, photo)).not.toBe(fileId(form, photo));
});
