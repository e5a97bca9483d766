/**
 * Call it before something slow. The returned function tells whether the person is still on the same page. If not,
 * leave them where they are.
 */
export const fromHere = (): (() => boolean) => {
  const { hash } = location;
  return () => location.hash === hash;
};
