/*
 * Builds the list from three assignments of two shows, mounts it and reads back which rows are
 * visible and in what order. Markup and mounting get the same list, because they share the filters
 * remembered for its member and scope.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { mountTaskList, taskDatabase } from './task-list.ts';

const task = (id: string, show: string, due: string, assignee = '') =>
  ({
    id,
    title: id,
    due,
    status: 'in_progress',
    kind: 'decision',
    assignee,
    event: { id: show, title: show },
  }) as WorkTaskRow;

test('all shows are one table in the order of its sort, and a filter narrows it', () => {
  const tasks = [
    task('late', 'Rust Carnival', '2027-03-09', 'ines'),
    task('soon', 'Exit Sign', '2027-03-01'),
    task('next', 'Rust Carnival', '2027-03-02'),
  ];
  const list = { member: 'ines', scope: 'board', title: 'Assignments' };
  const page = document.createElement('div');
  page.append(built(taskDatabase(tasks, list)));
  mountTaskList(page, tasks, list, new AbortController().signal);
  // Queries anew on each call and skips hidden rows, because a filter hides rows and does not
  // remove them.
  const shown = () =>
    [...page.querySelectorAll<HTMLElement>('[aria-label="Assignment list"] [data-work-item]:not([hidden])')].map(
      ({ dataset }) => dataset.id,
    );
  expect(shown()).toEqual(['soon', 'next', 'late']);
  const owner = page.querySelector('[name=owner]') as HTMLSelectElement;
  owner.value = 'ines';
  // A value set by script fires no event, and this one has to bubble because the form listens, not
  // the select.
  owner.dispatchEvent(new Event('change', { bubbles: true }));
  expect(shown()).toEqual(['late']);
  expect(page.querySelector('[data-work-task-count]')?.textContent).toBe('1 assignment');
});
