/** Shifts, open work and availability. */

export const staffingRoom = [] as const;
