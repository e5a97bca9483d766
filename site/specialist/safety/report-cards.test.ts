import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { SafetyReport, SafetyShowView } from '../../records/safety-records.ts';
import { reportForm } from './report-cards.ts';

const reviewers = ['ines', 'rafa'].map((id) => ({ id, name: id, username: id }));
const view = { event: { timeZone: 'America/Los_Angeles', date: '2027-01-08' }, reviewers } as unknown as SafetyShowView;

test.each([
  ['a new report', undefined, 'ines'],
  ['a draft for somebody who reviews', 'rafa', 'rafa'],
  ['a draft whose reviewer has gone', 'ruth', ''],
  ['a draft without one', '', ''],
])('%s goes to nobody by accident', (_, reviewerId, chosen) => {
  const report = reviewerId === undefined ? undefined : ({ id: 'one', reviewerId } as SafetyReport);
  const select = built(reportForm(view, false, report)).querySelector<HTMLSelectElement>('[name=reviewerId]');
  expect(select?.value).toBe(chosen);
});

test.each([
  ['2027-01-08T22:50-08:00', '2027-01-08'],
  ['2027-01-09T00:30-08:00', '2027-01-09'],
  ['2027-01-09T12:00-08:00', '2027-01-08'],
])('a report on the show of January 8 that is begun at %s has the day %s', (at, day) => {
  observeServerTime(at);
  expect(built(reportForm(view, false)).querySelector<HTMLInputElement>('[name=day]')?.value).toBe(day);
});
