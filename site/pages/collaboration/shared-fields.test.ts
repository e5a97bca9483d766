/*
 * Runs the shared fields against a real form in the document, with a control for each way of
 * converting values. Values are written and read back, then a formatted field is changed while it
 * has focus, to check the caret, the typing state and the labels.
 */
import { expect, test } from 'vitest';
import { choiceField, input, select } from '../../kit/forms/form-controls.ts';
import { formattedField } from '../../kit/forms/rich-text-editor.ts';
import { hasTyping, watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import { sharedFields } from './shared-fields.ts';

const open = () => {
  watchTyping();
  fill(
    document.body,
    html`<form>
      <input type="hidden" name="guide"><input type="hidden" name="tourDates">
      <input type="datetime-local" name="featureStart"><input type="range" name="bannerX">
      ${choiceField(
        'genres',
        'Band genres',
        ['Doom', 'Surf'].map((value) => ({ value, label: value })),
      )}
      ${select('accent', 'Color', [['white', 'White']])}
      ${input('bookingNotes', 'Booking notes / optional')}
      ${formattedField('bio', 'About the band', 'Two songs')}
    </form>`,
  );
  const form = document.forms[0] as HTMLFormElement;
  return { form, ...sharedFields(form) };
};

// The third column differs from the second where a value is put into shape: a list is no guide, so
// it becomes `{}`, and a range gives the number 0, not text. A genre without a checkbox and a
// color without an option must survive, or this editor would drop another member's choice.
test.each([
  ['guide', [], {}],
  ['guide', { age: { state: 'yes' } }, { age: { state: 'yes' } }],
  ['tourDates', undefined, []],
  ['featureStart', '2027-05-01T19:30:00.000Z', '2027-05-01T19:30:00.000Z'],
  ['featureStart', 'soon', ''],
  ['bannerX', 0, 0],
  ['genres', ['Surf', 'Not offered here'], ['Surf', 'Not offered here']],
  ['accent', 'acid', 'acid'],
])('%s takes %j and says %j', (field, value, said) => {
  const { read, write } = open();
  write(field, value);
  expect(read(field)).toEqual(said);
});

test('another editor’s words leave the caret where it was, and are nothing to ask about on leaving', () => {
  const { form, write, labelOf, shownAs } = open();
  const box = form.querySelector('[data-rich-editor]') as HTMLElement;
  box.focus();
  // Offset 3 is just after "Two", which both texts share, so the caret should not move when "long"
  // is inserted behind it.
  getSelection()?.collapse(document.createTreeWalker(box, NodeFilter.SHOW_TEXT).nextNode(), 3);
  write('bio', 'Two long songs');
  expect([box.textContent, getSelection()?.anchorOffset, hasTyping(form)]).toEqual(['Two long songs', 3, false]);
  // The form has no `photo` control, so that label comes from the fixed list.
  expect(['bio', 'genres', 'accent', 'photo', 'bookingNotes'].map((field) => labelOf(field))).toEqual([
    'About',
    'Band genres',
    'Color',
    'Profile photo',
    'Booking notes',
  ]);
  expect([shownAs('accent', 'white', ['']), shownAs('bio', 'white', [''])]).toEqual(['White', 'white']);
});
