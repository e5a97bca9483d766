/** Keeps outdated answers off the page: if several loads overlap, only the newest counts. */
export const loadGuard = () => {
  let newest = 0;
  return {
    /** Starts a load. Returns a function that tells whether it is still the newest. */
    begin(): () => boolean {
      const mine = ++newest;
      return () => mine === newest;
    },
    /** Makes all running loads count as outdated. */
    drop(): void {
      newest++;
    },
  };
};
