import type { Listener } from '../room.ts';

/**
 * Where a press puts another button in its own place ("Start" becomes "Done", the next row moves up), a quick server
 * would let the second half of a double press land on that one. Only the first half counts.
 */
export const ignoreDoublePresses = (root: HTMLElement, buttons: string, signal?: AbortSignal): void => {
  const ignore = (event: Event, isRepeated: boolean): void => {
    if (!isRepeated || !(event.target as Element).closest(buttons)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const options = { capture: true, ...(signal && { signal }) };
  root.addEventListener('click', (event) => ignore(event, event.detail > 1), options);
  // A key that is held down presses whatever has the focus again and again.
  root.addEventListener('keydown', (event) => ignore(event, event.repeat && event.key === 'Enter'), options);
};

/** The same as a room's row. */
export const ignoredDoublePress = (buttons: string): Listener => ({
  on: 'click',
  hook: buttons,
  stops: true,
  takes: (_, { detail }) => detail > 1,
  run() {},
});
