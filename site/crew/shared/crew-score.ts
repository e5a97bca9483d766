/** What the reliability of a crew member is made of, in percent: for the server that works it out and the panel that explains it. */
export const crewScore = { completion: 40, timing: 35, shifts: 25 };
