/**
 * The parts of a crew member's reliability score, in percent, for the server that computes it and the panel that
 * explains it.
 */
export const crewScore = { completion: 40, timing: 35, shifts: 25 };
