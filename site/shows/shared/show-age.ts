/** Who is let in, read from the organizer's own words. */

export const showAgeOptions = ['All ages', '18+', '21+'] as const;

export const allAges = (policy: string | undefined): boolean =>
  /^\s*(?:all[ -]ages|all ages welcome|no age restriction)[.!]?\s*$/i.test(policy ?? '');

/** The number of "18+"; any further words leave the rule open. */
export const minimumAge = (policy: string | undefined): string =>
  /^\s*(\d{1,2})\s*\+\s*$/.exec(policy ?? '')?.[1] ?? '';

/** Whether someone of the chosen age gets in: `all` asks for shows that let everyone in, nothing asks nothing. */
export const ageEligible = (policy: string | undefined, age: string): boolean => {
  if (!age || allAges(policy)) return true;
  const minimum = minimumAge(policy);
  return age !== 'all' && minimum !== '' && Number(minimum) <= Number(age);
};
