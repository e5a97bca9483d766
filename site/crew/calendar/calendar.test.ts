/*
 * Checks the calendar in a real browser against made-up server answers. `open` sets the server's
 * time, opens the room and draws the page for a member; the tests then click and type as a member
 * would and read the summary, the title and the focus. Answers are looked up by exact address, so
 * the ranges below must equal those the calendar asks for. `leave` and the device's storage are
 * shared between tests and are reset after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { fill } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { CalendarProject, CalendarView } from '../../records/calendar-records.ts';
import { calendarEntries, filterCalendar } from './calendar-entries.ts';
import { noFilters } from './calendar-state.ts';
import { openRoom as openCalendarRoom } from './room.ts';

const today = '2026-03-10';
const rafa = { id: 'r', name: 'Rafa', username: 'rafa.d' };
/**
 * The id doubles as the title. `more` is spread last and replaces whole fields, so a test that
 * changes `event` must give all of it.
 */
const project = (id: string, date: string, more: Partial<CalendarProject> = {}): CalendarProject => ({
  event: { id, title: id, date },
  priority: '',
  revision: 4,
  lead: rafa,
  ...more,
});
/**
 * Five records make four shows: "Late" names `twin` as its public event, so the two are one entry
 * under the title "Late". "Far" is in April but still within the weeks drawn for March.
 */
const view: CalendarView = {
  today,
  global: true,
  canStart: true,
  canSetPriority: true,
  canStaffCalendar: false,
  promoters: [rafa],
  projects: [
    project('Settled', '2026-03-02', { contentStage: 'settled' }),
    project('Late', '2026-03-12', {
      overdue: 1,
      event: { id: 'Late', title: 'Late', date: '2026-03-12', publicEventId: 'twin' },
    }),
  ],
  events: [
    { id: 'twin', title: 'Twin', date: '2026-03-12' },
    { id: 'scene', title: 'Scene', date: '2026-03-12', venue: 'Cellar', url: 'HTTPS://tickets.example/a' },
    { id: 'far', title: 'Far', date: '2026-04-04', url: 'http://tickets.example/b' },
  ],
};

const entries = (from: string, until: string) => `/workspace/personal-calendar/entries?from=${from}&until=${until}`;
/**
 * A month is loaded in whole weeks from Monday to Sunday. 1 March 2026 is a Sunday, so its week
 * begins on 23 February; 31 March is a Tuesday, so its week ends on 5 April.
 */
const march = entries('2026-02-23', '2026-04-05');
const april = entries('2026-03-30', '2026-05-03');
const may = entries('2026-04-27', '2026-05-31');
const shiftOn = (day: string) => ({ entries: [{ kind: 'shift', day, path: '#/work/shifts/s', label: 'Door' }] });

const one = (selector: string) => document.querySelector(selector) as HTMLInputElement;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const summary = () => one('.kx-calendar-summary p').textContent;
let leave = () => {};

/**
 * `more` is spread last, so a test can replace the standard answers as well as add to them. The
 * server's time is set first, because the page is drawn for that day.
 */
const open = async (more: Record<string, unknown> = {}) => {
  observeServerTime(`${today}T20:00:00Z`);
  const made = madeUpShell({ '/workspace/personal-calendar': view, [march]: shiftOn('2026-03-12'), ...more });
  made.open(openCalendarRoom);
  const screen = await made.shell.screen('calendar').ready();
  // Draws the page again for one member, as a new visit would. The earlier mount is stopped before
  // the markup is replaced and the new one is mounted on it.
  const enter = async (actor = 'ines') => {
    const markup = await screen.page({ actor, fresh: async (work) => work } as Visit);
    screen.stop();
    fill(made.main, markup);
    screen.mount(made.main);
    return true;
  };
  // When the calendar asks the shell for a new drawing, it really gets one, and the promise
  // resolves once the page is mounted.
  made.shell.render.mockImplementation(() => enter());
  leave = screen.stop;
  await enter();
  return { ...made, enter };
};

// The screen is stopped before the storage is emptied, so that nothing kept for a member reaches
// the next test.
afterEach(() => {
  vi.restoreAllMocks();
  leave();
  localStorage.clear();
});

// The search ignores case and outer spaces and also reads a lead's username and the venue.
// "Settled" counts as done by its stage although its priority is empty. "Scene" and "Far" both
// lack a lead, so only the two filters together leave one.
test.each([
  [{}, 'Settled Late Scene Far'],
  [{ q: ' RAFA.D ' }, 'Settled Late'],
  [{ priority: 'done' }, 'Settled'],
  [{ owner: 'unassigned', q: 'cellar' }, 'Scene'],
  [{ attention: true }, 'Late'],
])('filtered by %j: %s', (filters, titles) => {
  observeServerTime(`${today}T20:00:00Z`);
  const found = filterCalendar(calendarEntries(view), { ...noFilters, ...filters }, today);
  expect(found.map(({ event }) => event.title).join(' ')).toBe(titles);
});

test('filters and layers work on what is loaded, and the layers are kept for each member', async () => {
  const { calls, enter } = await open();
  expect(summary()).toBe('4 shows · 1 shift entries · 0 due dates · 0 rehearsals');
  // The scheme in capitals is written in lower case, and the plain `http` address of "Far" gets no
  // link.
  expect([...document.querySelectorAll('.month-grid [target]')].map((link) => link.getAttribute('href'))).toEqual([
    'https://tickets.example/a',
  ]);
  await page.getByText('Filter shows').click();
  await userEvent.type(one('[name=q]'), 'sce');
  // The field keeps the focus while the shows are filtered, so typing can go on. The first eight
  // characters are the count of shows and the dot after it.
  expect([summary()?.slice(0, 8), document.activeElement]).toEqual(['1 show ·', one('[name=q]')]);
  await button('Clear filters').click();
  expect([one('[name=q]').value, one('[data-calendar-filters] summary').textContent]).toEqual(['', 'Filter shows']);
  await page.getByText('Layers', { exact: true }).click();
  for (const layer of ['task', 'show', 'rehearsal']) await userEvent.click(one(`[data-calendar-layer=${layer}]`));
  expect([summary(), document.activeElement]).toEqual(['1 shift entries', one('[data-calendar-layer=rehearsal]')]);
  // The two calls are the view and the entries of March; neither filters nor layers ask the server
  // again.
  expect(calls()).toHaveLength(2);
  // Another member starts with every layer on, and the first one finds the earlier choice again.
  await enter('rafa');
  expect(summary()).toMatch(/^4 shows/);
  await enter('ines');
  expect(summary()).toBe('1 shift entries');
  await page.getByText('Layers', { exact: true }).click();
  await button('Reset layers').click();
  expect(document.querySelectorAll('[data-calendar-layer]:checked')).toHaveLength(4);
});

test('only the entries of the last month reached are shown; a failed load can be tried again', async () => {
  const slow = Promise.withResolvers();
  const { answers } = await open({ [april]: () => slow.promise, [may]: refusal(503, 'Down.') });
  await button('Next month').click();
  expect(one('.kx-calendar-status').textContent).toBe('Loading personal entries…');
  // The focus is still on the button for the next month, so Enter steps on to May while April is
  // loading.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Couldn’t load personal entries.')).toBeInTheDocument();
  // 1 May lies in the range of April, which ends on 3 May, and in that of May. If the late answer
  // were taken, the shift would show up here.
  slow.resolve(shiftOn('2026-05-01'));
  // A timer runs after the pending promise callbacks, so the late answer has been dealt with
  // before the check that nothing changed.
  await new Promise((done) => setTimeout(done));
  expect([one('h1').textContent, summary(), one('.kx-calendar-own')]).toEqual(['May 2026', '0 shows', null]);
  answers[may] = shiftOn('2026-05-20');
  await button('Retry').click();
  await expect.poll(summary).toMatch(/1 shift entries/);
});

test('a tap on a day that late entries have just moved opens the day that it was aimed at', async () => {
  // `keepAim` acts only for a coarse pointer, so the browser is made to report one.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  const slow = Promise.withResolvers();
  await open({ [april]: () => slow.promise });
  await button('Next month').click();
  const day = one('[data-calendar-cell="2026-04-09"]');
  const { left, top } = day.getBoundingClientRect();
  slow.resolve({ entries: ['06', '07', '08'].flatMap((day) => shiftOn(`2026-04-${day}`).entries) });
  await expect.poll(summary).toMatch(/3 shift entries/);
  const place = { clientX: left + 2, clientY: top + 2 };
  const pressed = document.elementFromPoint(place.clientX, place.clientY);
  // Makes sure that the day has really moved; otherwise the tap would hit it anyway and the test
  // would prove nothing.
  expect(day.contains(pressed)).toBe(false);
  // `detail` must be 1, since `keepAim` takes a click with 0 for the press of a key. The tap also
  // has to come within its 400 ms.
  pressed?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, ...place }));
  expect(one('#work-calendar-date').textContent).toBe('Apr 9');
});

test('the chosen day goes along into the other views, and a week opens its panel', async () => {
  await open();
  await button('Open Mar 12, 3 calendar entries').click();
  expect(document.activeElement?.textContent).toBe('Mar 12');
  await userEvent.selectOptions(one('[data-work-calendar-mode]'), 'week');
  await button('Next week').click();
  // A step in week mode moves the cursor seven days, from 12 to 19 March, and the week then starts
  // on Monday the 16th.
  expect([one('h1').textContent, one('#work-calendar-date').textContent]).toEqual(['Mar 16 – Mar 22', 'Mar 19']);
  await button('Close day details').click();
  expect(document.activeElement?.ariaLabel).toBe('Open Mar 19');
  // `inMode` takes the selected day or else the cursor, so the 19th is kept although its panel is
  // closed.
  await userEvent.selectOptions(one('[data-work-calendar-mode]'), 'day');
  expect(one('h1').textContent).toBe('Thu, Mar 19');
});

test.each([
  ['who waits for it', '', 1],
  ['who has turned elsewhere stays there', '#/elsewhere', 0],
])('a show that begins its production opens: one %s', async (_, turnsTo, opened) => {
  const from = location.hash || '#';
  const { shell } = await open({
    'POST /workspace/shows': () => {
      // The address changes before the answer is given, so the member is already elsewhere when it
      // arrives.
      if (turnsTo) history.replaceState(null, '', turnsTo);
      return { eventId: 'scene' };
    },
  });
  await button(/^Open Mar 12/).click();
  await button('Start production').click();
  // The button is enabled again once the request is over. Without this wait, the case that expects
  // no opening would pass too early.
  await expect.poll(() => one('[data-work-action="start-calendar"]').disabled).toBe(false);
  history.replaceState(null, '', from);
  expect(shell.go).toHaveBeenCalledTimes(opened);
});

test('a refused priority goes back; a saved one gives the promoter form its revision and leaves its typing', async () => {
  const put = 'PUT /workspace/shows/Late/priority';
  const { answers, shell, writes } = await open({ [put]: refusal(403, 'Not yours.') });
  await button(/^Open Mar 12/).click();
  await page.getByText('Reassign promoter').click();
  await userEvent.click(one('[name=guided]'));
  const select = one('[data-work-priority=Late]');
  await userEvent.selectOptions(select, 'low');
  // The refusal is shown as a toast and the field returns to the empty priority that the show had.
  await expect.poll(() => [shell.toast.mock.lastCall, select.value]).toEqual([['Not yours.'], '']);
  answers[put] = { priority: 'low', priorityOverride: 'low', revision: 5 };
  await userEvent.selectOptions(select, 'low');
  await expect.element(page.getByText('Low priority · Manual')).toBeInTheDocument();
  // The second write still sends revision 4, because the refused one saved nothing.
  expect(writes()[1]).toEqual({ priority: 'low', revision: 4 });
  expect([select.value, one('[name=revision]').value, one('[name=guided]').checked]).toEqual(['low', '5', true]);
});

test('the page is drawn anew when the server’s day changes, and only once, whatever the device’s clock says', async () => {
  const { shell } = await open();
  const look = () => document.dispatchEvent(new Event('visibilitychange'));
  look();
  expect(shell.render).not.toHaveBeenCalled();
  observeServerTime('2026-03-11T20:00:00Z');
  look();
  // Waits until the new drawing is finished, so that the last look meets a page that already
  // belongs to 11 March.
  await vi.waitFor(() => expect(shell.render).toHaveResolved());
  look();
  expect(shell.render).toHaveBeenCalledOnce();
});
