/*
 * Compares the number that `laterFrom` returns for three lists of tasks with the expected one.
 */
import { expect, test } from 'vitest';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { laterFrom } from './task-rows.ts';

/**
 * Takes a count for each day: `due(3, 60)` gives 3 tasks on 2027-03-01 and 60 on 2027-03-02. The
 * fixed zero limits it to nine days.
 */
const due = (...counts: number[]) =>
  counts.flatMap((count, day) => Array.from({ length: count }, () => ({ due: `2027-03-0${day + 1}` }) as DeskTaskRow));

test.each([
  ['few tasks are not folded', due(10, 14), 24],
  ['a day that ends soon enough stays whole', due(10, 8, 20), 18],
  ['a long day is cut', due(3, 60), 20],
])('%s', (_, tasks, from) => expect(laterFrom(tasks)).toBe(from));
