/*
 * Checks that `loadBookLooks` adds the style sheets that a piece of markup needs, by looking at
 * the stylesheet links in the document. One test counts and names the links for a cover and a
 * spread; the other reads the loaded rules for each restricted option. Links stay in the document
 * between calls, so the first test compares with the number it began with.
 */
import { expect, test } from 'vitest';
import { html } from '../../kit/markup.ts';
import type { StickerDefinition } from '../../records/sticker-records.ts';
import { coverMarkup } from '../cover/community-book-cover.ts';
import {
  coverMaterials,
  coverPlacements,
  noteStyles,
  papers,
  restrictedBookOption,
  revealStyles,
  spreadLayouts,
  views,
} from '../shared/book-design.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { spreadArtwork } from '../spreads/spread-artwork.ts';
import { loadBookLooks } from './book-sheets.ts';

const links = () => [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];

test('a page fetches the packs that it wears, and no word that a member typed fetches one', async () => {
  const before = links().length;
  const { cover } = defaultBookDesign();
  // The name looks just like an attribute that asks for a paper. It is text from a member and must
  // not count as one, so the number of links has to stay the same.
  const awards = [{ id: 'a', definition: { name: 'data-paper="xerox"' } as StickerDefinition }];
  await loadBookLooks(
    html`${coverMarkup(cover, [])}${spreadArtwork({ layout: 'flyer', entries: [{ sticker: 'a' }] }, awards)}`,
  );
  expect(links()).toHaveLength(before);
  // Two looks of the cover are changed at once, and the exact list below also fixes the order of
  // the links and rules out doubles.
  await loadBookLooks(coverMarkup({ ...cover, material: 'sleeve', placement: 'faceplate' }, []));
  expect(
    links()
      .slice(before)
      .map(({ href }) => /packs\/([\w/-]+)/.exec(href)?.[1]),
  ).toEqual(['indie/look', 'pedal/look', 'indie']);
});

test.each(
  Object.entries({
    material: coverMaterials,
    placement: coverPlacements,
    paper: papers,
    'book-view': views,
    'spread-layout': spreadLayouts,
    'note-style': noteStyles,
    'reveal-style': revealStyles,
  }),
)('every %s that has to be given is drawn by its sheet', async (attribute, table) => {
  // Options that everyone may use are left out, as the test is only about those that have to be
  // granted.
  const given = Object.keys(table).filter((value) => restrictedBookOption(table, value));
  // One bare element per option is enough, since the sheets are chosen by the attributes in the
  // markup.
  await loadBookLooks(html`${given.map((value) => html`<i data-${attribute}="${value}"></i>`)}`);
  const rules = links()
    .flatMap(({ sheet }) => [...(sheet?.cssRules ?? [])].map(({ cssText }) => cssText))
    .join();
  // Compares the list of options without a rule to an empty one, so a failure names the missing
  // options. The browser writes attribute selectors with double quotes, and the searched text has
  // to match that.
  expect(given.filter((value) => !rules.includes(`[data-${attribute}="${value}"]`))).toEqual([]);
});
