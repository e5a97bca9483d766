/** A device keeps what it could not send for so long, and the server believes as long when it was done. */
export const deviceHours = 36;
