/** The age limit, read from the organizer's own text. */

export const showAgeOptions = ['All ages', '18+', '21+'] as const;

export const allAges = (policy: string | undefined): boolean =>
  /^\s*(?:all[ -]ages|all ages welcome|no age restriction)[.!]?\s*$/i.test(policy ?? '');

/** The number of "18+"; empty if there is other text around it. */
export const minimumAge = (policy: string | undefined): string =>
  /^\s*(\d{1,2})\s*\+\s*$/.exec(policy ?? '')?.[1] ?? '';

/**
 * Whether somebody of the chosen age may come in. `all` asks for shows without a limit; an empty choice matches every
 * show.
 */
export const ageEligible = (policy: string | undefined, age: string): boolean => {
  if (!age || allAges(policy)) return true;
  const minimum = minimumAge(policy);
  return age !== 'all' && minimum !== '' && Number(minimum) <= Number(age);
};
