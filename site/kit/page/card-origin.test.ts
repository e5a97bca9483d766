/*
 * Tests finding a card again after a redraw, with `cardOrigin` called before it and `restoreCard`
 * after it. Each `draw` replaces all elements in `page`, so the origin must find its card by key
 * and position, not by the old element.
 */
import { beforeEach, expect, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { cardOrigin } from './card-origin.ts';
import { restoreCard } from './restore-card.ts';

const page = document.createElement('main');
const draw = (...shows: string[]) =>
  fill(
    page,
    html`<div class="sd-heading"><h1>Shows</h1></div>${shows.map(
      (show) =>
        html`<article class="event-card"><a href="#/event/${show}">Flyer</a><a href="#/event/${show}">${show}</a><a href="#/venue/anvil">Anvil</a></article>`,
    )}`,
  );
const link = (text: string) =>
  [...page.querySelectorAll('a')].find(({ textContent }) => textContent === text) as HTMLElement;

// Elements can only take the focus while they are in the document.
beforeEach(() => document.body.append(page));

test('the control that was followed has the focus again, in its own card', () => {
  draw('tide', 'marrow', 'marrow', 'kite');
  // With three links in each card, link 7 is the second link of the second `marrow` card. After
  // the redraw that card is at index 3.
  const origin = cardOrigin(page.querySelectorAll('a')[7] as HTMLElement, page);
  draw('new', 'tide', 'marrow', 'marrow');
  restoreCard(origin);
  const card = page.querySelectorAll('.event-card')[3] as HTMLElement;
  expect(document.activeElement).toBe(card.children[1]);
  expect(card.dataset.kxReturned).toBe('');
});

test('when the card is gone, the heading of its list takes the focus', () => {
  draw('tide');
  const origin = cardOrigin(link('Anvil'), page);
  // No card has the old key now, so `resolve` returns undefined.
  draw('kite');
  restoreCard(origin);
  expect(document.activeElement?.textContent).toBe('Shows');
});
