import './phone-typing.css';

const textEntry = 'input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"]), textarea';

/** While somebody types on a phone, the bars at the bottom make room for the keyboard. */
export const bindCommunityKeyboard = (): void => {
  const narrow = matchMedia('(width <= 760px)');
  const sync = () => {
    const focused = document.activeElement;
    const typing = focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(textEntry));
    document.body.classList.toggle('kx-community-typing', narrow.matches && typing);
  };
  document.addEventListener('focusin', sync);
  document.addEventListener('focusout', () => requestAnimationFrame(sync));
  visualViewport?.addEventListener('resize', sync);
};
