/** Keeps late answers off the page: only the newest of several overlapping loads counts. */
export const loadGuard = () => {
  let newest = 0;
  return {
    /** Begins a load and gives the question "is it still the newest?". */
    begin(): () => boolean {
      const mine = ++newest;
      return () => mine === newest;
    },
    /** Nobody waits for the loads under way any more. */
    drop(): void {
      newest++;
    },
  };
};
