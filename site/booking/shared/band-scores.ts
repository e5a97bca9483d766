/** The numbers behind a band's pull and reliability, for the server that reckons with them and the page that explains them. */

/** All but the half-life is in percent. */
export const pullRule = {
  /** What a set shares with the rest of its bill: of the others' average crowd, and of the people beyond that. */
  sharedWithOthers: 55,
  sharedWithRest: 12,
  /** The same of the whole room, where no other set was counted. */
  sharedAlone: 40,
  /** How much the earlier estimate weighs: where other sets were counted, and where not. */
  prior: 30,
  priorAlone: 50,
  /** The least and the most that growth changes. */
  growth: [-15, 20],
  halfLifeDays: 180,
} as const;

export const reliabilityRule = {
  /** What an incident costs, by its impact. */
  points: { low: 0.25, medium: 0.5, high: 1, critical: 1.5 },
  /** Percent less for one that was announced. */
  announced: 25,
  halfLife: { days: 365, words: 'every year' },
  /** Shows that every band is credited with, so that one bad night is not all that counts. */
  credit: 3,
  /** The score before there is anything to go by. */
  start: 80,
} as const;
