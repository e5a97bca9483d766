/*
 * Runs `bindSuggestions` against a small page with fake timers and a mocked lookup. Each test
 * types into the field, moves the clock past the pause or stops short of it, and then looks at the
 * calls, the box or the focus. The listeners sit on the document, which outlives a test, so each
 * binding is aborted afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fill, html, type Markup, nothing } from '../markup.ts';
import { bindSuggestions } from './suggestions.ts';

const links = html`<a href="#one">one</a><a href="#two">two</a>`;
const lookUp = vi.fn<(query: string) => Promise<Markup>>();
let bound: AbortController;
let field: HTMLInputElement;
let box: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  // The standing answer is two links; a test overrides it for single calls with the `Once`
  // variants.
  lookUp.mockReset().mockResolvedValue(links);
  fill(document.body, html`<div class="suggesting"><input name="q"><div id="box" hidden></div></div><input id="far">`);
  field = document.querySelector('input') as HTMLInputElement;
  box = document.getElementById('box') as HTMLElement;
  bound = new AbortController();
  const failure = html`<button type="button" data-retry-suggestions>again</button>`;
  bindSuggestions({ controls: '.suggesting', box: '#box', lookUp, failure }, bound.signal);
  field.focus();
});

afterEach(() => {
  bound.abort();
  vi.useRealTimers();
});

const type = (words: string, wait = 220) => {
  field.value = words;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  return vi.advanceTimersByTimeAsync(wait);
};
/**
 * The event does not bubble, but still arrives, because the listeners on the document capture.
 */
const press = (key: string) => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key }));

test('asks once the typing pauses, and never for one letter', async () => {
  await type(' v ');
  // One millisecond short of the pause, so the next typing cancels this lookup.
  await type('ve', 219);
  await type('vel');
  expect(lookUp.mock.calls).toEqual([['vel']]);
  expect([box.hidden, field.ariaExpanded]).toEqual([false, 'true']);
});

test('a late answer does not open the box that a newer one left closed', async () => {
  const slow = Promise.withResolvers<Markup>();
  lookUp.mockReturnValueOnce(slow.promise).mockResolvedValueOnce(nothing);
  await type('ve');
  // Trimmed, this is the same query as before. Comparing texts cannot tell the two answers apart;
  // only the guard can.
  await type('ve ');
  slow.resolve(links);
  await vi.advanceTimersByTimeAsync(0);
  expect(box.hidden).toBe(true);
});

test.each([
  ['Escape', () => press('Escape')],
  ['leaving the field', () => document.getElementById('far')?.focus()],
  ['a press elsewhere', () => document.body.dispatchEvent(new Event('pointerdown'))],
])('%s during the pause sends nothing', async (_, leave) => {
  await type('ve', 100);
  leave();
  await vi.advanceTimersByTimeAsync(500);
  expect(lookUp).not.toHaveBeenCalled();
});

test('the arrows walk from the field to the last link and back', async () => {
  await type('ve');
  const walked = ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp'].map((key) => {
    press(key);
    return document.activeElement?.textContent;
  });
  // The third step down finds no further link and stays. The empty text at the end is the field.
  expect(walked).toEqual(['one', 'two', 'two', 'one', '']);
});

test('a failed lookup can be asked again', async () => {
  lookUp.mockRejectedValueOnce(new Error('No line'));
  await type('ve');
  box.querySelector('button')?.click();
  await vi.advanceTimersByTimeAsync(220);
  expect(box.textContent).toBe('onetwo');
});
