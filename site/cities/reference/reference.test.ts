/*
 * Tests the library from its drawn output: markup is built into elements, and the text that a
 * reader would see is compared. The page tests pass made-up records straight to the drawing
 * functions. The sheet test instead runs the room in a made-up shell with canned answers, so that
 * opening a fold goes through the real listener. A last table of cases covers how a diagram's file
 * name and size become its number.
 */
import { expect, test } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { built, fill, html } from '../../kit/markup.ts';
import { fold } from '../../kit/parts.ts';
import { diagramNumber } from '../shared/diagram-names.ts';
import { lingo } from './lingo.ts';
import { openRoom } from './sheet-room.ts';
import { venueAdvancePage } from './venue-advance.ts';

/**
 * Gives the texts in document order, which the expected lists rely on.
 */
const texts = (within: ParentNode, selector: string) =>
  [...within.querySelectorAll(selector)].map(({ textContent }) => textContent);

test('the cheat sheet is cut at numbered headings only', () => {
  // The sample mixes Windows line endings, an unnumbered heading that must stay inside "Holds",
  // and a tag that must come out as text.
  const sheet = built(lingo('Hello\r\n# 1) Holds\r\nOne\r\n--- \r\n# Aside\r\n# 12)  Money\r\n<b>Two</b>\r\n<p />'));
  expect(texts(sheet, 'h3, .reference-prose')).toEqual(['Holds', 'One  # Aside', 'Money', '<b>Two</b>']);
  expect(texts(built(lingo('No headings')), '[data-lingo-card], .reference-prose')).toEqual(['No headings']);
});

test('a capacity of 0 is a fact, and an empty lighting table keeps its number', () => {
  // The middle table is empty, so the captions must read 1 and 3. The capacity of 0 must not fall
  // into the "[Not recorded]" case.
  const resource = { tech: '', lighting: [[['a']], [], [['b']]], files: [] };
  const drawn = built(venueAdvancePage({ id: 'shed', name: 'Shed', listed: false, data: { capacity: 0 }, resource }));
  expect(texts(drawn, 'dd').slice(1, 3)).toEqual(['[Not recorded]', '0']);
  expect(texts(drawn, 'caption')).toEqual(['Lighting plot · 1', 'Lighting plot · 3']);
});

test('a production sheet is read when it is opened, and once more after a refusal', async () => {
  // Each read of the venue takes one answer off this list, first the refusal and then the facts.
  const answers = [refusal(503, 'Try later.'), () => ({ data: { capacity: 320 } })];
  const { open, main } = madeUpShell({
    '/workspace/shows/s1': { guide: { sheetFacts: { venueId: 'crow' } } },
    '/workspace/staff/venue-advance/crow': () => answers.shift()?.(),
  });
  open(openRoom);
  fill(main, fold('Venue production sheet', '', { attributes: html`data-venue-sheet="s1"` }));
  const sheet = main.querySelector('details') as HTMLDetailsElement;
  for (const said of ['Try later.', '320']) {
    sheet.open = true;
    await expect.poll(() => sheet.textContent).toContain(said);
    sheet.open = false;
    // Toggle events are sent later and can merge, so the closing gets a frame to settle before the
    // fold is opened again.
    await new Promise(requestAnimationFrame);
  }
  expect(answers).toEqual([]);
});

// The size limit is tested on both sides, at 650,000 and 650,001 bytes.
test.each([
  ['ashen-crow-3.PNG', 650_000, '3'],
  ['Ashen-Crow-3.png', 650_001, undefined],
  ['Ashen-Crow-12.png', 1, undefined],
  ['Ashen-Crow-1.gif', 1, undefined],
])('%s of %i bytes is diagram %s', (name, bytes, number) => expect(diagramNumber(name, bytes)).toBe(number));
