/*
 * Runs live pages in a real browser and calls `check` by hand, as the polling interval is a
 * minute. The first test measures scrolling while the status line fills. The other two let `load`
 * fail with 401 or 403 and then open the page again, which shows what became of the typing that
 * `livePage` holds in memory between two calls.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../answers.ts';
import { watchTyping } from '../forms/typing.ts';
// Imported here, as the offer of one test would otherwise load late and appear during the next.
import '../forms/unplaced-typing.ts';
import { fill, html, type Value } from '../markup.ts';
import { liveLine, livePage } from './live-page.ts';

test.each([
  ['an empty line', ''],
  ['a line of a few words', 'Up to date.'],
])('what people have scrolled to stays in its place when %s fills with news', async (_, current) => {
  const root = document.body.appendChild(document.createElement('section'));
  // An empty line is taken out of the flow, so its first note pushes everything below it down by
  // at least 80 pixels. The tall blocks leave room to scroll the button to the middle, with the
  // line far above the view.
  fill(
    root,
    html`<style>[data-live-line]:empty { position: absolute; } [data-live-line] .note { height: 80px; }</style>
      ${liveLine()}<div style="height: 2000px"></div><button>Confirm</button><div style="height: 2000px"></div>`,
  );
  let version = 1;
  const load = async () => ({ version });
  const live = livePage(root, { every: 60_000, shown: { version }, load, draw() {}, texts: { current } });
  await live.check();
  const button = root.querySelector('button') as HTMLElement;
  button.scrollIntoView({ block: 'center' });
  // Two frames let scrolling and layout settle before the position is measured.
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  const { top } = button.getBoundingClientRect();
  version = 2;
  await live.check();
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  expect(root.querySelector('[data-live-line]')?.textContent).toContain('Updates are ready.');
  expect(Math.abs(button.getBoundingClientRect().top - top)).toBeLessThan(2);
  live.stop();
  root.remove();
});

test('what somebody was writing when their session ran out waits for them alone, and no longer than their right', async () => {
  watchTyping();
  const open = (member: string, status = 401) => {
    fill(
      document.body,
      html`<main data-workspace-actor="${member}"><details><form data-key="reply"><textarea name="body"></textarea></form></details></main>`,
    );
    const load = () => Promise.reject(apiError('No.', status));
    const root = document.querySelector('details') as HTMLDetailsElement;
    const { check, stop } = livePage(root, { every: 60_000, shown: {}, load, draw() {} });
    const field = root.querySelector('textarea') as HTMLTextAreaElement;
    const write = async () => {
      field.value = 'We looked into it.';
      field.dispatchEvent(new Event('input', { bubbles: true }));
      await check();
      // The page has no live line, so the notice that access ended replaces the content of `root`,
      // form included.
      expect(field.isConnected).toBe(false);
    };
    // The text can be read at once: `livePage` restores typing before its first `await`, and
    // unfolds the `details` around it.
    return { write, stop, text: field.value, isOpen: root.open };
  };
  await open('ines').write();
  // Juno's page has another key and finds nothing. Ines gets her text back once, because taking it
  // up removes the entry, so her second visit starts empty.
  for (const [member, text] of [
    ['juno', ''],
    ['ines', 'We looked into it.'],
    ['ines', ''],
  ] as const) {
    const { stop, ...seen } = open(member);
    stop();
    expect(seen).toMatchObject({ text, isOpen: text !== '' });
  }
  // Only a 401 sets typing aside; after a 403 it is dropped, even for the same member.
  await open('ines', 403).write();
  expect(open('ines').text).toBe('');
});

test('what was written before a session ran out is there to be copied once its form is gone', async () => {
  watchTyping();
  const reply = html`<form data-key="reply"><label>Reply<textarea name="body"></textarea></label></form>`;
  const open = (form: Value) => {
    fill(document.body, html`<main data-workspace-actor="ines"><section>${form}</section></main>`);
    const load = () => Promise.reject(apiError('No.', 401));
    return livePage(document.querySelector('section') as HTMLElement, { every: 60_000, shown: {}, load, draw() {} });
  };
  const before = open(reply);
  await userEvent.fill(document.querySelector('textarea') as Element, 'We open at five.');
  await before.check();
  // The same member and address, but no form to restore into, so the text is offered in a dialog.
  const { stop } = open('The case is closed.');
  // Polled, because the code for the dialog is imported only after `livePage` has returned.
  await expect.poll(() => document.querySelector('dialog.unplaced-typing textarea')).toHaveValue('We open at five.');
  stop();
});
