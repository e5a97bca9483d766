/*
 * Checks the gaps that `coverageTimeline` finds, then the rows, bars and landmarks that
 * `coverageMarkup` makes of them. The cases share one show date, two schedules and a helper that
 * makes a confirmed door shift unless told otherwise.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { type CoveringShift, coverageTimeline } from './coverage.ts';
import { coverageMarkup } from './crew-timeline.ts';

const date = '2027-03-13';
/**
 * The set stands before the doors on purpose of order: the result must not depend on how the rows
 * are listed. The door window runs from 19:00 to the end of the set at 23:00.
 */
const night = [
  { kind: 'set', time: '21:00', end: '23:00', activity: 'Marrow' },
  { kind: 'doors', time: '19:00', activity: 'Doors' },
];
/**
 * The later set moves the end of the window to 00:30 on the next day, which is minute 1470 or hour
 * 24.5. The load-in gives sound an earlier start than the doors.
 */
const lateNight = [...night, { kind: 'set', time: '23:30', end: '00:30' }, { kind: 'load-in', time: '17:00' }];
const shift = (call: string, out: string, more: Partial<CoveringShift> = {}): CoveringShift => ({
  role: 'door',
  status: 'confirmed',
  date,
  call,
  out,
  ...more,
});

test.each([
  ['an accepted shift covers nothing', 'door', night, [shift('19:00', '23:30', { status: 'accepted' })], '19-23'],
  ['a shift that is done still covers', 'door', night, [shift('19:00', '23:30', { status: 'completed' })], ''],
  ['between two shifts', 'door', night, [shift('20:30', '23:30'), shift('19:00', '20:00')], '20-20.5'],
  ['a short shift inside a long one', 'door', night, [shift('19:00', '22:00'), shift('20:00', '21:00')], '22-23'],
  ['a shift past midnight', 'door', lateNight, [shift('22:00', '02:00')], '19-22'],
  ['a shift on the next day', 'door', lateNight, [shift('00:00', '01:00', { date: '2027-03-14' })], '19-24'],
  ['a shift of the day before', 'door', night, [shift('19:00', '23:00', { date: '2027-03-12' })], '19-23'],
  ['a shift without a readable time', 'door', night, [shift('7:00', '23:00')], '19-23'],
  ['sound from load-in', 'sound', lateNight, [], '17-24.5'],
  ['stage from doors without a load-in', 'stage', night, [], '19-23'],
  ['photo from the first set', 'photo', night, [], '21-23'],
  ['no set, no window', 'photo', night.slice(1), [], ''],
  ['a role without a window', 'security', night, [], ''],
])('gaps: %s', (_, role, schedule, shifts, hours) => {
  // The needed role comes first among the tracks, so the first track is the one under test. Gaps
  // are written in hours, so 1200 to 1230 minutes reads "20-20.5", and no gaps give an empty text.
  const gaps = coverageTimeline(date, schedule, shifts, [role])?.tracks[0]?.gaps;
  expect(gaps?.map(([from, to]) => `${from / 60}-${to / 60}`).join()).toBe(hours);
});

test('the chart says in words what its bars show', () => {
  const shifts = [
    shift('22:00', '02:00'),
    shift('19:00', '20:00', { status: 'needed' }),
    shift('19:00', '23:00', { status: 'declined' }),
  ];
  // "street_medic" has no shift and no window, but still gets a row because it is passed as
  // needed. The declined shift leaves no trace.
  const chart = built(coverageMarkup(date, night, shifts, ['street_medic']));
  const lines = [...chart.querySelectorAll('.coverage-row')].map((row) =>
    [...row.querySelectorAll('strong, li')].map(({ textContent }) => textContent),
  );
  expect(lines).toEqual([
    ['•Street medic', 'Coverage needed'],
    ['⇥Door', '7:00 PM – 8:00 PM · needed', '10:00 PM – 2:00 AM next day · confirmed', 'Uncovered 7:00 PM – 10:00 PM'],
  ]);
  // The chart spans 19:00 to 02:00, or 420 minutes. The confirmed shift starts after 180 of them
  // (42.86%) and lasts 240 (57.14%). The shift that is still needed gets words, but no such bar.
  expect([...chart.querySelectorAll('.coverage-row .coverage-shift')].map((bar) => bar.getAttribute('style'))).toEqual([
    '--left:42.86%;--size:57.14%',
  ]);
  // A needed role alone gives no times, hence no chart.
  expect(String(coverageMarkup(date, [], [], ['door']))).toBe('');
});

test('a landmark that would touch the one before it is raised, and none leaves the chart', () => {
  const schedule = [
    { kind: 'load-in', time: '13:00' },
    { kind: 'doors', time: '19:00' },
    { kind: 'set', time: '19:30' },
    { kind: 'curfew', time: '23:00' },
  ];
  const chart = built(coverageMarkup(date, schedule, [], ['door']));
  const labels = [...chart.querySelectorAll('.coverage-cues > li')];
  // Doors and set are 30 of 600 minutes apart, only 5% of the width, so the set is raised.
  expect(labels.map(({ classList }) => classList.contains('raised'))).toEqual([false, false, true, false]);
  // The curfew falls at 100% but is held at 92.5%, so that its label of 7.5% still fits. The doors
  // reach up to it (60 + 32.5), while the raised set has its own line and runs to the edge (65 +
  // 35).
  expect(labels.map((label) => label.getAttribute('style'))).toEqual([
    '--left:0%;--size:60%',
    '--left:60%;--size:32.5%',
    '--left:65%;--size:35%',
    '--left:92.5%;--size:7.5%',
  ]);
});
