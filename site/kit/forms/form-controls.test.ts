import { beforeAll, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { built, fill, html, type Markup } from '../markup.ts';
import { dialogFrame } from '../parts.ts';
import { clearInvalid, reportInvalid } from './field-messages.ts';
import {
  area,
  checkVisible,
  choiceField,
  flipFirstChoice,
  input,
  refreshChoicePicker,
  select,
} from './form-controls.ts';
import { bindMoneyControls, formatMoney } from './money.ts';
import { mountPasswordControls, passwordField } from './password-field.ts';
import { filterNativeSelect } from './select-search.ts';

/**
 * The same element serves all tests, so listeners added to it outlive the test that adds them.
 */
const form = document.createElement('form');
form.id = 'settings-form';
const draw = (markup: Markup) => fill(form, markup);
/**
 * The cast hides a null, so a hook that matches nothing fails where its result is used.
 */
const find = <Kind extends HTMLElement = HTMLInputElement>(hook: string) => form.querySelector(hook) as Kind;
/**
 * What would be sent under a name. Unticked boxes are left out, so nothing chosen gives an empty
 * list.
 */
const values = (name: string) => new FormData(form).getAll(name);

beforeAll(() => {
  bindMoneyControls();
  mountPasswordControls();
  // `invalid` does not bubble, so the form hears of its fields' events only in the capture phase.
  form.addEventListener(
    'invalid',
    (event) => {
      // Keeps the browser's own message bubble away, so that it cannot compete with the messages
      // below the fields.
      event.preventDefault();
      reportInvalid(form);
    },
    true,
  );
  form.addEventListener('input', (event) => clearInvalid(event.target as HTMLElement));
  form.addEventListener('submit', (event) => event.preventDefault());
});
beforeEach(() => document.body.append(form));

test('fields hold what they are given, line breaks and quotes included', () => {
  draw(
    html`${input('title', 'Title', '"A" & <b>')}${area('bio', 'Bio', '\n\nhi')}${select(
      'genre',
      'Genre',
      [
        ['2', 'Two'],
        ['3', 'Three'],
      ],
      3,
    )}`,
  );
  // The HTML parser drops a line break directly after `<textarea>`, so a text that begins with two
  // would lose one if the markup did not provide for it. The number 3 has to select the option
  // "3".
  expect([values('title'), values('bio'), values('genre')]).toEqual([['"A" & <b>'], ['\n\nhi'], ['3']]);
});

test('an address is refused with words after it, and not for the blank that a keyboard adds', async () => {
  draw(input('link', 'Link', '', 'url'));
  // A field of type `url` strips blanks at the ends of its value, so the one typed last does no
  // harm. Once words follow, the blank is inside the value and the address is refused.
  await userEvent.type(find('input'), 'https://a.example/b ');
  expect(form.reportValidity()).toBe(true);
  await userEvent.type(find('input'), 'the gallery');
  expect(form.reportValidity()).toBe(false);
  await expect.poll(() => form.textContent).toContain('Enter one address');
});

test('only long lists of venues and shows are searched', () => {
  const items = Array.from({ length: 9 }, (_, index) => [`${index}`, `Item ${index}`] as const);
  const isSearched = (name: string, count: number) =>
    Boolean(built(select(name, 'List', items.slice(0, count))).querySelector('[data-crew-picker]'));
  // The name and the length both count: nine venues are searched, eight shows are not, and neither
  // are nine genres.
  expect([isSearched('venueId', 9), isSearched('eventId', 8), isSearched('genre', 9)]).toEqual([true, false, false]);
});

/* ---- Money ---- */

test.each<[string | undefined, string]>([
  ...['12', '12.', '$12', ' 12.0 '].map((text) => [text, '$12.00'] as [string, string]),
  ['9999999.99', '$9999999.99'],
  ...['12345678', '1.234', '1,200', '.50', '-5', '12 dollars', '', undefined].map(
    (text) => [text, ''] as [string | undefined, string],
  ),
])('%s is the amount “%s”', (text, amount) => expect(formatMoney(text)).toBe(amount));

test('an amount is tidy when it is left and bare while it is edited', async () => {
  draw(html`<input data-money name="price" value="$12.50"><button>Save</button>`);
  await userEvent.click(find('input'));
  // The focus alone removes the dollar sign.
  expect(find('input').value).toBe('12.50');
  await userEvent.fill(find('input'), '7 or so');
  expect(find('input').validationMessage).toBe('Enter a dollar amount with up to two decimal places.');
  await userEvent.fill(find('input'), '7');
  // Leaving the field formats 7 as $7.00, and the message from "7 or so" must no longer hold up
  // the form.
  await userEvent.tab();
  expect([find('input').value, form.checkValidity()]).toEqual(['$7.00', true]);
});

/* ---- Many choices ---- */

test('searches, filters and checks only what is shown', async () => {
  const items = ['Harbour Hall', 'Harbour Club', 'Old Hall', 'Annex'].map((label, value) => ({ label, value }));
  draw(choiceField('venues', 'Venues', items, { selected: [3], bulk: true }));
  const picker = find<HTMLDetailsElement>('details');
  const seen = () =>
    [...picker.querySelectorAll('[data-choice-label]:not([hidden])')].map((label) => label.textContent);
  // Values set by code fire no `input` event, so the picker has to be refreshed by hand.
  const search = (text: string, filter = 'all') => {
    find('[data-choice-search]').value = text;
    find('[data-choice-filter]').value = filter;
    refreshChoicePicker(picker);
    return seen();
  };
  picker.open = true;
  // The words match in any order and case. Harbour Club lacks "hall" and Old Hall lacks "har",
  // which leaves one choice for `flipFirstChoice` to tick.
  expect(search('HALL har')).toEqual(['Harbour Hall']);
  flipFirstChoice(picker);
  expect([search('', 'checked'), find('[data-choice-count]').textContent]).toEqual([
    ['Harbour Hall', 'Annex'],
    '2 selected',
  ]);
  // This shows Harbour Hall and Harbour Club. Clearing them must leave Annex, value 3, ticked,
  // because the search hides it.
  search('harbour');
  checkVisible(picker, false);
  expect(values('venues')).toEqual(['3']);
  expect([search('nowhere'), find('[data-choice-empty]').hidden]).toEqual([[], false]);
  let told = 0;
  // With `once` the count cannot pass 1, so it proves that the form was told, not how often.
  form.addEventListener('input', () => told++, { once: true });
  // The chip belongs to Annex, which the search "nowhere" hides from the list. Clicking it still
  // clears the choice, and the focus moves to the search instead of being lost with the chip.
  await userEvent.click(find('.kx-choice-chip'));
  expect([values('venues'), document.activeElement, told]).toEqual([[], find('[data-choice-search]'), 1]);
});

test('a search box narrows a plain list and keeps its choice', () => {
  draw(
    html`<input data-select-search-target="band">${select(
      'band',
      'Band',
      [
        ['', 'None'],
        ['1', 'Low Tide'],
        ['2', 'Rust'],
        ['3', 'Tidal'],
      ],
      '2',
    )}`,
  );
  const narrow = (text: string) => {
    find('input').value = text;
    filterNativeSelect(find('input'));
    // Reads the options that are in the list, so those that do not match must be taken out of it,
    // and put back in their old order later.
    return [...find<HTMLSelectElement>('select').options].map(({ value }) => value);
  };
  // "TID" matches Low Tide and Tidal. The empty option and the chosen Rust stay although they do
  // not match, so nothing is missing here. "low" then drops Tidal.
  expect([narrow('TID'), narrow(''), values('band')]).toEqual([['', '1', '2', '3'], ['', '1', '2', '3'], ['2']]);
  expect(narrow('low')).toEqual(['', '1', '2']);
});

/* ---- Passwords ---- */

test('a password shows only while its eye is held', async () => {
  draw(passwordField('password', 'New password'));
  await userEvent.click(find('input'));
  await userEvent.tab();
  const type = async (keys: string) => {
    await userEvent.keyboard(keys);
    return find('input').type;
  };
  // `{Enter>}` holds the key down and `{/Enter}` lets it go. Space is left held on purpose, for
  // the next step.
  expect([await type('{Enter>}'), await type('{/Enter}'), await type('[Space>]')]).toEqual([
    'text',
    'password',
    'text',
  ]);
  // A button that loses the focus would miss the release of the key, so the blur itself has to
  // hide the password.
  find('button').blur();
  expect([find('input').type, find('button').ariaPressed]).toEqual(['password', 'false']);
});

/* ---- What is wrong with a form ---- */

test.each([
  ['Offer', html`<legend>Offer</legend>`],
  ['Row', ''],
])('the fields of equal rows are listed with the number of their row: “%s”', async (name, legend) => {
  // The inner "Pay" fieldset has no equal beside it, so the search for a row number must climb to
  // the outer one. Without a legend of its own, that one is called "Row" and does not borrow
  // "Pay".
  const row = html`<fieldset>${legend}<fieldset><legend>Pay</legend>${input('pay', 'Amount', '', 'text', html`required`)}</fieldset></fieldset>`;
  draw(html`${row}${row}<button>Send</button>`);
  await userEvent.click(find('button'));
  const listed = () => [...form.querySelectorAll('[data-error-summary] button')].map(({ textContent }) => textContent);
  await expect.poll(listed).toEqual([`${name} 1 · Amount`, `${name} 2 · Amount`]);
});

test('in a dialog the fields to mend are listed below its head', async () => {
  const field = (name: string) => input(name, name, '', 'text', html`required`);
  const frame = dialogFrame({ title: 'Assign', form: true, body: html`${field('show')}${field('person')}` });
  const dialogForm = built(frame).querySelector('form') as HTMLFormElement;
  // Placed beside the shared form, because forms cannot be nested. It must be on the page, as
  // `reportInvalid` passes over a form that is not.
  form.after(dialogForm);
  reportInvalid(dialogForm);
  const first = () => dialogForm.querySelector('.dialog-content')?.firstElementChild?.textContent;
  await expect.poll(first).toContain('Check 2 fields');
  dialogForm.remove();
});

test('one invalid field is described and focused; several are listed', async () => {
  draw(html`${input('name', 'Name', '', 'text', html`required`)}${passwordField('password', 'Password', html`required minlength="12"`)}
    <label><input type="radio" name="kind" required value="a">Fan</label><label><input type="radio" name="kind" value="b">Band</label><button>Save</button>`);
  // The click queues the report in a timeout. A timeout started afterwards ends after it, so the
  // messages are there when this returns.
  const save = async () => {
    await userEvent.click(find('button:not([type])'));
    await new Promise((done) => setTimeout(done));
  };
  await save();
  const summary = find('[data-error-summary]');
  expect(summary.querySelector('strong')?.textContent).toBe('Check 3 fields');
  // The two radio buttons count as one field, named by the label of the first.
  expect([...summary.querySelectorAll('button')].map((button) => button.textContent)).toEqual([
    'Name',
    'Password',
    'Fan',
  ]);
  expect(document.activeElement).toBe(summary);
  await userEvent.click(summary.querySelectorAll('button')[1] as Element);
  expect(document.activeElement).toBe(find('[name=password]'));
  // Typed with real keys, because browsers apply `minlength` only to a value that the person has
  // edited.
  await userEvent.keyboard('short');
  await userEvent.fill(find('[name=name]'), 'Ines');
  // The message hangs on the first radio button, but choosing the second must remove it.
  await userEvent.click(find('[value=b]'));
  expect(form.querySelectorAll('.kx-field-error, [aria-invalid]')).toHaveLength(0);
  await save();
  // "short" has 5 of the 12 characters and is the one field left, so the list stays hidden and the
  // focus goes straight to it.
  expect([summary.hidden, document.activeElement]).toEqual([true, find('[name=password]')]);
  expect(find('.password-input + .kx-field-error').textContent).toBe('Use a password with at least 12 characters.');
});

test('a field that kept the focus while the page went on comes back with its label', async () => {
  draw(html`${input('name', 'Name', '', 'text', html`required`)}<p style="height: 300vh"></p>`);
  find('label').style.display = 'grid';
  find('[name=name]').focus();
  // Scrolls the focused field out of view. Focusing it once more would not bring it back, so the
  // report has to scroll to it, label included.
  scrollTo(0, innerHeight * 2);
  reportInvalid(form);
  await expect.poll(() => find('.kx-field-error')).toBeTruthy();
  expect(find('label').getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});
