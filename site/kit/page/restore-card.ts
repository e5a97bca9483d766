/** Shows the way back: the card that a person left from has the focus again, and is outlined for a moment. */
import type { CardOrigin } from './card-origin.ts';

const returned = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Outlines a card for a moment: here you left from. */
export const markReturn = (card: HTMLElement | null | undefined): void => {
  if (!card) return;
  clearTimeout(returned.get(card));
  card.dataset.kxReturned = '';
  returned.set(
    card,
    setTimeout(() => delete card.dataset.kxReturned, 460),
  );
};

/** What takes the focus when the card is gone, the most telling first. */
const headings = ['[data-sd-month-heading]', '.work-calendar-toolbar', '.sd-heading h1'];

/** Gives the focus back to the control that a person left from. */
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
