/**
 * Called where something slow begins, it gives the question to ask at its end: is the person still on this page?
 * Whoever has turned to another one meanwhile stays there.
 */
export const fromHere = (): (() => boolean) => {
  const { hash } = location;
  return () => location.hash === hash;
};
