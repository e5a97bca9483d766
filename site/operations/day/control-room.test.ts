import { expect, test } from 'vitest';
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
