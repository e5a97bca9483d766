/*
 * Renders a blocked flyer task that has a commission and checks the resulting text and links.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { WorkTask } from '../../records/task-records.ts';
import { assignment, taskStanding } from './assignment.ts';

test('a commission says how it stands and who is next, and leads to the flyer desk', () => {
  // The cast admits a task with few fields. That is enough because assignment returns the
  // commission panel before it reads rights or deliveries.
  const task = {
    id: 'gate',
    kind: 'flyer',
    status: 'blocked',
    reviewerName: 'Ines',
    event: {},
    data: { commission: { schema: 1 }, expectedPayout: 11000 },
  } as unknown as WorkTask;
  const page = built(html`${taskStanding(task)}${assignment(task)}`);
  expect(page.textContent).toMatch(/work Blocked/);
  // An expected payout is set, but topRow, which would print it, is not reached.
  expect(page.textContent).not.toContain('Payout');
  expect(page.querySelector('.next-step header')?.textContent).toMatch(/Ines\s*Resolve the recorded blocker/);
  expect(page.querySelector('a.primary')?.getAttribute('href')).toBe('#/work/flyers/gate');
});
