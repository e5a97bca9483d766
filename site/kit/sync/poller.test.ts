/*
 * Tests `poll` under fake timers, with `load` counting requests and `apply` standing for the page.
 * `load` calls `answer` anew for each request, so a test can swap the next answer while polling
 * goes on. The poller is stopped after each test, which also removes its listeners from the
 * document.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiError } from '../answers.ts';
import { type Poller, type Polling, poll } from './poller.ts';
import { writing } from './writes.ts';

let answer: () => unknown = () => 1;
const load = vi.fn(async () => answer());
const apply = vi.fn();
let poller: Poller;
const begin = (more: Partial<Polling<unknown>> = {}) => {
  poller = poll({ every: 1000, load, apply, shown: 1, ...more });
};
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

beforeEach(() => {
  vi.useFakeTimers();
  answer = () => 1;
});
afterEach(() => {
  poller.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
  load.mockClear();
  apply.mockReset();
});

test('only news is applied, and what could not be applied is still news', async () => {
  begin();
  await pass(2);
  expect([load.mock.calls.length, apply.mock.calls.length]).toEqual([2, 0]);
  answer = () => 2;
  // The poll at 3 seconds fails to apply 2 and the wait doubles, so it is applied at 5. The polls
  // at 6 and 7 find nothing new.
  apply.mockRejectedValueOnce(new Error('no page'));
  await pass(1);
  await pass(4);
  expect(apply.mock.calls).toEqual([[2], [2]]);
});

test('asks one question at a time, less often after errors, and none while nobody looks', async () => {
  begin();
  answer = () => new Promise((resolve) => setTimeout(resolve, 5000));
  void poller.now();
  await pass(4);
  expect(load).toHaveBeenCalledOnce();
  // The slow request still ends at 5 seconds with its own answer. Failures follow at 6 and 8, and
  // the next try would be at 12, when the page is hidden.
  answer = () => Promise.reject(apiError('Busy.', 503));
  await pass(6);
  expect(load).toHaveBeenCalledTimes(3);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await pass(100);
  expect(load).toHaveBeenCalledTimes(3);
});

test('news is offered while somebody writes, and taken when they say so', async () => {
  const offer = vi.fn();
  begin({ busy: () => true, offer });
  answer = () => 2;
  await pass(1);
  expect(apply).not.toHaveBeenCalled();
  await offer.mock.lastCall?.[1]();
  await pass(1);
  expect([apply.mock.calls, offer.mock.calls.length]).toEqual([[[2]], 1]);
});

test('ends when the record is gone', async () => {
  const ended = vi.fn();
  begin({ ended });
  answer = () => Promise.reject(apiError('Gone.', 404));
  await pass(50);
  expect([load.mock.calls.length, ended.mock.calls.length]).toEqual([1, 1]);
});

test('neither an answer nor an offer from before a write puts the page back', async () => {
  const offer = vi.fn();
  let busy = false;
  begin({ shown: 0, busy: () => busy, offer });
  answer = () => new Promise((resolve) => setTimeout(resolve, 500, 1));
  await pass(1);
  // The request sent at 1 second is still open, so its answer is dropped when it comes at 1.5.
  await writing(async () => {});
  answer = () => 2;
  await pass(2);
  busy = true;
  answer = () => 3;
  await pass(5);
  expect(offer).toHaveBeenCalledOnce();
  await writing(async () => {});
  answer = () => 4;
  // The write has made the offered 3 out of date, so taking it requests again and applies 4,
  // although `busy` is still true.
  await offer.mock.lastCall?.[1]();
  expect(apply.mock.calls).toEqual([[2], [4]]);
});

test('a request that hangs is given up and told of, and the wait after errors has an end', async () => {
  const failed = vi.fn();
  const recovered = vi.fn();
  begin({ every: 3000, failed, recovered });
  answer = () => new Promise(() => {});
  await pass(18);
  expect(failed).toHaveBeenCalledOnce();
  answer = () => Promise.reject(apiError('Busy.', 503));
  // Waits of 6, 12 and 24 seconds lead up to the longest, 30, so the 30 seconds after this are
  // sure to include a request.
  await pass(600);
  answer = () => 2;
  await pass(30);
  expect([apply.mock.calls, recovered.mock.calls.length]).toEqual([[[2]], 1]);
});
