/*
 * Expects `linksIn` to split a typed field at line breaks, spaces and commas, without empty
 * entries, and to return an empty list for an empty field.
 */
import { expect, test } from 'vitest';
import { linksIn } from './desk-fields.ts';

test.each([
  ['https://a.example/1\n\n https://a.example/2 ', ['https://a.example/1', 'https://a.example/2']],
  ['https://a.example/1, https://a.example/2 https://a.example/3', [1, 2, 3].map((one) => `https://a.example/${one}`)],
  ['', []],
])('the links in %j', (typed, links) => {
  const data = new FormData();
  data.set('links', typed);
  expect(linksIn(data, 'links')).toEqual(links);
});
