/*
 * Tests in a real browser when leaving a page with unsaved edits asks first, and what a refusal
 * keeps. The guard is mounted once on the window, while the forms and links are filled in anew
 * before each test. `answer` stands in for the reader's choice in `confirm`, and `moved` records
 * the address changes that get past the guard. Real clicks, typing and history moves drive it all.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { formSaved, hasTyping, watchTyping } from '../kit/forms/typing.ts';
import { fill, html } from '../kit/markup.ts';
import { dropEdits, mountNavigationGuard } from './navigation-guard.ts';

const page = document.createElement('main');
const find = (selector: string) => page.querySelector(selector) as HTMLElement;
const answer = (choice: boolean) => vi.spyOn(window, 'confirm').mockReturnValue(choice);
const moved = vi.fn();
/**
 * `hashchange` arrives later than the click that causes it, so a test has to wait a little before
 * it can say that nothing moved.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 60));

beforeAll(() => {
  document.body.append(page);
  watchTyping();
  // Mounted before `moved` listens: listeners on one target run in the order they were added, and
  // a refused move must be stopped before it gets there.
  mountNavigationGuard(() => ['#profile-form', '[data-case-form]:not([data-case-form="filters"])']);
  addEventListener('hashchange', () => moved(location.hash));
});

beforeEach(async () => {
  // Two entries, so that Back from `#/edit` leads to `#/shows`. `pushState` fires no `hashchange`.
  history.pushState(null, '', '#/shows');
  history.pushState(null, '', '#/edit');
  fill(
    page,
    html`<form id="profile-form"><input name="name"></form><form data-case-form="filters"><input name="q"></form>
      <dialog><form data-case-form="reply"><input name="text"></form></dialog><p id="part">Part</p>
      <a id="away" href="#/me">My page</a><a href="#/edit">Here</a><a href="#part">Part</a>
      <a href="#/me" target="_blank">New</a><a href="data:text/calendar,x" download>Calendar</a>
      <div data-rich-editor="bio"><a href="https://example.org/">A link being written</a></div>`,
  );
  moved.mockClear();
});
afterEach(() => vi.restoreAllMocks());

test('a link asks once; “Cancel” keeps the page and what was typed', async () => {
  await userEvent.fill(find('[name=name]'), 'Ines');
  const refused = answer(false);
  await userEvent.click(find('#away'));
  await settled();
  expect([location.hash, (find('[name=name]') as HTMLInputElement).value]).toEqual(['#/edit', 'Ines']);
  expect(refused).toHaveBeenCalledExactlyOnceWith('Leave this page and discard unsaved edits?');
  expect(moved).not.toHaveBeenCalled();
  // Spying again on `confirm` gives the same mock, which still remembers the refused call, so its
  // record is cleared.
  const agreed = answer(true).mockClear();
  await userEvent.click(find('#away'));
  await vi.waitFor(() => expect(moved).toHaveBeenCalledWith('#/me'));
  expect(agreed).toHaveBeenCalledOnce();
});

test('a form asks in its own words, and takes whoever stays back to what they typed', async () => {
  const question = 'Discard the memory?';
  fill(
    page,
    html`<details open><summary>Memory</summary><form id="profile-form" data-unsaved-question="${question}"><input name="date"><input name="note"></form></details><a id="away" href="#/me">My page</a>`,
  );
  await userEvent.fill(find('[name=note]'), 'Loud');
  // Closes the details around the form. A hidden field cannot take the focus, so the guard has to
  // open them again, and then pick the field that was typed in, not the first one.
  await userEvent.click(find('summary'));
  const asked = answer(false);
  await userEvent.click(find('#away'));
  expect(asked).toHaveBeenCalledWith(question);
  expect(document.activeElement).toBe(find('[name=note]'));
});

test('edits that were given up go once the page is left, not while something else keeps it', async () => {
  await userEvent.fill(find('[name=name]'), 'Ines');
  const agreed = answer(true);
  // Nothing draws a new page in these tests, so in the first round the form stays although the
  // address moves, and its edits must survive. In the second round `dropEdits` runs on the move
  // and they are gone.
  for (const leaves of [false, true]) {
    if (leaves) addEventListener('hashchange', dropEdits, { once: true });
    await userEvent.click(find('#away'));
    await vi.waitFor(() => expect(location.hash).toBe('#/me'));
    await settled();
    expect(hasTyping(find('#profile-form'))).toBe(!leaves);
    // Puts the address back without an event, so that the same link is a move again.
    history.replaceState(null, '', '#/edit');
  }
  expect(agreed).toHaveBeenCalledTimes(2);
});

test('whoever agreed to leave, stayed and typed on is asked again', async () => {
  // `dispatchEvent` returns `false` once a listener has called `preventDefault`, which is how a
  // page makes the browser ask. So `true` means that nobody is held back.
  const leave = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await userEvent.fill(find('[name=name]'), 'Ines');
  answer(true);
  // Keeps the page in place although the reader has agreed to leave. That consent covers only what
  // was typed until then.
  find('#away').addEventListener('click', (event) => event.preventDefault());
  await userEvent.click(find('#away'));
  expect(leave()).toBe(true);
  await userEvent.type(find('[name=name]'), ' K');
  expect(leave()).toBe(false);
});

test('links that leave the page as it is never ask', async () => {
  await userEvent.fill(find('[name=name]'), 'Ines');
  const asked = answer(false);
  const stay = (event: Event) => event.preventDefault();
  // Stops the browser from following the links, so that one page can try them all: the same
  // address, a part of the page, a new tab, a download and a link inside an editor.
  document.addEventListener('click', stay);
  for (const link of page.querySelectorAll('a:not(#away)')) await userEvent.click(link);
  await userEvent.click(find('#away'), { modifiers: ['Control'] });
  document.removeEventListener('click', stay);
  expect(asked).not.toHaveBeenCalled();
});

test('searches, saved forms and forms in a closed dialog are let go', async () => {
  const dialog = find('dialog') as HTMLDialogElement;
  dialog.showModal();
  await userEvent.fill(find('[name=text]'), 'given up');
  // The form and its text remain in the document, but the closed dialog takes them out of the
  // question.
  dialog.close();
  await userEvent.fill(find('[name=q]'), 'tide');
  await userEvent.fill(find('[name=name]'), 'Ines');
  // Leaving the field fires its `change` event now, before the form is marked as saved, and not
  // later when the link is clicked.
  await userEvent.tab();
  formSaved(find('#profile-form'));
  const asked = answer(false);
  await userEvent.click(find('#away'));
  await vi.waitFor(() => expect(moved).toHaveBeenCalledWith('#/me'));
  expect(asked).not.toHaveBeenCalled();
});

test('a refused Back keeps the page, and the history as it was', async () => {
  await userEvent.fill(find('[name=name]'), 'Ines');
  const length = history.length;
  const refused = answer(false);
  history.back();
  // `history.back()` only starts the move, so both the question and the return to `#/edit` have to
  // be waited for.
  await vi.waitFor(() => expect(refused).toHaveBeenCalled());
  await vi.waitFor(() => expect(location.hash).toBe('#/edit'));
  await settled();
  expect(moved).not.toHaveBeenCalled();
  expect(history.length).toBe(length);
  // The second Back is agreed to and reaches `#/shows`, so the refusal has not overwritten that
  // entry.
  answer(true);
  history.back();
  await vi.waitFor(() => expect(moved).toHaveBeenCalledWith('#/shows'));
});

test('leaving the site asks in the browser’s own words', async () => {
  const leave = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(leave()).toBe(true);
  await userEvent.fill(find('[name=name]'), 'Ines');
  expect(leave()).toBe(false);
  // The filled form outlives this last test. Marked as saved, it does not hold up the real unload
  // of the page.
  formSaved(find('#profile-form'));
});
