/** Moves the reader to the part of a page that a link was about: a batch, a version, a form. */
import { html } from '../markup.ts';
import type { Step } from '../room.ts';
import { unfold } from './folds.ts';

/** Marks the part of a page for which it was opened. */
export const promised = html`data-promised`;

/**
 * Scrolls an element to the top of the window, and focuses its heading or, in a form, the first field. If the page is
 * too short for that, it scrolls only as far as needed.
 */
export const landOn = (place: Element | null | undefined): void => {
  if (!place) return;
  unfold(place);
  const heading = place.querySelector<HTMLElement>('h2, h3');
  if (heading) heading.tabIndex = -1;
  const first = place.querySelector<HTMLElement>('a, input:not([type=hidden]), select, textarea, button');
  const { scrollHeight, clientHeight, scrollTop } = document.documentElement;
  const room = Number.parseFloat(getComputedStyle(document.documentElement).scrollPaddingTop) || 0;
  const margin = Number.parseFloat(getComputedStyle(place).scrollMarginTop) || 0;
  const isAtEnd = place.getBoundingClientRect().top - room - margin > scrollHeight - clientHeight - scrollTop;
  place.scrollIntoView({ block: isAtEnd ? 'nearest' : 'start', behavior: 'instant' });
  (heading ?? first)?.focus({ preventScroll: true });
};

/**
 * Moves the reader to the marked part of a new page, but not after a change of tab or when they come back to the page.
 */
export const promisedPlace: Step = {
  at: 'placing',
  name: 'promised place',
  run({ root, returning }) {
    const place = root.querySelector('[data-promised]');
    if (!place || returning || root.querySelector('.page-tabs > a:focus')) return false;
    // The height of a sticky header is only known after the page's first frame.
    const measured = new ResizeObserver(() => {
      measured.disconnect();
      landOn(place);
    });
    measured.observe(root);
    return true;
  },
};
