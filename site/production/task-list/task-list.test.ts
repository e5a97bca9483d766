import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { mountTaskList, taskDatabase } from './task-list.ts';

const task = (id: string, show: string, status = 'in_progress', showId = show) =>
  ({
    id,
    title: id,
    due: '2027-03-01',
    status,
    kind: 'decision',
    assignee: '',
    event: { id: showId, title: show },
  }) as WorkTaskRow;

test('a long show is cut by itself, and what is finished stands below all open work', () => {
  const long = Array.from({ length: 12 }, (_, at) => task(`long ${at}`, 'Rust Carnival'));
  const next = long.map(({ id }) => task(`next ${id}`, 'Rust Carnival', 'in_progress', 'next year'));
  const tasks = [task('done', 'Rust Carnival', 'complete'), ...long, ...next, task('short', 'Exit Sign')];
  const list = { member: 'ines', scope: 'board', title: 'Assignments' };
  const page = document.createElement('div');
  page.append(built(taskDatabase(tasks, list)));
  mountTaskList(page, tasks, list, new AbortController().signal);
  const groups = () =>
    [...page.querySelectorAll('.task-show')].map((group) => [
      group.querySelector('h3')?.firstChild?.textContent?.trim(),
      group.querySelectorAll('[data-work-item]:not([hidden])').length,
    ]);
  expect(groups()).toEqual([
    ['Rust Carnival', 8],
    ['Rust Carnival', 8],
    ['Exit Sign', 1],
    ['Finished', 1],
  ]);
  const more = () => page.querySelector<HTMLElement>('[data-work-task-more]:not([hidden])');
  more()?.click();
  expect(groups().slice(0, 2)).toEqual([
    ['Rust Carnival', 12],
    ['Rust Carnival', 8],
  ]);
  more()?.click();
  expect(more()).toBeNull();
});

test('one press narrows the list to the member’s own tasks, and another shows all again', () => {
  const tasks = [{ ...task('own', 'Exit Sign'), assignee: 'ines' }, task('open to all', 'Exit Sign')];
  const list = { member: 'ines', scope: 'own or all', title: 'Assignments' };
  const page = document.createElement('div');
  page.append(built(taskDatabase(tasks, list)));
  mountTaskList(page, tasks, list, new AbortController().signal);
  const after = (press: string) => {
    const button = page.querySelector<HTMLElement>(`[data-task-owner="${press}"]`);
    button?.click();
    const shown = [...page.querySelectorAll<HTMLElement>('[data-work-item]:not([hidden])')];
    return [button?.ariaPressed, ...shown.map(({ dataset }) => dataset.id)];
  };
  expect(after('ines')).toEqual(['true', 'own']);
  expect(after('')).toEqual(['true', 'open to all', 'own']);
});
