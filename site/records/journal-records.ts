/** A member's private record of the shows they went to. */

import type { Day } from './show-records.ts';
import type { StickerDefinition } from './sticker-records.ts';

/** `GET /show-journal`. */
export interface JournalView {
  entries: ShowMemory[];
  /** The first-show text of the profile. */
  firstShowMemory?: string;
  /** Notes kept from attendance that was corrected. */
  privateNotes: ShowMemory[];
}

export interface ShowMemory {
  /** Ids of memories without a listed show begin with "memory-". Attendance without any text has no id. */
  id?: string;
  eventId?: string;
  revision: number;
  /** Absent when the listing is gone. */
  event?: MemoryShow;
  /** The sticker earned there. */
  sticker?: StickerDefinition;
  /** When the door confirmed the attendance; absent for self-reported memories. */
  verified?: string;
  /** Added by the member for a show of the past. */
  historical?: boolean;
  note: string;
  lineup: string;
  photos: { id: string; url: string; alt: string }[];
  /** Community galleries of the show. */
  galleries: { id: string; title: string }[];
  /** The text is shown on the profile. */
  featured: boolean;
  /** The photos are shown with the featured text. */
  sharePhotos: boolean;
}

export interface MemoryShow {
  id: string;
  title: string;
  /** Empty when it is not known. */
  date: Day;
  venue?: string;
  venueId?: string;
  artistIds?: string[];
  genres?: string[];
  flyer?: { src: string };
  /** The listing was archived; there is no page to open. */
  archivedOccurrence?: boolean;
}

/** `PUT /show-journal`, answered with `{id, revision}`. */
export interface MemoryEdit {
  /** The memory's id, else its show's; empty for a new memory. */
  eventId: string;
  requestId?: string;
  /** 0 for a new memory. */
  revision: number;
  note: string;
  title?: string;
  date?: string;
  lineup?: string;
  /** Media ids. */
  photos: string[];
  featured: boolean;
  sharePhotos: boolean;
}

/** The answer to `PUT /show-journal`. */
export interface SavedMemory {
  id: string;
  revision?: number;
}
