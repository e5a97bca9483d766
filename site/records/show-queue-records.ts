/** The choices and figures for a show's lineup, shows with something missing, and shows from the old calendar. */
import type { BookingGap } from './operations-records.ts';
import type { RosterArtist } from './roster-records.ts';
import type { Day } from './show-records.ts';

/** Here `local` is the number of listeners in the city. */
export interface ShowRosterArtist extends Omit<RosterArtist, 'local' | 'listeners'> {
  localBand: boolean;
  local?: number | undefined;
  href: string;
}

export interface ShowRosterView {
  title: string;
  date: Day;
  /** The short gaps that wait for this member's decision, by artist. */
  pending: { id: string; name: string; gap: BookingGap }[];
  artists: ShowRosterArtist[];
}

export interface SetCrowdsView {
  title: string;
  date: Day;
  /** Counted at the door. */
  total: number | null;
  editable: boolean;
  artists: { id: string; name: string; crowd: number | null; total: number | null; revision: number }[];
}

export type QueuedShow = Record<'title' | 'date' | 'venue' | 'href', string>;

export interface ShowQueueView {
  issues: (QueuedShow & { kind: 'date' | 'venue' | 'lineup' | 'booking gap'; label: string })[];
  duplicates: QueuedShow[][];
}

/* ---- The cutover from the old calendar ---- */

export type SourceRow = Record<'id' | 'title' | 'date' | 'status' | 'ticket', string>;

export interface CutoverField extends Record<'key' | 'label' | 'before' | 'after', string> {
  editable: boolean;
}

export interface CutoverItem {
  source: SourceRow;
  state: string;
  candidates: (Record<'id' | 'title' | 'date' | 'kind', string> & { fields: CutoverField[] })[];
  draftFields: CutoverField[];
}

export interface CutoverPlan {
  week: Day;
  end: Day;
  items: CutoverItem[];
  signature: string;
}

export interface CutoverBatch {
  id: string;
  week: Day;
  end: Day;
  /** From this day on, staff work in Crew HQ. */
  cutover: Day;
  /** Shows without a `sourceId` were imported before imports could be undone. */
  shows: { id: string; sourceId?: string | undefined }[];
  undo?: { result: { id: string; state: string; preserved: number }[] } | undefined;
}

export interface CutoverView {
  today: Day;
  history: CutoverBatch[];
}
