/** How late somebody is who was called for a time. */

const minute = 60_000;

/** Nobody is late in the first minutes. */
export const isLate = (milliseconds: number): boolean => milliseconds >= 5 * minute;

export const lateWords = (milliseconds: number): string => {
  const minutes = Math.floor(milliseconds / minute);
  return minutes < 60 ? `${minutes} min late` : `${Math.floor(minutes / 60)} hr late`;
};
