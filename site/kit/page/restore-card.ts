/** After going back, focuses the card that the reader had opened, and outlines it briefly. */
import type { CardOrigin } from './card-origin.ts';

const returned = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Briefly outlines the card that the reader came from. */
export const markReturn = (card: HTMLElement | null | undefined): void => {
  if (!card) return;
  clearTimeout(returned.get(card));
  card.dataset.kxReturned = '';
  returned.set(
    card,
    setTimeout(() => delete card.dataset.kxReturned, 460),
  );
};

/** Takes the focus if the card is gone. The first match counts. */
const headings = ['[data-sd-month-heading]', '.work-calendar-toolbar', '.sd-heading h1'];

/** Moves the focus back to the control that opened the last page. */
export const restoreCard = (origin: CardOrigin | undefined): void => {
  if (!origin) return;
  const found = origin.resolve();
  if (found) {
    found.control?.closest('details[data-calendar-agenda]')?.setAttribute('open', '');
    found.control?.focus({ preventScroll: true });
    markReturn(found.card);
    return;
  }
  const heading = headings.map((selector) => document.querySelector<HTMLElement>(selector)).find(Boolean);
  if (!heading) return;
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
};
