/*
 * Runs the live channel against a fake server and a fake clock. `open` draws the two lines that
 * the channel writes to, connects it, and logs its calls as polls or reports. A test sets an error
 * on `line` to make one kind of call fail from then on, moves the clock with `wait`, and compares
 * the logs, the callbacks and the text of the page. Aborting `life` is how the channel ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Api, apiError } from '../../kit/answers.ts';
import { fill, html } from '../../kit/markup.ts';
import { isAwaited } from '../../kit/sync/writes.ts';
import { connectShowSheet } from './live-channel.ts';

let life: AbortController;
beforeEach(() => {
  vi.useFakeTimers();
  life = new AbortController();
});
// The channel is ended while the clock is still fake, so its timers and document listeners do not
// reach into the next test.
afterEach(() => {
  life.abort();
  vi.useRealTimers();
});

const open = () => {
  fill(document.body, html`<p data-live-status></p>|<p data-live-people></p>`);
  const line = { poll: undefined as Error | undefined, report: undefined as Error | undefined };
  const polls = [] as string[];
  const reports = [] as object[];
  const start = Date.now();
  // The member's own entry is left out by its id, and the two entries of Ines share one, so the
  // page names her once.
  const presence = ['Me', 'Ines', 'Ines', 'Rafa'].map((name) => ({ id: name, name, phase: '', field: '' }));
  // Only reports pass a method. The tab's id is random and is taken out, so that reports can be
  // compared whole.
  const api = async (route: string, method?: string, { tab: _, ...report }: { tab?: string } = {}) => {
    if (method) reports.push(report);
    else polls.push(`${Date.now() - start} ${route.split('?')[1]}`);
    const failure = method ? line.report : line.poll;
    if (failure) throw failure;
    return { token: 't', presence };
  };
  const told = { update: vi.fn(), retry: vi.fn(), accessChanged: vi.fn(), unlock: vi.fn() };
  const options = { root: document.body, api: api as Api, id: 'show', user: 'Me', signal: life.signal };
  return { channel: connectShowSheet({ ...options, ...told }), line, polls, reports, told };
};
/**
 * The async variant also lets promises settle between the timers, without which no answer would
 * arrive.
 */
const wait = (time: number) => vi.advanceTimersByTimeAsync(time);

test('it backs off while the line is down, then lets the page send its drafts once', async () => {
  const { channel, line, polls, told } = open();
  await wait(0);
  expect(document.body.textContent).toBe('Live|Ines, Rafa here');
  line.poll = apiError('Down', 503);
  await wait(7000);
  expect(document.body.textContent).toContain('Reconnecting · drafts kept in this tab');
  line.poll = undefined;
  await wait(8600);
  channel.forget();
  // The polls at 1000, 3000 and 7000 fail, so the pauses grow from 2000 to 4000 and then to the
  // limit of 7500. The one at 14500 works, and the next follows after the usual 1000. `forget`
  // polls at once, at 15600, with an empty token.
  expect(polls).toEqual(['0 token=', ...[1000, 3000, 7000, 14500, 15500].map((at) => `${at} token=t`), '15600 token=']);
  expect(told.retry).toHaveBeenCalledOnce();
});

test('it reports where the focus came to rest, keeps a heartbeat, and says goodbye', async () => {
  const { channel, reports } = open();
  await wait(0);
  for (const field of ['name', 'genres', 'concept']) channel.announce('proposal', field);
  await wait(9200);
  life.abort();
  const place = { phase: 'proposal', field: 'concept' };
  // Three quick moves give one report, 120 ms after the last. The poll at 9000 is the first that
  // comes at least 8500 ms after it, so it sends the place again.
  expect(reports).toEqual([{ phase: '', field: '', join: true }, place, place, { leave: true }]);
});

test.each(['poll', 'report'] as const)('a refused %s ends it for good', async (call) => {
  const { channel, line, polls, told } = open();
  await wait(0);
  line[call] = apiError('No', 403);
  channel.announce('proposal', 'name');
  await wait(1000);
  const asked = polls.length;
  await wait(20_000);
  expect([document.body.textContent, polls.length]).toEqual(['Show access changed|', asked]);
  expect(told.accessChanged).toHaveBeenCalledOnce();
});

test('a lost session lets the member finish typing, then asks for the sign-in, which opens the show again', async () => {
  const { line, told } = open();
  await wait(0);
  const asked = vi.fn(() => isAwaited());
  document.addEventListener('kx-sign-in-needed', asked, { signal: life.signal });
  line.poll = apiError('Sign in to continue.', 401);
  // They may be typing beside this part of the page.
  document.documentElement.dispatchEvent(new Event('input', { bubbles: true }));
  // The poll at 1000 is refused, but the last typing is only 1000 ms ago, so it counts as a
  // failure to retry. The next, at 3000, is past the 2000 ms of grace and locks the page.
  await wait(1000);
  expect([told.accessChanged.mock.calls.length, asked.mock.calls.length]).toEqual([0, 0]);
  await wait(2000);
  // Whoever has closed the sign-in can open it again.
  document.querySelector('button')?.click();
  const isAsked = { type: 'return', value: true };
  expect(asked.mock.results).toEqual([isAsked, isAsked]);
  line.poll = undefined;
  document.dispatchEvent(new Event('kx-signed-in'));
  await wait(0);
  expect(told.unlock).toHaveBeenCalledOnce();
  expect(document.body.textContent).toBe('Live|Ines, Rafa here');
});
