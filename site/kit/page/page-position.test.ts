/*
 * Puts a reader somewhere on a page, draws the page again and checks that focus, caret, window,
 * folds and inner lists are where they were. Most tests go through redraw, which captures, fills
 * and restores in one step; those about a lost control call capturePagePosition and focusNearby,
 * or wayBackTo, themselves. All share one main element. The two trackers add listeners that stay,
 * so they start once for the whole run, and the window returns to the top before each test.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html, type Markup } from '../markup.ts';
import { fold } from '../parts.ts';
import { trackDialogPosition } from './dialog-position.ts';
import { capturePagePosition, focusNearby, trackPageControls, updateInPlace, wayBackTo } from './page-position.ts';

const page = document.createElement('main');
const find = (selector: string) => page.querySelector(selector) as HTMLElement;
const redraw = (next: Markup) => updateInPlace(page, () => fill(page, next));
const focused = () => (document.activeElement as HTMLElement).dataset.task;

/**
 * The verb also changes data-saved and data-revision. selectorOf skips true and false values and
 * revisions, so the button keeps the same selector in both states.
 */
const tasks = (names: string[], verb = 'Save', inner: (name: string) => Markup = () => html``) =>
  html`${names.map((name) => html`<section data-task-id="${name}" style="height:300px">${inner(name)}<button type="button" data-task="${name}" data-saved="${String(verb === 'Saved')}" data-revision="${verb}">${verb}</button></section>`)}`;
const many = Array.from({ length: 20 }, (_, index) => `task ${index}`);

beforeAll(() => {
  document.body.append(page);
  trackPageControls(page);
  trackDialogPosition();
});
beforeEach(() => scrollTo(0, 0));
afterEach(() => vi.restoreAllMocks());

test('the button in use keeps the focus when it was turned, its label changes and rows come before it', () => {
  fill(page, tasks(many));
  find('[data-task="task 1"]').focus();
  redraw(tasks(['new', ...many], 'Saved'));
  expect(focused()).toBe('task 1');
});

test('the button in use stays in the window when much is added between it and what was read above', () => {
  const answers = (count: number) =>
    html`<section data-id="answers" style="height:600px">Answers</section><div style="height:${count * 300}px"></div><button type="button">Send</button>`;
  fill(page, answers(0));
  find('button').focus();
  // The button moves 1500px down while the old scroll position is restored, so the final
  // scrollIntoView has to bring it back.
  redraw(answers(5));
  const { top, bottom } = find('button').getBoundingClientRect();
  expect([top >= 0, bottom <= innerHeight]).toEqual([true, true]);
});

test.each([
  ['', html``],
  [' beside a field of the same name', html`<form id="other"><input name="q"></form>`],
])('someone who writes%s goes on where they were', async (_, before) => {
  const field = html`${before}<form id="own"><input name="q" value="union hall"></form>`;
  const written = () => find('#own input') as HTMLInputElement;
  fill(page, field);
  // Offset 5 is right behind "union", so an "s" typed there shows that the caret came back as well
  // as the focus.
  written().setSelectionRange(5, 5);
  written().focus();
  redraw(field);
  await userEvent.keyboard('s');
  expect(written().value).toBe('unions hall');
});

test('fields that only their labels tell apart, as those of pickers, keep the focus', () => {
  const fields = html`<label>Home<input data-crew-query></label><label>Away<input data-crew-query></label>`;
  fill(page, fields);
  // Both inputs give the same selector, so captionOf has to tell them apart by the text of their
  // labels.
  find('label + label input').focus();
  redraw(fields);
  expect(document.activeElement).toBe(find('label + label input'));
});

test.each(['Save detail', 'Saved'])(
  'of the same button in several forms, the one pressed keeps the focus: %s',
  (after) => {
    const details = (caption: string) =>
      html`${['exits', 'radio'].map((key) => html`<form data-key="${key}"><button type="submit">${caption}</button></form>`)}`;
    fill(page, details('Save detail'));
    // Two buttons with equal selector and text give no finder for the whole page, so finderInForm
    // has to find this one through its form. The second case also changes the text.
    find('[data-key=radio] button').focus();
    redraw(html`<form><button type="submit">Search</button></form>${details(after)}`);
    expect(document.activeElement).toBe(find('[data-key=radio] button'));
  },
);

test('of two equal buttons none is guessed', () => {
  const twins = html`<button type="button">More</button><button type="button">More</button>`;
  fill(page, twins);
  find('button').focus();
  // Neither a record, a caption nor a form separates the two, so nothing is focused and the focus
  // falls to the body with the old button.
  redraw(twins);
  expect(document.activeElement).toBe(document.body);
});

test('when a row in use is gone, the heading that stands in its place takes the focus', () => {
  const rows = (names: string[]) =>
    html`<h1>Offers</h1>${names.map((name) => html`<h2>${name}</h2><button type="button" data-task="${name}">Accept</button>`)}`;
  const without = (gone: string) => {
    fill(page, rows(['one', 'two', 'three']));
    find(`[data-task=${gone}]`).focus();
    const position = capturePagePosition(page);
    fill(page, rows(['one', 'two', 'three'].filter((name) => name !== gone)));
    focusNearby(page, position.headings ?? 0);
    return document.activeElement?.textContent;
  };
  // The button of "two" has three headings above it, and the third is "three" after the redraw.
  // "three" had four, but three are left, so the last one, "two", is taken.
  expect([without('two'), without('three')]).toEqual(['three', 'two']);
});

test('whoever turned the page of a list goes on at its first heading', () => {
  const list = (names: string[]) =>
    html`<h1>Search</h1><div>${names.map((name) => html`<h2>${name}</h2>`)}</div><nav class="pager"><a href="#/next">Next</a></nav>`;
  fill(page, list(['one', 'two']));
  find('a').focus();
  // For a link in a pager the count stops at the first heading of the list before it. That makes
  // two, the h1 and "one", so the second heading of the new page is focused.
  const position = capturePagePosition(page);
  fill(page, list(['three', 'four']));
  focusNearby(page, position.headings ?? 0);
  expect(document.activeElement?.textContent).toBe('three');
});

test('whoever goes on by keys sees the heading that took the focus', async () => {
  fill(page, html`<h1>Offers</h1><div style="height:3000px"></div><button type="button">Accept</button>`);
  // focusAndReveal scrolls if the element matches :focus-visible. The Tab key makes the browser
  // treat the later focus calls as keyboard use.
  await userEvent.keyboard('{Tab}');
  find('button').focus();
  find('button').remove();
  focusNearby(page, 1);
  expect(find('h1').getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});

test('whoever goes on by keys sees the control again that a message has pushed out of the window', async () => {
  fill(page, html`<p></p><button type="button">Send</button>`);
  await userEvent.keyboard('{Tab}');
  find('button').focus();
  // The way back has to be taken before the message grows. The button stays in the document, so it
  // is used itself and not searched for.
  const goBack = wayBackTo(find('button'), page);
  find('p').style.height = '3000px';
  goBack();
  expect(find('button').getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
});

test('a fold stays open when what was done in it changes the state that its line tells', () => {
  const folds = (state: string) =>
    html`${fold('Set order', 'Doors')}${fold('Production facts', 'PA', { line: state })}`;
  fill(page, folds('1 missing · 1 confirmed'));
  find('details + details').setAttribute('open', '');
  // The state in the fold's line differs after the redraw, so the fold must be recognised without
  // it.
  redraw(folds('2 confirmed'));
  expect([...page.querySelectorAll('details')].map(({ open }) => open)).toEqual([false, true]);
});

test('a control that comes back in a closed fold leaves the focus to that fold, and a hidden heading never takes it', () => {
  const inFold = (content: Markup) => html`<h1>Member</h1><details><summary>Restore</summary>${content}</details>`;
  fill(page, html`<button type="button">Preview</button>`);
  find('button').focus();
  // The new button is found, but a closed fold hides it, so foldAround passes the focus to the
  // summary.
  redraw(inFold(html`<button type="button">Preview</button>`));
  expect(document.activeElement?.textContent).toBe('Restore');
  fill(page, inFold(html`<h2>Hidden</h2>`));
  // Two headings are asked for, but headingsOf leaves out the one in the closed fold, so the h1 is
  // the last that remains.
  focusNearby(page, 2);
  expect(document.activeElement?.textContent).toBe('Member');
});

test.each([
  ['fold', (inner: Markup) => html`<details data-id="one" open><summary>Jan 21</summary>${inner}</details>`],
  ['row', (inner: Markup) => html`<ul><li class="record-row" data-id="one">Jan 21${inner}</li></ul>`],
])('whoever did the last thing in a %s goes on at it, and sees it', (_, record) => {
  const records = (inner: Markup, height = 0) =>
    html`<h1>Changes</h1><p style="height:${String(height)}px"></p>${record(inner)}<p style="height:200vh"></p>`;
  fill(page, records(html`<button type="button">Record decision</button>`));
  find('button').focus();
  // The button is gone and its record stands 3000px lower. The focus goes to the summary of the
  // fold, or to the row itself, and the window has to follow.
  redraw(records(html``, 3000));
  expect(document.activeElement?.textContent).toBe('Jan 21');
  expect((document.activeElement as Element).getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight + 1);
});

test('the way back leads to the new copy of a button, or to the heading it stood under', () => {
  const list = (names: string[]) => html`<h1>Page</h1>${tasks(names)}<h2>Below</h2>`;
  fill(page, list(['one', 'two']));
  const goBack = wayBackTo(find('[data-task="two"]'), page);
  fill(page, list(['new', 'one', 'two']));
  goBack();
  expect(focused()).toBe('two');
  fill(page, list(['one']));
  // The same function serves a second redraw. Now "two" is missing and no fold or row surrounded
  // it, so the one heading counted above it takes the focus.
  goBack();
  expect(document.activeElement?.textContent).toBe('Page');
});

test('a button that was disabled while it worked counts as in use for a while', async () => {
  // controlInUse remembers a control for 15 seconds: after 10 the disabled button still counts,
  // after 20 it does not.
  for (const [seconds, kept] of [
    [10, 'task 0'],
    [20, undefined],
  ] as const) {
    fill(page, tasks(many));
    await userEvent.click(find('button'));
    find('button').setAttribute('disabled', '');
    find('button').blur();
    const now = performance.now();
    vi.spyOn(performance, 'now').mockReturnValue(now + seconds * 1000);
    redraw(tasks(many));
    vi.restoreAllMocks();
    expect(focused()).toBe(kept);
  }
});

// The second list repeats the key on its button, so keys include the tag name. The third has a
// form with display: contents, which has no position, so the section around it must serve as the
// anchor.
test.each([
  ['data-task-id', tasks],
  [
    'data-id',
    (names: string[]) =>
      html`${names.map((name) => html`<section data-id="${name}" style="height:300px"><button data-id="${name}">Save</button></section>`)}`,
  ],
  [
    'data-desk-row',
    (names: string[]) =>
      html`${names.map((name) => html`<section data-desk-row="${name}"><form data-key="save ${name}" style="display:contents"><p style="height:300px;margin:0">Form without a box</p></form></section>`)}`,
  ],
])('the window follows the row that was read, known by its %s, but not to the other end of a list', (name, list) => {
  fill(page, list(many));
  scrollTo(0, 1500);
  const row = () => find(`[${name}="task 6"]`).getBoundingClientRect().top;
  const before = row();
  redraw(list(['new', ...many]));
  // The new row adds 300px above, so the scroll position has to grow by as much for the row to
  // stay put.
  expect(row()).toBeCloseTo(before, 0);
  const top = scrollY;
  // The first eight tasks, among them those in view, land 3300px lower. topByAnchors ignores a
  // move of more than one window height, so the old scroll position stands.
  redraw(list([...many.slice(8), ...many.slice(0, 8)]));
  expect(scrollY).toBe(top);
});

test('opened blocks stay open and inner lists stay scrolled', () => {
  const blocks = (name: string) =>
    html`<details><summary>${name} notes</summary>Notes</details><div class="list" style="height:20px;overflow:auto"><p style="height:90px"></p></div>`;
  fill(page, tasks(many, 'Save', blocks));
  find('[data-task-id="task 2"] details').setAttribute('open', '');
  find('[data-task-id="task 3"] .list').scrollTop = 30;
  // One row fewer shifts the order on the page, but each fold and list is looked up within its own
  // section.
  redraw(tasks(many.slice(1), 'Save', blocks));
  expect(page.querySelectorAll('details[open]')).toHaveLength(1);
  expect(find('[data-task-id="task 2"] details').hasAttribute('open')).toBe(true);
  expect(find('[data-task-id="task 3"] .list').scrollTop).toBe(30);
});

test('a dialog opens and closes without moving the page, and keeps the focus inside', async () => {
  fill(page, html`${tasks(many)}<dialog><input></dialog>`);
  const dialog = find('dialog') as HTMLDialogElement;
  find('[data-task="task 2"]').focus();
  scrollTo(0, 700);
  dialog.showModal();
  // The position was stored during showModal, before this jump. It is restored in a microtask, so
  // the test has to wait for it.
  scrollTo(0, 0);
  await vi.waitFor(() => expect(scrollY).toBe(700));
  const closed = () => new Promise((resolve) => dialog.addEventListener('close', resolve, { once: true }));
  scrollTo(0, 0);
  dialog.close();
  await closed();
  expect(scrollY).toBe(700);
  // The action in the dialog moves the focus to the first task.
  dialog.showModal();
  // Closed before that microtask runs, the dialog is no longer open there, so the close handler
  // alone restores the position. The close event comes later, which leaves time to move the focus
  // and to listen.
  dialog.close();
  find('[data-task="task 1"]').focus();
  await closed();
  // The close handler first returns to 700 and then scrolls up to the first task, as the focus is
  // no longer where it was on opening.
  expect(scrollY).toBeLessThan(700);
});
