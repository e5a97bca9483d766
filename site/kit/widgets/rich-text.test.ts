/*
 * Checks the stored notation of formatted text in both directions: richText and plainText read it,
 * and editorText writes it from the markup of an editing box. The later tests drive the whole
 * field inside one form, where people type in the box and the textarea holds the stored text that
 * the expectations read. The form stays for the whole run and only its contents are replaced, so a
 * listener added to it would outlast its test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { formattedField } from '../forms/rich-text-editor.ts';
import { editorText } from '../forms/rich-text-writer.ts';
import { keepTyping, watchTyping } from '../forms/typing.ts';
import { fill, html } from '../markup.ts';
import { updateInPlace } from '../page/page-position.ts';
import { plainText, richText, textLink } from './rich-text.ts';
import '../../look/fields.css';

const page = document.createElement('form');
page.id = 'profile-form';
document.body.append(page);
afterEach(() => page.replaceChildren());

const draw = (value: string) => fill(page, formattedField('bio', 'Bio', value, html`maxlength="60"`));
const box = () => page.querySelector('[data-rich-editor]') as HTMLElement;
const stored = () => page.querySelector('textarea') as HTMLTextAreaElement;
const press = (name: string) => userEvent.click(page.querySelector(`[data-format="${name}"]`) as Element);
/**
 * Results are compared as strings, so the order of these attributes matters.
 */
const link = (address: string, words: string) =>
  `<a href="${address}" target="_blank" rel="noopener noreferrer nofollow ugc">${words}</a>`;

test.each([
  ['**Doors** at *7*, ***free***', '<strong>Doors</strong> at <em>7</em>, <strong><em>free</em></strong>'],
  ['two ** left open', 'two ** left open'],
  ['*a** b*', '<em>a** b</em>'],
  ['\\*not\\* <b>this</b> \\n', '*not* &lt;b&gt;this&lt;/b&gt; \\n'],
  ['[a\\[b](https://Site.example)', link('https://site.example/', 'a[b')],
  ['[a[b](https://site.example)', `[a${link('https://site.example/', 'b')}`],
  ['[map](https://site.example/a(b)c)!', `${link('https://site.example/a(b)c', 'map')}!`],
  ['[x](http://site.example)', '[x](http://site.example)'],
  ['[x](https://me@site.example)', '[x](https://me@site.example)'],
  ['**a *b***', '<strong>a *b</strong>*'],
])('reads %s', (text, drawn) => expect(richText(text).toString()).toBe(drawn));

test('an excerpt holds the words alone', () => {
  expect(plainText('**Doors** at 7, [map](https://site.example) \\*')).toBe('Doors at 7, map *');
  expect(plainText(null)).toBe('');
});

// A space in the host, a script address, a missing scheme and a quote in the path each give an
// empty string.
test.each(['https://a b.example', 'javascript:alert(1)', 'site.example', 'https://a.example/"x'])(
  'no link to %s',
  (to) => expect(textLink(to)).toBe(''),
);

/** The formatting of a box in one fixed notation, so that two boxes can be compared. */
const looks = (markup: string) => {
  // The holder is never put on the page, and scripts set through innerHTML do not run.
  const holder = document.createElement('div');
  holder.innerHTML = markup;
  return editorText(holder);
};

// The stored text must draw the expected markup, and that markup must give the same text again, so
// that saving twice changes nothing. A ")" in an address is stored as "%29", since a bare one
// could end the link early.
test.each([
  ['<b>a<i>b</i></b>', '<strong>a</strong><strong><em>b</em></strong>'],
  ['<i>a</i><b>b</b>', '<em>a</em><strong>b</strong>'],
  ['<i>5*</i>*', '<em>5*</em>*'],
  ['a<div><br></div><div>b</div>', 'a\n\nb'],
  ['<div>a</div>b', 'a\nb'],
  ['<b>a<br>b</b>', '<strong>a\nb</strong>'],
  ['<br>', ''],
  ['\\[x](y)', '\\[x](y)'],
  [
    '<b>see <a href="https://a.example/)**">here</a></b>',
    `<strong>see </strong>${link('https://a.example/%29**', '<strong>here</strong>')}`,
  ],
  ['<a href="http://a.example">plain</a><script>x</script>', 'plain'],
])('keeps the formatting of %s', (typed, drawn) => {
  const text = looks(typed);
  expect(richText(text).toString()).toBe(drawn);
  expect(looks(drawn)).toBe(text);
});

test('people write, format and link, and the form holds the stored text', async () => {
  draw('');
  await userEvent.click(box());
  await userEvent.keyboard('one{Enter}{Enter}two ');
  await press('bold');
  await userEvent.keyboard('loud');
  await press('bold');
  await userEvent.keyboard(' *');
  // The typed star is stored with a backslash, or it could be read as formatting later.
  expect(stored().value).toBe('one\n\ntwo **loud** \\*');
  await press('link');
  await userEvent.keyboard('https://a.example');
  await userEvent.fill(page.querySelector('[data-link-label]') as Element, 'map');
  await userEvent.keyboard('{Enter}');
  // Typed without another click, so the box must have the focus again with the caret after the
  // link.
  await userEvent.keyboard('!');
  expect(stored().value).toBe('one\n\ntwo **loud** \\*[map](https://a.example/)!');
});

test('a redraw leaves people writing where they were', async () => {
  watchTyping();
  draw('*old*');
  await userEvent.click(box());
  // ArrowLeft leaves the caret between "li" and "n". The "i" typed after the redraw gives "liin"
  // only if both the text and the caret were restored.
  await userEvent.keyboard('{Control>}{End}{/Control} words{Enter}{Enter}last lin{ArrowLeft}');
  updateInPlace(document.body, () => {
    // Taken before the draw, which replaces the box and puts the old value back.
    const typing = keepTyping(document.body);
    draw('*old*');
    typing.restore(document.body);
  });
  await userEvent.keyboard('i');
  expect(stored().value).toBe('*old words\n\nlast liin*');
});

test('a text over its limit is kept, said and not sent', async () => {
  draw('');
  await userEvent.click(box());
  // One character more than the maxlength of 60 that draw sets; a single Backspace makes the form
  // valid again.
  await userEvent.keyboard('x'.repeat(61));
  expect(page.querySelector('[data-format-error]')?.textContent).toBe('This text is over the 60 character limit.');
  expect(stored().value).toHaveLength(61);
  expect(page.checkValidity()).toBe(false);
  await userEvent.keyboard('{Backspace}');
  expect(page.checkValidity()).toBe(true);
});

test('a value set from outside redraws the box and counts as a change', () => {
  draw('a');
  let heard = '';
  // Reads the textarea while the input event runs, which shows that the new value is stored before
  // the change is announced.
  page.addEventListener('input', () => (heard = stored().value), { once: true });
  stored().dispatchEvent(new CustomEvent('kx:set-formatted-value', { bubbles: true, detail: { value: '**b**' } }));
  expect([box().innerHTML, heard]).toEqual(['<strong>b</strong>', '**b**']);
});
