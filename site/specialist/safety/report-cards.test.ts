/*
 * Checks the choices that a report's form makes for its writer: the reviewer, the day and the half
 * of the day that a typed time means. Each test sets the clock with `observeServerTime` before it
 * builds the form, because the form reads the present moment while it is drawn. `followTime` and
 * `readNearNow` are called directly, as the room's listeners would do.
 */
import { expect, test } from 'vitest';
import { clockFieldValue } from '../../kit/forms/clock-fields.ts';
import { built } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { SafetyReport, SafetyShowView } from '../../records/safety-records.ts';
import { reportForm } from './report-cards.ts';
import { followTime, readNearNow } from './report-day.ts';

const reviewers = ['ines', 'rafa'].map((id) => ({ id, name: id, username: id }));
const view = { event: { timeZone: 'America/Los_Angeles', date: '2027-01-08' }, reviewers } as unknown as SafetyShowView;

test.each([
  ['a new report', undefined, 'ines'],
  ['a draft for somebody who reviews', 'rafa', 'rafa'],
  ['a draft whose reviewer has gone', 'ruth', ''],
  ['a draft without one', '', ''],
])('%s goes to nobody by accident', (_, reviewerId, chosen) => {
  // Without a report there is no reviewer to miss, so the select starts with the first of the
  // list.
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

test.each([
  ['a page that was opened before midnight', '22:00', '00:30', '00:10', false, '2027-01-09'],
  ['a report on what happened before midnight', '00:20', '00:30', '23:40', false, '2027-01-08'],
  ['a time that was rounded up', '22:00', '22:27', '22:30', false, '2027-01-08'],
  ['assistance for later', '23:40', '23:50', '00:30', true, '2027-01-09'],
  ['the day after', '12:00', '12:10', '11:00', false, '2027-01-08'],
])('%s has the right day', (_, opened, written, time, help, day) => {
  // Clocks before 20:00 count as January 9: "22:00" is on the show's evening, "00:30" and "12:10"
  // are on the day after.
  const at = (clock: string) => `2027-01-0${clock < '20:00' ? 9 : 8}T${clock}-08:00`;
  observeServerTime(at(opened));
  const form = built(reportForm(view, help)).querySelector('form') as HTMLFormElement;
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  // The clock moves on after the form is drawn. At 00:30 the limit is 01:30, so 23:40 cannot be on
  // January 9 and falls back to January 8.
  observeServerTime(at(written));
  field('time').value = time;
  followTime(field('time'), view.event);
  expect(field('day').value).toBe(day);
});

test.each([
  ['19:10', '2:30', '14:30', false],
  ['22:20', '12:10', '00:10', false],
  ['01:45', '1:30', '01:30', false],
  ['01:45', '9', '21:00', false],
  ['18:30', '10', '10:00', false],
  ['18:30', '10', '22:00', true],
  ['18:30', '5', '17:00', true],
  ['02:30', '5', '05:00', true],
  ['18:30', '6:10', '18:10', true],
  ['23:30', '8', '20:00', true],
])('at %s, "%s" is %s (assistance: %s)', (clock, text, time, help) => {
  observeServerTime(`2027-01-0${clock < '12:00' ? 9 : 8}T${clock}-08:00`);
  const field = built(reportForm(view, help)).querySelector('[data-clock-input]') as HTMLInputElement;
  // This sets the earliest time that is meant. At 18:30, "10" is read from 09:30 on and gives
  // 10:00; for assistance it is read from 14:30 on and gives 22:00.
  readNearNow(field, view.event);
  field.value = text;
  expect(clockFieldValue(field)).toBe(time);
});
