/*
 * Checks in a real browser that the rail of phases moves between its dialog and the page as the
 * viewport changes, with focus on the current phase when the dialog opens.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../../kit/markup.ts';
import { mountPhaseSwitcher } from './phase-switcher.ts';

/**
 * Aborting removes the listeners after the test. An aborted signal stays aborted, so another test
 * would need a controller of its own.
 */
const life = new AbortController();
afterEach(() => life.abort());

const find = (selector: string) => document.querySelector(selector) as HTMLElement;

test('the rail of phases stands in its dialog until there is room for it', async () => {
  await page.viewport(1100, 800);
  fill(
    document.body,
    html`<main><div class="production-sticky"></div><section class="work-space">
      <div data-phase-switcher><button data-phase-picker-open>Phase</button><dialog><div data-phase-picker-options></div></dialog></div>
      <nav class="guide-steps"><a href="#/1">One</a><a href="#/2" aria-current="step">Two</a></nav>
    </section></main>`,
  );
  mountPhaseSwitcher(find('main'), life.signal);
  // Finding the button inside the sticky header also proves that the switcher was moved there.
  await userEvent.click(find('.production-sticky [data-phase-picker-open]'));
  expect(document.activeElement).toBe(find('dialog[open] [aria-current]'));
  await page.viewport(1200, 800);
  // Polled, because the media query and the dialog's `close` event answer later than the resize.
  await expect.poll(() => find('[data-phase-picker-open]').ariaExpanded).toBe('false');
  expect(find('.work-space > .guide-steps')).not.toBeNull();
});
