/** What the tools of the crew flow read under `/workspace/flow/`. */

import type { FlyerValue } from './desk-records.ts';
import type { InboxItem } from './offers-inbox-records.ts';
import type { PhaseId } from './production-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { TaskKind } from './task-records.ts';

/**
 * The base of the records in this file that need an id and a heading. A field added here becomes
 * required in every type that extends it, from `DatedShow` to `SavedView`, and in the plain lists
 * typed `Titled[]`.
 */
export interface Titled {
  id: string;
  title: string;
}

export interface DatedShow extends Titled {
  date: Day;
}

/* ---- Dispatch ---- */

export type DispatchAudience = 'all' | 'door' | 'production' | 'media' | 'vendors' | 'promo';

export interface Cue {
  time: string;
  activity: string;
}

/**
 * One entry holds both ends of a move: `old` is the time before it, the inherited `time` the one
 * after.
 */
export interface CueMove extends Cue {
  old: string;
}

export interface CrewInstruction extends Titled {
  audience: DispatchAudience;
  at: Timestamp;
  message: string;
  changes: CueMove[];
  /**
   * Stays a number even where `total` is null, so check `total` before showing the two as a
   * fraction.
   */
  received: number;
  /** Null where acknowledgements are not counted for this reader. */
  total: number | null;
  needsAck: boolean;
}

export interface CrewDispatch extends Titled {
  /**
   * `running` and `next` can be null independently of each other, so test each one before reading
   * its time.
   */
  running: Cue | null;
  next: Cue | null;
  /** In minutes. */
  delay: number | null;
  /** The newest first. */
  changed: CrewInstruction[];
  canDispatch: boolean;
  canMove: boolean;
}

/**
 * A clock time cannot show that a cue crossed midnight, so both ends of a change carry a day
 * offset. A cue at 23:45 that is delayed by 30 minutes reads 00:15, with `dayOffset` one above
 * `oldDayOffset`.
 */
export interface DelayPreview {
  changes: (CueMove & { oldDayOffset: number; dayOffset: number })[];
  checkpoints: (Cue & { dayOffset: number })[];
  warnings: string[];
  releases: { role: string; date: Day; out: string }[];
  proof: string;
}

/* ---- Rehearsal ---- */

export type SeatRole = 'promoter' | 'flyer' | 'photo' | 'door';

export interface RehearsalShows {
  managed: DatedShow[];
  /**
   * These carry no date, unlike `managed`, so the two lists cannot be merged and sorted by day.
   */
  assigned: Titled[];
}

export interface RehearsalSeat {
  role: SeatRole;
  owner: string;
  own: boolean;
  steps: string[];
  done: string[];
  /** Why the next step cannot be taken yet. */
  waiting: string;
}

export interface RehearsalRoom extends Titled {
  revision: number;
  manage: boolean;
  snapshot: {
    venue: string;
    date: Day;
    schedule: Cue[];
    /**
     * A role may have no key at all, which a reader has to handle as well as an empty list.
     */
    deadlines: Partial<Record<SeatRole, { label: string; due: Day }[]>>;
  } | null;
  roleRows: RehearsalSeat[];
  people: WorkPerson[];
  practice: { ticket: string };
  friction: { role: SeatRole; step: string; note: string }[];
}

/* ---- Decisions and saved views ---- */

export type DecisionKind = TaskKind | 'date' | 'phase' | 'expense';

export interface PendingDecision extends Titled {
  kind: DecisionKind;
  show: string;
  when: Day;
  by: string;
  owner: string;
  /** What it is holding up. */
  blocks: string;
  detail: string;
  href: string;
  revision: number;
  bulk: boolean;
  /**
   * The type does not tie `dates` or `venueIds` to one `kind`, so test for their presence;
   * checking `kind` does not narrow them.
   */
  dates?: Day[];
  venueIds?: string[];
}

export interface Decisions {
  items: PendingDecision[];
  venues: { id: string; name: string }[];
}

export type ViewColumn = 'show' | 'date' | 'owner' | 'status';

export interface SavedView extends Titled {
  own: boolean;
  shared: boolean;
  type: 'shows' | 'work' | 'decisions' | 'coverage';
  query: string;
  /** 0 for all time. */
  days: number;
  /**
   * Resolves to title, date, owner or status. `group` drops the date instead, which leaves show,
   * owner, status or the empty string for no grouping.
   */
  sort: 'title' | Exclude<ViewColumn, 'show'>;
  group: '' | Exclude<ViewColumn, 'date'>;
  filter: '' | 'photo' | 'flyer' | 'date' | 'expense';
  columns: ViewColumn[];
  revision: number;
}

/**
 * A row has all four columns whatever the view's `columns` selects, so the selection has to be
 * applied when the row is drawn.
 */
export type ViewRow = Record<ViewColumn | 'href' | 'title', string>;

export interface SavedViews {
  view: SavedView;
  views: (Titled & { shared: boolean })[];
  rows: ViewRow[];
  /** May be more than the rows given. */
  total: number;
  canShare: boolean;
}

/* ---- Recipes ---- */

export interface RecipeStep {
  key: string;
  title: string;
  phase: PhaseId;
  kind: TaskKind;
  /** Days from the show's date; negative before it. */
  offset: number;
  /**
   * A rule for choosing the owner, not a person; the preview gives a name in `ownerName`.
   */
  owner: 'unassigned' | 'lead';
  /** Its phase cannot be handed in before the task is done. */
  approval: boolean;
  instructions: string;
}

export interface ShowRecipe {
  id: string;
  name: string;
  version: number;
  /** 0 for a recipe that can only be copied. */
  revision: number;
  rows: RecipeStep[];
}

export interface Recipes {
  shows: DatedShow[];
  eventId: string;
  recipes: ShowRecipe[];
  prior: { recipeId: string; name: string; version: number } | null;
  admin: boolean;
  phases: Titled[];
}

export interface RecipePreview {
  recipe: Pick<ShowRecipe, 'id' | 'name' | 'version'>;
  eventId: string;
  rows: {
    title: string;
    approval: boolean;
    /**
     * Worked out from the step's `offset`: a show on the 20th and an offset of -14 give the 6th.
     * If that day has passed, this holds today and `overdue` is true.
     */
    due: Day;
    /** Its day has passed, so it is due today. */
    overdue: boolean;
    ownerName: string;
    existing: boolean;
    changed: boolean;
  }[];
  removed: { title: string }[];
  proof: string;
}

export interface RecipeApplied {
  created: number;
  kept: number;
}

/* ---- The booking planner and roster relationships ---- */

export interface MonthEntry {
  day: Day;
  eventId: string;
  href: string;
  title: string;
  status: string;
  venue: string;
  priority: string;
  flyer?: FlyerValue;
  approvedFlyer?: string | undefined;
}

export interface MonthSignal {
  day: Day;
  kind: string;
  label: string;
  href?: string;
  shows?: { href: string; title: string }[];
}

/**
 * Entries and signals are two flat lists that share only `day`, so a calendar has to group both by
 * that field.
 */
export interface BookingMonth {
  month: string;
  today: Day;
  entries: MonthEntry[];
  signals: MonthSignal[];
}

export interface RosterRelationship {
  kind: 'artist' | 'venue';
  /** Empty while no record is open. */
  id: string;
  name: string;
  entities: { id: string; name: string }[];
  global: boolean;
  profile: { channel: string; owner: string; ownerId: string; revision: number } | null;
  people: WorkPerson[];
  shows: {
    href: string;
    title: string;
    date: Day;
    offers: { href: string; status: string; expires: Day }[];
    /** `next` is the task that follows it up. */
    notes: { note: string; by: string; at: Day; next: string }[];
  }[];
  assignable: Titled[];
}

/* ---- Reimbursements and comparisons ---- */

export interface Reimbursements {
  /**
   * A null `amount` is not zero. Arithmetic would silently count it as 0, so leave such rows out
   * of a sum or mark the sum as incomplete.
   */
  rows: { payee: string; amount: number | null; show: string; status: string; due: Day; href: string }[];
}

export type ComparisonRange = 'capacity' | 'price' | 'lead';

/**
 * The template type expands to six keys, from `capacityMin` to `leadMax`, beside the four plain
 * ones. All are text, so convert before comparing: as strings, "90" sorts after "100".
 */
export type ComparisonFilters = Record<
  'days' | 'venue' | 'genre' | 'weekday' | `${ComparisonRange}${'Min' | 'Max'}`,
  string
>;

/**
 * Each measure can be null by itself. A ratio such as attended to projected needs both values, and
 * a projection above zero.
 */
export interface ComparedShow {
  href: string;
  title: string;
  date: Day;
  venue: string;
  tags: string[];
  projected: number | null;
  attended: number | null;
  loggedEntries: number | null;
  /** In cents. */
  presales: number | null;
  clicks: number | null;
  purchases: number | null;
  reportRange: [Day, Day] | null;
  lead: number | null;
}

export interface ShowLesson {
  id: string;
  revision: number;
  data: Record<'title' | 'observation' | 'experiment' | 'metric' | 'result' | 'eventId', string> & {
    status: 'proposed' | 'applied' | 'reviewed';
  };
}

/**
 * The filters lie at the top level beside the results, so `venue` is the filter's value while
 * `venues` is a list; `genre` and `genres` differ in the same way.
 */
export interface ShowComparison extends ComparisonFilters {
  venues: string[];
  genres: string[];
  rows: ComparedShow[];
  lessons: ShowLesson[];
  admin: boolean;
  choices: DatedShow[];
}

/* ---- Public impact ---- */

export type PublicFacts = Record<'title' | 'date' | 'time' | 'venue' | 'age' | 'lineup' | 'status', string>;

/**
 * `actual` and `proposed` have the same seven text keys, so they can be compared key by key. The
 * lineup is one string, so a single changed act marks all of it as different.
 */
export interface PublicImpact {
  title: string;
  actual: PublicFacts;
  proposed: PublicFacts;
  publicId: string;
  flyer: { src: string; alt: string } | null;
  draft: boolean;
  notice: string;
  archived: boolean;
  sticker: boolean;
  gallery: Titled[];
}

/** Without a show, only the member's shows; with one, only that show and the member's part of it. */
export interface ShowWorkView {
  shows: DatedShow[];
  eventId?: string;
  items?: InboxItem[];
  /**
   * `due` and `status` are plain strings here, so the compiler will not catch a value outside the
   * `Day` or task status types.
   */
  tasks?: Record<'id' | 'title' | 'status' | 'due', string>[];
}
