/** The hours after which an unanswered shift offer expires. It expires at the call time at the latest. */
export const offerHours = 48;
