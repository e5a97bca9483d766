/** The outside sources of the show catalogue: their state, the changes they propose, and the open decisions. */

export type ProviderKey = 'ticket' | 'notion' | 'instagram' | 'descriptions';

export type IntegrationState =
  | ('workspace_publication' | 'never_connected' | 'disabled' | 'healthy')
  | ('partial' | 'stale' | 'failed' | 'awaiting_first_sync');

export interface IntegrationHealth {
  id: ProviderKey;
  provider: string;
  state: IntegrationState;
  /** Shows are published in Crew HQ alone; the issues are then a history. */
  importsOff: boolean;
  impact: string;
  configured: boolean;
  running: boolean;
  lastComplete: string | null;
  lastData: string | null;
  lastAttempt: string | null;
  lastPartial: string | null;
  /** Unresolved records. */
  affected: number;
  conflicts: number;
  scheduled: boolean;
  nextRun: string | null;
  owner: string;
  error?: string;
  /** In milliseconds since 1970; before it a manual run is refused. */
  retryAfter?: number;
  /** The latest prepared import; `ready` offers it for review. */
  preview?: { id: string; state: string };
  nextAction: string;
  href: string;
}

export interface ShowFacts {
  title: string;
  date: string;
  venue: string;
}

export type SourceField = 'title' | 'date' | 'time' | 'venue' | 'url' | 'status' | 'description' | 'flyer';

export interface FieldComparison {
  field: SourceField;
  saved: string;
  incoming: string;
  /** The reviewer may choose; otherwise `proposed` is what will be saved. */
  eligible: boolean;
  mode: 'keep' | 'incoming';
  proposed: string;
  effect: string;
}

/** A saved show that a proposal may belong to. */
export interface ProposalMatch {
  id: string;
  providerId: string;
  /** The show already has another identity, so the decision is a remap. */
  alreadyLinked: boolean;
  facts: ShowFacts;
  evidence: string[];
  comparison: FieldComparison[];
}

/** An occurrence of the ticket seller that may update a saved show. */
export interface TicketShowProposal {
  id: string;
  version: string;
  incoming: ShowFacts;
  at: string;
  withdrawn: boolean;
  late: boolean;
  dueAt: string | null;
  matches: ProposalMatch[];
}

/** One identity of the ticket seller that several saved shows hold. */
export interface IdentityConflict {
  id: string;
  version: string;
  owners: (ShowFacts & { id: string })[];
}

export interface SourceIssue {
  /** The saved record, when there is one; `eventId` is the source's own id. */
  id?: string;
  eventId?: string;
  kind?: string;
  title?: string;
  cause?: string;
  message?: string;
  consequence?: string;
  resolution?: string;
  retryable?: boolean;
}

/** A conflict. The decision about it sends the whole record back. */
export interface SourceConflict {
  id: string;
  title: string;
  field: string;
  provider: string;
  sourceAt: string;
  current: unknown;
  incoming: unknown;
  manual: unknown;
}

/** `GET /admin/integration-health`. The three long lists share one page number. */
export interface IntegrationHealthView {
  rows: IntegrationHealth[];
  provider: ProviderKey;
  proposals: TicketShowProposal[];
  proposalTotal: number;
  proposalId?: string;
  identityConflicts?: IdentityConflict[];
  issues: SourceIssue[];
  issueTotal: number;
  conflicts: SourceConflict[];
  conflictTotal: number;
  authority: { field: string; authority: string }[];
}

export interface PlanRow {
  action: string;
  title?: string;
  before?: { title: string; fields: Record<string, string> };
  after?: { title: string; fields: Record<string, string> };
  beforeCount?: number;
  afterCount?: number;
}

/** `GET /admin/import-plan`. It can be applied while its state is `preview`. */
export interface ImportPlan {
  id: string;
  state: string;
  message: string;
  created: string;
  expires: string;
  counts: { created: number; updated: number; skipped: number };
  proposed?: number;
  rows: PlanRow[];
  removed: { title: string; consequence: string }[];
  issues: SourceIssue[];
  mappings: { kind: string; sourceId: string; canonicalId: string }[];
}

export interface SourceSync {
  job?: { running: boolean; lastError?: string };
  ok?: boolean;
  message?: string;
  partial?: boolean;
  skipped?: number;
  configured?: boolean;
  scheduled?: boolean;
  lastAttempt?: string | null;
  lastSuccess?: string | null;
  /** Instagram's handles. */
  linked?: number;
  synced?: number;
  unavailable?: number;
}

/** `GET /admin/sync-status`; a source that has nothing to report is left out. */
export type SyncStatus = Partial<Record<'ticketTailor' | 'notion' | 'instagram' | 'descriptions', SourceSync>>;

/** `POST /admin/sync-<route>`. */
export interface RunAnswer {
  message: string;
  queued: boolean;
  /** The run prepared its preview at once. */
  planId?: string;
}
