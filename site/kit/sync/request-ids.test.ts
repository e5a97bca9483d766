import { expect, test } from 'vitest';
import { apiError, messageOf, unanswered } from '../answers.ts';
import { arrivedMessage, fileId, underRequestId } from './request-ids.ts';

test.each([
  ['a lost connection', unanswered('unknown'), 'kept', 'own'],
  ['a press without any connection', unanswered('unsent'), 'new', 'plain'],
  ['a failing server', apiError('Out of service.', 503), 'kept', 'own'],
  ['a refusal', apiError('Name it.', 400), 'new', 'plain'],
  ['a form that is not complete', new Error('Tick a day.'), 'new', 'plain'],
  ['a conflict', apiError('Changed.', 409), 'new', 'plain'],
])(
  'after %s a corrected body is sent under a %3$s id, and a conflict is told in %4$s words',
  async (title, failure, id, words) => {
    const ids: string[] = [];
    const attempt = (body: string, outcome?: Error) =>
      underRequestId(title, body, async (requestId) => {
        ids.push(requestId);
        if (outcome) throw outcome;
      }).catch(messageOf);
    await attempt('a', failure);
    expect(await attempt('b', apiError('Changed.', 409))).toMatch(
      words === 'own' ? /^Changed\. This may be your own change: / : /^Changed\.$/,
    );
    expect(ids[1] === ids[0]).toBe(id === 'kept');
    await attempt('b');
    await attempt('b');
    expect(new Set(ids.slice(1)).size).toBe(3);
  },
);

test('a retry keeps its id, and the server’s word that it did arrive needs no other', async () => {
  const ids: string[] = [];
  const attempt = (failure: Error) =>
    underRequestId('retry', 'a', (requestId) => {
      ids.push(requestId);
      return Promise.reject(failure);
    }).catch(messageOf);
  await attempt(apiError('Not now.', 400));
  await attempt(unanswered('unknown'));
  expect(await attempt(apiError(arrivedMessage, 409, true))).toBe(arrivedMessage);
  expect(new Set(ids).size).toBe(1);
});

test('another photo under the same name is another upload', () => {
  const form = {};
  const photo = new File(['one'], 'pit.jpg', { lastModified: 1 });
  expect(fileId(form, new File(['one'], 'pit.jpg', { lastModified: 1 }))).toBe(fileId(form, photo));
  expect(fileId(form, new File(['two!'], 'pit.jpg', { lastModified: 1 }))).not.toBe(fileId(form, photo));
  expect(fileId({}, photo)).not.toBe(fileId(form, photo));
});
