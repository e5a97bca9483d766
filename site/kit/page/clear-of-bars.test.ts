/*
 * Tests `standClear` with real layout: a button fixed to the bottom edge lies where the message
 * usually stands.
 */
import { afterEach, expect, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { standClear } from './clear-of-bars.ts';

afterEach(() => document.body.replaceChildren());

// The low button is a bar, so the message moves above it. The one of full height starts at 0, so
// no place in the lower half is free.
test.each([
  ['above the buttons that it would lie on', '5rem', true],
  ['in its usual place where buttons are everywhere', '100vh', false],
])('a message stands %s', async (_, height, moves) => {
  fill(
    document.body,
    html`<button style="position: fixed; inset: auto 0 0; height: ${height}">Undo</button>
      <p style="position: fixed; bottom: 1rem; left: 1rem; margin: 0; pointer-events: none">Saved.</p>`,
  );
  const [button, message] = document.body.children as unknown as HTMLElement[];
  const usual = message?.offsetTop;
  await standClear(message as HTMLElement);
  expect(message?.offsetTop === usual).toBe(!moves);
  if (moves)
    expect(message?.getBoundingClientRect().bottom).toBeLessThan(button?.getBoundingClientRect().top as number);
});
