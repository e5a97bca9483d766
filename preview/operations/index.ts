/** The operations desk and the show day. */

export const operationsRoom = [] as const;
