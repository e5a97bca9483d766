/*
 * Checks how the workspace's form fields become request bodies. `bodyOf` builds a real form from
 * markup and passes both the form and its `FormData` to `bookingBody`, since an unticked box can
 * be seen only in the form. `lineupFrom` needs no form and is given plain `FormData`.
 */
import { expect, test } from 'vitest';
import { built, html, type Markup } from '../../kit/markup.ts';
import { bookingBody, lineupFrom } from './form-body.ts';

const bodyOf = (fields: Markup) => {
  const form = built(html`<form>${fields}</form>`).firstElementChild as HTMLFormElement;
  return bookingBody(form, new FormData(form));
};
const resources = (lines: string) => bodyOf(html`<textarea name="resources">${lines}</textarea>`).resources;

test('grouped fields, boxes and the expiry are sent in their own shapes', () => {
  // The requested field is unticked but still gives an empty list, and the boxes that the form
  // lacks come out as false. Month 4 is May, as `Date` counts months from zero.
  expect(
    bodyOf(html`<input name="advance.wifi" value="x"><input name="advance.merch"><input name="expiresAt" value="2030-05-01T18:30">
      <input type="checkbox" name="withdraw" checked><input type="checkbox" name="requestedFields" value="merch">`),
  ).toEqual({
    advance: { wifi: 'x', merch: '' },
    expiresAt: new Date(2030, 4, 1, 18, 30).toISOString(),
    requestedFields: [],
    withdraw: true,
    confirm: false,
    includeWifi: false,
    conflictChecked: false,
  });
});

test('a resource is a label and an https address', () => {
  expect(resources(' Map | https://a.example/x|y \n\n')).toEqual([{ label: 'Map', url: 'https://a.example/x|y' }]);
  for (const line of [
    '| https://a.example',
    'https://a.example',
    'Map | javascript:alert(1)',
    'Map | http://a.example',
    'Map | ask Ines',
  ])
    expect(() => resources(line)).toThrow('Use label | HTTPS URL for each resource.');
});

// The first entry can't go earlier nor the last one later, and a plain save moves nothing.
test.each([
  ['later', 'b', 'acb'],
  ['earlier', 'b', 'bac'],
  ['earlier', 'a', 'abc'],
  ['later', 'c', 'abc'],
  ['save', '', 'abc'],
])('pressing %s on %s gives the order %s', (button, id, order) => {
  const data = new FormData();
  for (const entry of 'abc') data.append('ids', entry);
  data.set(button, id);
  expect(lineupFrom(data).ids.join('')).toBe(order);
});
