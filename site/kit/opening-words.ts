/**
 * A plain message if a page cannot open: the browser is too old, or the page's own script did not load. The build
 * inserts this function's source at the end of every page, so it may use nothing outside itself, and only language
 * features from before 2016.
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
      // After a reload, Safari repeats the old failure until the file was requested in another way.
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
  // A script’s error event does not bubble, so listen in the capture phase.
  addEventListener('error', hear, true);
};
