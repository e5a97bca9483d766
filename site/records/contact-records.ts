/** The bookers' address book: bands with their figures, private contacts, and venues. */
import type { RosterArtist } from './roster-records.ts';
import type { Day } from './show-records.ts';

export type ContactType = 'band' | 'venue' | 'vendor' | 'crew' | 'photographer' | 'flyer_artist';

export interface ContactFields {
  type: ContactType;
  name: string;
  /** For some types these are services. */
  genres: string;
  email: string;
  contact: string;
  lastContact: Day;
  nextContact: Day;
  agreement: string;
  technical: string;
  notes: string;
}

export interface BookingContact {
  id: string;
  revision: number;
  /** The band of the roster that it belongs to, or empty. */
  artistId: string;
  /** The reader learns that there is a contact, but none of its details. */
  contactRestricted: boolean;
  data: Pick<ContactFields, 'type' | 'name'> & Partial<ContactFields>;
}

export interface DirectoryVenue {
  id: string;
  name: string;
  genres: string[];
  pastCount: number;
  lastContact: Day;
  nextContact: Day;
  coBills: { name: string; count: number }[];
  history: { id: string; title: string; date: Day }[];
}

/** `GET /workspace/agency/directory`. */
export interface BookingDirectoryView {
  roster: RosterArtist[];
  focused?: { id: string; name: string };
  /** For a band's own members: its record and nothing else. */
  bandOnly: boolean;
  contacts: BookingContact[];
  canEdit: boolean;
  venues: DirectoryVenue[];
}

/** `listeners` counts all listeners, and `local` those in the scene's city. */
export type CountKey = 'listeners' | 'local' | 'instagram';
export type MetricKey = CountKey | 'pull' | 'reliability';

/** A month's figures. `null` means that the figure was missed; an absent one is not mentioned. */
export interface BandMetricSnapshot extends Partial<Record<MetricKey, number | null>> {
  /** "2027-03". */
  month: string;
  day?: Day;
}

export interface RosterOverrides extends Partial<Record<MetricKey, number>> {
  name?: string;
  hometown?: string;
  genres?: string[];
  logo?: string;
  spotify?: string;
  contact?: string;
}

export interface MetricSource {
  source: 'synced' | 'manual' | 'archive' | 'missing';
  /** A day or an instant. */
  date?: string | undefined;
}

export interface BookedArtist extends Record<CountKey, number | null> {
  id: string;
  name: string;
  hometown: string;
  genres: string[];
  inactive: boolean;
  archived: boolean;
  localBand: boolean;
  logo: string;
  spotify: string;
  instagramUrl: string;
  pull: number | null;
  /** What the pull would be without an override. */
  calculatedPull: number | null;
  pullSource: 'manual' | 'estimated' | 'imported' | 'missing';
  /** May be a range. */
  importedPull: string;
  /** How many counted sets an estimate rests on. */
  samples: number;
  instagramStatus: 'synced' | 'manual' | 'unavailable' | 'unlinked' | 'waiting';
  metricSources: Partial<Record<CountKey, MetricSource>>;
  /** Only for readers who may see it. */
  contact?: string;
}

export interface BandShow {
  date: Day;
  title: string;
  href?: string;
  /** Only where the set was counted. */
  crowd?: number;
  estimate?: number | null;
}

/** `GET /workspace/agency/directory/band/<id>?date=<day>`. */
export interface BandBookingFacts {
  artist: BookedArtist;
  reliability: number | null;
  reliabilitySource: 'manual' | 'default' | 'recorded';
  /** Weighted incident points. */
  penalty: number;
  incidentCount: number;
  incidents: { date: Day; impact: string; title: string }[];
  canViewIncidentDetails: boolean;
  past: BandShow[];
  upcoming: BandShow[];
  /** Days from the last bill to the chosen day, and from that to the next. */
  since: number | null;
  until: number | null;
  metricHistory: BandMetricSnapshot[];
  canEdit: boolean;
  canChangeStatus: boolean;
  manual: RosterOverrides;
  revision: number;
}
