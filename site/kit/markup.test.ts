/*
 * Tests the escaping in `html` and the line breaks that `fill` adds. The table compares the text
 * of the markup itself. The tests after it let the browser parse the markup in a detached `div`
 * and read back attributes and field values, because only parsing shows where a value really ends.
 */
import { expect, test } from 'vitest';
import { fill, html } from './markup.ts';

// The row in two parts passes because an empty template piece leaves `address` unchanged: `java`
// alone is accepted, then `javascript:alert(1)` is tested as a whole and cut back to `#`.
test.each([
  ['text', html`<b>${'<i>"Tom\'s" & co</i>'}</b>`, '<b>&lt;i&gt;&quot;Tom&#39;s&quot; &amp; co&lt;/i&gt;</b>'],
  [
    'markup in markup',
    html`<ul>${['a', 'b<'].map((item) => html`<li>${item}</li>`)}</ul>`,
    '<ul><li>a</li><li>b&lt;</li></ul>',
  ],
  ['nothing', html`<p>${null}${false}${undefined}${0}</p>`, '<p>0</p>'],
  ['a script address', html`<a href="${' java\tscript:alert(1)'}">x</a>`, '<a href="#">x</a>'],
  ['one in two parts', html`<a href="${'java'}${'script:alert(1)'}">x</a>`, '<a href="#">x</a>'],
  ['one in an attribute by itself', html`<a ${html`href="${'javascript:alert(1)'}"`}>x</a>`, '<a href="#">x</a>'],
  ['one in a picture', html`<use xlink:href="${'JavaScript:alert(1)'}"/>`, '<use xlink:href="#"/>'],
  ['a drawing, which can hold script', html`<a href="${'data:image/svg+xml;base64,AA'}">x</a>`, '<a href="#">x</a>'],
  ['a picture of pixels', html`<img src="${'data:image/png;base64,AA'}">`, '<img src="data:image/png;base64,AA">'],
  ['a record that pretends to be markup', html`${{ toString: () => '<img>' } as never}`, '&lt;img&gt;'],
])('draws %s', (_, markup, expected) => expect(markup.toString()).toBe(expected));

test('a typed value cannot leave its attribute', () => {
  const box = document.createElement('div');
  fill(box, html`<input value="${'" onfocus="alert(1)'}">`);
  expect(box.querySelector('input')?.getAttributeNames()).toEqual(['value']);
  // Both templates throw before their value is inserted, so even a harmless `x` is refused.
  expect(() => html`<input value=${'x'}>`).toThrow('needs quotes');
  expect(() => html`<button onclick="go('${'x'}')">`).toThrow('in a script');
});

test('what people wrote in several lines is shown in several lines, and is the same text in a field', () => {
  const box = document.createElement('div');
  // Mixes `\r\n` and `\n`, since `esc` must turn each of them into a single `\r`.
  const written = 'Two sets.\r\n\nNo "flash" > 9 PM.';
  fill(
    box,
    html`<p title="${written}">
      Terms: ${written}</p><textarea>${'\n'}${written}</textarea><select><option>${written}</option></select>`,
  );
  expect(box.querySelector('p')?.innerHTML.trim()).toBe('Terms: Two sets. <br> <br>No "flash" &gt; 9 PM.');
  const text = 'Two sets.\n\nNo "flash" > 9 PM.';
  expect(box.querySelector('p')?.title).toBe(text);
  // The parser drops one line break right after `<textarea>`, which is why the template inserts an
  // extra one before the text.
  expect(box.querySelector('textarea')?.value).toBe(text);
  expect(box.querySelector('option')?.textContent).toBe(text);
});
