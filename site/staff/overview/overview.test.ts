/*
 * Tests the staff overview from its wording up to the whole page. The first tests check ages,
 * waits and times as plain values; the others build markup from small snapshots, cast to the full
 * types, and read it back through the data attributes. The board test runs one sequence in which
 * each step relies on the counts and the member remembered by the step before. Its glow appears
 * only in a later animation frame, so the test waits for one before looking.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { built, fill } from '../../kit/markup.ts';
import type { DeskOverview, DeskQueue, SystemFailure } from '../../records/staff-records.ts';
import { asWait, pacificTime, readersTime, staffAge } from '../shared/staff-words.ts';
import { staffSections } from '../staff-sections.ts';
import { dashboardContent } from './dashboard.ts';
import { boardAndTools, rememberStaffProgress, updateReviewBoard } from './review-board.ts';

/**
 * Reads the text of each match in document order, so the expected lists also check the order of
 * lanes.
 */
const texts = (root: ParentNode, hook: string) => [...root.querySelectorAll(hook)].map((one) => one.textContent);
/**
 * One admin capability for every event, which gives the board its four queues. The expected "3 of
 * 4" depends on that.
 */
const sections = staffSections([{ capability: 'admin', event_id: '*' }]);
/**
 * Callbacks for one frame run in the order they were requested. A wait begun after the board asked
 * for its glow therefore ends after the class was added.
 */
const frame = () => new Promise(requestAnimationFrame);
// Empties the page, but the board's remembered progress lives in its module and carries over from
// test to test in this file.
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

// 90,000 seconds are 25 hours and still count as one day; 3,599 are one second short of an hour
// and stay at 59 minutes.
test('ages are rounded down', () => {
  expect([90_000, 7200, 3599, null].map(staffAge)).toEqual(['1d waiting', '2h waiting', '59m waiting', 'Age unknown']);
});

// The limit is inclusive: 259,200 seconds stand out and 259,199 do not. An unknown age does not
// stand out either.
test('a wait stands out from its third day on', () => {
  const day = 86_400;
  const stands = (age: number | null) => String(asWait('', age)).includes('stopped');
  expect([3 * day, 3 * day - 1, null].map(stands)).toEqual([true, false, false]);
});

// Both moments fall on the previous day in Pacific time, the second even in the previous year.
// Whitespace is normalised first, so a no-break space in the formatter's output does not matter.
test('a moment names its year and its clock', () => {
  const evening = '2027-03-06T03:00:00Z';
  const newYearsEve = '2027-01-01T07:59:00Z';
  expect([evening, newYearsEve, 'soon 5', ''].map((at) => pacificTime(at).replace(/\s/g, ' '))).toEqual([
    'Mar 5, 2027, 7:00 PM PT',
    'Dec 31, 2026, 11:59 PM PT',
    'Not recorded',
    'Not recorded',
  ]);
  // The expected text needs the test run to use a zone at GMT+13:45: 03:00 UTC plus 13:45 is 4:45
  // PM on the same date.
  expect(readersTime(evening).replace(/\s/g, ' ')).toBe('Mar 6, 2027, 4:45 PM GMT+13:45');
});

test('the board follows the counts, and glows only when the same member clears a queue', async () => {
  const { body } = document;
  // The odd values test the clean-up of counts: '3.9' becomes 3, -1 becomes 0 and so "Clear", and
  // `openInbox` 2 wins over `inbox` 9. The five credits are capped at the two open messages.
  fill(
    body,
    boardAndTools(sections, { accounts: 150, profiles: '3.9', bands: -1, inbox: 9, openInbox: 2, openCredits: 5 }),
  );
  // The first call only sets the starting point, with one clear queue for this member.
  rememberStaffProgress(body, 'sol');
  expect(texts(body, '[data-review-count]')).toEqual(['150 ready', '3 pending', 'Clear', '2 open']);
  expect(texts(body, '[data-review-credits]')).toEqual(['2 credit corrections']);

  // Counts left out are taken as zero, so only profiles has work and the clear queues rise from
  // one to three. No member is passed, so the remembered one is kept and the board glows.
  updateReviewBoard(body, { profiles: 3 });
  await frame();
  expect(texts(body, '[data-review-total], [data-review-progress]')).toEqual([
    '3 items to review',
    '3 of 4 queues clear',
  ]);
  expect(body.querySelectorAll('.staff-meter > [data-clear=true]:nth-child(-n+3)')).toHaveLength(3);
  expect(body.querySelector('.staff-cleared [data-review-credits][hidden]')).toBeTruthy();

  // Four clear queues are again more than three, but the member is another one, so there must be
  // no glow.
  fill(body, boardAndTools(sections, {}));
  rememberStaffProgress(body, 'noor');
  await frame();
  expect(body.querySelector('.staff-cleared')).toBeNull();
});

// Ten rows must come from the cases themselves and the 14 from `urgentTotal`, since the list
// carries no more than it was given.
test('all urgent cases that came are listed, and how many there are where others did not', () => {
  const urgent = Array.from({ length: 10 }, (_, at) => ({ title: `Case ${at}`, href: '#/', action: 'Open case' }));
  const page = built(
    dashboardContent({
      scope: {},
      system: { items: [], integrations: [] },
      urgent,
      urgentTotal: 14,
      queues: [],
      today: [],
    } as unknown as DeskOverview),
  );
  expect(page.querySelectorAll('.staff-attention li')).toHaveLength(10);
  expect(page.querySelector('.staff-attention')?.textContent).toContain('Showing 10 of 14 authorized');
});

// One snapshot covers several rules: a clear queue moves behind the others, a historical failure
// is left out, and a scope that is not global gets neither the administration links nor the wider
// address for today's shows.
test('the dashboard puts clear queues last, leaves history out and keeps to the scope', () => {
  const queue = (key: string, count: number) =>
    ({ key, title: key, count, next: { href: '#/', label: '' } }) as DeskQueue;
  const failure = (id: string, count: number | null, historical = false) =>
    ({ id, title: id, count, historical, examples: [] }) as unknown as SystemFailure;
  const page = built(
    dashboardContent({
      scope: { global: false, label: '1 show' },
      system: { items: [failure('import:a', 4), failure('mail', null), failure('old', 7, true)], integrations: [] },
      urgent: [],
      queues: [queue('a', 0), queue('b', 3), queue('c', 1)],
      today: [],
      todayTotal: 21,
    } as unknown as DeskOverview),
  );
  expect(texts(page, '[data-review-lane] h3')).toEqual(['b', 'c', 'a']);
  // The `s` flag lets the dot cross line breaks in the page's text, so this checks the order of
  // the two failures whatever the spacing between them.
  expect(page.textContent).toMatch(/4 source issues \/ counts may overlap.*affected count unknown/s);
  expect(page.textContent).not.toMatch(/7 delivery|Administration/);
  expect(texts(page, '[href="#/admin/door"]')).toEqual(['Open all today’s operations']);
});
