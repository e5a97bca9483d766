/**
 * Plain words where a page cannot open: its browser is too old, or its own script was lost on the way. The build
 * writes this function into the end of every page, so it may use nothing outside itself, and only words that the
 * language has had since 2015.
 */
export const sayWhyNothingOpens = (): void => {
  const place = document.querySelector('[data-opening]') as HTMLElement;
  const say = (words: string) => {
    place.hidden = false;
    place.textContent = words;
  };
  if (!('CompressionStream' in window && CSS.supports('color', 'color-mix(in srgb, red, red)')))
    say(
      'This browser is too old for this page. It opens in Safari 16.4, Chrome or Edge 111, Firefox 128, and anything newer.',
    );
  const hear = ({ target }: Event) => {
    if ((target as HTMLScriptElement).type !== 'module') return;
    say('This page could not be loaded. ');
    const again = document.createElement('button');
    again.className = 'pill';
    again.textContent = 'Try again';
    again.onclick = () => {
      // Safari gives a reloaded page the old failure, until the file has been asked for in another way.
      const files = document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(
        '[type=module], [rel=modulepreload]',
      );
      Promise.all(Array.from(files, ({ src, href }) => fetch(src || href))).then(
        () => location.reload(),
        () => {},
      );
    };
    place.appendChild(again);
  };
  // A script’s failure does not rise to the window, but passes it on its way down.
  addEventListener('error', hear, true);
};
