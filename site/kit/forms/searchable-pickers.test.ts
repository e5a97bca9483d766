/*
 * Drives the searchable pickers in a real browser, with real clicks and key presses, and checks
 * the text box, the visible results and the select that holds the choice. One form serves all
 * tests: `draw` replaces its contents and mounts the pickers, and the small helpers read the page
 * afresh at each call. Tests of a redraw take the typing with `keepTyping` before the contents are
 * replaced and restore it afterwards. Others change the choices in place or check which messages
 * appear.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html, type Markup } from '../markup.ts';
import { updateInPlace } from '../page/page-position.ts';
import { describeInvalid, goToField } from './field-messages.ts';
import { selectField } from './form-controls.ts';
import { mountCrewPickers, searchableSelect, setPickerOptions } from './searchable-pickers.ts';
import { formSaved, keepTyping, watchTyping } from './typing.ts';

/**
 * Forty people are more than the 16 results shown at once, and numbers such as 9 occur in several
 * names.
 */
const people = Array.from({ length: 40 }, (_, index) => [`p${index}`, `Person ${index}`] as const);
const form = document.createElement('form');
form.id = 'crew';
/**
 * Counts submissions and keeps the page from being left.
 */
const sent = vi.fn((event: Event) => event.preventDefault());
form.addEventListener('submit', sent);

const draw = (field: Markup) => {
  // The button submits by default, so an Enter that the picker doesn't hold back would show up in
  // `sent`.
  fill(form, html`${field}<button>Save</button>`);
  mountCrewPickers(form);
};
const query = () => form.querySelector('[data-crew-query]') as HTMLInputElement;
const list = () => form.querySelector('select') as HTMLSelectElement;
/**
 * Options that are in the page but hidden don't count, so an empty list means closed or without a
 * match.
 */
const results = () =>
  [...form.querySelectorAll<HTMLElement>('[role=option]')]
    .filter((result) => result.checkVisibility())
    .map((result) => result.textContent);
const status = () => (form.querySelector('[role=status]') as HTMLElement).textContent;
const press = (keys: string) => userEvent.keyboard(keys);

beforeEach(() => {
  document.body.append(form);
  watchTyping();
  sent.mockClear();
});

test('finds by typing and chooses with the keyboard', async () => {
  const changes: string[] = [];
  form.addEventListener('change', () => changes.push(list().value));
  draw(searchableSelect('lead', 'Show lead', people, { value: 'p3' }));
  await userEvent.click(query());
  expect([results().length, status(), query().value]).toEqual([16, 'Type to narrow the results.', 'Person 3']);
  // The parts match in any order: “9 Per” finds 9, 19, 29 and 39. Typing drops the earlier choice
  // p3, with a single change event for the whole input.
  await press('9 Per');
  expect([results(), changes]).toEqual([['Person 9', 'Person 19', 'Person 29', 'Person 39'], ['']]);
  // Up wraps from the top to the last match, Down returns to the first, and Down again reaches the
  // second, Person 19. Enter chooses it without sending the form.
  await press('{ArrowUp}{ArrowDown}{ArrowDown}{Enter}');
  expect([list().value, query().value, results(), sent.mock.calls.length]).toEqual(['p19', 'Person 19', [], 0]);
  await userEvent.fill(query(), 'nobody');
  expect([results(), status()]).toEqual([[], 'No matches.']);
});

test('what is always offered stands below what was found', async () => {
  draw(searchableSelect('lead', 'Show lead', [...people, { value: 'text', label: 'Not listed', always: true }]));
  await userEvent.click(query());
  // The 16 results found, plus the one always offered, which the limit doesn't count.
  expect([results().length, results().at(-1)]).toEqual([17, 'Not listed']);
  await userEvent.fill(query(), 'nobody');
  expect(results()).toEqual(['Not listed']);
  await userEvent.fill(query(), 'Person 39');
  expect(results()).toEqual(['Person 39', 'Not listed']);
  // Enter takes the first match, not the entry that is always offered.
  await press('{Enter}');
  expect(list().value).toBe('p39');
});

test('what the server says of a choice is heard at its text box, until another is chosen', async () => {
  draw(searchableSelect('lead', 'Show lead', people, { value: 'p3' }));
  // The message is set on the select, but focus and invalid state must arrive at the text box.
  goToField(describeInvalid(list(), 'They are away.'));
  expect([document.activeElement, query().ariaInvalid]).toEqual([query(), 'true']);
  await userEvent.fill(query(), 'Person 39');
  await press('{Enter}');
  expect(form.querySelector('.kx-field-error')).toBeNull();
});

test('a search without a choice holds up the form, and survives a redraw', async () => {
  const field = searchableSelect('lead', 'Show lead', people, { empty: null });
  draw(field);
  await userEvent.fill(query(), 'Person 1');
  await press('{Tab}');
  // Text that was never turned into a choice makes the field invalid once it is left. Clearing it
  // is enough to make the form valid again, as no choice is required.
  expect(query().validationMessage).toBe('Choose a result from the list.');
  const typing = keepTyping(document.body);
  draw(field);
  typing.restore(document.body);
  expect([query().value, form.checkValidity()]).toEqual(['Person 1', false]);
  await userEvent.clear(query());
  expect(form.checkValidity()).toBe(true);
});

test('a choice survives a redraw', async () => {
  const field = searchableSelect('lead', 'Show lead', people);
  draw(field);
  await userEvent.fill(query(), '16');
  await press('{Enter}');
  formSaved(form);
  await userEvent.fill(query(), '17');
  await press('{Enter}');
  const typing = keepTyping(document.body);
  // The new drawing brings p2, while the user has chosen p17 since the last save; the user's
  // choice must win. Unlike in `draw`, the typing is restored before the pickers are mounted.
  fill(form, searchableSelect('lead', 'Show lead', people, { value: 'p2' }));
  typing.restore(document.body);
  mountCrewPickers(form);
  expect([query().value, list().value, form.checkValidity()]).toEqual(['Person 17', 'p17', true]);
  await userEvent.fill(query(), 'nobody');
  // The note names the value of the latest drawing, not p16, which was saved before it.
  expect(form.querySelector('.kx-field-note')?.textContent).toContain('Saved now: “Person 2”');
});

test('a redraw gives the focus back without opening a list that was closed', async () => {
  const field = searchableSelect('lead', 'Show lead', people, { value: 'p2' });
  draw(field);
  const redraw = () => updateInPlace(document.body, () => draw(field));
  await userEvent.click(query());
  redraw();
  // A list that was open stays open through the redraw; after Escape, only the focus comes back.
  expect(results()).toHaveLength(16);
  await press('{Escape}');
  redraw();
  expect([document.activeElement, results()]).toEqual([query(), []]);
  await press('{ArrowDown}');
  expect(results()).toHaveLength(16);
});

test('a list that keeps its choice searches beside it', async () => {
  const items = [
    ['a', 'Old Tram Depot'],
    ['b', 'Café O’Hara'],
  ] as const;
  draw(searchableSelect('venue', 'Venue', items, { value: 'a', retainSelection: true, toggle: true, empty: null }));
  // Accents, capitals and the apostrophe make no difference to the search, and the select keeps
  // “a” while searching.
  await userEvent.fill(query(), 'cafe ohara');
  expect([results(), list().value]).toEqual([['Café O’Hara'], 'a']);
  await press('{Escape}');
  expect([query().value, results()]).toEqual(['Old Tram Depot', []]);
  // Enter without a match neither chooses anything nor sends the form.
  await press('zzz{Enter}');
  expect([status(), sent.mock.calls.length]).toEqual(['No matches.', 0]);
  await userEvent.click(form.querySelector('[data-crew-toggle]') as Element);
  await userEvent.click(form.querySelector('[data-crew-toggle]') as Element);
  // After the toggle is pressed twice, the second venue can be chosen although “zzz” matched
  // nothing.
  await userEvent.click(form.querySelector('[data-result="1"]') as Element);
  expect([query().value, list().value]).toEqual(['Café O’Hara', 'b']);
});

test('a required list asks for a choice in its text box', async () => {
  draw(
    selectField('venueId', 'Venue', [['', 'Any'], ...people], '', {
      search: true,
      attributes: html`required data-x="1"`,
    }),
  );
  // `required` moves from the select to the text box, while other attributes stay on the select.
  expect([list().required, list().dataset.x, query().required, query().placeholder]).toEqual([
    false,
    '1',
    true,
    'Search venue',
  ]);
  await userEvent.click(query());
  // The blank “Any” entry isn't offered as a result.
  expect(results()[0]).toBe('Person 0');
});

test('new choices from the screen show at once', () => {
  draw(searchableSelect('lead', 'Show lead', people, { value: 'p3' }));
  setPickerOptions(list(), [['x', 'Xenia']], 'x');
  expect(query().value).toBe('Xenia');
  // The wanted choice “x” is not among the new entries, so the picker falls back to the empty one,
  // labelled with the last argument, and says which choice was lost.
  setPickerOptions(list(), [['y', 'Yves']], 'x', 'No qualified staff');
  expect([query().value, list().value, list().options[0]?.label]).toEqual(['', '', 'No qualified staff']);
  expect(form.querySelector('.kx-field-error')?.textContent).toBe('“Xenia” was removed when the list changed.');
});
