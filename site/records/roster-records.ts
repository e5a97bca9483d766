/** The booking roster: every band that can be booked, with the figures that matter for a booking. */
import type { Day } from './show-records.ts';

/** From the show being booked to the band's nearest other show. */
export interface RosterGap {
  days: number;
  date: Day;
  /** Whether the other show is "before" or "after". */
  direction: string;
}

export interface RosterArtist {
  id: string;
  name: string;
  /** "MV" for the scene's city, else a state's two letters; a page that names another town keeps that name. */
  hometown: string;
  genres: string[];
  local: boolean;
  inactive: boolean;
  /** The audience it is expected to draw. */
  pull?: number | undefined;
  pastCount: number;
  nearest?: RosterGap | undefined;
  /** In percent. */
  reliability?: number | undefined;
  /** In the scene's city. */
  listeners?: number | undefined;
}

export interface RosterList {
  roster: RosterArtist[];
  /** What a new band can choose from. */
  genres: string[];
}

export interface NewRosterBand {
  name: string;
  hometown: string;
  genres: string[];
}

export interface CreatedRosterBand {
  band: { id: string; name: string };
}

/** One band of a batch, with the fields of its row by name and its written confirmation. */
export type LineupItem = ({ artistId: string } | { newArtist: NewRosterBand }) & {
  base64?: string;
  fileName?: string;
  [field: string]: unknown;
};

export interface LineupBatch {
  items: LineupItem[];
  revision: string;
  localsOnly: boolean;
}
