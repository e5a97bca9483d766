/** What the crew looks up while it works: links, procedures, terms, and the notes on each venue. */
import type { Day } from './show-records.ts';

export interface ReferenceLink {
  url: string;
  name: string;
  /** A second address, of a map workspace. */
  fallback?: string;
  note?: string;
}

export interface Procedure {
  title: string;
  /** Where this work is done in Crew HQ. */
  guidance: string;
  body: string;
  source: string;
}

/** `GET /workspace/staff/reference`. */
export interface CrewReference {
  organization: boolean;
  links: ReferenceLink[];
  promoter: boolean;
  docs: Procedure[];
  /** One text, in sections headed "# 1) …". */
  lingo?: string;
  admin: boolean;
  captured?: Day;
  rosterCount?: number;
}

export interface OrganizationStructure {
  revision: number;
  body: string;
  source: string;
}

export interface VenueBrief {
  verified?: Day;
  sourceDate?: Day;
  loadIn?: string;
  parking?: string;
  capacity?: number | null;
  gear?: string;
  notes?: string;
  booking?:
    | (Partial<Record<'hours' | 'sound' | 'services' | 'contact' | 'phone', string>> &
        Partial<Record<'houseSound' | 'greenRoom', boolean>>)
    | null;
}

export interface VenueProductionPack {
  tech: string;
  /** Tables, of rows, of cells. */
  lighting: string[][][];
  notes?: string;
  files: { id: string; label: string }[];
}

export interface AdvancedVenue {
  id: string;
  name: string;
  /** The venue has a public page; otherwise only the reference knows it. */
  listed: boolean;
}

/** `GET /workspace/staff/venue-advance[/<venue>]`. */
export type VenueAdvance =
  { directory: AdvancedVenue[] } | (AdvancedVenue & { data?: VenueBrief; resource?: VenueProductionPack });

export interface VenueDiagram {
  base64: string;
  mime: string;
}

/** How many of each an import stored. */
export type ReferenceImported = Record<'roster' | 'venues' | 'audits', number>;
