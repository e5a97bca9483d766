/*
 * Runs `liveRecord` under fake timers against a pretend server and page. A test sets `server`,
 * calls `begin`, lets seconds pass and compares what `page` has collected. `begin` also takes the
 * record on show from `server`, so news has to be set after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiError } from '../answers.ts';
import { type Living, liveRecord } from './live-record.ts';
import { writing } from './writes.ts';

interface Case {
  version: number;
  ageSeconds?: number;
  rights?: string[];
}

let server: Case | Error;
let page: { edited: boolean; gone: boolean; line: string; drawn: number[]; losses: number; asked: number };
let live: ReturnType<typeof liveRecord<Case>>;
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

const begin = (settings: Partial<Living<Case>> = {}) => {
  live = liveRecord<Case>(
    {
      every: 1000,
      shown: server as Case,
      // The increment gives at least 1, so it counts failing loads too and leaves the choice to
      // `instanceof`.
      load: async () => (++page.asked && server instanceof Error ? Promise.reject(server) : (server as Case)),
      draw: ({ version }) => page.drawn.push(version),
      ...settings,
    },
    {
      isEdited: () => page.edited,
      isGone: () => page.gone,
      rightLost: () => page.losses++,
      show({ at }) {
        page.line = at;
      },
    },
  );
};

beforeEach(() => {
  vi.useFakeTimers();
  server = { version: 1 };
  page = { edited: false, gone: false, line: '', drawn: [], losses: 0, asked: 0 };
});
afterEach(() => {
  live.stop();
  vi.useRealTimers();
});

test('news is offered and outlasts a lost connection; writes carry the old version until it is taken', async () => {
  begin();
  const lines = [];
  // The loop assigns `server` itself. The 503 is met 1, 3 and 7 seconds into its step, so the next
  // request comes 5 seconds into the last one. Version 2 is not offered twice there; the recovery
  // reports the kept `newer` again.
  for (server of [{ version: 1, ageSeconds: 9 }, { version: 2 }, apiError('Busy.', 503), { version: 2 }]) {
    await pass(10);
    lines.push(page.line);
  }
  expect([lines, live.record.version]).toEqual([['current', 'newer', 'down', 'newer'], 1]);
  server = { version: 3 };
  await live.take();
  await pass(3);
  expect([page.line, page.drawn, live.record.version]).toEqual(['taken', [3], 3]);
});

test('news that is drawn by itself waits while somebody types, unless it takes a right away', async () => {
  server = { version: 1, rights: ['command'] };
  begin({ news: 'drawn', compare: ({ version }) => version, rights: ({ rights = [] }) => rights });
  page.edited = true;
  server = { version: 2, rights: ['command'] };
  await pass(3);
  expect([page.line, page.drawn]).toEqual(['newer', []]);
  page.edited = false;
  await pass(1);
  page.edited = true;
  // The version stays 2, but the poller compares rights as well, so this is news, and losing
  // `command` overrides the typing.
  server = { version: 2 };
  await pass(1);
  expect([page.line, page.drawn, page.losses]).toEqual(['current', [2, 2], 1]);
});

test('one’s own write is no news; after a conflict the newest is offered whatever its version', async () => {
  begin();
  const write = writing(() => new Promise((resolve) => setTimeout(resolve, 4500)));
  server = { version: 2 };
  await pass(4);
  expect(page.asked).toBe(0);
  await pass(0.5);
  await write;
  // Without this, the polls at 5 and 6 seconds would offer version 2 as news.
  live.shown(server);
  await pass(2);
  expect([page.line, page.asked]).toEqual(['current', 2]);
  // Some conflicts are about something other than the record.
  expect([await live.outdated(), page.line]).toEqual([false, 'current']);
  server = { version: 2, rights: ['more'] };
  expect([await live.outdated(), page.line]).toEqual([true, 'outdated']);
  // These polls offer the changed record too, but an offer does not replace a standing that is
  // already waiting.
  await pass(2);
  expect(page.line).toBe('outdated');
});

test('a record that could not be drawn is not held', async () => {
  begin({ draw: () => false });
  server = { version: 2 };
  await live.take();
  expect([page.line, live.record.version]).toEqual(['down', 1]);
});

// The columns after the name are settings, whether the page was left, the last state and the
// number of requests. Refusals that end nothing are met at 1 and 3 seconds; the next try would be
// at 7.
test.each([
  ['a refusal ends it', {}, false, 'ended', 1],
  ['unless the page outlasts refusals', { ends: () => false }, false, 'down', 2],
  ['a page that was left asks nothing', {}, true, '', 0],
])('%s', async (_, settings, gone, line, asked) => {
  begin(settings);
  page.gone = gone;
  server = apiError('Not yours.', 403);
  await pass(4);
  expect([page.line, page.asked]).toEqual([line, asked]);
});
