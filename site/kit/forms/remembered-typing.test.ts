/*
 * Checks what drafts survive when a page is left, saved, refused, polled or opened by another
 * member. Each test gets its own store from `setUp`, and `open` stands for a visit: it replaces
 * the whole body with a new form and lets the store follow it. Typing is imitated with bubbling
 * events, because the store listens on the section around the form. The results are read as the
 * form would send them.
 */
import { expect, test } from 'vitest';
import { apiError } from '../answers.ts';
import { built, html } from '../markup.ts';
import { livePage } from '../sync/live-page.ts';
import { tellOfRefusal } from '../sync/writes.ts';
import { valuesIn } from './form-values.ts';
import { rememberedTyping } from './remembered-typing.ts';
import { formSaved, keepTyping, watchTyping } from './typing.ts';

const setUp = () => {
  watchTyping();
  // An object rather than a plain id, so that a test can change the member while the store is in
  // use.
  const who = { id: 'one' };
  const typing = rememberedTyping({ userId: () => who.id }, { asks: 'never', review: 'Review latest' });
  const open = (page: string, { title = 'Old', stops = ['a', 'b', 'c'], revision = 1, redraws = false } = {}) => {
    // Has to run before the body is replaced, since it reads the typing from the old form.
    const carried = redraws ? keepTyping(document.body) : undefined;
    document.body.replaceChildren(
      built(html`<section><form data-key="work"><input type="hidden" name="revision" value="${revision}">
        <input name="title" value="${title}"><textarea name="notes"></textarea><input type="checkbox" name="confirm">
        ${stops.map((stop) => html`<input type="checkbox" name="stops" value="${stop}">`)}</form></section>`),
    );
    // Restoring comes before `follow`, as in a real redraw. The store then finds these fields
    // already changed and leaves them alone.
    carried?.restore(document.body);
    const form = document.forms[0] as HTMLFormElement;
    typing.follow(form.parentElement as HTMLElement, page);
    return form;
  };
  return { who, typing, open };
};
const type = (form: HTMLFormElement, name: string, value: string) => {
  const field = form.elements.namedItem(name) as HTMLInputElement;
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};
/**
 * Unticked checkboxes are missing from this text, so a restored tick is visible as an extra pair.
 */
const said = (form: HTMLFormElement) => String(new URLSearchParams([...new FormData(form)] as string[][]));

test('only what was changed comes back, on its own page and for its own member', () => {
  const { who, typing, open } = setUp();
  const form = open('first');
  type(form, 'notes', 'mine');
  // Both boxes are ticked, but only "b" may come back: a name that begins with confirm is not
  // kept.
  for (const box of form.querySelectorAll<HTMLElement>('[name=confirm], [value=b]')) box.click();
  expect(said(open('second'))).toBe('revision=1&title=Old&notes=');
  // The title was not touched, so the new one stands. The tick finds its box by the value "b",
  // although that box is now the first of the list.
  expect(said(open('first', { title: 'New', stops: ['b', 'c'], revision: 2 }))).toBe(
    'revision=2&title=New&notes=mine&stops=b',
  );
  // The store compares the member on its next use and clears the drafts, so they are also gone for
  // the last `open`.
  who.id = 'two';
  expect(typing.holds()).toBe(false);
  expect(said(open('first'))).toBe('revision=1&title=Old&notes=');
});

test('a save forgets what was sent and keeps what was typed meanwhile, also once the page was left', () => {
  const { typing, open } = setUp();
  const form = open('first');
  type(form, 'title', 'Sent');
  type(form, 'notes', 'one');
  // Taken before the second edit of the notes, as a form's values are when it is sent.
  const sent = valuesIn(form);
  type(form, 'notes', 'one two');
  open('second');
  // The form is no longer in the document, but its old section still has the listeners. The title
  // equals what was sent and is forgotten; the notes are "one two" against a sent "one" and stay.
  formSaved(form, sent);
  const again = open('first', { title: 'Tidied' });
  expect(said(again)).toBe('revision=1&title=Tidied&notes=one+two');
  formSaved(again);
  expect(typing.holds('first')).toBe(false);
});

test('what a field makes of its text when it is left is nothing that is still to be saved', () => {
  const { typing, open } = setUp();
  const form = open('first');
  type(form, 'title', '7:30');
  const field = form.elements.namedItem('title') as HTMLInputElement;
  field.value = '7:30 PM';
  // Leaving the field records "7:30 PM" as the draft. Without that the draft would still be
  // "7:30", differ from the saved value and be held after the save.
  field.dispatchEvent(new Event('focusout', { bubbles: true }));
  formSaved(form);
  expect(typing.holds('first')).toBe(false);
});

test('a conflict offers the newest record once, and a field changed under the typing says so once', async () => {
  const { typing, open } = setUp();
  const form = open('first');
  type(form, 'title', 'Mine');
  // The 403 offers no button, and the second 409 finds the button of the first.
  for (const status of [403, 409, 409]) tellOfRefusal(form, apiError('No.', status));
  await expect.poll(() => form.querySelectorAll('[data-action=page-retry]').length).toBe(1);
  form.querySelector<HTMLElement>('[data-action=page-retry]')?.click();
  expect(document.activeElement).toBe(form.elements.namedItem('title'));
  // The title was "Old" when typing began and is now "Theirs", which is what the note on the field
  // is about.
  const next = open('first', { title: 'Theirs', redraws: true });
  expect(next.querySelectorAll('.kx-field-note')).toHaveLength(1);
  next.dispatchEvent(new CustomEvent('kx-typing-dropped', { bubbles: true }));
  expect(typing.holds()).toBe(false);
});

// After a 401 the draft is still there for the next visit; after a 403 it is gone and the record's
// own title shows.
test.each([
  [401, 'Mine'],
  [403, 'Old'],
])('after a poll that ends with %i, the page opens again with the title “%s”', async (status, title) => {
  const { open } = setUp();
  const form = open('first');
  type(form, 'title', 'Mine');
  const load = () => Promise.reject(apiError('No.', status));
  // Runs one poll directly instead of waiting for the interval.
  await livePage(form.parentElement as HTMLElement, { every: 4000, shown: {}, load, draw() {} }).check();
  expect(form.isConnected).toBe(false);
  expect(said(open('first'))).toContain(`title=${title}`);
});

test('what was written for one show does not come back in a new record for another', () => {
  const { typing } = setUp();
  const openFor = (show: string): HTMLFormElement => {
    history.replaceState(null, '', `#/work/offers/new?show=${show}&return=x`);
    document.body.replaceChildren(built(html`<section><form data-key="create"><input name="facts"></form></section>`));
    const form = document.forms[0] as HTMLFormElement;
    // Without a page argument the store takes its key from the address, and there the show tells
    // the two visits apart.
    typing.follow(form.parentElement as HTMLElement);
    return form;
  };
  type(openFor('one'), 'facts', 'doors at seven');
  expect(said(openFor('two'))).toBe('facts=');
  expect(said(openFor('one'))).toBe('facts=doors+at+seven');
});
