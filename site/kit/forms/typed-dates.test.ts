/*
 * Types dates key by key in a real browser and checks the value left in the field. Importing the
 * module installs its listeners on the document, which gather digits and separators and correct
 * the field on Tab, Enter, loss of focus or a real click. The expected dates need a browser that
 * puts the month first.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import './typed-dates.ts';

// Without a typed year, the shown one is put in: "1/9" becomes 1, 9, 2026. A short "27" is padded
// to 2027. After three Tabs, "10.30" lands past the year and must change nothing.
test.each([
  ['1/9/2027', '2027-01-09'],
  ['1/9/27', '2027-01-09'],
  ['1/9', '2026-01-09'],
  ['1/14', '2026-01-14'],
  ['1/11', '2026-01-11'],
  ['1/10{Tab}', '2026-01-10'],
  ['1/9/2027{Shift>}{Tab}{/Shift}', '2027-01-09'],
  ['01/09/2027{Tab}10.30', '2027-01-09'],
  ['{Tab}{Tab}{Tab}10.30', '2026-12-31'],
  ['{Tab}{Tab}{Tab}{Tab}{Shift>}{Tab}{/Shift}1/9/2027', '2027-01-09'],
  ['01092027', '2027-01-09'],
  ['{ArrowRight}01/09/2027', '2027-01-09'],
  ['{Tab}1/9/2027', '2027-01-09'],
])('"%s" is the date %s', async (typed, date) => {
  document.body.innerHTML = '<input type="date" value="2026-12-31"><input>';
  const [field, next] = document.querySelectorAll('input');
  await userEvent.tab();
  await userEvent.keyboard(typed);
  next?.focus();
  expect(field?.value).toBe(date);
});

test('a typed date is read before a button that leaves the focus in its field', async () => {
  document.body.innerHTML = '<input type="date" value="2026-12-31"><button type="button">Save</button>';
  const field = document.querySelector('input') as HTMLInputElement;
  const button = document.querySelector('button') as HTMLButtonElement;
  const sent: string[] = [];
  // Keeps the focus in the field, so no `focusout` corrects the date; the capturing click listener
  // must do it before the button's own handler reads the value.
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', () => sent.push(field.value));
  field.focus();
  await userEvent.keyboard('1/14');
  await userEvent.click(button);
  expect(sent).toEqual(['2026-01-14']);
});

test('a script that presses a button does not interrupt the typing of a date', async () => {
  document.body.innerHTML = '<input type="date" value="2026-12-31"><button type="button">Untick</button>';
  const [field, button] = document.querySelectorAll<HTMLInputElement>('input, button');
  // A scripted click is not trusted. If it counted, the gathered text would be emptied after the
  // first part.
  field?.addEventListener('input', () => button?.click());
  field?.focus();
  await userEvent.keyboard('1/9/2027{Tab}');
  expect(field?.value).toBe('2027-01-09');
});

test('a date that is corrected in the field stays as it was corrected', async () => {
  document.body.innerHTML = '<input type="date" value="2026-12-31"><input>';
  const [field, next] = document.querySelectorAll('input');
  field?.focus();
  // An arrow key empties the gathered text, so leaving the field has nothing left to correct.
  await userEvent.keyboard('1/9/2027{ArrowUp}');
  const shown = field?.value;
  next?.focus();
  expect(field?.value).toBe(shown);
});

test('a date that was deleted part by part is told as deleted', async () => {
  document.body.innerHTML = '<input type="date" value="2026-12-31">';
  const field = document.querySelector('input') as HTMLInputElement;
  const told: boolean[] = [];
  field.addEventListener('input', () => told.push(field.validity.badInput));
  field.focus();
  await userEvent.keyboard('{Backspace}{ArrowRight}{Backspace}{ArrowRight}{Backspace}');
  expect(field.value).toBe('');
  // The first deletion reports a half-empty date; the last is told by the `keyup` listener.
  expect(told).toEqual([true, false]);
});
