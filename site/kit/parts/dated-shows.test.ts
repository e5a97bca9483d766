/*
 * Checks that narrowing a list opens its folds only for the time of the search, and that ending it
 * restores the earlier states.
 */
import { expect, test } from 'vitest';
import { built, html } from '../markup.ts';
import { followRows } from './dated-shows.ts';

test('a search opens folds for itself alone: afterwards each stands as its reader left it', () => {
  const fold = (name: string, open: boolean) =>
    html`<details class="fold" data-id="${name}" ${open && html`open`}><div class="record-row"></div></details>`;
  const list = built(html`<div>${fold('read', true)}${fold('closed', false)}</div>`).firstElementChild as Element;
  const open = () => [...list.querySelectorAll('details')].map((one) => one.open);
  // Narrowing twice shows that folds opened by the first search are not taken for the reader's
  // choice.
  for (const isNarrowed of [false, true, true]) followRows(list, isNarrowed);
  expect(open()).toEqual([true, true]);
  followRows(list, false);
  expect(open()).toEqual([true, false]);
});
