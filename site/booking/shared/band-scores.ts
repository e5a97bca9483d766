/**
 * The constants for a band's pull and reliability, for the server that computes them and the page that explains them.
 */

/** All values except the half-life are in percent. */
export const pullRule = {
  /** The part of the crowd that a set shares with the other sets: of their average, and of the people beyond that. */
  sharedWithOthers: 55,
  sharedWithRest: 12,
  /** The shared part of all people in the room, if no other set was counted. */
  sharedAlone: 40,
  /** The weight of the earlier estimate: if other sets were counted, and if not. */
  prior: 30,
  priorAlone: 50,
  /** The limits for the effect of growth. */
  growth: [-15, 20],
  halfLifeDays: 180,
} as const;

export const reliabilityRule = {
  /** The points for an incident, by its impact. */
  points: { low: 0.25, medium: 0.5, high: 1, critical: 1.5 },
  /** Percent less if the band gave notice. */
  announced: 25,
  halfLife: { days: 365, words: 'every year' },
  /** Every band starts with this many good shows, so that one bad night does not decide everything. */
  credit: 3,
  /** The score of a band without any shows. */
  start: 80,
} as const;
