/*
 * Presses a tagged link through `openTag` against a made-up server and checks whether the post is
 * opened.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { html } from '../../kit/markup.ts';
import { openTag } from './show-reposts.ts';

test.each([
  ['who waits for it', '', [['#/post/p']]],
  ['who has turned elsewhere stays there', '#/elsewhere', []],
])('what a band was tagged in opens once it counts as seen: one %s', async (_, turnsTo, opened) => {
  const from = location.hash || '#';
  // Changing the address during the request plays a reader who leaves before the answer arrives.
  const { shell, main, page } = madeUpShell({
    'POST /bands/b/tag-notifications/seen': () => turnsTo && history.replaceState(null, '', turnsTo),
  });
  await page(() => html`<a href="#/post/p" data-page-id="b" data-id="t" data-type="post">Tagged</a>`);
  await openTag(shell, main.querySelector('a') as HTMLElement);
  // Restores the address for the next case.
  history.replaceState(null, '', from);
  expect(shell.go.mock.calls).toEqual(opened);
});
