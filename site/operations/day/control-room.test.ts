/*
 * Visits the show-day page in a browser against a made-up shell, whose answers are looked up by
 * address, and checks which data ends up on the page. The first test changes the answer between
 * visits, so the page goes from live to copy and back. The second holds one answer open while a
 * newer one arrives.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

/**
 * `allowed` must be true here, since saveShowDay keeps no copy of a day without it.
 */
const tonight = {
  event: { title: 'Tonight', date: '2027-03-05', venue: '', time: '', lineup: '' },
  access: { allowed: true, door: true, today: true },
  schedule: [],
  scheduleProgress: [],
  notices: [],
  guests: [{ id: 'g1', first: 'Wen', last: 'Takeda', band: '', admitted: false }],
  bandPlots: [],
  crew: [],
};

test('without a server the copy stands there, with nobody on the guest list, until the line is back', async () => {
  const address = '/workspace/agency/show/tonight/day';
  const { open, pageAt, main, answers, shell } = madeUpShell({ [address]: tonight });
  open(openRoom);
  shell.state.session = { user: { id: 'tomas' } } as never;
  const shows = () => ['Wen Takeda', 'Offline copy saved'].map((words) => main.textContent?.includes(words));

  await pageAt('#/show-day/tonight');
  expect(shows()).toEqual([true, false]);
  // Searches both storages whole, because copyOf must leave the guests out wherever the copy is
  // kept.
  expect(JSON.stringify({ ...localStorage, ...sessionStorage })).not.toContain('Takeda');

  answers[address] = refusal(503, 'Down.');
  await pageAt('#/show-day/tonight');
  expect(shows()).toEqual([false, true]);

  answers[address] = tonight;
  await pageAt('#/show-day/tonight');
  expect(shows()).toEqual([true, false]);
});

test('a read that comes late does not take the place of a newer one', async () => {
  const late = Promise.withResolvers<unknown>();
  const guest = (first: string) => ({ ...tonight, guests: [{ ...tonight.guests[0], first }] });
  // Answers in the order of the requests: the visit, the first refresh, which hangs, and the
  // second refresh.
  const reads = [guest('First'), late.promise, guest('Newest')];
  const { open, pageAt, main, shell } = madeUpShell({
    '/workspace/agency/show/tonight/day': () => reads.shift(),
    // On a busy machine, the page may poll in between.
    '/workspace/agency/show/tonight/day-timing': { event: tonight.event, access: tonight.access },
  });
  open(openRoom);
  shell.state.session = { user: { id: 'tomas' } } as never;
  await pageAt('#/show-day/tonight');
  shell.screen('controlRoom').mount(main);
  const refresh = main.querySelector('[data-day="refresh"]') as Element;
  await userEvent.click(refresh);
  await userEvent.click(refresh);
  await expect.poll(() => main.textContent).toContain('Newest Takeda');
  late.resolve(guest('Late'));
  // Gives the late answer time to reach the page. Without this wait, the last check would pass
  // before the answer had been handled.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(main.textContent).toContain('Newest Takeda');
});
