/**
 * The pause before typing is saved by itself. A page that is hidden does not wait for its end: a phone that was locked
 * may close the page without showing it again.
 */
const waiting = new Set<() => void>();

// The shared draft is also tested beside its server, without a page.
globalThis.document?.addEventListener('visibilitychange', () => {
  if (document.hidden) for (const run of [...waiting]) run();
});

/** Runs `work` after this many milliseconds. Returns the function that cancels it. */
export const afterPause = (work: () => unknown, wait: number): (() => void) => {
  const run = (): void => {
    cancel();
    work();
  };
  const timer = setTimeout(run, wait);
  const cancel = (): void => {
    clearTimeout(timer);
    waiting.delete(run);
  };
  waiting.add(run);
  return cancel;
};
