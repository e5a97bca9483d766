/*
 * Tests the queue of arrivals and the queue of the door against a made-up server that refuses,
 * loses and delays answers. Each night draws adds, reloads, retries and single network steps from
 * a seeded sequence, so a failing one can be repeated by its number, and then compares what was
 * recorded with what was wished for. The two tests after it pin the storage rules and the stop
 * behind a refusal. Their queues get member, show and api from one helper.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Api, apiError, unanswered } from '../../kit/answers.ts';
import type { Arrival, DoorPanelAction } from '../../records/show-day-records.ts';
import { arrivalQueue, type Line } from './arrivals.ts';
import { doorKey, doorQueue } from './door-queue.ts';
import { countOfflineArrivals } from './kept-on-device.ts';

// Earlier test files in the same tab may have left something in the storage.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => void vi.restoreAllMocks());

/**
 * The async wrapper turns an answer that throws at once into a rejection, as a real call would.
 * `more` comes last so that a test can replace the member, the show or the connection.
 */
const lineTo = (answer: (body: never) => unknown, more: Partial<Line> = {}): Line => ({
  user: 'ines',
  show: 'tonight',
  isUp: () => true,
  changed() {},
  api: (async (_route, _method, body) => answer(body as never)) as Api,
  ...more,
});

/**
 * The state lives in the closure, so one draw more or fewer changes the rest of the night. Seed
 * 7919 becomes 382,258,049 on the first draw, and below 10 that gives 9.
 */
const seeded = (seed: number) => (below: number) => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed % below;
};

const settled = async (): Promise<void> => {
  for (let turn = 0; turn < 30; turn++) await null;
};

test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])(
  'night %i: all is recorded once or shown for review',
  async (seed) => {
    const pick = seeded(seed * 7919);
    const recorded: string[] = [];
    /** Calls advance one step at a time, in any order: to the server, and back. */
    const underWay: (() => void)[] = [];
    const step = () => new Promise<void>((go) => underWay.push(go));
    let isCalm = false;

    // The strictest correct server: it refuses a repeated arrival, and recognizes a repeated admission.
    const serve = async (sent: Arrival | DoorPanelAction) => {
      // Of ten draws, 0 to 3 fail before anything is recorded, 4 and 5 lose the answer after the
      // server has decided, and 6 to 9 deliver it. Keys that end in 7 are never recorded.
      const key = sent.type === 'arrival' ? sent.id : doorKey(sent);
      await step();
      const trouble = isCalm ? 9 : pick(10);
      if (trouble < 4) throw apiError('Not now.', [undefined, 401, 429, 503][trouble]);
      const isRepeat = recorded.includes(key);
      const isRefused = key.endsWith('7') || (isRepeat && sent.type === 'arrival');
      if (!isRepeat && !isRefused) recorded.push(key);
      // The record is made before this wait, so a tab can be reloaded after the server took its
      // arrival but before it heard so.
      await step();
      if (trouble < 6) throw unanswered('unknown');
      if (isRefused) throw apiError('This changed.', 409);
      return { already: isRepeat };
    };

    /** A reloaded tab receives no more answers, but the requests that it had sent continue. */
    const openTab = () => {
      const tab = { isOpen: true };
      // `finally` waits for the promise it returns, so one that never settles holds back answers
      // and errors alike from a closed tab.
      const heard = (sent: Arrival) =>
        serve(sent).finally(() => (tab.isOpen ? undefined : new Promise<never>(() => {})));
      return Object.assign(tab, { queue: arrivalQueue(lineTo(heard)) });
    };
    const tabs = [openTab(), openTab()];
    const door = doorQueue(lineTo(serve));
    const wished = new Set<string>();
    const anyTab = () => tabs[pick(2)] as ReturnType<typeof openTab>;
    const readDay = () => anyTab().queue.settle(recorded.map((id) => ({ id, arrivedAt: 'now' })));

    // Five of the eleven deeds release a waiting step from anywhere in the list, so answers
    // overtake each other. With nothing under way, `|| 1` keeps the draw from taking a remainder
    // by zero.
    const deeds = [
      () => {
        const id = `shift-${pick(30)}`;
        wished.add(id);
        anyTab().queue.add(id, '1', '2027-03-05');
      },
      () => {
        const guest = String(pick(30));
        wished.add(`guest:${guest}`);
        door.add({ type: 'guest', guest, at: '' });
      },
      () => {
        const at = pick(2);
        if (pick(4)) return;
        Object.assign(tabs[at] ?? {}, { isOpen: false });
        tabs[at] = openTab();
      },
      ...[() => anyTab().queue.flush(), door.resume, readDay],
      ...Array.from({ length: 5 }, () => () => underWay.splice(pick(underWay.length || 1), 1)[0]?.()),
    ];
    for (let turn = 0; turn < 400; turn++) {
      void deeds[pick(deeds.length)]?.();
      await settled();
    }
    isCalm = true;
    for (let turn = 0; turn < 200; turn++) {
      void Promise.all([anyTab().queue.flush(), door.sync()]);
      for (const go of underWay.splice(0)) go();
      await settled();
    }
    readDay();

    // An arrival without an error gets words that do not end in 7, so one left waiting fails the
    // first check. The second finds losses and doubles, since `recorded` is a list and `wished` a
    // set.
    const forReview = [
      ...anyTab()
        .queue.items()
        .map(({ id, error }) => (error ? id : `${id} still waits`)),
      ...door.refused().map(doorKey),
    ];
    expect(forReview.filter((key) => !key.endsWith('7'))).toEqual([]);
    expect([...recorded, ...forReview].sort()).toEqual([...wished].sort());
  },
);

test('arrivals are kept by member and show, fifty at most, for a day after the last save', () => {
  const mine = arrivalQueue(lineTo(vi.fn()));
  const theirs = arrivalQueue(lineTo(vi.fn(), { user: 'a:b' }));
  // Saving one of the fifty shifts again takes no new place; a 51st id is turned away.
  for (let shift = 0; shift < 100; shift++) mine.add(`shift-${shift % 50}`, '1', '2027-03-05');
  expect(() => mine.add('one more', '1', '2027-03-05')).toThrow('Reconnect before recording more arrivals.');
  theirs.add('shift-1', '1', '2027-03-05');
  localStorage.setItem('kx-offline-arrivals:x:y', '{"items":7}');
  arrivalQueue(lineTo(vi.fn()));
  expect([countOfflineArrivals('ines'), countOfflineArrivals('a:b')]).toEqual([50, 1]);
  expect(Object.keys(localStorage).sort()).toEqual([
    'kx-offline-arrivals:a%3Ab:tonight',
    'kx-offline-arrivals:ines:tonight',
  ]);
  // The spy passes through until it has a value, so the argument still reads the real clock. A
  // queue for another show then removes the expired copies of both members.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 24 * 3_600_000);
  arrivalQueue(lineTo(vi.fn(), { show: 'another' }));
  expect(Object.keys(localStorage)).toEqual([]);
});

test('behind a refused admission the door waits for a person, and a full queue takes no more', async () => {
  let isUp = false;
  const answer = ({ guest }: { guest: string }) => (guest === '0' ? Promise.reject(apiError('Gone.', 404)) : {});
  const line = lineTo(answer, { isUp: () => isUp });
  const door = doorQueue(line);
  const added = Array.from({ length: 101 }, (_, at) => door.add({ type: 'guest', guest: String(at), at: '' }));
  expect([added.indexOf(false), door.message()]).toEqual([100, 'Sync or remove pending activity before adding more.']);
  isUp = true;
  // The refusal of guest 0 stops this sync with 99 behind it, and resuming does not pass it; the
  // next sync sends them.
  await door.sync();
  await door.resume();
  expect([door.message(), door.pending().length]).toEqual(['One action needs review. Gone.', 99]);
  await door.sync();
  expect([door.message(), door.pending().length, door.refused().length]).toEqual(['Door activity synced.', 0, 1]);
  door.add({ type: 'guest', guest: '0', at: '' });
  expect([door.pending().length, door.refused().length]).toEqual([1, 0]);
  expect(JSON.stringify({ ...localStorage, ...sessionStorage })).not.toContain('guest');
  expect(doorQueue(line).pending()).toEqual([]);
});
