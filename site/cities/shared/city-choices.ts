/** The fixed choices of a city's setup, for its pages and for the server that checks them. */
import type { Persona } from '../../records/city-records.ts';

export const personas: readonly Persona[] = ['local_fan', 'visiting_fan', 'competing_promoter', 'city_reviewer'];

export const houseAssets = {
  '/assets/kx-logo-still.webp': 'K.X house mark',
  '/assets/kx-logo-full.jpg': 'K.X house logo',
};

export const sourceTypes = {
  manual: 'Manual intake',
  ticketing: 'Ticket listing reference',
  roster: 'Roster reference',
  venues: 'Venue reference',
  community: 'Community guide',
};
