import './phone-typing.css';

const textEntry = 'input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"]), textarea';

/** While somebody types on a phone, the bars at the bottom make room for the keyboard. */
export const bindCommunityKeyboard = (): void => {
  const narrow = matchMedia('(width <= 760px)');
  let pressing = false;
  const isTyping = (): boolean => {
    const focused = document.activeElement;
    const writes = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(textEntry));
    return narrow.matches && writes;
  };
  const sync = () => void document.body.classList.toggle('kx-community-typing', isTyping());
  // A button of theirs that is pressed right after typing must not move away under the finger.
  const syncLater = () => requestAnimationFrame(() => pressing || sync());

  document.addEventListener('focusin', () => (isTyping() ? sync() : syncLater()));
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
