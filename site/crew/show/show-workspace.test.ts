/*
 * Checks which step and reason a show offers next, and how the workspace picks tabs, counts
 * visits, moves the focus and filters addresses. The tables call nextShowAction and
 * phaseNextReason directly on views from `viewOf`. The later tests go through `open`, whose `go`
 * first draws the page and then reports the arrival, because `arrive` looks up what `page` stored
 * for the same visit. One workspace remembers the last visit and focus, so successive `go` calls
 * in a test build on each other.
 */
import { expect, test, vi } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { takeApart } from '../../community/addresses.ts';
import { html } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';
import type { Visit } from '../../kit/room.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { DeskShow, DeskShowView, PhaseStep } from '../../records/desk-records.ts';
import type { DeskTaskRow } from '../../records/task-records.ts';
import { nextShowAction, phaseNextReason } from './next-steps.ts';
import { createShowWorkspace, type TabBody } from './show-workspace.ts';

/**
 * By default the show is nine days ahead, with empty lists and no rights. Fields in `show` are
 * merged into the default show, while a field in `more` replaces the whole default.
 */
const viewOf = (show: Partial<DeskShow> = {}, more: Partial<DeskShowView> = {}): DeskShowView => ({
  show: { id: 's', title: 'Exit Sign', date: '2027-03-10', ...show },
  today: '2027-03-01',
  pinned: false,
  ready: [],
  decisions: [],
  partners: [],
  tasks: [],
  members: [],
  milestones: [],
  activity: [],
  crew: [],
  lineup: [],
  coverageGaps: [],
  assets: [],
  ...more,
});

const closeout = { closed: true, checks: [], next: [] };
/**
 * Earlier than the default `today` of 2027-03-01, so a show on this day counts as past.
 */
const past = '2027-02-01';
const decisions = [{ title: 'Flyer', href: '#/r' }];
/**
 * The first item has no `href`, so the address #/flyers in the expectations can come from the
 * second alone.
 */
const ready = [
  { key: 'date', label: 'Date', done: false },
  { key: 'artwork', label: 'Flyer', done: false, href: '#/flyers' },
];

// biome-ignore format: a table
test.each<[string, DeskShowView, string | undefined]>([
  ['cancelled before closed', viewOf({ status: 'cancelled' }, { closeout }), 'Review cancellation #/work/show/s/tasks'],
  ['closed before past', viewOf({ date: past, rights: { financial: true } }, { closeout }), 'View closeout #/work/closeout/show/s'],
  ['past without finances', viewOf({ date: past }, { decisions }), 'Open next review #/r'],
  ['undated is not past', viewOf({ date: '', rights: { financial: true, manage: true } }), 'Open Show Sheet #/work/show/s/sheet'],
  ['an item that can be fixed', viewOf({ rights: { manage: true } }, { ready }), 'Check readiness #/flyers'],
  ['an item that the night left undone', viewOf({ date: past, rights: { manage: true } }, { ready }), 'Check readiness #/flyers'],
  ['only practice', viewOf({}, { decisions: [{ title: 'Try', optionalPhase: true }] }), undefined],
])('next up: %s', (_, view, expected) => {
  const step = nextShowAction(view);
  // The `&&` keeps a missing step undefined, which the last row expects.
  expect(step && `${step.title} ${step.href}`).toBe(expected);
});

// The show's night runs on past midnight: at 00:30 on March 11 the step is still show day, and at
// 04:00 it is closeout. `today` is the same in both rows, so the time of day makes the difference.
test.each([
  ['2027-03-10T22:50-08:00', '2027-03-10', 'Open show day'],
  ['2027-03-11T00:30-08:00', '2027-03-11', 'Open show day'],
  ['2027-03-11T04:00-08:00', '2027-03-11', 'Finish closeout'],
])('next up for the lead of a show on March 10, at %s', (at, today, title) => {
  // The clock must be set before nextShowAction is called, since the result depends on it.
  observeServerTime(at);
  expect(nextShowAction(viewOf({ rights: { financial: true, day: true } }, { today }))?.title).toBe(title);
});

// Each row changes one step of a single phase; the boolean is the `admin` right. A submitted phase
// invites an admin to review and tells others to wait. The flyer issue leads to the address of the
// artwork item in `ready`, and an issue with `firstField` to that field.
test.each<[Partial<PhaseStep>, boolean, string]>([
  [{ status: 'submitted' }, true, 'Ready for your review #/production/s/p/focus-review'],
  [{ status: 'submitted' }, false, 'Waiting on K.X review #/production/s/p'],
  [{ issues: ['Needs an approved flyer'] }, false, 'Needs an approved flyer #/flyers'],
  [{ issues: ['Times'], firstField: 'runOfShow' }, false, 'Times #/production/s/p/focus-runOfShow'],
  [{}, false, 'Ready to submit #/production/s/p/focus-submit'],
])('the next phase %o', (step, admin, expected) => {
  const steps = [{ id: 'p', number: 1, title: 'Proposal', status: 'draft', issues: [], ...step }];
  const reason = phaseNextReason(
    viewOf({ rights: { admin } }, { ready, phases: { steps, next: 'p', passed: 0, total: 1 } }),
  );
  expect(`${reason?.text} ${reason?.href}`).toBe(expected);
});

/**
 * The made-up shell answers with this view and accepts the preferences write, by which a visit is
 * counted.
 */
const open = (view: DeskShowView) => {
  const made = madeUpShell({ '/workspace/desk/show/s': view, 'POST /workspace/desk/preferences': {} });
  const workspace = createShowWorkspace(made.shell);
  const go = async (hash: string, body?: TabBody) => {
    const { segments } = takeApart(hash);
    // An address outside the pattern, such as #/work/today, gives no params. A plain page is then
    // drawn, which `arrive` treats as having left the show.
    const params = readAddress('work/show/:show/:tab?/:focus?', segments)?.places;
    const visit = {
      params,
      hash,
      query: new URLSearchParams(),
      fresh: async (work: unknown) => work,
    } as unknown as Visit<{ show: string; focus?: string }>;
    await made.page(() => (params ? workspace.page(visit, params.tab, body) : html`Today`));
    workspace.arrive({ root: made.main, visit });
  };
  return { ...made, go };
};

test('a tab without its right shows the overview, and a visit counts once for each arrival', async () => {
  const { go, main, writes } = open(viewOf());
  const sheet = vi.fn();
  await go('#/work/show/s/sheet', sheet);
  // The sheet needs `manage`, which the default view lacks, so its body is never called.
  expect([sheet.mock.calls.length, main.textContent]).toEqual([0, expect.stringContaining('Show details')]);
  await go('#/work/show/s/closeout');
  expect(main.textContent).not.toContain('Closeout checklist');
  // Two tabs of the same show make one write. Going to Today forgets the show, so coming back
  // makes the second.
  expect(writes()).toHaveLength(1);
  await go('#/work/today');
  await go('#/work/show/s');
  expect(writes()).toHaveLength(2);
});

test('of five open handoffs three stand on the overview, the earliest first', async () => {
  const task = (title: string, due: string, status = 'in_progress') =>
    ({ title, due, status, blockers: [], next: 'Finish', href: `#/assignment/${title}` }) as unknown as DeskTaskRow;
  // The days are out of order, and the finished task has the earliest deadline of all. It must be
  // missing from both the three rows and the count of five.
  const tasks = ['5', '3', '4', '1', '2'].map((day) => task(`Task ${day}`, `2027-03-0${day}`));
  const { go, main } = open(viewOf({}, { tasks: [...tasks, task('Done', '2027-01-01', 'complete')] }));
  await go('#/work/show/s');
  const titles = [...main.querySelectorAll('a[href^="#/assignment/"]:not(.pill)')].map(
    ({ textContent }) => textContent,
  );
  expect(titles).toEqual(['Task 1', 'Task 2', 'Task 3']);
  expect(main.textContent).toContain('View all 5 open handoffs');
});

test('a focus word opens its section once', async () => {
  const { go } = open(viewOf({ rights: { manage: true } }));
  // The section lies in a closed `details`, so the legend can take the focus only after the fold
  // has been opened.
  const sheet = () => html`<details><fieldset data-sheet-section="lineup"><legend>Lineup</legend></fieldset></details>`;
  await go('#/work/show/s/sheet/lineup', sheet);
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('LEGEND'));
  await go('#/work/show/s/sheet/lineup', sheet);
  // Drawing the page again removes the focused legend, and the focus falls back to the body.
  // goToSection would act in an animation frame, so the test waits for one before it looks.
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(document.body);
});

test('only safe addresses of assets become links', async () => {
  // The first four must not become links. Browsers read a backslash after the first slash as
  // another slash, so the third address leads to another host just as the second does.
  const addresses = [
    'javascript:alert(1)',
    '//evil.example',
    '/\\evil.example',
    'http://a.example/',
    '#/assignment/1',
    '/a.webp',
    'https://a.example/',
  ];
  const assets = addresses.map((href) => ({
    title: 'File',
    type: 'Flyer',
    status: 'approved',
    href,
    credit: { name: 'Bea', url: href },
  }));
  const { go, main } = open(viewOf({}, { assets }));
  await go('#/work/show/s/assets');
  const links = [...main.querySelectorAll('.show-assets a')].map((link) => link.getAttribute('href'));
  // Each asset has its address twice, as `href` and as the `url` of its credit. The https address
  // passes in both places, the hash and the rooted path in one.
  expect(links).toEqual(['#/assignment/1', '/a.webp', 'https://a.example/', 'https://a.example/']);
});
