/** How many days somebody has to accept an invitation to a staff permission. */
export const accessOfferDays = 7;
