/*
 * Importing the module is enough to put its listeners on `document`, where they serve every body
 * that a test writes. The tests send paste and `beforeinput` events by script, or type and click
 * like a person. They then compare the field's value and the message beside it. Some messages come
 * from a timer, so those checks wait.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import './pasting.ts';

/**
 * A case without `says` expects no message at all. In "−$50.00", the long dash becomes "-", the
 * currency sign is skipped and "50.00" is kept. "Marrow" has 6 characters for a `maxlength` of 4,
 * so 2 are lost. "a\r\nb\r\n" has 6 as well, but only 4 once each line break is one character, so
 * it fits without a message.
 */
const cases = [
  { field: '<input type="number">', pasted: '−7', value: '-7' },
  { field: '<input type="number">', pasted: '$1,200', value: '1200' },
  { field: '<input type="number">', pasted: '+7', value: '7' },
  { field: '<input type="number">', pasted: '$.50', value: '.50' },
  { field: '<input type="number">', pasted: '...500', value: '500' },
  { field: '<input type="number">', pasted: '−$50.00', value: '-50.00' },
  {
    field: '<input type="number">',
    pasted: '12 people',
    value: '12',
    says: 'Only a number fits: words and units are left out.',
  },
  { field: '<input type="number">', pasted: '12\t15', value: '', says: 'Enter one number, like 12 or -7.' },
  { field: '<input type="number">', pasted: '40–60', value: '', says: 'Enter one number, like 12 or -7.' },
  { field: '<input type="url">', pasted: 'https://nightfold.example\u200B\n', value: 'https://nightfold.example' },
  { field: '<input type="email">', pasted: 'ana@nightfold.example\u00A0', value: 'ana@nightfold.example' },
  {
    field: '<input>',
    pasted: 'Ana\r\nBo',
    value: 'Ana, Bo',
    says: 'This field takes one line: 2 were joined with commas.',
  },
  { field: '<input>', pasted: ' \nAna\n ', value: 'Ana' },
  {
    field: '<input maxlength="4">',
    pasted: 'Marrow',
    value: 'Marr',
    says: 'Only 4 characters fit: the last 2 were left out.',
  },
  { field: '<input maxlength="3" value="USD" readonly>', pasted: 'EUR', value: 'USD' },
  { field: '<textarea maxlength="4"></textarea>', pasted: 'a\r\nb\r\n', value: 'a\nb\n' },
  { field: '<textarea></textarea>', pasted: 'https://a.example\u200B\nb', value: 'https://a.example\nb' },
];

test.each(cases)('$field takes "$pasted" as "$value"', async ({ field: markup, pasted, value, says }) => {
  document.body.innerHTML = `<form>${markup}</form>`;
  const field = document.querySelector('input, textarea') as HTMLInputElement;
  field.focus();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', pasted);
  // It has to be cancelable: `insert` cancels it when it writes a changed text itself.
  // `dispatchEvent` then returns false, and the test must not insert the original too.
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  // Browsers do not insert the text of such an event.
  if (field.dispatchEvent(paste)) document.execCommand('insertText', false, pasted);
  expect(field.value).toBe(value);
  // The message comes shortly after the text.
  await new Promise((done) => setTimeout(done, 150));
  // Without an error element this is undefined, the same as a missing `says`.
  expect(document.querySelector('.kx-field-error')?.textContent).toBe(says);
});

test('text that a phone’s keyboard inserts from its own clipboard is treated in the same way', async () => {
  document.body.innerHTML = '<form><input type="number"><textarea maxlength="4"></textarea></form>';
  const [number, area] = document.querySelectorAll<HTMLInputElement>('input, textarea');
  // Sends the whole text as one event. More than one character at once is treated as a paste,
  // while single characters take the way of typed keys.
  const type = (field: HTMLInputElement | undefined, data: string) => {
    field?.focus();
    const event = new InputEvent('beforeinput', { inputType: 'insertText', data, bubbles: true, cancelable: true });
    if (field?.dispatchEvent(event)) document.execCommand('insertText', false, data);
  };
  type(number, '−7');
  type(area, 'Marrow');
  // "−7" is replaced by the handler. "Marrow" is left to the browser, which cuts it at the
  // `maxlength`.
  expect([number?.value, area?.value]).toEqual(['-7', 'Marr']);
  await expect
    .poll(() => document.querySelector('.kx-field-error')?.textContent)
    .toBe('Only 4 characters fit: the last 2 were left out.');
});

test('a full field says that it takes no more', async () => {
  document.body.innerHTML = '<form><input maxlength="3" value="USD" readonly><input maxlength="4"></form>';
  // The first field is full too, but read-only, so typing there must not bring the message.
  const [fixed, field] = document.querySelectorAll('input');
  fixed?.focus();
  await userEvent.keyboard('EUR');
  field?.focus();
  // The check runs before a character is inserted: at the last "r" the field holds 3 of 4, so
  // nothing is said yet.
  await userEvent.keyboard('Marr');
  expect(document.querySelector('.kx-field-error')).toBeNull();
  await userEvent.keyboard('ow');
  expect([field?.value, document.querySelector('.kx-field-error')?.textContent]).toEqual([
    'Marr',
    'Only 4 characters fit.',
  ]);
  // The reset empties the field, so its message has to go with the text.
  field?.form?.reset();
  expect(document.querySelector('.kx-field-error')).toBeNull();
});

test('a number typed into a clicked field takes the place of the preset one', async () => {
  document.body.innerHTML = '<label><span>People</span> <input type="number" value="1"></label>';
  const field = document.querySelector('input') as HTMLInputElement;
  // A click on the label's text makes the browser click the field as well, and that second click
  // selects the digit.
  for (const pressed of [document.querySelector('span') as Element, field]) {
    // The digit is selected only if the field did not have the focus before the press.
    field.blur();
    field.value = '1';
    await userEvent.click(pressed);
    await userEvent.keyboard('4');
    expect(field.value).toBe('4');
  }
  // The field still has the focus, so this click only places the cursor. The 2 may land on either
  // side of the 4, hence the check of the length alone.
  await userEvent.click(field);
  await userEvent.keyboard('2');
  expect(field.value).toHaveLength(2);
  field.blur();
  // Three digits are not selected by a click: deleting the 5 and typing 6 gives 126, not 6.
  field.value = '125';
  await userEvent.click(field);
  await userEvent.keyboard('{End}{Backspace}6');
  expect(field.value).toBe('126');
});

// In "2 or 3", the ignored " or " is remembered until the 3 comes. Two dashes are then inserted
// before it, and the field refuses the whole. In "1 200", the blank alone counts as grouping, so
// the digits join. In "about 12 of us", the field is still empty at the first digit, so the words
// before it do not matter.
test.each([
  ['2 or 3', ''],
  ['3 men 2 women', ''],
  ['3 here', '3'],
  ['1/2', ''],
  ['$1,200', '1200'],
  ['1 200', '1200'],
  ['about 12 of us', '12'],
])('"%s" is typed as "%s": two numbers never become one', async (typed, value) => {
  document.body.innerHTML = '<input type="number">';
  const field = document.querySelector('input') as HTMLInputElement;
  field.focus();
  for (const key of typed) {
    await userEvent.keyboard(key);
    // Nobody types faster than the browser reports a moved cursor.
    await new Promise((done) => setTimeout(done, 30));
  }
  // A refused text also reads as an empty value; `badInput` tells it from a field with nothing in
  // it.
  expect([field.value, field.validity.badInput]).toEqual([value, !value]);
  // Only letters bring the message. "1/2" is refused without one.
  expect(document.querySelector('.kx-field-error') !== null).toBe(/[a-z]/.test(typed));
});

test('a unit in one field does not change the number in the next one', async () => {
  // The preset 1 matters: in an empty field, a digit is accepted whatever was ignored before it.
  // Here a remembered "h" would put dashes before the 8.
  document.body.innerHTML = '<input type="number"><input type="number" value="1">';
  const [first, second] = document.querySelectorAll('input');
  first?.focus();
  await userEvent.keyboard('5h{Tab}8');
  expect([first?.value, second?.value]).toEqual(['5', '8']);
});
