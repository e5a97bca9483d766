import { expect, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { liveLine, livePage } from './live-page.ts';

test.each([
  ['an empty line', ''],
  ['a line of a few words', 'Up to date.'],
])('what people have scrolled to stays in its place when %s fills with news', async (_, current) => {
  const root = document.body.appendChild(document.createElement('section'));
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
