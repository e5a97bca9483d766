/** The staff desks of a show, and other cities. */

export const citiesRoom = [] as const;
