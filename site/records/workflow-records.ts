/** The grid of dates and venues, the open points of a show, and the rollout of each workflow. */
import type { DeskRecord } from './deal-records.ts';
import type { WorkPerson } from './production-store-records.ts';

export interface GridCell {
  venueId: string;
  status: string;
  /** Another show has the room that day. */
  conflict: boolean;
  item?: DeskRecord<Record<'status' | 'expires' | 'note' | 'proof', string>> | undefined;
}

export interface BookingGridView {
  title: string;
  admin: boolean;
  edit: boolean;
  columns: { name: string; contact?: { name: string; email: string } | undefined }[];
  /** One option for each column. */
  rows: { day: string; options: GridCell[] }[];
}

export interface WaitingRow
  extends Record<
    'id' | 'title' | 'label' | 'section' | 'waitingOn' | 'action' | 'owner' | 'ownerName' | 'due',
    string
  > {
  revision: number;
  /** The oldest first. */
  updates: { at: string; note: string }[];
}

export interface WaitingView {
  title: string;
  today: string;
  edit: boolean;
  team: WorkPerson[];
  rows: WaitingRow[];
}

export interface AllWaitingView {
  today: string;
  rows: Record<'title' | 'show' | 'action' | 'ownerName' | 'due' | 'eventId', string>[];
}

export interface RolloutData {
  status: string;
  owner: string;
  start: string;
  review?: { through: string; shows: string[]; note: string } | undefined;
  /** The oldest first. */
  history: Record<'at' | 'action' | 'note', string>[];
}

export interface RolloutWorkflow extends Record<'kind' | 'label' | 'owner' | 'source', string> {
  /** The shows on which the workflow was carried out. */
  evidence: { id: string; title: string }[];
  record?: { revision: number; data: RolloutData } | undefined;
}

export interface StagingRestore {
  restoredAt: string;
  shows: number;
}

export interface RolloutView {
  today: string;
  /** The server can verify a restore receipt. */
  configured: boolean;
  restored?: StagingRestore | undefined;
  people: WorkPerson[];
  workflows: RolloutWorkflow[];
}
