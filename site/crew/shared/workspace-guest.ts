/** Guest lists name the band whose guest somebody is; the promoter's own guests have a value of their own. */
export const promoterGuest = '__promoter__';

export const guestlistLabel = (band: string): string => (band === promoterGuest ? 'Promoter' : band);
