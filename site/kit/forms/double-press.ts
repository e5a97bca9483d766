import type { Listener } from '../room.ts';

/**
 * Where a press puts another button in its own place ("Start" becomes "Done", the next row moves up), a quick server
 * would let the second half of a double press land on that one. Only the first half counts.
 */
export const ignoreDoublePresses = (root: HTMLElement, buttons: string, signal?: AbortSignal): void =>
  root.addEventListener(
    'click',
    (event) => {
      if (event.detail < 2 || !(event.target as Element).closest(buttons)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true, ...(signal && { signal }) },
  );

/** The same as a room's row. */
export const ignoredDoublePress = (buttons: string): Listener => ({
  on: 'click',
  hook: buttons,
  stops: true,
  takes: (_, { detail }) => detail > 1,
  run() {},
});
