/*
 * Checks that the ticks of the checklist survive between visits for each member, and that the
 * priorities for today are ranked, sorted and freed of duplicates.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { firstFive, mountFirstFive, todayPriorities } from './crew-start.ts';

test('ticks are kept for each member, and those of steps that are gone are dropped', () => {
  // "planner" is stored but not offered, since `canStart` is not set; only "offers" counts among
  // the four steps that remain.
  localStorage.setItem('kx-crew-start:ana', '["planner","offers"]');
  const open = (member: string) => {
    document.body.replaceChildren(built(firstFive({ assignable: [] }, member)));
    mountFirstFive(document, new AbortController().signal);
    return () => document.querySelector('[data-start-progress]')?.textContent;
  };
  const progress = open('ana');
  expect(progress()).toBe('1 of 4 complete');
  document.querySelector<HTMLElement>('[data-start-step="shows"]')?.click();
  // The whole list is written anew from the ticked boxes in page order, so "shows" comes first and
  // "planner" is gone.
  expect(localStorage.getItem('kx-crew-start:ana')).toBe('["shows","offers"]');
  expect(open('ana')()).toBe('2 of 4 complete');
  expect(open('ben')()).toBe('0 of 4 complete');
});

test('what is due comes first, earliest first, and nothing comes twice', () => {
  const mine = [
    { title: 'offer', href: '#/a', status: 'offered' },
    { title: 'today', href: '#/b', due: '2027-01-02', blockers: [1] },
    { title: 'late', href: '#/c', due: '2027-01-01' },
  ];
  // The urgent entry has no link and is dropped, although its rank is the highest.
  const lists = { urgent: [{ title: 'no page' }], mine, gaps: [], review: [] };
  expect(todayPriorities({ today: '2027-01-02', ...lists }).map(({ reason }) => reason)).toEqual([
    'Your deadline has passed',
    'A prerequisite is blocking work due today',
    'Someone is waiting for your reply',
  ]);
});
