/** Assignments: one piece of work on a show, offered to one member, done by them and reviewed by a show lead. */
import type { PayoutTerms } from './payout-records.ts';
import type { AssignablePerson, WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export type TaskKind = 'flyer' | 'promo' | 'coverage' | 'decision';

export type TaskStatus =
  | 'requested'
  | 'offered'
  | 'accepted'
  | 'in_progress'
  | 'blocked'
  | 'draft_submitted'
  | 'review'
  | 'revisions_requested'
  | 'approved'
  | 'delivered'
  | 'confirmed'
  | 'attended'
  | 'complete'
  | 'final_ready'
  | 'cancelled'
  | 'declined'
  | 'expired';

export type TaskVerb =
  | 'accept'
  | 'decline'
  | 'start'
  | 'block'
  | 'submit'
  | 'approve'
  | 'revise'
  | 'confirm'
  | 'attended'
  | 'complete'
  | 'deliver'
  | 'refresh_brief'
  | 'reopen'
  | 'cancel';

/** The show tool that a task links to. Empty: the server chooses. */
export type WorkTool = '' | 'run-of-show' | 'booking' | 'flyers' | 'crew' | 'release' | 'closeout' | 'none';

export interface TaskRights {
  /** The viewer is the assignee. */
  own: boolean;
  /** May edit, reassign, cancel and reopen it, and take the assignee's working steps. */
  assign: boolean;
  review: boolean;
  manage: boolean;
}

/** The facts of a show that a brief is written from. */
export interface TaskShow {
  id: string;
  title: string;
  date: Day;
  time: string;
  venue: string;
  age: string;
  lineup: string;
  ticketUrl: string;
  timeZone: string;
}

/** An open prerequisite. It has an id when it is another assignment. */
export interface TaskBlocker {
  id?: string;
  label: string;
}

export interface TaskDelivery {
  id: string;
  version: number;
  stage: 'draft' | 'final';
  note: string;
  created: Timestamp;
  fileId?: string;
  url?: string;
}

export interface TaskFile {
  id: string;
  name: string;
  mime: string;
}

export interface TaskData extends PayoutTerms {
  title: string;
  brief: string;
  /** A day, until its end in the show's zone, or an instant; empty for none. */
  due: Day | Timestamp;
  channel: string;
  guidePhase?: string;
  /** The stored choice. */
  workTool: WorkTool;
  briefSnapshot: TaskShow;
  /** The oldest first, as the comments are. */
  deliveries: TaskDelivery[];
  approvedDeliveryId?: string;
  comments: { name: string; created: Timestamp; body: string }[];
  lastDecision?: { action: string; created: Timestamp; note: string };
  flyerSpec?: { promoter?: string; format?: string };
}

interface TaskFacts {
  id: string;
  kind: TaskKind;
  status: TaskStatus;
  /** Empty while it is not assigned. */
  assignee: string;
  reviewerName?: string;
  revision: number;
}

/** `GET /workspace/tasks/<id>`. */
export interface WorkTask extends TaskFacts {
  blockers: TaskBlocker[];
  event_id: string;
  assigneePerson?: WorkPerson;
  rights: TaskRights;
  /** The show's current facts. */
  event: TaskShow;
  /** The tool as it is resolved for the viewer; empty for none. */
  workTool: WorkTool;
  files: TaskFile[];
  data: TaskData;
}

/** The fields of a task in every list. */
interface TaskLine extends TaskFacts {
  title: string;
  /** A day or an instant. */
  due: Day | Timestamp;
  /** The viewer has not opened it since it changed. */
  isNew: boolean;
  updated: Timestamp;
  /** Practice for a phase of the guide. It does not count anywhere. */
  optionalPhase?: boolean;
  /** The data from which the status facts are computed. */
  data?: { approvedDeliveryId?: string; expectedPayout?: number };
}

/** A task on the work board and on a production page. */
export interface WorkTaskRow extends TaskLine {
  eventId: string;
  event: Pick<TaskShow, 'id' | 'title' | 'date' | 'timeZone'>;
  assigneePerson?: WorkPerson;
  overdue: boolean;
  guidePhase?: string;
}

/** `POST /workspace/tasks/<id>/action`. */
export interface WorkTaskAction {
  action: TaskVerb;
  note?: string;
  revision: number;
  proofChecks?: string[];
}

/** The answer to a write about one task. */
export interface TaskAnswer {
  task: WorkTask;
}

/* ---- Assigning ---- */

export interface AssignmentShow {
  id: string;
  title: string;
  date: Day;
  venue: string;
}

/** `GET /workspace/assignment-options`. */
export interface AssignmentOptions {
  shows: AssignmentShow[];
  members: AssignablePerson[];
}

/** `POST /workspace/shows/<id>/tasks`. */
export interface NewWorkTask {
  title: string;
  due: Day;
  brief: string;
  kind: TaskKind;
  workTool?: WorkTool;
  channel?: string;
  payoutBasis?: string;
  /** Dollars, as typed. */
  expectedPayout?: string;
  payoutHours?: string;
  dueOffset?: number;
  confirmDuplicate?: boolean;
  assignee: string;
  operationId?: string;
  guidePhase?: string;
}

export interface CreatedTask {
  id: string;
}

/* ---- The task desk ---- */

export interface DeskTaskRow extends Omit<TaskLine, 'due'> {
  blockers: TaskBlocker[];
  href: string;
  /** The day only, even if the deadline has a time. */
  due?: Day;
  owner: WorkPerson | null;
  /** What happens next. */
  next: string;
  /** Days from the show's date. */
  dueOffset?: number;
  timeZone: string;
  canEdit: boolean;
  canReview: boolean;
  stateGroups?: { domain: string; state: string; label: string }[];
  /** A flyer commission with terms of its own. */
  versionedFlyer?: boolean;
  directOfferPay?: PayoutTerms;
  event: Pick<TaskShow, 'id' | 'title' | 'date'>;
}

/** `GET /workspace/desk/assignments`; a show's view has these too. */
export interface DeskTaskListing {
  show: { id: string; date?: Day };
  tasks: DeskTaskRow[];
  members: AssignablePerson[];
  today: Day;
}

/** A task's details in the history. Only a change of these details records the prerequisites. */
export interface TaskDetails {
  title: string;
  due: Day;
  dueOffset?: number | undefined;
  gates?: string[];
  dependencies?: string[];
}

export interface TaskChange {
  id: string;
  action: string;
  actor: string;
  created: Timestamp;
  before: TaskDetails;
  after: TaskDetails;
}

/** `GET /workspace/desk/task/<id>`. */
export interface DeskTaskDetail {
  task: WorkTask;
  meta: { due: Day; dueOffset?: number; gates: string[]; dependencies: string[] };
  /** The requirements of a show that a task can wait for, with their labels. */
  gates: Record<string, string>;
  blockers: TaskBlocker[];
  peers: { id: string; title: string }[];
  history: TaskChange[];
  admin: boolean;
  people: AssignablePerson[];
}

export type DeskOperation = 'due' | 'relative' | 'reassign' | 'cancel' | 'start' | 'reopen' | 'complete';

export interface PlannedTask {
  due: Day;
  owner: string;
  status: TaskStatus;
}

export interface DeskTaskPreview {
  rows: { title: string; before: PlannedTask; after: PlannedTask }[];
  proof: string;
}

export interface DeskTasksSaved {
  saved: number;
}

/** The answer to `POST /workspace/tasks/accept`. */
export interface OfferOutcomes {
  outcomes: { id: string; status: 'accepted' | 'changed' }[];
}
