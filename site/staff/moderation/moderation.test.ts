/*
 * Checks the moderation pages in a real browser, from the markup they draw to the requests their
 * forms send. The report tests build `reportPage` directly and read the resulting elements. The
 * other tests call `open`, which puts the room on a made-up shell whose answers are keyed by
 * address, with `POST ` in front for writes. They then click and type as a user would and compare
 * the page text or the recorded `writes()`. `leave` is shared between the tests: `open` sets it
 * and the hook after each test calls it.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { built } from '../../kit/markup.ts';
import type { ModerationCase, OwnDecision, UnmanagedReport } from '../../records/moderation-records.ts';
import { reportPage } from './review-page.ts';
import { openRoom as openModerationRoom } from './room.ts';

const cases = '/admin/moderation-cases';
const at = '2027-03-06T03:00:00Z';
/**
 * Tests spread this and add just the messages or files they look at. Its id differs from that of
 * `review`, so an address built from the wrong one of the two finds no answer.
 */
const source = { id: 'c1', created: at, messages: [], files: [], notes: [] };
/**
 * The target id stays `x1` whatever the type, so a test can see whether the id was carried into
 * the form or left out.
 */
const report = (targetType: string): UnmanagedReport => ({
  unmanaged: true,
  id: 'c1',
  source,
  report: { targetType, targetId: 'x1' },
});
const review: ModerationCase = {
  id: 'r1',
  state: 'open',
  priority: 'routine',
  owner: 'gus',
  created: at,
  version: 1,
  source,
  reviewers: [{ id: 'gus', name: 'Gus' }],
  conflicts: [],
  escalation: '',
  fullAdmin: false,
  canDecide: true,
  moderation: {
    targetType: 'post',
    targetId: 'x1',
    snapshot: { label: 'A post', value: {} },
    severity: 'unassessed',
    urgency: 'routine',
    operatorDispute: false,
    notices: [],
    decisions: [],
    appeal: null,
  },
};

/**
 * Starts as a no-op because the hook also runs after tests that build markup without opening a
 * screen.
 */
let leave = (): void => {};
afterEach(() => leave());

const open = async (name: 'moderation' | 'audit' | 'decisions', hash: string, answers: Record<string, unknown>) => {
  const made = madeUpShell(answers);
  made.open(openModerationRoom);
  const screen = made.shell.screen(name);
  await made.pageAt(hash);
  screen.mount(made.main);
  leave = screen.stop;
  // The cast hides that the result can be null, so a test that expects an element to be absent or
  // late has to allow for it.
  const find = (hook: string) => made.main.querySelector(hook) as HTMLInputElement;
  return {
    ...made,
    find,
    // Gives back a function, not the text, so that `expect.poll` can read the page again until a
    // redraw has happened. An element that is not there yet reads as undefined instead of
    // throwing.
    words: (hook: string) => () => find(hook)?.textContent,
    send: (kind: string) => userEvent.click(find(`[data-md-form=${kind}] [type=submit]`)),
  };
};

// An artist is not a kind that can be moderated here, so the form falls back to the type `post`
// with no target. A profile has a type but no page, hence no link.
test.each([
  ['photo', 'media', 'x1', '#/photo/x1'],
  ['profile', 'account', 'x1', undefined],
  ['artist', 'post', '', '#/band/x1'],
])('a report on %s begins with the type %s and target "%s", and leads to %s', (reported, type, targetId, href) => {
  const page = built(reportPage(report(reported), '', false));
  const form = page.querySelector('form') as HTMLFormElement;
  // `FormData` reads the chosen option and the hidden input, so this compares what would be sent.
  // Further fields such as the reason are ignored by `toMatchObject`.
  expect(Object.fromEntries(new FormData(form))).toMatchObject({ sourceId: 'c1', type, targetId });
  expect(page.querySelector('.section-head')?.textContent).toContain(`${reported} · x1`);
  expect(page.querySelector('.section-head a')?.getAttribute('href')).toBe(href);
});

test('only https evidence is linked, and only the community’s own pictures are shown', () => {
  const messages = [{ side: 'member' as const, at, body: '', links: ['javascript:alert(1)', 'https://a.example/'] }];
  const context = { photo: { src: 'https://elsewhere.example/seen.gif' } };
  // The return address decodes to `#/me`, which lies outside moderation, so the way back must lead
  // to `#/admin/moderation`.
  const page = built(
    reportPage({ ...report('post'), source: { ...source, messages, context } }, '?return=%23/me', false),
  );
  // Images are collected along with the links because an image has no `href`: if the outside
  // picture were drawn, it would add a null to the list and fail the comparison.
  expect([...page.querySelectorAll('a, img')].map((one) => one.getAttribute('href'))).toEqual([
    '#/admin/moderation',
    '#/post/x1',
    'https://a.example/',
  ]);
});

test('a late search is dropped, Enter opens nothing, and another target is another request', async () => {
  const targets = (query: string) => `${cases}/targets?type=post&q=${query}&page=1`;
  // Lets the test answer the first search after the second one has been drawn.
  const late = Promise.withResolvers<unknown>();
  const { find, words, send, writes } = await open('moderation', '#/admin/moderation/c1', {
    [`${cases}/c1`]: report('post'),
    [targets('x1')]: () => late.promise,
    [targets('tape')]: { items: [{ id: 'x2', label: 'Tapes' }], more: false },
    [`POST ${cases}`]: refusal(400, 'Down.'),
  });
  await userEvent.fill(find('[name=reason]'), 'Resale.');
  await send('create');
  await expect.poll(words('.form-error')).toBe('Down. Your entries are retained.');
  await send('create');
  await userEvent.fill(find('[name=targetQuery]'), 'tape');
  // Enter searches at once and must not submit, which the count of two writes below confirms.
  await userEvent.keyboard('{Enter}');
  await expect.poll(words('[data-md-targets]')).toBe('Tapes');
  // The answer for `x1` comes in last. If it were drawn, the button for `x2` would be gone and the
  // click below would fail.
  late.resolve({ items: [{ id: 'x1', label: 'Late' }], more: false });
  // Nothing was chosen from this search yet.
  await send('create');
  expect(writes()).toHaveLength(2);
  await userEvent.click(find('[data-md-target=x2]'));
  await send('create');
  // The first two writes carry the linked target, and the third the one picked from the new
  // search.
  await expect.poll(() => writes().map(({ targetId }) => targetId)).toEqual(['x1', 'x1', 'x2']);
  // Sending the same values again after a refusal keeps the request id, while a changed target
  // gets a new one.
  const [first, again, other] = writes().map(({ requestId }) => requestId);
  expect([again === first, other === first]).toEqual([true, false]);
});

test('another type of target drops the one that was linked', async () => {
  const { find, words } = await open('moderation', '#/admin/moderation/c1', {
    [`${cases}/c1`]: report('post'),
    [`${cases}/targets?type=post&q=x1&page=1`]: { items: [{ id: 'x1', label: 'Two tickets' }], more: false },
    [`${cases}/targets?type=account&q=x1&page=1`]: { items: [], more: false },
  });
  await expect.poll(words('[data-md-targets]')).toBe('Two tickets');
  await userEvent.selectOptions(find('[name=type]'), 'account');
  await expect.poll(words('[data-md-targets]')).toContain('No targets match.');
  // The hidden field is what the form sends, so an emptied list alone would not prove that the old
  // target is gone.
  expect(find('[name=targetId]').value).toBe('');
});

test('after a conflict the typing stays, a colleague’s change is not undone, and dates travel with their zone', async () => {
  const { find, words, send, writes, answers } = await open('moderation', '#/admin/moderation/r1', {
    [`${cases}/r1`]: review,
    [`POST ${cases}/r1`]: refusal(409, 'Changed.'),
  });
  // The triage form and the decision form both have fields named `reason` and `reviewAt`, so the
  // lookup is limited to one form.
  const field = (name: string) => find(`[data-md-form=triage] [name=${name}]`);
  await userEvent.fill(field('reason'), 'Getting worse.');
  await userEvent.selectOptions(field('urgency'), 'urgent');
  await userEvent.fill(field('reviewAt'), '2031-05-01T10:00');
  // This box belongs to the decision form, not the one being sent. It shows that typing in the
  // other forms survives the reload too.
  await userEvent.click(find('[name=handoffAcknowledged]'));
  // Stands for a colleague's save: the next load brings version 2 and another severity, while the
  // page still shows version 1.
  answers[`${cases}/r1`] = { ...review, version: 2, moderation: { ...review.moderation, severity: 'critical' } };
  await send('triage');
  await expect.poll(words('[data-md-live]')).toContain('This case changed. Your typing stays here.');
  await userEvent.click(find('[data-live=take]'));
  await expect.poll(words('[data-md-live]')).toContain('Latest source loaded');
  expect(find('[name=handoffAcknowledged]').checked).toBe(true);

  const preview = Promise.withResolvers<unknown>();
  answers[`POST ${cases}/r1`] = () => preview.promise;
  await send('triage');
  await expect.poll(words('[data-md-form=triage] [type=submit]')).toBe('Reviewing…');
  preview.resolve({ signature: 's', action: 'triage' });
  await expect.poll(words('[data-md=confirm]')).toBe('Confirm exact triage');
  // The severity was not touched here, so the colleague's value is sent. The urgency was, so the
  // typed value wins. Ten o'clock local time is sent as a UTC instant; month 4 is May, as months
  // count from zero.
  expect(writes().at(-1)).toMatchObject({
    version: 2,
    severity: 'critical',
    urgency: 'urgent',
    reason: 'Getting worse.',
    reviewAt: new Date(2031, 4, 1, 10).toISOString(),
  });
});

test('private evidence does not stay open over the next page', async () => {
  const files = [{ id: 'f1', name: 'wristband.webp' }];
  const { find, shell } = await open('moderation', '#/admin/moderation/r1', {
    [`${cases}/r1`]: { ...review, fullAdmin: true, source: { ...source, files } },
    '/admin/cases/c1/files/f1': { name: 'wristband.webp', mime: 'image/webp', base64: '' },
  });
  find('[data-md-file]').click();
  await expect.poll(() => document.querySelector('dialog[open] img')).not.toBeNull();
  shell.screen('moderation').stop();
  // Read without polling, since the dialog has to be gone as soon as the screen stops. It is
  // looked up in the document, not in the page's main element.
  expect(document.querySelector('dialog[open] img')).toBeNull();
});

test('the history exports the page that is shown, and its failures stand on the page', async () => {
  const filters = { actor: 'sol', object: '', scene: '', category: '', from: '', to: '' };
  // The address asks for page 9 but the answer says page 2. The export must name the page that was
  // drawn, so the write below has page 2.
  const { find, words, writes } = await open('audit', '#/admin/audit?actor=sol&page=9', {
    '/admin/audit?actor=sol&page=9': { filters, scenes: [], items: [], total: 30, page: 2, more: false },
    '/admin/audit?integrity=1': refusal(503, 'No check.'),
    'POST /admin/audit/export': refusal(503, 'No export.'),
  });
  await userEvent.click(find('[data-md=integrity]'));
  await expect.poll(words('[data-md-error]')).toBe('No check.');
  await userEvent.click(find('[data-md=export]'));
  await expect.poll(words('[data-md-error]')).toBe('No export.');
  expect(writes()).toEqual([{ filters, page: 2, action: 'preview' }]);
});

test.each([
  ['pending', true],
  ['decided', false],
  [undefined, false],
] as const)('with an appeal that is %s, the member is told to wait: %s', async (state, isTold) => {
  // `canAppeal` is false in all three cases, so the state of the appeal alone decides whether the
  // sentence appears.
  const { main } = await open('decisions', '#/decisions/r1', {
    '/entry/moderation/r1': {
      target: { label: 'A post' },
      notices: [],
      currentVisibility: '',
      next: '',
      canAppeal: false,
      version: 1,
      appeal: state ? { state, submitted: at, body: 'Why?' } : null,
    } satisfies OwnDecision,
  });
  expect(main.textContent?.includes('Your appeal is pending.')).toBe(isTold);
});
