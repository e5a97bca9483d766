/** Where members are based, and where in the city its venues stand. */
import type { Day } from './show-records.ts';

/** Longitude and latitude in degrees. */
export type MapPoint = readonly [number, number];

export interface MapBorough {
  name: string;
  /** The outline. */
  ring: readonly MapPoint[];
  venues?: MapVenue[] | null;
}

export interface MapVenue {
  id: string;
  name: string;
  point: MapPoint;
  private: boolean;
}

/** `GET` and `PUT /borough-preference`. */
export interface BoroughPreference {
  /** Empty when none is shared. */
  borough: string;
  choices: string[];
  /** For staff and contracted work. */
  required: boolean;
  showOnProfile: boolean;
  revision: number;
  /** Outlines to choose from, and the public venues; may be empty. */
  map: MapBorough[];
}

export interface BoroughChange {
  borough: string;
  showOnProfile: boolean;
  revision: number;
}

/** `GET /admin/geographical-intelligence`. */
export interface GeographyDesk {
  boroughs: (MapBorough & {
    venues: MapVenue[];
    staff: number;
    volunteers: number;
    contractors: number;
    fans: number;
    shows: { count: number; lastShow?: Day };
  })[];
  /** Who made the map. */
  credit: string;
  /** Venues that match no borough. */
  unmapped: { id: string; name: string; private: boolean; revision: number }[];
}

/** `PUT /admin/geographical-intelligence`: places a private venue. */
export interface VenuePlacing {
  venueId: string;
  address: string;
  revision: number;
}
