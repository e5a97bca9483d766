/*
 * Tests the offline cue sheet in a browser, from the copy in local storage up to the mounted page.
 * The tests of the copy drive it directly through `opened`, while the page tests go through
 * `page`, which reads, draws and mounts the tool with a made-up shell and replaceable server
 * functions. Both use the member `me` and the show `x`, and therefore the same stored copy. The
 * cleanup after each test keeps a queue from leaking into the next one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { type Api, apiError } from '../../kit/answers.ts';
import { fill, html } from '../../kit/markup.ts';
import type { Cue, CueSheetView, CueUpdate } from '../../records/cue-records.ts';
import { withCurrentCues } from '../shared/current-cues.ts';
import type { StaffPlace } from '../shared/staff-tool.ts';
import { clearOfflineCues, countOfflineCues, cueCopies } from './cue-copies.ts';
import { cueSheet } from './cue-sheet.ts';
import { loadOfflineCue } from './offline-cues.ts';

/**
 * Both cues are queued, so only step 0 can be started. Tests spread this sheet into new objects
 * and leave it unchanged.
 */
const sheet = withCurrentCues({
  title: 'Night',
  date: '2030-01-01',
  venue: '',
  live: true,
  canCue: true,
  revision: 7,
  delay: 0,
  door: { inside: 12, capacity: null },
  cues: ['Doors', 'Set'].map((activity, index) => ({
    index,
    activity,
    time: '19:00',
    dayOffset: 0,
    owner: 'Ines',
    status: 'queued' as const,
  })),
  checklist: [{ key: 'float', team: 'door', label: 'Float', done: false, edit: true, revision: 0 }],
});

/**
 * Values are strings, as form data delivers them.
 */
const cue = (action: string, step: number) => ({ action, step: String(step), revision: '7' });
/**
 * Even revisions do the check and odd ones reopen it, so consecutive calls each fit the state that
 * the previous one left.
 */
const check = (revision: number) => ({
  action: revision % 2 ? 'reopen' : 'done',
  key: 'float',
  revision: `${revision}`,
});
/**
 * Gives back a function, so that the rejection arises only when the code under test makes the
 * call.
 */
const failing = (status?: number) => () => Promise.reject(apiError('No.', status));

/**
 * Calling it again loads the stored copy with its queue intact, which tests use to see what was
 * really saved.
 */
const opened = () => {
  const copy = loadOfflineCue('me', 'x');
  copy.refresh(sheet);
  return copy;
};

let mounted: AbortController | undefined;
// The page is stopped before the storage is cleared, so its listeners and poller no longer work on
// the copy.
afterEach(() => {
  mounted?.abort();
  vi.useRealTimers();
  clearOfflineCues('me');
});

test('the copy shows what waits, refuses what it has overtaken, and keeps no names', () => {
  const copy = opened();
  // Doors comes first, so Set cannot be started yet.
  expect(() => copy.enqueue(cue('start', 1))).toThrow('This cue already changed.');
  copy.enqueue(cue('start', 0));
  expect(() => copy.enqueue(cue('start', 0))).toThrow('This cue already changed.');
  // With the cue before them, these 99 checks make 100 updates, which fills the queue. The last
  // one has revision 98, which is even, so the check ends up done.
  for (let revision = 0; revision < 99; revision++) copy.enqueue(check(revision));
  // The queue is already full here, yet the stale revision is what gets reported. Revision 99
  // would fit and fails on the limit alone.
  expect(() => copy.enqueue(check(0))).toThrow('This check already changed.');
  expect(() => copy.enqueue(check(99))).toThrow('Reconnect before saving more offline updates.');
  // A sheet that is not live must not cost the queue.
  copy.refresh({ ...sheet, live: false });
  expect(opened().view()).toMatchObject({ running: { index: 0 }, next: { index: 1 }, checklist: [{ done: true }] });
  expect(localStorage.getItem('kx-offline-cues:me:x')).not.toMatch(/Ines|inside/);
  expect([countOfflineCues('me'), loadOfflineCue('you', 'x').view()]).toEqual([100, null]);

  // Moves the clock beyond the time for which copies are kept. Loading then finds nothing, and the
  // key is gone from the storage as well.
  vi.setSystemTime(Date.now() + 37 * 3_600_000);
  expect([loadOfflineCue('me', 'x').view(), cueCopies.members()]).toEqual([null, []]);
});

test('the next cue is the first that is queued, also when a later one was started before it', () => {
  const [first, ...others] = sheet.cues as [Cue, ...Cue[]];
  // Set runs while Doors is still queued, so counting on from the running cue would miss Doors.
  const started = others.map((cue) => ({ ...cue, status: 'running' as const, startedAt: '2030-01-01T20:00:00.000Z' }));
  expect(withCurrentCues({ ...sheet, cues: [{ ...first, status: 'queued' }, ...started] }).next?.index).toBe(
    first.index,
  );
});

// The first four cases say nothing against the update itself, so it simply waits. With 400 and 409
// the first update is blocked and named by its activity.
test.each([
  [undefined, ''],
  [401, ''],
  [429, ''],
  [503, ''],
  [400, 'Doors'],
  [409, 'Doors'],
])('a replay that meets %s drops nothing', async (status, conflict) => {
  const copy = opened();
  copy.enqueue(cue('start', 0));
  copy.enqueue(check(0));
  // The read fails too, so no fresh sheet can settle the matter.
  await copy.flush(failing(status), failing());
  expect([copy.pending(), opened().conflict()]).toEqual([2, conflict]);
  copy.skip();
  // Skipping removes just the blocked update, 2 to 1, and does nothing when none is blocked.
  expect(copy.pending()).toBe(conflict ? 1 : 2);
});

test('two tabs that replay one queue apply each update once, also when no fresh sheet comes', async () => {
  const one = opened();
  const other = opened();
  one.enqueue(check(0));
  other.enqueue(cue('start', 0));
  // Counts distinct operation ids, so a repeat under the same id would not raise the number.
  const sent = new Set<string>();
  const post = async ({ operationId }: CueUpdate) => sent.add(operationId);
  await Promise.all([one.flush(post, failing()), other.flush(post, failing())]);
  expect([sent.size, one.pending()]).toEqual([2, 0]);
  // Reads fail in this test, so this state comes from the accepted updates alone, including the
  // check's step from revision 0 to 1.
  expect(one.view()).toMatchObject({ running: { index: 0 }, checklist: [{ done: true, revision: 1 }] });
});

const page = async () => {
  const { shell, main } = madeUpShell({});
  const line = {
    get: async (): Promise<CueSheetView> => sheet,
    post: vi.fn(async (_: unknown): Promise<unknown> => ({})),
  };
  // Looks up `line` at each call, so a test can swap `get` after the page is mounted.
  const api = ((_, method, body) => (method ? line.post(body) : line.get())) as Api;
  const place = { shell: { ...shell, api, userId: () => 'me' }, show: 'x' } as unknown as StaffPlace;
  const read = async () => (await cueSheet.read?.(place)) as never;
  const view = await read();
  fill(main, html`${cueSheet.draw(view, place)}`);
  mounted = new AbortController();
  cueSheet.mount?.(main, view, place, mounted.signal);
  // Matches the whole label; if no button has it, nothing is clicked and the following expectation
  // has to notice.
  const press = (label: string) =>
    [...main.querySelectorAll('button')].find((one) => one.textContent === label)?.click();
  return { shell, main, line, read, press };
};

// Without a status or with 429 the page opens from the copy. 401 closes the page but keeps the
// update for the next sign-in, while 403 and 404 discard the copy.
test.each([
  [undefined, true, 1],
  [429, true, 1],
  [401, false, 1],
  [403, false, 0],
  [404, false, 0],
])('a read that meets %s: the page opens %s, %i update stays', async (status, opens, pending) => {
  const { line, read } = await page();
  opened().enqueue(cue('start', 0));
  line.get = failing(status);
  // The read has to settle before the count is taken, and the order in the array ensures that.
  expect([await read().then(Boolean, () => false), countOfflineCues('me')]).toEqual([opens, pending]);
});

test('a line that hangs holds the buttons once; what is pressed meanwhile goes out in order, under its own id', async () => {
  // Must come before the page is mounted, or its poller would run on real timers.
  vi.useFakeTimers();
  const { main, line, press } = await page();
  const hanging = () => new Promise<never>(() => {});
  line.get = hanging;
  line.post.mockImplementation(hanging);
  press('Start next cue');
  expect(main.textContent).toMatch(/Running now.*1 update\(s\) waiting to sync\./s);
  press('Finish current cue');
  expect(main.textContent).toContain('Wait for the current show-day update to sync.');

  // Long enough for the hanging requests to be given up. From then on the connection counts as
  // down, and the press that was just refused is accepted.
  await vi.advanceTimersByTimeAsync(45_000);
  expect(main.textContent).toContain('Connection interrupted. Showing the last available run of show. 1 queued.');
  press('Finish current cue');
  expect(main.textContent).toMatch(/Up next\s+Set.*2 update\(s\) waiting to sync\./s);

  line.get = async () => sheet;
  line.post.mockResolvedValue({});
  // Longer than the polling interval of 10 seconds, so another sync runs.
  await vi.advanceTimersByTimeAsync(15_000);
  // An update may be posted more than once. The map keeps one entry per operation id, in the order
  // of the first attempt.
  const sent = new Map(line.post.mock.calls.map(([update]) => [(update as CueUpdate).operationId, update]));
  expect([...sent.values()]).toMatchObject([
    { action: 'start', expected: 'queued', basis: 7 },
    { action: 'finish', expected: 'running' },
  ]);
  expect(main.querySelector('[data-cue-connection]')?.textContent).toBe('');
});

test('a press behind a slow read goes out although its page is left', async () => {
  const { line, press } = await page();
  const slow = Promise.withResolvers<CueSheetView>();
  line.get = () => slow.promise;
  dispatchEvent(new Event('online'));
  // Lets the sync get as far as the slow read, so that the press falls into it.
  await new Promise((resolve) => setTimeout(resolve));
  press('Start next cue');
  // Leaving the page ends its drawing but not the sync, which goes round once more for the waiting
  // press.
  mounted?.abort();
  slow.resolve(sheet);
  await vi.waitFor(() => expect([line.post.mock.calls.length, countOfflineCues('me')]).toEqual([1, 0]));
});

test('whoever presses by keyboard goes on from the button that took its place, also after the sync', async () => {
  const { main, line } = await page();
  const cues = sheet.cues.map((one) => (one.index ? one : { ...one, status: 'running' as const }));
  line.get = async () => withCurrentCues({ ...sheet, revision: 8, cues });
  main.querySelector<HTMLElement>('[data-cue-actions] button')?.focus();
  // A real key press is needed, because `submit` moves the focus only if the button matches
  // `:focus-visible`.
  await userEvent.keyboard('{Enter}');
  // Revision 8 shows that the region was redrawn after the sync. That is allowed under the focus,
  // as the button still finishes the same cue.
  await vi.waitFor(() => expect(main.querySelector('[data-cue-actions] [name=revision]')).toHaveProperty('value', '8'));
  expect(document.activeElement?.textContent).toBe('Finish current cue');
});

test('a sync leaves the focused button and the open groups alone, and a stale press is refused', async () => {
  const { main, line, press } = await page();
  const group = main.querySelector('[data-team]') as HTMLDetailsElement;
  // Closed by hand; it was open because its check can still be done.
  group.open = false;
  main.querySelector<HTMLElement>('[data-cue-actions] button')?.focus();
  const cues = sheet.cues.map((one) => (one.index ? one : { ...one, status: 'running' as const }));
  const checklist = sheet.checklist.map((one) => ({ ...one, done: true }));
  // The server now reports that Doors is running, although nobody pressed on this page.
  line.get = async () => withCurrentCues({ ...sheet, cues, checklist });
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(main.textContent).toContain('Door and security · 1/1'));
  // "Finish current cue" would be another deed under the focused button, so that region waits,
  // while the checks are redrawn.
  expect([document.activeElement?.textContent, main.querySelector('[data-team][open]')]).toEqual([
    'Start next cue',
    null,
  ]);
  // The copy already knows that Doors runs and refuses the press. Giving up the focus also lets
  // the waiting region catch up.
  press('Start next cue');
  expect(main.textContent).toMatch(/This cue already changed\..*Finish current cue/s);
  expect(line.post).not.toHaveBeenCalled();
});
