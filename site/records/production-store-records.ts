/** A show's production as the server stores it, and what a member may do on it. */
import type { Day, Timestamp } from './show-records.ts';

/** Has the id of its show. Title, date, times and venue are stored with the show. People are account ids. */
export interface Production {
  id: string;
  /** The one revision that every write to the production sends. */
  revision: number;
  updated: Timestamp;
  /** Empty while nobody leads it. */
  lead: string;
  /** The co-promoters. */
  team: string[];
  /** The co-promoters who may also assign work. */
  assigners: string[];
  /** The lead, if they were a co-promoter before, and whether they assigned work as one. */
  promoted?: { lead: string; assigns: boolean } | undefined;
  /** What staff allow the lead and the co-promoters to do. */
  limits: { editProduction: boolean; assign: boolean; review: boolean };
  /** Holders by position key. Lead, team, door and audit are read from where they are stored. */
  positions: Record<string, string[]>;
  /** A cancelled or postponed show is marked on the show itself. */
  state: 'active' | 'archived' | 'removed';
  /** Its date and venue are still requests. */
  privateDraft: boolean;
  dateRequest: DateRequest;
  /** Empty for automatic. */
  priorityOverride: '' | 'high' | 'medium' | 'low' | 'done';
  /** Empty for automatic. */
  contentStage: string;
  /** 0 while it is unknown. */
  capacity: number;
  loadIn: string;
  notes: string;
  checks: Record<'lineup' | 'venue' | 'times' | 'tickets', 'needed' | 'waiting' | 'confirmed' | 'blocked'>;
  /** Set by the first offer to a band. From then on the lineup cannot be changed on the Show Sheet. */
  bookingManaged?: boolean;
  /** The crew that its preset suggested when it was requested. */
  crewRoles?: string[];
  /** Takes part in the crew pilot. */
  pilot: boolean;
  /** The id of a private file with its flyer. */
  artwork?: string;
  /** Whether each act of the lineup is local or touring, by the id of its band, or else its name. */
  localities?: Record<string, 'local' | 'touring' | 'not_recorded'>;
  /** Every verification of its completion, and every removal of one; the oldest first. */
  completions: { action: 'complete' | 'clear'; actor: string; at: Timestamp; reason: string }[];
  /** The oldest first. */
  activity: { label: string; actor: string; created: Timestamp }[];
}

export interface DateRequest {
  status: 'draft' | 'requested' | 'approved' | 'declined';
  /** In order of preference. */
  dates: Day[];
  venueIds: string[];
  /** A venue that was described in free text. */
  requestedVenue: string;
  /** The note on the decision. */
  note: string;
  /** Who sent it, and when. */
  by?: string;
  at?: Timestamp;
}

export type ShowRight =
  /** Connected to the show in any way: by a right, a position, a task or a shift. */
  | 'view'
  | 'manage'
  | 'edit'
  | 'review'
  | 'roster'
  | 'assign'
  | 'assignShifts'
  | 'financial'
  | 'dateReview'
  | 'phaseReview'
  | 'showAdmin'
  | 'canSetPriority'
  /** Runs every show. */
  | 'global'
  /** Approves spending, sales and payments. */
  | 'admin'
  | 'manageAccess'
  | 'door'
  | 'doorReport'
  | 'day'
  | 'audit'
  | 'vendor'
  | 'positions'
  | 'notion';

export type ShowRights = Record<ShowRight, boolean>;

/** The rights that the server sends with a show's pages. */
export type ToldRight = Exclude<ShowRight, 'assignShifts'>;

/** A person as work pages name them. */
export interface WorkPerson {
  id: string;
  name: string;
  username: string;
}

/** Somebody who can be given work. */
export interface AssignablePerson extends WorkPerson {
  /** The crew roles and kinds of work they are verified for. */
  qualifies: string[];
  /** The shows whose door they may work; "*" for all. */
  doorScopes: string[];
}
