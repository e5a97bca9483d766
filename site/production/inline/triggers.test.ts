/*
 * Draws one small page and checks which links get a button, what each button is called, and that a
 * second pass adds nothing.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import { addTriggers } from './triggers.ts';

test('each link to an assignment itself gets one button, named by its entry or its own words', () => {
  // The link to c/files has to stay without a button, because its address goes on after the id.
  const page = built(html`<a href="#/assignment/a%20b"> Flyer </a><a href="#/assignment/c/files">Files</a>
    <div class="crew-cal-item"><strong>Site map</strong><a href="#/assignment/d">Open</a></div>
    <div data-flow-row><h3>Poster</h3><a href="#/assignment/e">Open decision</a></div>`);
  addTriggers(page);
  addTriggers(page);
  expect([...page.querySelectorAll('button')].map(({ dataset, ariaLabel }) => [dataset.inlineTask, ariaLabel])).toEqual(
    [
      ['a b', 'Work here on Flyer'],
      ['d', 'Work here on Site map'],
      ['e', 'Work here on Poster'],
    ],
  );
});
