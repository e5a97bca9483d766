/*
 * Checks which addresses become links by reading `href` from the markup. Accepted ones appear in
 * normalised form; refused ones give no match, hence `undefined`.
 */
import { expect, test } from 'vitest';
import { webLink } from './web-link.ts';

test.each([
  ['https://band.example/a', 'https://band.example/a'],
  ['HTTP://Band.example', 'http://band.example/'],
  ['javascript:alert(1)//https://band.example', undefined],
  ['https://bank.example@thief.example', undefined],
  ['http:/api/community/logout', undefined],
  ['', undefined],
])('%s leads to %s', (address, href) => {
  expect(`${webLink(address, 'Website')}`.match(/href="(.*?)" target="_blank" rel="noopener noreferrer"/)?.[1]).toBe(
    href,
  );
});
