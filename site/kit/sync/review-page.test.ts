/*
 * Takes a form through preview, tick and confirmation in a real browser page, and checks what is
 * shown, sent and focused afterwards. Before each test a form with the reason "Spam" at version 1
 * is drawn and previewed, so a test starts with an open review. `server` is the record or error
 * that the live page loads, while `apply` decides how a confirmation ends. One `review` serves all
 * tests, so it is stopped after each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError, unanswered } from '../answers.ts';
import { unrefreshedMessage } from '../forms/after-write.ts';
import { sendForm } from '../forms/form-sender.ts';
import { hasTyping, watchTyping } from '../forms/typing.ts';
import { built, html } from '../markup.ts';
import { redraw } from '../redraw.ts';
import { type LivePage, liveLine, livePage } from './live-page.ts';
import { lookFirstMessage } from './request-ids.ts';
import { reviewPage } from './review-page.ts';

const root = document.createElement('main');
const find = <Found = HTMLInputElement>(selector: string) => root.querySelector(selector) as Found;
const shell = { render: vi.fn(async () => true), toast: vi.fn() };
const apply = vi.fn();
const preview = vi.fn(async ({ reason }: { reason: string }) => reason);
let server: { version: number } | Error;
let live: LivePage<{ version: number }>;

const review = reviewPage<{ reason: string; version: number; password?: string }, string>(shell, {
  preview,
  apply: async (input, _, requestId) => apply(input, requestId),
  // The version is read when the form is sent, so a preview opened after a newer record was taken
  // carries the newer version.
  input: (_, data) => ({ reason: String(data.get('reason')), version: live.record.version }),
  panel: (reason) => ({
    title: 'Review exact change',
    body: html`<p>${reason}</p><input type="password" name="password">`,
    tick: 'I have read it.',
    confirm: 'Confirm',
  }),
  more: (data) => ({ password: String(data.get('password')) }),
  texts: { refused: ' Retained.', failed: ' Still here.', done: 'Recorded.' },
});

/**
 * The hidden button comes first in the form, so the focus tests also show that a button nobody can
 * see is passed over.
 */
const draw = ({ version }: { version: number }) =>
  redraw(
    root,
    html`${liveLine()}<h1>${version}</h1><form id="decide"><button hidden></button><input name="reason"><button>Preview</button></form>`,
  );
const look = () => sendForm(find('#decide'), review.form, shell);
const confirm = async () => {
  find('[name=confirm]').checked = true;
  await userEvent.click(find('[data-review] .primary'));
};

beforeEach(async () => {
  document.body.append(root);
  root.replaceChildren();
  watchTyping();
  vi.clearAllMocks();
  server = { version: 1 };
  draw(server);
  const load = async () => (server instanceof Error ? Promise.reject(server) : server);
  live = livePage(root, { every: 60_000, shown: server, load, draw, texts: { ended: 'Access ended.' } });
  await userEvent.fill(find('[name=reason]'), 'Spam');
  await look();
});
afterEach(() => {
  live.stop();
  review.stop();
});

test('after "Keep editing", and after a refusal, the focus is on the button that was pressed, among several', async () => {
  find('[data-review-cancel]').click();
  find('#decide').append(built(html`<button id="other">Preview another</button>`));
  // The review remembers what has the focus when it opens. Without this line that would still be
  // "Preview", where the cancelling above left it.
  find('#other').focus();
  await sendForm(find('#decide'), review.form, shell, find('#other'));
  await userEvent.click(find('[data-review-cancel]'));
  expect(document.activeElement).toBe(find('#other'));
  // The refusal takes 50 ms, during which the form is held disabled, so the focus has to be right
  // after that wait too.
  preview.mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    throw apiError('Say more.', 400);
  });
  await sendForm(find('#decide'), review.form, shell, find('#other'));
  expect(document.activeElement).toBe(find('#other'));
});

test('nothing is done before the tick; a wrong password costs only the password', async () => {
  expect(document.activeElement).toBe(find('[data-review]'));
  // The tick is a `required` checkbox, so the browser itself stops this submit and `apply` is not
  // reached.
  await userEvent.click(find('[data-review] .primary'));
  expect(apply).not.toHaveBeenCalled();
  apply.mockRejectedValueOnce(apiError('Wrong password.', 403));
  await userEvent.fill(find('[name=password]'), 'guess');
  await confirm();
  await expect.poll(() => find('[data-review] .form-error').textContent).toBe('Wrong password. Still here.');
  expect(find('[name=password]').value).toBe('');
  await confirm();
  await expect.poll(() => shell.toast.mock.calls).toEqual([['Recorded.']]);
  expect([find('[data-review]'), hasTyping(find('#decide'))]).toEqual([null, false]);
});

test('whoever still reads a review when the page is drawn again is told to ask anew; whoever has left is not', async () => {
  review.stop();
  // `stop` only queues its message, so the page is drawn before the message looks for its form.
  draw(server as { version: number });
  await expect.poll(() => find('#decide > .form-error').textContent).toContain('Preview this again.');
  await look();
  review.stop();
  root.replaceChildren();
  // Lets the check that `stop` queued run first. Otherwise the expectation would hold before
  // anything could have been said.
  await Promise.resolve();
  expect(shell.toast).not.toHaveBeenCalled();
});

test('the review stays, and its form waits, until the page shows what was done; then people go on at that form', async () => {
  const drawn = Promise.withResolvers<boolean>();
  // Keeps the redraw pending, to look at the time between the saved write and the drawn result.
  shell.render.mockReturnValueOnce(drawn.promise);
  await confirm();
  await vi.waitFor(() => expect(shell.render).toHaveBeenCalled());
  expect([find<HTMLButtonElement>('[data-review] .primary').disabled, find('#decide').inert]).toEqual([true, true]);
  drawn.resolve(true);
  await expect.poll(() => find('[data-review]')).toBeNull();
  expect(document.activeElement).toBe(find('#decide button:not([hidden])'));
});

test('a conflict closes the review and offers the newest record, under which the typing stays', async () => {
  server = { version: 2 };
  apply.mockRejectedValueOnce(apiError('Changed.', 409));
  await confirm();
  await expect.poll(() => find('#decide .form-error')?.textContent).toBe('Changed. Still here.');
  // There is no redraw, because the live page offers version 2 in its line until the person takes
  // it.
  expect([find('[data-review]'), shell.render.mock.calls]).toEqual([null, []]);
  await userEvent.click(find('[data-live=take]'));
  await expect.poll(() => find('h1').textContent).toBe('2');
  await look();
  shell.render.mockResolvedValueOnce(false);
  await confirm();
  await expect.poll(() => shell.toast.mock.calls).toEqual([[unrefreshedMessage]]);
  expect(apply.mock.lastCall?.[0]).toMatchObject({ reason: 'Spam', version: 2 });
});

test('a lost right clears the private page', async () => {
  // The wrong password was a 403 too, but there the record could still be loaded. Here loading
  // fails as well.
  server = apiError('Not yours.', 403);
  apply.mockRejectedValueOnce(server);
  await confirm();
  await expect.poll(() => root.textContent?.trim()).toBe('Access ended.');
});

test('what is corrected after a confirmation without an answer is confirmed once the newest records were seen', async () => {
  apply.mockRejectedValueOnce(unanswered('unknown'));
  await confirm();
  await expect.poll(() => find('[data-review] .form-error').textContent).toContain('Still here.');
  // Typing in the form closes the review. What is sent now differs from the unanswered try, so the
  // page itself holds back the next confirmation with a conflict and is drawn again once.
  await userEvent.fill(find('[name=reason]'), 'Spam and lies');
  await look();
  await confirm();
  await expect.poll(() => find('#decide .form-error')?.textContent).toContain(lookFirstMessage);
  expect([find('[name=reason]').value, shell.render.mock.calls.length]).toEqual(['Spam and lies', 1]);
  await look();
  await confirm();
  // Three confirmations make two calls, since the one held back never got to `apply`. The
  // corrected text goes out under an id of its own.
  await expect.poll(() => apply.mock.calls.map(([{ reason }]) => reason)).toEqual(['Spam', 'Spam and lies']);
  expect(new Set(apply.mock.calls.map(([, requestId]) => requestId)).size).toBe(2);
});
