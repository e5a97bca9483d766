/** The hours before a show at which its crew is checked, for the pages and the server. */

/** Confirmed workers are asked again between these hours before their call. */
export const reconfirmation = { from: 72, until: 48 };

/** Roles without a confirmed worker are listed for shows within this many hours. */
export const coverageHours = 72;
