/*
 * Presses Enter in drawn forms and counts how often they are sent. `drawn` puts a form on the page
 * and sets the shared count back to zero, then `press` focuses a field by name, types Enter and
 * returns whatever has the focus afterwards. A listener on the document counts the submits and
 * cancels them, because a real one would leave the test page.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html, type Markup } from '../markup.ts';
import './enter-key.ts';
import { area, box, input, selectField, sentByButton, sentByEnter } from './form-controls.ts';
import { formattedField } from './rich-text-editor.ts';

let sent = 0;
document.addEventListener('submit', (event) => {
  event.preventDefault();
  sent++;
});

const drawn = (form: Markup): HTMLFormElement => {
  fill(document.body, form);
  sent = 0;
  return document.querySelector('form') as HTMLFormElement;
};

const press = async (form: HTMLFormElement, name: string) => {
  (form.elements.namedItem(name) as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  return document.activeElement;
};

test('Enter leads from text to text, and only the button sends', async () => {
  const states = ['Limited', 'None'].map((state) => [state, state] as const);
  const fields = [
    [input('name', 'Name'), formattedField('about', 'About')],
    [input('title', 'Title'), selectField('state', 'State', states, 'Limited'), area('text', 'Text')],
    [input('last', 'Last'), box('agreed', 'Agreed', 'yes', true)],
  ];
  const form = drawn(html`<form>${fields}<button>Send</button></form>`);
  // The text area of the formatted text is hidden, so its visible box must get the focus.
  expect(await press(form, 'name')).toBe(form.querySelector('[data-rich-editor]'));
  // The list between the two is passed over, since typing on would change its choice.
  expect(await press(form, 'title')).toBe(form.elements.namedItem('text'));
  expect(await press(form, 'last')).toBe(form.lastElementChild);
  // The button has the focus here. The "n" hands it back to `last` before the letter is written,
  // so the blank in "not now" is text and does not press the button.
  await userEvent.keyboard('not now');
  expect([sent, Object.fromEntries(new FormData(form))]).toMatchObject([
    0,
    { last: 'not now', state: 'Limited', agreed: 'yes' },
  ]);
  // Two presses are needed: the first leads to the button, the second presses it.
  await press(form, 'last');
  await userEvent.keyboard('{Enter}');
  expect(sent).toBe(1);
});

/**
 * Two fields in both, so that the forms below are not sent merely for having a single one.
 */
const two = [input('name', 'Name'), input('more', 'More')];
const secret = [input('name', 'Name'), input('more', 'Password', '', 'password')];

test.each([
  ['a single field', html`<form>${input('name', 'Name')}<button>Save</button></form>`, 1],
  [
    'a single field that reaches others',
    html`<form ${sentByButton}>${input('name', 'Name')}<button>Send</button></form>`,
    0,
  ],
  ['a filter', html`<form role="search">${two}<button>Filter</button></form>`, 1],
  ['a private draft', html`<form ${sentByEnter}>${two}<button>Save draft</button></form>`, 1],
  ['signing in', html`<form>${secret}<button>Sign in</button></form>`, 1],
])('Enter in %s', async (_, form, times) => {
  await press(drawn(form), 'name');
  expect(sent).toBe(times);
});
