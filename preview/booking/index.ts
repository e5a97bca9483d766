/** The roster, holds, offers and promotion. */

export const bookingRoom = [] as const;
