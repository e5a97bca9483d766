/** The cue sheet of a show's day, the updates that wait for it on a device, and the paper for when all else fails. */
import type { Day, Timestamp } from './show-records.ts';

export type CueStatus = 'queued' | 'running' | 'done';

export interface Cue {
  /** Its position in the run of show. */
  index: number;
  time: string;
  /** 1 for a cue after midnight. */
  dayOffset: number;
  activity: string;
  owner?: string | undefined;
  status: CueStatus;
  startedAt?: Timestamp | undefined;
}

export interface RoleCheck {
  key: string;
  team: string;
  label: string;
  done: boolean;
  edit: boolean;
  revision: number;
}

export interface CueSheetView {
  title: string;
  date: Day;
  venue: string;
  /** The controls are open. */
  live: boolean;
  canCue: boolean;
  /** Changes with the activities and their order, but not when one is started or finished. */
  revision: number;
  cues: Cue[];
  running: Cue | null;
  next: Cue | null;
  remaining: number;
  /** Minutes behind the plan. */
  delay: number | null;
  door: { inside: number; capacity: number | null } | null;
  checklist: RoleCheck[];
}

/**
 * The values that a form of the sheet sends, as texts: `start` or `finish` with a `step`, `done` or `reopen` with a
 * `key`.
 */
export interface CueInput {
  action: string;
  revision: string;
  step?: string;
  key?: string;
}

export interface CueUpdate extends CueInput {
  operationId: string;
  /** When it was made, and the sheet's date and revision then. */
  at: Timestamp;
  date: Day;
  basis: number;
  /** The status that the cue had; empty for a check. */
  expected: CueStatus | '';
}

export interface OutagePacketView {
  title: string;
  canPrintGuests: boolean;
  text: string;
}
