/*
 * Runs `sendForm` and `goOn` in a real browser against a pretended server. `draw` puts the form on
 * the page, `send` submits whichever copy is there at that moment, and each write through `row`
 * leaves an unsettled promise in `answers`. In between, a test types, redraws, empties the page or
 * changes the address; then it settles the promise and looks at the form, the toasts or the focus.
 * The page, the spies and `answers` are shared, so `beforeEach` resets them and the tests must run
 * one after another.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError, unanswered } from '../answers.ts';
import { fill, html } from '../markup.ts';
import { lookFirstMessage } from '../sync/request-ids.ts';
import { goOn, type ListedIn, sendForm } from './form-sender.ts';
import { hasTyping, keepTyping, watchTyping } from './typing.ts';

const page = document.createElement('main');
const toast = vi.fn();
/** The server's answer to each write. The test decides when it is given. */
let answers: PromiseWithResolvers<string>[] = [];
/**
 * Having `onConflict`, its writes go through `underRequestId`; lacking `staysUnsaved`, an accepted
 * one marks the form as saved.
 */
const row = {
  onConflict: 'kept' as const,
  // Tests settle `answers[0]` right after `send()`, without waiting. So `sendForm` must get here
  // before it first yields: otherwise `?.` would skip the missing entry, and the test would wait
  // for an answer that never comes.
  send: () => {
    const answer = Promise.withResolvers<string>();
    answers.push(answer);
    return answer.promise;
  },
  saved: vi.fn(),
};

/**
 * Looked up at each call, because `draw` replaces the element and a stored one would be the old
 * copy.
 */
const form = () => page.querySelector('form') as HTMLFormElement;
const note = () => page.querySelector('input') as HTMLInputElement;
const send = () => sendForm(form(), row, { toast });
/**
 * `text` is the value as the server has it. The typing must be taken before `fill` discards the
 * old fields, and put back into the new ones afterwards.
 */
const draw = (text = '') => {
  const typing = keepTyping(page);
  fill(page, html`<form id="note"><input name="text" value="${text}"><button>Save</button></form>`);
  typing.restore(page);
};

/**
 * `replaceState` changes the address without a `hashchange` event, so nothing but `location` tells
 * that the page is another one.
 */
const turn = (hash: string) => history.replaceState(null, '', hash);

let pages = 0;
beforeEach(() => {
  // A fresh address for each test: forms are told apart by their page too, so a try left without
  // an answer cannot affect the form `note` of the next test.
  turn(`#/${++pages}`);
  document.body.append(page);
  page.replaceChildren();
  watchTyping();
  vi.clearAllMocks();
  answers = [];
  draw();
});

test('what is typed while a form is being saved is still to be saved', async () => {
  await userEvent.fill(note(), 'one');
  const sent = send();
  // The values were read when the form was sent, so the answer marks "one" as saved, and "two"
  // remains as typing.
  await userEvent.fill(note(), 'one two');
  answers[0]?.resolve('ok');
  expect([await sent, hasTyping(form())]).toEqual([true, true]);
  // The server's record now says "one". The longer text must come back over it, without a note at
  // the field.
  draw('one');
  expect([note().value, page.querySelector('.kx-field-note')]).toEqual(['one two', null]);
});

test('after a refusal the focus is on the pressed button again, also where the whole form was held', async () => {
  fill(page, html`<h2>Notes</h2><form id="note"><input name="text"><button>Save</button></form>`);
  const button = page.querySelector('button') as HTMLButtonElement;
  button.focus();
  const sent = sendForm(form(), { ...row, inert: true }, { toast });
  // The browser may take the focus from a disabled form a little later. Answering before that
  // would prove nothing, as the focus would never have been lost.
  await expect.poll(() => document.activeElement).toBe(document.body);
  answers[0]?.reject(apiError('Not now.', 400));
  await sent;
  expect(document.activeElement).toBe(button);
});

test('a refusal is seen by whoever sent a long form from its first field', async () => {
  // The paragraph is twice as high as the window, so an error line at the end is out of sight from
  // the first field unless it is scrolled to.
  fill(page, html`<form id="note"><input name="text"><p style="height: 200vh"></p><button>Save</button></form>`);
  note().focus();
  const sent = send();
  answers[0]?.reject(apiError('Say more.', 400));
  await sent;
  const { top, bottom } = (page.querySelector('[role=alert]') as Element).getBoundingClientRect();
  expect([top >= 0, bottom <= innerHeight]).toEqual([true, true]);
});

test('a form that was drawn again meanwhile is the same form', async () => {
  await userEvent.fill(note(), 'one');
  const sent = send();
  draw();
  // The new copy has buttons that can be pressed, but `presentForm` leads from the form under way
  // to this copy, so the second sending is turned away before it reaches `row.send`.
  expect(await send()).toBe(false);
  expect(toast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('still on its way'));
  answers[0]?.reject(apiError('Out of service.', 503));
  expect([await sent, answers.length, form().querySelector('.form-error')?.textContent]).toEqual([
    false,
    1,
    'Out of service.',
  ]);
  const again = send();
  draw();
  answers[1]?.resolve('ok');
  // The redraw restored "one" into the new copy, and `saved` is given that copy, not the element
  // that was sent.
  expect([await again, hasTyping(form())]).toEqual([true, false]);
  expect(row.saved).toHaveBeenCalledExactlyOnceWith('ok', form());
});

test('whoever has left the page still hears that nothing was saved', async () => {
  const sent = send();
  page.replaceChildren();
  answers[0]?.reject(apiError('Out of service.', 503));
  await sent;
  expect(toast).toHaveBeenCalledExactlyOnceWith('Out of service.');
});

test('what was written in a form that the newest record closes is there to be copied', async () => {
  await userEvent.fill(note(), 'Two hours of work');
  // A function as `onConflict` counts as having loaded the record. With the form gone and typing
  // left in it, the text is offered in a dialog.
  const onConflict = async () => page.replaceChildren();
  const sent = sendForm(form(), { ...row, onConflict }, { toast });
  answers[0]?.reject(apiError('This audit was submitted.', 409));
  await sent;
  const dialog = document.querySelector('dialog.unplaced-typing') as HTMLDialogElement;
  expect(dialog.querySelector('textarea')?.value).toBe('Two hours of work');
  expect(dialog.textContent).toContain('This audit was submitted.');
  dialog.close();
});

test.each([
  ['still there, if drawn again, goes on', () => draw(), 1],
  ['gone elsewhere stays there and hears of it', () => page.replaceChildren(), 0],
  ['on the way to another page gets there and hears of it', () => turn('#/another'), 0],
])('after a save, whoever is %s', async (_, meanwhile, moves) => {
  const go = vi.fn();
  // `goOn` moves on if the form is still there or the address is already the target. At
  // `#/another` neither holds, although the form is still in the document.
  row.saved.mockImplementationOnce((_, saved) => goOn(saved, '#/next', go));
  const sent = sendForm(form(), { ...row, elsewhere: 'Note saved.' }, { toast });
  meanwhile();
  answers[0]?.resolve('ok');
  await sent;
  expect(go).toHaveBeenCalledTimes(moves);
  expect(toast.mock.calls).toEqual(moves ? [] : [['Note saved.']]);
});

test('a form of the same name on another page is another form', async () => {
  await userEvent.fill(note(), 'one');
  const first = send();
  turn('#/another');
  draw();
  await userEvent.fill(note(), 'one');
  const other = send();
  answers[0]?.resolve('ok');
  await first;
  // Two entries show that the second form was not taken for the one under way. Its typing stays
  // unsaved, although the first form sent the same text.
  expect([answers.length, hasTyping(form())]).toEqual([2, true]);
  answers[1]?.reject(apiError('Out of service.', 503));
  await other;
  expect(form().querySelector('.form-error')?.textContent).toBe('Out of service.');
});

test('the pressed button travels with its form, and no button can be pressed meanwhile', async () => {
  fill(
    page,
    html`<form id="post"><button name="action" value="draft">Save draft</button><button name="action" value="submit">Submit</button><button disabled>Publish</button></form>`,
  );
  const buttons = [...page.querySelectorAll('button')];
  const held = () => buttons.map(({ disabled }) => disabled);
  const seen = vi.fn();
  await sendForm(
    form(),
    { onConflict: 'kept', send: (_, data) => seen(data.getAll('action'), held()) },
    { toast },
    buttons[1],
  );
  expect(seen).toHaveBeenCalledWith(['submit'], [true, true, true]);
  // "Publish" was disabled before, so it must not be enabled by the end of the write.
  expect(held()).toEqual([false, false, true]);
});

test.each([
  ['it', () => {}],
  ['its new copy', draw],
])('whoever pressed the button is back on %s after the write', async (_, meanwhile) => {
  const button = () => page.querySelector('button');
  button()?.focus();
  const sent = send();
  meanwhile();
  await expect.poll(() => document.activeElement).toBe(document.body);
  answers[0]?.resolve('ok');
  await sent;
  expect(document.activeElement).toBe(button());
});

test.each([
  ['with a newer record is told with the way on', '2', /^Changed\. What you typed is kept; check/],
  ['that was about something else stands alone', '1', /^Changed\.$/],
])('a conflict %s', async (_, revision, words) => {
  const drawAt = (at: string) => {
    const typing = keepTyping(page);
    fill(page, html`<form id="note"><input type="hidden" name="revision" value="${at}"><input name="text"></form>`);
    typing.restore(page);
  };
  drawAt('1');
  await userEvent.fill(page.querySelector('[name=text]') as Element, 'mine');
  const render = vi.fn(async () => {
    // The redraw at revision 2 differs from the 1 that was sent, so the hint follows the message.
    // Redrawn at 1 again, the conflict was not about a newer record, and the message stands alone.
    drawAt(revision);
    return true;
  });
  const send = () => Promise.reject(apiError('Changed.', 409));
  await sendForm(form(), { onConflict: 'drawn', send }, { toast, render });
  const line = form().querySelector('.form-error')?.textContent;
  expect(line).toMatch(words);
  expect(new FormData(form()).get('text')).toBe('mine');
});

test('a conflict after a try without an answer may be with that very try, and says so', async () => {
  const attempt = async (failure: Error) => {
    await sendForm(form(), { onConflict: 'kept', send: () => Promise.reject(failure) }, { toast });
    return form().querySelector('.form-error')?.textContent;
  };
  const changed = () => apiError('Somebody changed this.', 409);
  // Neither an error from the form's own check nor an "unsent" try can have changed the record.
  // After "unknown" it may have, but just for the next conflict: that one is an answer, so the
  // last conflict is plain again.
  await attempt(new Error('Tick at least one day.'));
  expect(await attempt(changed())).toBe('Somebody changed this.');
  await attempt(unanswered('unsent'));
  expect(await attempt(changed())).toBe('Somebody changed this.');
  await attempt(unanswered('unknown'));
  expect(await attempt(changed())).toMatch(/^Somebody changed this\. This may be your own change/);
  expect(await attempt(changed())).toBe('Somebody changed this.');
});

test.each(['kept', 'drawn'] as const)(
  'a corrected form (%s) goes out after a lost answer once its page shows the newest records',
  async (onConflict) => {
    const ids: string[] = [];
    const render = vi.fn(async () => {
      draw();
      return true;
    });
    const attempt = async (text: string, failure?: Error) => {
      await userEvent.fill(note(), text);
      const send = (_: unknown, __: unknown, id: string) => ids.push(id) && failure && Promise.reject(failure);
      await sendForm(form(), { onConflict, send }, { toast, render });
      return form().querySelector('.form-error')?.textContent;
    };
    await attempt('one', unanswered('unknown'));
    await attempt('one', unanswered('unknown'));
    // The changed text is held back until a redraw succeeds. The first one fails, the second
    // succeeds but asks the person to look first, and the third attempt is sent.
    render.mockResolvedValueOnce(false);
    expect(await attempt('two')).toContain('could not be read');
    expect(await attempt('two')).toBe(lookFirstMessage);
    expect([render.mock.calls.length, note().value]).toEqual([2, 'two']);
    expect(await attempt('two')).toBe('');
    // Ids are compared by where each first occurs: the repeated "one" keeps its id, and "two" gets
    // a new one. Three entries also show that the two held attempts never reached `send`.
    expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2]);
  },
);

test('a page that only creates leads to where a try without an answer would be, and keeps what is typed', async () => {
  const attempt = async (text: string, listedIn?: ListedIn) => {
    await userEvent.fill(note(), text);
    const send = () => Promise.reject(unanswered('unknown'));
    await sendForm(form(), { onConflict: 'kept', send, ...(listedIn && { listedIn }) }, { toast });
    return form().querySelector('.form-error');
  };
  await attempt('one', ['All shows', '#/work/shows']);
  const line = await attempt('two', ['All shows', '#/work/shows']);
  expect(line?.textContent).toMatch(/may have been saved\. Check All shows before you send again\.$/);
  const link = line?.querySelector('a');
  expect([link?.getAttribute('href'), link?.target, note().value]).toEqual(['#/work/shows', '_blank', 'two']);
});

test('a button that has come to do something else is no correction of its try without an answer', async () => {
  const ids: string[] = [];
  const press = async (status: string, revision: number) => {
    const fields = html`<input type="hidden" name="status" value="${status}"><input type="hidden" name="revision" value="${revision}">`;
    fill(page, html`<form data-key="progress">${fields}<button>Go on</button></form>`);
    const send = (_: unknown, __: unknown, id: string) => ids.push(id) && Promise.reject(unanswered('unknown'));
    await sendForm(form(), { onConflict: 'kept', send }, { toast });
  };
  await press('running', 1);
  // The form consists of hidden fields and a button, so its revision is left out of the comparison
  // and the id stays. Another status is another wish: it is sent at once, with a new id.
  await press('running', 2);
  await press('done', 2);
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2]);
});

test('an old refusal goes with the next attempt, also one that the browser holds back, and not sooner', async () => {
  const sent = send();
  answers[0]?.reject(apiError('Choose another name.', 400));
  await sent;
  const line = form().querySelector('.form-error');
  note().required = true;
  // Fires `invalid` without a click, so the old message has to stay.
  form().checkValidity();
  expect(line?.textContent).toBe('Choose another name.');
  // Enter clicks the submit button, which clears the message. The required field is empty, so the
  // browser sends no `submit` event and the number of answers stays at 1.
  await userEvent.type(note(), '{Enter}');
  expect([line?.textContent, answers.length]).toEqual(['', 1]);
});

test('the other forms of a record wait until it is drawn at its new revision', async () => {
  // Names one record in the three ways that the sender recognises: a field `id`, `data-id` and
  // `data-record`.
  const record = (id: string) =>
    html`<form data-key="${id} edit"><input type="hidden" name="id" value="${id}"><input type="hidden" name="revision" value="1"><button>Save</button></form>
      <form data-id="${id}" data-revision="1"><button>Apply</button></form>
      <form data-record="${id}" data-revision="1"><button>Reset</button></form>`;
  fill(page, html`${record('a')}${record('b')}`);
  const held = () => [...page.querySelectorAll('button')].map(({ disabled }) => disabled);
  const drawn = Promise.withResolvers<void>();
  row.saved.mockReturnValueOnce(drawn.promise);
  const sent = send();
  answers[0]?.resolve('ok');
  await expect.poll(() => row.saved.mock.calls.length).toBe(1);
  // The answer has come, but `saved` has not finished its redraw, so all three forms of record a
  // are held, while those of b stay free.
  expect(held()).toEqual([true, true, true, false, false, false]);
  drawn.resolve();
  await sent;
  expect(held()).not.toContain(true);
});
