/** How long before a show its crew is looked at again, for the pages and the server that works it out. */

/** Confirmed workers are asked once more whether they come, from so many hours before their call until so many. */
export const reconfirmation = { from: 72, until: 48 };

/** Roles that nobody covers are listed for so many hours ahead. */
export const coverageHours = 72;
