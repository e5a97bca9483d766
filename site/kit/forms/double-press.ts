import type { Listener } from '../room.ts';

/**
 * The newest click that was the second of a double one. An iPhone counts every tap as the first, so time and place are
 * compared as well.
 */
let again: Event | undefined;
let last: MouseEvent | undefined;
addEventListener(
  'click',
  (event) => {
    const { detail, timeStamp, clientX, clientY } = event;
    const isNear = last && Math.hypot(clientX - last.clientX, clientY - last.clientY) < 20;
    // A tap on a label also clicks its checkbox, at the same moment.
    const pause = timeStamp - (last?.timeStamp ?? 0);
    const isSecondTap = detail === 1 && isNear && pause > 20 && pause < 400;
    if (detail > 1 || (isSecondTap && matchMedia('(pointer: coarse)').matches)) again = event;
    last = event;
  },
  true,
);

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
  root.addEventListener('click', (event) => ignore(event, event === again), options);
  // Holding Enter down presses the focused button again and again.
  root.addEventListener('keydown', (event) => ignore(event, event.repeat && event.key === 'Enter'), options);
};

/** The same as a row of a room. */
export const ignoredDoublePress = (buttons: string): Listener => ({
  on: 'click',
  hook: buttons,
  stops: true,
  takes: (_, event) => event === again,
  run() {},
});
