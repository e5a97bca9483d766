/** Editing a show together: its live state, and the lists of rows that several people change at once. */
import type { RunOfShowRow } from './run-of-show-records.ts';

/** A record of cells, or a single text. */
export type RowValue = string | object;

export interface LiveRow<Value = RowValue> {
  /** The server's, or one that the page gave a new row. */
  id: string;
  value: Value;
}

/** One member's edits to a list. */
export interface LiveRowPatch<Value = RowValue> {
  /** The rows that the edits start from. */
  base: LiveRow<Value>[];
  /** The member's rows, in screen order. */
  next: LiveRow<Value>[];
  /** The rows of `base` that were moved by hand. */
  moved: string[];
  /** The editor's count of moves; the server does not read it. */
  version: number;
}

/** Where somebody works; both are empty while they are in no field. */
export interface LiveField {
  phase: string;
  field: string;
}

export interface Presence extends LiveField {
  id: string;
  name: string;
}

export type PresenceReport = { tab: string } & ((LiveField & { join?: true }) | { leave: true });

/** What a poll of the run of show carries when it has changed. */
export interface LiveSchedule {
  schedule: LiveRow<RunOfShowRow>[];
  conflicts: string[];
  scheduleEditor?: string;
}

/** `State` is absent if nothing has changed since the token that was sent. */
export type ShowLiveUpdate<State = LiveSchedule> = Partial<State> & {
  token: string;
  presence: Presence[];
  revision: number;
  canEdit: boolean;
};
