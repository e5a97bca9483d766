/*
 * Runs the results page in a browser against a made-up shell whose answers are set in each test.
 * `open` joins the base dashboard with a test's own fields, serves it under the exact query and
 * draws the page through the room, so routes, forms and the drawn text are exercised together. The
 * tests then read the text back, or use the forms and look at what was sent. The ledger test
 * depends on its order: a preview comes before the apply, and the void comes after both.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { apiError } from '../../kit/answers.ts';
import type { Visit } from '../../kit/room.ts';
import type {
  LedgerWrite,
  MeasurementDashboard,
  OperatorFacts,
  ShowResults,
} from '../../records/measurement-records.ts';
import { openRoom as openMeasurementRoom } from './measurement-room.ts';

/**
 * The smallest dashboard the tests share. Each test lays its own fields over it, so the tab is
 * `shows` unless a test says otherwise, and `scene` is what the ledger's writes are expected to
 * carry.
 */
const base: MeasurementDashboard = {
  tab: 'shows',
  productAllowed: false,
  full: false,
  cohort: 'non_test',
  notice: 'Plain facts.',
  scene: 'mv',
  window: { days: 28, to: '2026-06-05', label: 'May', timeZone: 'America/Los_Angeles' },
};
/**
 * Money is in cents, so 227_200 has to appear as $2272.00. Support time is in minutes, so 90 has
 * to appear as 1.5 in its figure. One row is recorded and one void because only the first may
 * offer a form.
 */
const facts: OperatorFacts = {
  notice: 'By hand.',
  minutes: { support: 90, onboarding: null },
  canRecord: true,
  categories: ['support_minutes'],
  recurring: { revenueCents: 250, costCents: null, netCents: null },
  rows: [
    { id: 'a', version: 3, date: '2026-06-04', category: 'recurring_cost', value: 227_200, state: 'recorded' },
    { id: 'b', version: 1, date: '2026-06-03', category: 'support_minutes', value: 90, state: 'void' },
  ],
  totalRows: 120,
  page: 2,
  more: true,
};

const open = async (answer: Partial<MeasurementDashboard>, query = '') => {
  // The query is part of the key, so the page is answered only if it asks with the very same query
  // string. With no query the key ends in a bare question mark, as the page's own request does.
  const made = madeUpShell({ [`/measurements/dashboard?${query}`]: () => ({ ...base, ...answer }) });
  const { main, shell } = made;
  made.open(openMeasurementRoom);
  const screen = shell.screen('measurementDashboard');
  await made.page(() => screen.call('page', { query: new URLSearchParams(query) } as Visit));
  return {
    ...made,
    // The cast hides a null from the type checker. A hook that matches nothing still gives null,
    // which the ledger test relies on when it expects the preview to be gone.
    find: <Found extends HTMLElement = HTMLInputElement>(hook: string) => main.querySelector<Found>(hook) as Found,
    links: () => [...main.querySelectorAll('nav a')].map(({ textContent }) => textContent),
  };
};

// Separates the ways a number can be missing: a null ratio, a null value, a ratio that was left
// out altogether, and a null median in a table.
test('the product view says what is not known', async () => {
  const card = { id: 'x', label: 'Searches', value: 1234.56, denominator: 10, basis: 'All.', coverage: 'Some.' };
  const { links, main, find } = await open({
    tab: 'product',
    productAllowed: true,
    cards: [
      { ...card, ratio: 0.126 },
      { ...card, ratio: null, denominator: null },
      { ...card, id: 'correction_latency', value: null, unit: 'hours' },
      card,
      { ...card, label: 'Returned' },
    ],
    breakdowns: {
      discoveryBySurface: [],
      importStates: [],
      contributionTypes: [],
      corrections: [{ kind: 'wrong_date', resolved: 2, medianHours: null }],
      boundary: { checks: 1000, items: 2, unknown: 0 },
    },
  });
  expect(links()).toEqual(['Product health', 'My show results', 'My measurement choice / feedback']);
  const cards = [...main.querySelectorAll('.figure')].map(({ textContent }) => textContent);
  // 1234.56 is rounded to one decimal and grouped as 1,234.6, and the ratio 0.126 is written as
  // 12.6%.
  expect(cards[0]).toMatch(/1,234\.6\s+Denominator: 10\s*12\.6% of that denominator/);
  expect(cards[1]).toMatch(/Not a rate \/ not measured\s*Rate unknown \(no eligible denominator\)/);
  expect(cards[2]).toMatch(/Unknown\s+Denominator.*Unlinked photo corrections/s);
  // This card has no ratio field at all, which differs from a null ratio: no rate was meant, so
  // nothing is said about one. Leaving out the first letter makes the check hold for both "Rate"
  // and "rate".
  expect(cards[3]).not.toContain('ate unknown');
  // If one of the "Searches" cards were folded away ahead of it, this label would read "Searches"
  // instead.
  expect(main.querySelector('details .figure-label')?.textContent).toBe('Returned');
  // The text of the three cells runs together: the kind with its underscore turned into a space,
  // the 2 resolved, and the null median as "Unknown".
  expect(find('td').parentElement?.textContent).toBe('wrong date2Unknown');
  expect(main.textContent).toContain('1,000 checks');
});

test('a show’s small audiences stay hidden, and so does what is none of the member’s business', async () => {
  const show: ShowResults = {
    event: { id: 's1', title: 'Rust Carnival' },
    period: 'All of it',
    notice: '',
    audience: {
      verifiedAttendance: { state: 'suppressed', range: { min: 1, max: 9 }, reason: 'Too few.' },
      saved: { state: 'shown', range: { min: 10, max: 19 }, reason: '' },
    },
    ticketResults: { notice: '', links: [] },
  };
  const { main, shell, find } = await open({
    shows: [{ id: 's1', title: 'Rust Carnival', date: '2026-05-01' }],
    show,
    minimumAudience: 10,
  });
  // The suppressed figure still arrives with its range of 1 to 9, and the page must not print it.
  // The shown one is printed as a range, not as an exact number.
  expect([...main.querySelectorAll('.figure-value')].map(({ textContent }) => textContent)).toEqual([
    'Hidden',
    '10–19',
  ]);
  expect(main.textContent).toContain('Outside your current staffing scope');
  expect(main.textContent).toContain('Show finances are outside your current scope.');
  await userEvent.click(find('[data-measure-form="filters"] button'));
  // Neither field is visible in the form's address beforehand: `tab` comes from the dashboard that
  // is shown and `show` from the form's own data. Fields left empty do not reach the address.
  await expect.poll(() => shell.go.mock.lastCall).toEqual(['#/work/measurements?tab=shows&show=s1']);
});

test('the ledger shows money as money, and keeps the period while its pages are turned', async () => {
  // The address holds a period and a page, so the pager links can be checked for changing `page`
  // and leaving `days=90` alone.
  const { main } = await open({ tab: 'support', full: true, operations: facts }, 'tab=support&days=90&page=2');
  const entries = [...main.querySelectorAll('.measure-entries li')];
  // Runs of white space are reduced to one space first, so the layout of the markup does not
  // matter. The same `value` field is read by category: cents for the cost, minutes for the
  // support time.
  expect(entries.map((entry) => entry.textContent?.replace(/\s+/g, ' '))).toEqual([
    expect.stringContaining('Jun 4, 2026 / recurring cost $2272.00 recorded'),
    expect.stringContaining('Jun 3, 2026 / support minutes 90 minutes void'),
  ]);
  // The recorded entry can still be voided and so has a form; the one that is already void has
  // none.
  expect(entries.map((entry) => Boolean(entry.querySelector('form')))).toEqual([true, false]);
  expect([...main.querySelectorAll('.figure-value')].map(({ textContent }) => textContent)).toEqual(['1.5', 'Unknown']);
  expect([...main.querySelectorAll('.pager a')].map((link) => link.getAttribute('href'))).toEqual([
    '#/work/measurements?tab=support&days=90&page=1',
    '#/work/measurements?tab=support&days=90&page=3',
  ]);
});

test('a fact is looked at before it is recorded; a changed entry is shown anew with what was typed', async () => {
  const { answers, writes, find, main } = await open({ tab: 'support', full: true, operations: facts });
  // Stands in for the server. A void is refused with 409, a preview gives back the entry with the
  // value 45 and a signature, and an apply gets an empty answer. The void test comes first because
  // it must fail whatever the action is.
  const ledger = vi.fn(({ action, entry, intent }: LedgerWrite) => {
    if (intent === 'void') throw apiError('This entry changed since you opened it.', 409);
    return action === 'preview' ? { effect: 'Counts.', intent, entry: { ...entry, value: 45 }, signature: 's' } : {};
  });
  answers['POST /measurements/ledger'] = ledger as (body: unknown) => unknown;
  const form = '[data-measure-form="ledger"]';
  // Looks the preview up afresh on each call, because the element is removed and drawn again
  // during the test.
  const box = () => find<HTMLElement>('[data-measure-preview]');
  // Fields in a closed `details` cannot be filled or clicked by a simulated user.
  for (const details of main.querySelectorAll('details')) details.open = true;
  await userEvent.fill(find(`${form} [name=value]`), '45');
  await userEvent.fill(find(`${form} [name=reference]`), 'call');
  await userEvent.fill(find(`${form} [name=reason]`), 'Phone');
  await userEvent.click(find(`${form} button`));
  // Focus moves to the preview once it is drawn, so waiting for that also waits for the answer.
  await expect.poll(() => document.activeElement === box()).toBe(true);
  expect(box().textContent).toContain('45 minutes / call');

  // One more character makes the preview out of date. It has to vanish at once, or a fact could be
  // confirmed that differs from the one that was looked at.
  await userEvent.type(find(`${form} [name=reason]`), '!');
  expect(box()).toBeNull();
  await userEvent.click(find(`${form} button`));
  await expect.poll(box).not.toBeNull();
  await userEvent.click(find('[data-measure-confirm]'));
  // An emptied reason shows that the apply has gone through and the form has started over.
  await expect.poll(() => find(`${form} [name=reason]`).value).toBe('');
  // The apply carries the signature `s` from the second preview together with the reason as it was
  // changed, "Phone!". The previews carry none.
  expect(writes().map(({ action, reason, preview }) => [action, reason, preview])).toEqual([
    ['preview', 'Phone', undefined],
    ['preview', 'Phone!', undefined],
    ['apply', 'Phone!', 's'],
  ]);

  // Opens any `details` that were drawn after the first pass over them.
  for (const details of main.querySelectorAll('details')) details.open = true;
  await userEvent.fill(find('[data-entry="a"] [name=reason]'), 'Twice');
  await userEvent.click(find('[data-entry="a"] button'));
  await expect
    .poll(() => find('[data-entry="a"] .form-error').textContent)
    .toBe('This entry changed since you opened it. Your entries are retained.');
  expect(find('[data-entry="a"] [name=reason]').value).toBe('Twice');
  // The void names the version the member was looking at, 3, which is what lets a changed entry be
  // noticed, and the scene of the dashboard that is shown.
  expect(writes().at(-1)).toMatchObject({ intent: 'void', id: 'a', version: 3, scene: 'mv' });
});
