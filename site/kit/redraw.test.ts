/*
 * Draws markup into one shared `page`, acts on it as a person would, draws a second markup and
 * reads what is left of typing, ticks, focus, folds and choices. The first group and the clock
 * test compare two ways of drawing: `redraw`, which morphs the standing elements, and `drawAnew`,
 * which replaces them and leans on `keepTyping` alone. The other tests cover what belongs to
 * standing elements, such as the caret, or to a mounted picker.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clockControl } from './forms/clock-fields.ts';
import { whileDisabled } from './forms/disabling.ts';
import { mountCrewPickers, searchableSelect } from './forms/searchable-pickers.ts';
import { formSaved, hasTyping, keepTyping, watchTyping } from './forms/typing.ts';
import { fill, html, type Markup, type Value } from './markup.ts';
import { recordList, recordRow } from './parts.ts';
import { redraw } from './redraw.ts';

const page = document.createElement('main');
const find = <Found = HTMLInputElement>(selector: string) => page.querySelector(selector) as Found;
const values = () => [...page.querySelectorAll('input')].map(({ value }) => value);

/**
 * The order matters: `keepTyping` has to read the old fields before `fill` replaces them, and
 * `restore` needs the new ones in place.
 */
const drawAnew = (root: Element, markup: Markup) => {
  const typing = keepTyping(root);
  fill(root, markup);
  typing.restore(root);
};

// `page` outlives each test, so it is emptied here. Appending it again only moves it, and it has
// to be in the document for its fields to take the focus.
beforeEach(() => {
  document.body.append(page);
  page.replaceChildren();
  watchTyping();
});

describe.each([
  ['in place', redraw],
  ['anew', drawAnew],
])('drawn %s', (_, draw) => {
  test('typing stays in a row that is no longer unread', async () => {
    // What changes is the row around the form, not the form itself, so the form must be recognised
    // whatever state its row is in.
    const inbox = (state: 'unread' | false) =>
      recordList([recordRow({ title: 'Offer', state, body: html`<form data-reply><input name="note"></form>` })]);
    draw(page, inbox('unread'));
    await userEvent.fill(find('input'), 'Yes');
    draw(page, inbox(false));
    expect(values()).toEqual(['Yes']);
  });

  test('a confirming tick stands while the facts beside it do', async () => {
    // `seen` stands outside the section, `fee` beside the form, and `revision` on the form. Going
    // from 0 to 5 views keeps the tick, while a fee of 40 instead of 60, or revision 2 instead of
    // 1, clears it: people confirmed other facts.
    const quote = (fee: number, revision: Value, seen = 0) =>
      html`<p>${seen} have seen this</p><section><p>Fee ${fee}</p>
        <form data-quote data-revision="${revision}"><input type="checkbox" name="confirm"></form></section>`;
    const isTickedAfter = async (before: Markup, after: Markup) => {
      page.replaceChildren();
      draw(page, before);
      await userEvent.click(find('input'));
      draw(page, after);
      return find('input').checked;
    };
    expect(await isTickedAfter(quote(60, 1), quote(60, 1, 5))).toBe(true);
    expect(await isTickedAfter(quote(60, 1), quote(40, 1))).toBe(false);
    expect(await isTickedAfter(quote(60, 1), quote(60, 2))).toBe(false);
  });

  // The fields share the name `note`, so only the `data-id` of the row tells them apart, either
  // inside one form or around several. Matched by position, the text of `headliner` would end up
  // in `opener`, which is now first.
  test.each([
    [
      'rows in a form',
      (ids: string[]) =>
        html`<form id="bill">${ids.map((id) => html`<div data-id="${id}"><input name="note"></div>`)}</form>`,
    ],
    [
      'forms in rows',
      (ids: string[]) =>
        html`<ul>${ids.map((id) => html`<li data-id="${id}"><form data-note><input name="note"></form></li>`)}</ul>`,
    ],
  ])('typing stays with its row when one is added above: %s', async (_, bill) => {
    draw(page, bill(['headliner']));
    await userEvent.fill(find('input'), 'Needs a riser');
    draw(page, bill(['opener', 'headliner']));
    expect(values()).toEqual(['', 'Needs a riser']);
  });

  // The first form is told by `data-offer` although its `data-state` changes; the second has a
  // `data-key`, so its other attributes may change freely.
  test.each([
    ['its state', (state: string) => html`data-offer="7" data-state="${state}"`],
    ['anything but its key', (state: string) => html`data-key="offer-7" data-phase="${state}"`],
  ])('typing stays when a form changes %s', async (_, marks) => {
    draw(page, html`<form ${marks('draft')}><input name="fee"></form>`);
    await userEvent.fill(find('input'), '200');
    draw(page, html`<form ${marks('sent')}><input name="fee"></form>`);
    expect(values()).toEqual(['200']);
  });
});

/**
 * `before` pushes the fold down, so that a match by position would fail. The title and state come
 * from the record, whereas the reply is always drawn empty.
 */
const desk = (title: string, state: string, before: Markup = html``) =>
  html`${before}<details><summary>Notes</summary><form data-case="1"><label for="reply">Reply</label><textarea id="reply" name="reply"></textarea><input name="title" value="${title}">
    <select name="state">${['new', 'waiting', 'closed'].map((name) => html`<option ${name === state && html`selected`}>${name}</option>`)}</select><button>Send</button></form></details>`;

test('focus, caret, folds and typing stay; what was not touched shows the newest record', async () => {
  redraw(page, desk('Lost coat', 'new'));
  await userEvent.click(find('summary'));
  const reply = find<HTMLTextAreaElement>('textarea');
  await userEvent.fill(reply, 'We have it');
  reply.setSelectionRange(2, 2);
  redraw(page, desk('Found coat', 'waiting', html`<details><summary>History</summary></details>`));
  // This compares the element itself, so a new textarea with the same text would fail. Its `id`
  // must be `reply` again, as the redraw replaces ids while it morphs.
  expect([document.activeElement, reply.id, reply.value, reply.selectionStart]).toEqual([
    reply,
    'reply',
    'We have it',
    2,
  ]);
  expect([...page.querySelectorAll('details')].map(({ open }) => open)).toEqual([false, true]);
  expect([find('input').value, find('select').value]).toEqual(['Found coat', 'waiting']);

  await userEvent.fill(find('input'), 'My coat');
  await userEvent.selectOptions(find('select'), 'closed');
  redraw(page, desk('Their coat', 'waiting'));
  expect([find('input').value, find('select').value]).toEqual(['My coat', 'closed']);
  // The typed title wins over the record, and a note tells what the record says now. Drawing the
  // same record once more must not add a second note.
  expect(find<Element>('.kx-field-note').textContent).toContain('Their coat');
  redraw(page, desk('Their coat', 'waiting', html`<p>Other news</p>`));
  expect([...page.querySelectorAll('.kx-field-note')].map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('Their coat'),
  ]);

  // After saving, the typing no longer holds against the record: the next draw empties the reply
  // and takes the note away.
  formSaved(find('form'));
  redraw(page, desk('My coat', 'closed'));
  expect(find('.kx-field-note')).toBeNull();
  expect([reply.value, hasTyping(find('form'))]).toEqual(['', false]);
});

// The article is moved into a fold that is still empty. Updates of `open` are otherwise refused,
// to keep folds as people left them, so the redraw sets it while the fold has no children.
test('a new fold around rows that were there before opens as its markup says', () => {
  const rows = html`<article data-id="low-tide">Low Tide</article>`;
  redraw(page, rows);
  redraw(page, html`<details open><summary>December</summary>${rows}</details>`);
  expect(find<HTMLDetailsElement>('details').open).toBe(true);
});

// The new markup has no `disabled`, so a plain morph would release the button in the middle of the
// write.
test('a button stays held while its write runs', async () => {
  redraw(page, desk('Lost coat', 'new'));
  await whileDisabled([find('button')], async () => {
    redraw(page, desk('Lost coat', 'waiting'));
    expect(find('button').disabled).toBe(true);
  });
  expect(find('button').disabled).toBe(false);
});

test('whoever pressed a held button goes on at its new copy, or in its fold where it is gone', async () => {
  const row = html`<details open><summary>Views</summary><p><button type="button" data-id="mine">Pin</button></p></details>`;
  redraw(page, row);
  const button = find<HTMLButtonElement>('button');
  // The copy is made before the hold, so it is not disabled itself. `blur` ensures that the focus
  // is gone and has to be given back; once the copy is removed too, it goes to the summary of the
  // fold.
  const copy = button.cloneNode(true) as HTMLButtonElement;
  button.focus();
  await whileDisabled([button], async () => {
    button.blur();
    button.replaceWith(copy);
  });
  expect(document.activeElement).toBe(copy);
  await whileDisabled([copy], async () => copy.remove());
  expect(document.activeElement).toBe(find('summary'));
});

test('a part that somebody was led to keeps the focus when it is drawn again', () => {
  redraw(page, html`<p>First</p>`);
  const led = find('p');
  // The `tabindex` is set by hand and missing from the new markup. Removing it would cost the
  // paragraph its focus.
  led.tabIndex = -1;
  led.focus();
  redraw(page, html`<p>Second</p>`);
  expect([led.textContent, led.getAttribute('tabindex')]).toEqual(['Second', '-1']);
});

test.each([
  ['redrawn in place', redraw],
  ['drawn anew', drawAnew],
])('a time that is being typed stays in its own field when the one before it is gone, %s', (_, draw) => {
  const times = (...names: string[]) => html`<form data-key="hours">${names.map((name) => clockControl(name))}</form>`;
  redraw(page, times('call', 'doors', 'start'));
  const doors = find<HTMLInputElement>('[data-clock-input="doors"]');
  // Setting `value` from a script sends no event, so the bubbling `input` is sent by hand to make
  // this count as typing.
  doors.value = '7:15 PM';
  doors.dispatchEvent(new Event('input', { bubbles: true }));
  // `doors` moves from second to first place. Matched by position, its time would land in `start`.
  draw(page, times('doors', 'start'));
  const said = ['doors', 'start'].map((name) => find<HTMLInputElement>(`[data-clock-input="${name}"]`).value);
  expect(said).toEqual(['7:15 PM', '']);
});

describe('a list that is searched', () => {
  // The number of names is drawn into the form too, so its content differs whenever a band is
  // added.
  const bands = (names: string[], chosen?: string) =>
    html`<form data-key="bill">${names.length}${searchableSelect(
      'band',
      'Band',
      names.map((name) => [name, name]),
      { value: chosen ?? '' },
    )}</form>`;
  const draw = (names: string[], chosen?: string) => {
    redraw(page, bands(names, chosen));
    mountCrewPickers(page);
  };

  test('shows the choice that it holds, and is searched as before', async () => {
    draw(['Marrow', 'Owl Tax'], 'Marrow');
    draw(['Marrow', 'Owl Tax', 'Velvet Hinge'], 'Marrow');
    expect(find('[data-crew-query]').value).toBe('Marrow');
    await userEvent.click(find('[data-crew-query]'));
    // `vel` fits only the band that the second draw added, so the mounted list must search the new
    // options as well.
    await userEvent.keyboard('vel{Enter}');
    expect([find('[data-crew-query]').value, find('select').value]).toEqual(['Velvet Hinge', 'Velvet Hinge']);
    formSaved(find('form'));
    draw(['Marrow', 'Owl Tax']);
    expect([find('[data-crew-query]').value, find('select').value]).toEqual(['', '']);
  });

  test('keeps what is being typed', async () => {
    draw(['Marrow', 'Owl Tax']);
    await userEvent.click(find('[data-crew-query]'));
    // Nothing fits `hin` until the redraw brings Velvet Hinge; Enter then chooses it without any
    // further typing.
    await userEvent.keyboard('hin');
    draw(['Marrow', 'Owl Tax', 'Velvet Hinge']);
    expect(find('[data-crew-query]').value).toBe('hin');
    await userEvent.keyboard('{Enter}');
    expect(find('select').value).toBe('Velvet Hinge');
  });
});
