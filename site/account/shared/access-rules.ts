/** An invitation to a staff permission waits so many days for its answer. */
export const accessOfferDays = 7;
