/** A next step leads to one thing on a page, and whoever follows it is taken there: to a batch, a version, a form. */
import { html } from '../markup.ts';
import type { Step } from '../room.ts';
import { unfold } from './folds.ts';

/** Marks what this part of a page is opened for. */
export const promised = html`data-promised`;

/**
 * Brings something to the top of the window, with the focus on its heading, or on a form's first field. Where the page
 * ends before that, it moves no further than what is looked for needs.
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

/** Whoever pressed a tab stays with the tabs, and whoever comes back finds the page as it was. */
export const promisedPlace: Step = {
  at: 'placing',
  name: 'promised place',
  run({ root, returning }) {
    const place = root.querySelector('[data-promised]');
    if (!place || returning || root.querySelector('.page-tabs > a:focus')) return false;
    // A header is measured in its page's first frame, and only then is it known what it would cover.
    const measured = new ResizeObserver(() => {
      measured.disconnect();
      landOn(place);
    });
    measured.observe(root);
    return true;
  },
};
