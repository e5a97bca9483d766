/*
 * Loads looks into the test document and reads its style sheets, first to see which files are
 * fetched, then whether their rules cover every restricted choice.
 */
import { expect, test } from 'vitest';
import { drawnLooks, lookFieldName } from './community-customization.ts';
import { loadLook } from './look-sheets.ts';

const sheets = () => [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];
const names = () => sheets().map(({ href }) => /([\w-]+)\.css/.exec(href)?.[1]);
const selectorOf = (part: string, value: string): string =>
  part === 'background' ? `.${value}-bg` : `[data-${lookFieldName(part)}="${value}"]`;

test('a page fetches what it wears, once, and nothing that everybody has', async () => {
  // The document may already hold sheets, so only those added after this count are compared.
  const before = names().length;
  await loadLook({ font: 'rubik-dirt', background: 'grid', frame: 'chain', photoStyle: 'cutout', accent: 'emo-ink' });
  await loadLook({ frame: 'chain' });
  // `grid` is free and adds no sheet, and the second request for `chain` adds no further link.
  expect(names().slice(before)).toEqual(['riot-grrrl', 'chain']);
});

test.each(drawnLooks)('every %s that has to be given is drawn by its sheet', async (part, options) => {
  // The site's own typeface is always loaded.
  const given = options.filter(({ admin, value }) => admin && value !== 'rudire').map(({ value }) => value);
  // The rules can be read only once the sheets have loaded.
  await Promise.all(given.map((value) => loadLook({ [part]: value })));
  const rules = sheets().flatMap(({ sheet }) => [...(sheet?.cssRules ?? [])].map(({ cssText }) => cssText));
  expect(given.filter((value) => !rules.some((rule) => rule.includes(selectorOf(part, value))))).toEqual([]);
});
