/** The run of show: a show's timed activities, and who is responsible for each. */
import type { LiveRow } from './live-records.ts';

export type ActivityKind = 'load-in' | 'soundcheck' | 'doors' | 'set' | 'changeover' | 'curfew' | 'other';

/** Rows are compared as text, so the fields are always in this order. Times are 24-hour. */
export interface RunOfShowRow {
  /** 1 on the day after the show's date. */
  dayOffset: number;
  time: string;
  /** May be empty. An end before its start falls on the following day. */
  end: string;
  kind: ActivityKind;
  activity: string;
  owner: string;
  notes: string;
}

export interface Schedule {
  /** By start time. Show day names a row by its position here. */
  entries: RunOfShowRow[];
  liveRows: LiveRow<RunOfShowRow>[];
  conflicts: string[];
  gaps: string[];
  /** Absent until the start is confirmed. */
  guestlist?: { label: string };
  logistics: { curfew: string; curfewNextDay: boolean };
  shifts: { role: string; date: string; call: string; out: string; status: string }[];
}

export interface RunOfShow {
  event: { id: string; time?: string; timeZone?: string };
  rights: { edit: boolean };
  revision: number;
  schedule: Schedule;
}

export interface ScheduleSaved {
  revision: number;
  conflicts: string[];
  liveRows: LiveRow<RunOfShowRow>[];
}

export interface ScheduleWindow {
  loadIn: string;
  curfew: string;
  nextDay: boolean;
  /** The number of bands as typed; empty for the confirmed lineup. */
  count: string;
}

export interface ScheduleTemplate {
  id: string;
  title: string;
  first: string;
  last: string;
  /** Minutes left before the curfew. */
  buffer: number;
  rows: RunOfShowRow[];
}

export interface ScheduleOptions {
  choices: ScheduleTemplate[];
}
