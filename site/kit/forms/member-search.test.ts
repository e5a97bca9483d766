/*
 * Drives the mounted search with fake timers and with requests that the test answers itself. Each
 * request waits in `asked` until it is answered or failed, so answers can come late or in the
 * wrong order. One search runs through the whole test, and the places in `asked` follow from the
 * steps before.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fill, html } from '../markup.ts';
import { liveMemberSearch, mountLiveMemberSearch } from './member-search.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('shows the newest search only, page by page', async () => {
  fill(document.body, liveMemberSearch());
  const root = document.querySelector('[data-live-member-search]') as HTMLElement;
  const field = root.querySelector('input') as HTMLInputElement;
  const more = root.querySelector('button') as HTMLButtonElement;
  const asked: { key: string; answer(names: string[], more?: boolean): void; fail(): void }[] = [];
  mountLiveMemberSearch<string>(root, {
    signal: new AbortController().signal,
    memberRow: (name) => html`<b>${name}</b>`,
    fetchMembers: (query, page) =>
      new Promise((resolve, reject) =>
        asked.push({
          key: `${query} ${page}`,
          answer: (items, more = false) => resolve({ items, more }),
          fail: () => reject(new Error('Too many searches.')),
        }),
      ),
  });
  // The default wait is just long enough for the search to start; a shorter one leaves it pending.
  const type = async (text: string, wait = 180) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    await vi.advanceTimersByTimeAsync(wait);
  };
  const shown = async () => {
    // Advancing by 0 ms lets the settled promises run their handlers before the page is read.
    await vi.advanceTimersByTimeAsync(0);
    return [root.querySelector('ul')?.textContent, root.querySelector('p')?.textContent, more.hidden];
  };

  await type('i', 100);
  await type('in');
  await type('ine');
  // `i` was replaced after 100 ms, before its 180 ms were over, so it was not asked for.
  expect(asked.map(({ key }) => key)).toEqual(['in 1', 'ine 1']);
  asked[1]?.answer(['Ines'], true);
  // The older answer comes last and must not add Ingrid to the list.
  asked[0]?.answer(['Ingrid']);
  expect(await shown()).toEqual(['Ines', '1 member shown', false]);
  more.click();
  asked[2]?.fail();
  expect(await shown()).toEqual(['Ines', 'Too many searches.', false]);
  more.click();
  // Page 2 again: the failed try did not count as shown.
  expect(asked[3]?.key).toBe('ine 2');
  asked[3]?.answer(['Inez']);
  expect(await shown()).toEqual(['InesInez', '2 members shown', true]);
  await type('x');
  asked[4]?.fail();
  expect(await shown()).toEqual(['', 'Too many searches.', true]);
});
