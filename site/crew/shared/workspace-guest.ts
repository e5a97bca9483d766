/** The value for the promoter's own guests in guest lists. All other guests have the band that invited them. */
export const promoterGuest = '__promoter__';

export const guestlistLabel = (band: string): string => (band === promoterGuest ? 'Promoter' : band);
