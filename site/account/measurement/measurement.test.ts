/*
 * Covers the member's side of the measurements: the question before Crew HQ, the choice and
 * feedback forms, and the events sent as pages are visited. `open` keeps one rule in `state`,
 * which stands for the server: the made-up answers read it and write to it, so a test can change
 * the rule behind the page's back. The tests drive the real rooms and then compare the bodies that
 * were sent, in order. Much of what they check is request identity, meaning which attempts share
 * an id and which get a new one.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { apiError } from '../../kit/answers.ts';
import { html } from '../../kit/markup.ts';
import { withReturn } from '../../kit/return-links.ts';
import type { Drawn, Visit } from '../../kit/room.ts';
import type { MeasurementChoice, MeasurementPreferences } from '../../records/measurement-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom as openAcknowledgement } from './acknowledgement-room.ts';
import { openRoom as openMeasurementRoom } from './measurement-room.ts';

const rule: MeasurementPreferences = {
  notice: 'Visits are counted.',
  required: false,
  roles: [],
  acknowledged: false,
  enabled: true,
  needsAcknowledgement: false,
  surfaces: ['shows', 'staff_desk'],
  version: 1,
};
/**
 * Laid over the rule to make it one that must be acknowledged before the workspace opens.
 */
const crew = { required: true, roles: ['kx_tv_crew'], needsAcknowledgement: true, enabled: false };
const nell = { user: { id: 'u1', permissions: [] } } as unknown as Session;

const open = (given: Partial<MeasurementPreferences> = {}) => {
  // Held in an object so that the answers below see a rule that a test puts in later.
  const state = { rule: { ...rule, ...given } };
  const made = madeUpShell(
    {
      '/measurements/preferences': () => state.rule,
      'POST /measurements/preferences'(choice: unknown) {
        // When the rule is required, the form sends no `enabled`, and the default then turns
        // measurement on.
        const { version, acknowledge, enabled = true } = choice as MeasurementChoice;
        // A choice made against an older version is refused, as two tests provoke by raising the
        // version while a form is open.
        if (version !== state.rule.version) throw apiError('The rule changed.', 409);
        // Saving clears the need to acknowledge but leaves the version as it is, so the gate lets
        // the next visit through.
        state.rule = { ...state.rule, enabled, acknowledged: acknowledge === true, needsAcknowledgement: false };
        return {};
      },
      'POST /measurements/feedback': {},
      'POST /measurements/event': {},
      'POST /measurements/ticket-out': {},
    },
    nell,
  );
  made.open(openMeasurementRoom);
  // The question before Crew HQ is hung in by another room, so both rooms have to be open for the
  // gate to be there.
  const { gates } = made.open(openAcknowledgement);
  const { main, shell } = made;
  // After an acknowledgement the heading to focus is looked for under this id.
  main.id = 'community-main';
  const measurement = shell.screen('measurement');
  const usage = shell.screen('usage');
  const find = <Found extends HTMLElement = HTMLInputElement>(hook: string) => main.querySelector<Found>(hook) as Found;
  const inForm = (kind: string, hook: string) => find(`[data-measure-form="${kind}"] ${hook}`);
  return {
    ...made,
    state,
    measurement,
    // Asks the gate as if a page of `work` were being opened. It gives the question as markup, or
    // nothing when the page may be drawn.
    gate: async (title?: string) => gates?.[0]?.ask({ page: 'work', segments: ['work'], title } as unknown as Visit),
    find,
    send: (kind: string) => userEvent.click(inForm(kind, '[type=submit]')),
    inForm,
    words: (kind: string) => inForm(kind, '.form-error').textContent,
    bodies: (call: string) =>
      made.sent.filter((one) => one.call === `POST /measurements/${call}`).map(({ body }) => body),
    // Plays an arrival without the router: the page's markup is put in first, because what is
    // reported depends on what was drawn as well as on the address.
    arrive: (hash: string, page = html``) => {
      const segments = hash.split('/');
      main.innerHTML = page.toString();
      return usage.call('observe', {
        root: main,
        visit: { page: segments[0], segments } as unknown as Visit,
      } satisfies Drawn);
    },
    usage,
  };
};

test('Crew HQ opens once the rule that holds is acknowledged', async () => {
  const { gate, page, find, inForm, send, words, state, bodies } = open(crew);
  // The gate is asked again on each draw, so the same function shows the question now and the
  // workspace after the acknowledgement.
  await page(async () => (await gate('My Work')) ?? html`<h1>My Work</h1>`);
  expect(find('h1').textContent).toBe('Before entering My Work');
  expect(find('.chips').textContent).toBe('K.X TV crew');
  await userEvent.click(inForm('choice', '[name=acknowledge]'));
  await userEvent.click(inForm('choice', '[name=confirm]'));

  // The form on the page still carries version 1, so the next send meets version 2 and is refused
  // with 409.
  state.rule = { ...state.rule, version: 2, notice: 'Visits and searches are counted.' };
  await send('choice');
  await expect.poll(() => words('choice')).toBe('The rule changed. Your entries are retained.');
  await userEvent.click(find('[data-measure-reload-choice]'));
  await expect.poll(() => words('choice')).toContain('Current rule loaded. Your selection is retained');
  expect(find('[data-measure-notice]').textContent).toBe('Visits and searches are counted.');
  // The acknowledgement stays ticked, but the confirmation is taken back, since it was given for
  // the earlier notice.
  expect([inForm('choice', '[name=acknowledge]').checked, inForm('choice', '[name=confirm]').checked]).toEqual([
    true,
    false,
  ]);

  await userEvent.click(inForm('choice', '[name=confirm]'));
  await send('choice');
  // The workspace replaces the question, and its heading receives the focus, so a keyboard or
  // screen reader user starts at the top of the new page.
  await expect.poll(() => document.activeElement?.textContent).toBe('My Work');
  const [first, second] = bodies('preferences');
  expect(second).toMatchObject({ acknowledge: true, confirm: true, version: 2 });
  // The version differs from the first attempt, so this is another request and must not pass for a
  // repeat.
  expect(second.requestId).not.toBe(first.requestId);
});

test('a rule for other people than before is drawn anew', async () => {
  const { gate, page, find, send, words, state } = open(crew);
  await page(async () => (await gate()) ?? html`<h1>Crew HQ</h1>`);
  // The new rule is no longer required and names no roles. The open form has the wrong checkboxes
  // for it, so changing the notice alone would not do.
  state.rule = { ...rule, version: 2 };
  await send('choice');
  await expect.poll(() => words('choice')).toContain('The rule changed.');
  await userEvent.click(find('[data-measure-reload-choice]'));
  // Drawing anew asks the gate again, which now has nothing to ask, and the workspace appears.
  await expect.poll(() => find('h1').textContent).toBe('Crew HQ');
});

test('feedback is kept while it is refused, sent again as the same request, and survives another choice', async () => {
  const { measurement, page, inForm, find, send, words, bodies, answers, shell } = open();
  const report = '#/work/measurements?tab=shows';
  // The address carries the report as the way back, and the back link must lead to exactly that.
  await page(() => measurement.call('page', { hash: withReturn('#/measurements/preferences', report) }));
  expect(find('.kx-back').getAttribute('href')).toBe(report);
  // Chosen but not sent, to see whether it outlives the redraw that saving the other form causes.
  await userEvent.selectOptions(inForm('feedback', '[name=outcome]'), 'dismissed');
  await userEvent.click(inForm('choice', '[name=enabled]'));
  await userEvent.click(inForm('choice', '[name=confirm]'));
  await send('choice');
  await expect.poll(() => shell.toast.mock.calls).toEqual([['Your choice / response is saved.']]);
  await expect.poll(() => inForm('choice', '[name=enabled]').checked).toBe(false);
  expect(inForm('feedback', '[name=outcome]').value).toBe('dismissed');

  answers['POST /measurements/feedback'] = refusal(400, 'Choose a reason for dismissing.');
  await send('feedback');
  await expect.poll(() => words('feedback')).toBe('Choose a reason for dismissing. Your entries are retained.');
  await send('feedback');
  await expect.poll(() => bodies('feedback')).toHaveLength(2);
  answers['POST /measurements/feedback'] = {};
  // Lets the second refusal be shown before the form is changed and sent again.
  await expect.poll(() => words('feedback')).not.toBe('');
  await userEvent.selectOptions(inForm('feedback', '[name=reason]'), 'unclear');
  await send('feedback');
  await expect.poll(() => bodies('feedback')).toHaveLength(3);
  const [first, again, other] = bodies('feedback');
  // The same entries sent twice after a refusal share one id, so the server can tell a repeat from
  // a second response.
  expect(first).toEqual({ surface: 'shows', outcome: 'dismissed', reason: '', requestId: again.requestId });
  // Choosing a reason changed the content, and that makes it a new request.
  expect(other.requestId).not.toBe(first.requestId);

  // An accepted response leaves an empty form. The wait also makes sure that the redraw is over
  // before the next form is used.
  await expect.poll(() => inForm('feedback', '[name=outcome]').value).toBe('');
  await send('remove_feedback');
  await expect
    .poll(() => words('remove_feedback'))
    .toBe('Confirm removing your own responses. Your entries are retained.');
  // The missing confirmation was caught before anything was sent, so the count is still three.
  expect(bodies('feedback')).toHaveLength(3);
});

// Nine arrivals give eight events. The page with a notice, the repeated `shows` and the first
// `work/cities`, which has no scene yet, give none, while each of the two fresh arrivals at
// `shows` gives both a visit and the start of a search.
test('each arrival is reported once, and a search goes on until the next', async () => {
  const { arrive, bodies, usage } = open();
  await arrive('event/gone', html`<section class="kx-route-notice"></section>`);
  await arrive('event/x');
  await arrive('shows');
  await arrive('shows');
  await arrive('event/a b');
  await arrive('shows');
  await arrive('work/show');
  await arrive('work/cities', html`<section data-city-operations></section>`);
  await arrive(
    'work/cities',
    html`<section data-city-operations><p data-measure-scene="port" data-measure-show="s1"></p></section>`,
  );
  const events = bodies('event');
  expect(events.map(({ type, surface }) => `${type} ${surface}`)).toEqual([
    'show_view shows',
    'visit shows',
    'discovery_start shows',
    'show_view shows',
    'visit shows',
    'discovery_start shows',
    'visit show_sheet',
    'visit work',
  ]);
  // The gaps skip the `visit shows` events, leaving the first show, the first search, the show
  // found through it and the second search.
  const [direct, , search, found, , next] = events;
  // This show was opened before any search had begun, so it carries no attempt.
  expect(direct).toEqual({ type: 'show_view', surface: 'shows', eventId: 'x', requestId: expect.any(String) });
  expect(search.requestId).toBe(search.attemptId);
  // A show opened after the list belongs to the search that was running, which ties the find to
  // its start. The next arrival at the list begins another attempt.
  expect(found).toMatchObject({ eventId: 'a b', attemptId: search.attemptId });
  expect(next.attemptId).not.toBe(search.attemptId);
  expect(events.at(-1)).toMatchObject({ sceneId: 'port', showContext: 's1' });

  // The address has a letter outside ASCII, so hashing has to cope with more than plain
  // characters.
  const link = document.createElement('a');
  link.href = 'https://tickets.example/å';
  link.dataset.measureTicket = 'x';
  await usage.call('ticketOpened', link);
  // The link's address itself is not sent, only a hash of 64 hexadecimal digits. The attempt is
  // still that of the last search, although pages of `work` were visited since.
  expect(bodies('ticket-out')).toEqual([
    {
      eventId: 'x',
      surface: 'shows',
      attemptId: next.attemptId,
      requestId: expect.any(String),
      targetHash: expect.stringMatching(/^[\da-f]{64}$/),
    },
  ]);
});

// The signal stops optional measurement only. Both members are counted for `feed`; for `book`,
// only the one whose role requires it is, which makes one and two.
test.each([
  ['an opted-in member', { enabled: true }, 1],
  ['a member whose role requires it', { enabled: true, required: true }, 2],
])('from the browser’s privacy signal on, %s', async (_, given, visits) => {
  const { arrive, bodies } = open(given);
  await arrive('feed');
  // Set after the first arrival, so the signal has to be read on each arrival and not just once at
  // the start.
  vi.stubGlobal('navigator', { globalPrivacyControl: true });
  await arrive('book');
  vi.unstubAllGlobals();
  expect(bodies('event')).toHaveLength(visits);
});

test('whoever signs in next is asked for their own choice', async () => {
  const { arrive, bodies, shell, state, answers } = open();
  await arrive('feed');
  // The session changes without a reload. The first member's permission must not be used for the
  // second, who has opted out, so the count stays at one.
  shell.state.session = { user: { id: 'u2', permissions: [] } } as unknown as Session;
  state.rule = { ...rule, enabled: false };
  await arrive('feed');
  expect(bodies('event')).toHaveLength(1);
  shell.state.session = nell;
  answers['/measurements/preferences'] = refusal(503, 'Out of service.');
  // With the first member back, the rule is asked for again, and the refusal reaches the caller
  // instead of being taken for a yes.
  await expect(arrive('feed')).rejects.toThrow();
  answers['/measurements/preferences'] = rule;
  await arrive('feed');
  // The failure is not remembered: the next arrival asks once more and is counted.
  expect(bodies('event')).toHaveLength(2);
});
