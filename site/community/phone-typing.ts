import { roomBelow, stayAboveBars } from '../kit/page/clear-of-bars.ts';
import './phone-typing.css';

/**
 * Elements that must not end up behind the bars. This includes elements reached with the keyboard, as the bars come
 * back when the field before is left.
 */
const keptClear = 'input, select, textarea, [contenteditable], :focus-visible';
const textEntry = 'input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"]), textarea';

/** Enough for three results, in pixels. */
const leastRoom = 176;

/**
 * The results of a search field also end above the bars and the keyboard. If that leaves too little room for them, the
 * field moves up.
 */
const fitResults = (isTyping: boolean): void => {
  const field = document.activeElement as HTMLElement | null;
  const results = field?.closest('.crew-picker')?.querySelector<HTMLElement>('.crew-picker-results');
  if (!field || !results) return;
  const missing = leastRoom - roomBelow(results);
  if (isTyping && missing > 0) {
    field.style.scrollMarginBottom = `${innerHeight - field.getBoundingClientRect().bottom + missing}px`;
    field.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    field.style.scrollMarginBottom = '';
  }
  results.style.setProperty('--room', `${roomBelow(results)}px`);
};

/** While somebody types on a phone, the bars at the bottom are hidden to leave space for the keyboard. */
export const bindCommunityKeyboard = (): void => {
  const narrow = matchMedia('(width <= 760px)');
  let pressing = false;
  let reached: HTMLElement | undefined;
  /** Whether somebody has scrolled away since they reached or pressed the field. Then the page must not move back. */
  let hasScrolled = false;
  const isTyping = (): boolean => {
    const focused = document.activeElement;
    const writes = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(textEntry));
    return narrow.matches && writes;
  };
  const sync = () => void document.body.classList.toggle('kx-community-typing', isTyping());
  // Waits while a finger is down, so that neither a button nor a field moves away under it.
  const syncLater = () =>
    requestAnimationFrame(() => {
      if (pressing) return;
      sync();
      if (reached === document.activeElement && reached?.matches(keptClear)) stayAboveBars(reached);
      reached = undefined;
      fitResults(isTyping() && !hasScrolled);
    });

  const reach = () => {
    reached = document.activeElement as HTMLElement;
    hasScrolled = false;
    if (isTyping()) sync();
    syncLater();
  };
  // Enter leaves the focus in a search field, and so do some buttons. Its results need the room of the keyboard.
  const endSearch = ({ target }: Event) => {
    const field = document.activeElement as HTMLInputElement;
    if (narrow.matches && field.type === 'search' && (target as Element).closest('button')) field.blur();
  };
  // This code only loads when the first field is focused.
  reach();
  document.addEventListener('focusin', reach);
  document.addEventListener('focusout', syncLater);
  document.addEventListener('click', endSearch, true);
  visualViewport?.addEventListener('resize', syncLater);
  for (const event of ['pointerdown', 'pointerup', 'pointercancel'])
    document.addEventListener(
      event,
      ({ target }) => {
        pressing = event === 'pointerdown';
        // The browser cancels a touch that becomes scrolling.
        hasScrolled = event === 'pointercancel' || (hasScrolled && target !== document.activeElement);
        syncLater();
      },
      true,
    );
};
