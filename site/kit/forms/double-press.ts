import type { Listener } from '../room.ts';

/**
 * If a press puts another button in the same place ("Start" becomes "Done", the next row moves up), a double click
 * could also press that one. This ignores the second click.
 */
export const ignoreDoublePresses = (root: HTMLElement, buttons: string, signal?: AbortSignal): void => {
  const ignore = (event: Event, isRepeated: boolean): void => {
    if (!isRepeated || !(event.target as Element).closest(buttons)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const options = { capture: true, ...(signal && { signal }) };
  root.addEventListener('click', (event) => ignore(event, event.detail > 1), options);
  // Holding Enter down presses the focused button again and again.
  root.addEventListener('keydown', (event) => ignore(event, event.repeat && event.key === 'Enter'), options);
};

/** The same as a row of a room. */
export const ignoredDoublePress = (buttons: string): Listener => ({
  on: 'click',
  hook: buttons,
  stops: true,
  takes: (_, { detail }) => detail > 1,
  run() {},
});
