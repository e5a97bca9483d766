/** An offer of a shift lapses when nobody has answered it for so long, and no later than at its call. */
export const offerHours = 48;
