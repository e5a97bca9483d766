/** The periods, in days, over which decisions and open work can be reviewed. */
export const reviewPeriods = ['30', '90', '180'] as const;
