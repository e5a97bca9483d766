import { roomBelow, stayAboveBars } from '../kit/page/clear-of-bars.ts';
import './phone-typing.css';

/** Also what is reached by keys: the bars come back under it as somebody leaves the field before it. */
const keptClear = 'input, select, textarea, [contenteditable], :focus-visible';
const textEntry = 'input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"]), textarea';

/** The results of a search below its field end above the bars as well. */
const fitResults = (): void => {
  const results = document.activeElement?.closest('.crew-picker')?.querySelector<HTMLElement>('.crew-picker-results');
  results?.style.setProperty('--room', `${roomBelow(results)}px`);
};

/** While somebody types on a phone, the bars at the bottom make room for the keyboard. */
export const bindCommunityKeyboard = (): void => {
  const narrow = matchMedia('(width <= 760px)');
  let pressing = false;
  let reached: HTMLElement | undefined;
  const isTyping = (): boolean => {
    const focused = document.activeElement;
    const writes = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(textEntry));
    return narrow.matches && writes;
  };
  const sync = () => void document.body.classList.toggle('kx-community-typing', isTyping());
  // Nothing moves away under a finger: neither a button of theirs that is pressed right after typing nor a field.
  const syncLater = () =>
    requestAnimationFrame(() => {
      if (pressing) return;
      sync();
      if (reached === document.activeElement && reached?.matches(keptClear)) stayAboveBars(reached);
      reached = undefined;
      fitResults();
    });

  const reach = () => {
    reached = document.activeElement as HTMLElement;
    if (isTyping()) sync();
    syncLater();
  };
  // This code comes with the first field that is reached.
  reach();
  document.addEventListener('focusin', reach);
  document.addEventListener('focusout', syncLater);
  visualViewport?.addEventListener('resize', syncLater);
  for (const event of ['pointerdown', 'pointerup', 'pointercancel'])
    document.addEventListener(
      event,
      () => {
        pressing = event === 'pointerdown';
        syncLater();
      },
      true,
    );
};
