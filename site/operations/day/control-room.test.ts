import { expect, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { openRoom } from './room.ts';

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

test('the guests of a page that was never opened stand there without a server, for nobody but who works the door', async () => {
  const address = '/workspace/agency/show/tonight/day';
  const { open, pageAt, main, answers, shell } = madeUpShell({ [address]: tonight });
  open(openRoom);
  shell.state.session = { user: { id: 'tomas' } } as never;
  await shell.screen('controlRoom').call('standBy', ['tonight']);
  answers[address] = refusal(503, 'Down.');
  await pageAt('#/show-day/tonight');
  expect(main.textContent).toContain('Wen Takeda');
  expect(JSON.stringify({ ...localStorage, ...sessionStorage })).not.toContain('Takeda');

  shell.state.session = { user: { id: 'juno' } } as never;
  await expect(pageAt('#/show-day/tonight')).rejects.toThrow('Down.');
});

test('whoever is missing after their call stands first with how late they are, and stays there once they came', async () => {
  vi.useFakeTimers({ now: Date.parse('2027-03-06T04:10:00Z'), toFake: ['Date'] });
  const shift = {
    role: 'door',
    status: 'confirmed',
    call: '19:00',
    out: '23:00',
    briefing: '',
    mine: false,
    revision: 1,
  };
  const crew = [
    { ...shift, id: 'soon', name: 'Soon', call: '20:08' },
    { ...shift, id: 'here', name: 'Here', arrivedAt: '2027-03-06T03:00:00Z' },
    { ...shift, id: 'came', name: 'Came late', arrivedAt: '2027-03-06T03:30:00Z' },
    { ...shift, id: 'missing', name: 'Missing' },
    { ...shift, id: 'new', name: 'Just missing', call: '20:00' },
  ];
  const access = { ...tonight.access, canProgress: true };
  const { open, pageAt, main, shell } = madeUpShell({
    '/workspace/agency/show/tonight/day': { ...tonight, access, crew },
  });
  open(openRoom);
  await pageAt('#/show-day/tonight');
  const said = () =>
    [...main.querySelectorAll('[data-day-section="crew"] .record-row')].map(
      (row) =>
        `${row.querySelector('.record-title')?.textContent} ${[...row.querySelectorAll('.toned')].at(-1)?.textContent}`,
    );
  expect(said()).toEqual([
    'Came late · Door Arrived 7:30 PM',
    'Missing · Door 1 hr late',
    'Just missing · Door 10 min late',
    'Soon · Door undefined',
    'Here · Door Arrived 7:00 PM',
  ]);

  // Nobody moves under the hand of whoever logs arrivals.
  await shell.screen('controlRoom').call('mount', main);
  const logArrival = main.querySelector<HTMLElement>('[data-day-arrival] button');
  logArrival?.focus();
  vi.setSystemTime('2027-03-06T04:15:00Z');
  await expect.poll(said, { timeout: 3000 }).toContain('Soon · Door 7 min late');
  expect(said()[0]).toBe('Came late · Door Arrived 7:30 PM');
  logArrival?.blur();
  vi.setSystemTime('2027-03-06T04:16:00Z');
  await expect.poll(() => said()[0], { timeout: 3000 }).toBe('Soon · Door 8 min late');
  await shell.screen('controlRoom').call('stop');
  vi.useRealTimers();
});
