/** Finds the card that the reader opened, after its page was redrawn. */
import './card-origin.css';

/**
 * Joined with commas into one selector, which serves both `closest` and `querySelectorAll`.
 */
const cards = [
  ...['[data-motion-card]', '.feed-card', '.search-card', '.event-card', '.community-show-row', '.poster-wall-card'],
  ...['.work-cal-show', '.portfolio-photo', '.portfolio-grid figure', '.shared-featured-photos figure'],
  '.kx-journal-entry',
].join();
const siteLink = 'a[href^="#/"]';
const photoButton = '[data-action="view-photo"]';

const targetOf = (control: Element): string => control.getAttribute('href') ?? '';
const idOf = (control: Element): string => control.getAttribute('data-id') ?? '';

/** Identifies a card: by its own key, or by all of its links. */
const keyOf = (card: Element): string =>
  card.getAttribute('data-motion-card') ||
  [...card.querySelectorAll(`${siteLink}, ${photoButton}`)]
    .map((control) => (control.matches(photoButton) ? `photo:${idOf(control)}` : targetOf(control)))
    .join('|') ||
  targetOf(card) ||
  idOf(card);

export interface CardOrigin {
  /** The distance of the card from the top of the window. */
  top: number;
  /** Returns the card and its control on the current page. */
  resolve(): { card: HTMLElement; control: HTMLElement | undefined } | undefined;
}

/**
 * What is remembered of a card: texts and positions, but none of its elements, as a redraw
 * replaces them. Only `root` is kept, so it must survive the redraw. `ordinal` counts among cards
 * with the same key, `index` among the card's controls with the same target.
 */
interface Place {
  root: ParentNode;
  peers: string;
  key: string;
  ordinal: number;
  href: string;
  id: string;
  index: number;
}

/**
 * Several cards can share a key, such as a show that is listed twice. They come in document order,
 * which `ordinal` relies on.
 */
const peersOf = ({ root, peers, key }: Pick<Place, 'root' | 'peers' | 'key'>): HTMLElement[] =>
  [...root.querySelectorAll<HTMLElement>(peers)].filter((card) => keyOf(card) === key);

/**
 * A card that is itself a link or button is its own only candidate. The `data-id` counts only if
 * the followed control had no `href`.
 */
const controlsOf = (card: HTMLElement, { href, id }: Pick<Place, 'href' | 'id'>): HTMLElement[] =>
  (card.matches('a, button') ? [card] : [...card.querySelectorAll<HTMLElement>('a, button')]).filter((control) =>
    href ? targetOf(control) === href : idOf(control) === id,
  );

const originAt = (place: Place, top: number): CardOrigin => ({
  top,
  resolve() {
    // Searches anew at each call. If only one of two equal cards is left, ordinal 1 finds nothing.
    const card = peersOf(place)[place.ordinal];
    return card && { card, control: controlsOf(card, place)[place.index] };
  },
});

export const cardOrigin = (control: HTMLElement, root: ParentNode = document): CardOrigin | undefined => {
  const card = control.closest<HTMLElement>(cards) ?? control;
  const key = keyOf(card);
  // Without a key, the card could not be told from others after a redraw.
  if (!root.contains(card) || !key) return undefined;
  // A control outside any card stands for itself and is counted among all site links or photo
  // buttons.
  const peers = card !== control ? cards : control.matches('a') ? siteLink : photoButton;
  const known = { root, peers, key, href: targetOf(control), id: idOf(control) };
  const place = {
    ...known,
    ordinal: peersOf(known).indexOf(card),
    index: controlsOf(card, known).indexOf(control),
  };
  return originAt(place, card.getBoundingClientRect().top);
};
