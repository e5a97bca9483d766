import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { WorkTaskRow } from '../../records/task-records.ts';
import { mountTaskList, taskDatabase } from './task-list.ts';

const task = (id: string, show: string, status = 'in_progress') =>
  ({
    id,
    title: id,
    due: '2027-03-01',
    status,
    kind: 'decision',
    assignee: '',
    event: { id: show, title: show },
  }) as WorkTaskRow;

test('a long show is cut by itself, and what is finished stands below all open work', () => {
  const long = Array.from({ length: 12 }, (_, at) => task(`long ${at}`, 'Rust Carnival'));
  const tasks = [task('done', 'Rust Carnival', 'complete'), ...long, task('short', 'Exit Sign')];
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
    ['Exit Sign', 1],
    ['Finished', 1],
  ]);
  page.querySelector<HTMLElement>('[data-work-task-more]:not([hidden])')?.click();
  expect(groups()[0]).toEqual(['Rust Carnival', 12]);
  expect(page.querySelector('[data-work-task-more]:not([hidden])')).toBeNull();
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
