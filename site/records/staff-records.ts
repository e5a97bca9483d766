import type { ConsoleLists } from './console-records.ts';
import type { Permission } from './session-records.ts';

/** `GET /admin/overview` and `GET /admin`: the Admin Desk as the signed-in staff member sees it. */
export interface AdminOverview extends ConsoleLists {
  permissions: Permission[];
  staffScope?: {
    /** The page that their desk begins with. */
    landing?: string;
    label?: string;
  };
  /** The number of waiting requests, by queue. */
  approvalCounts?: Record<string, number>;
  pendingApprovals?: number;
  deploymentVersion?: string;
  /** Without it, the overview is the board of the review queues. */
  deskOverview?: DeskOverview;
}

type Owner = { name: string } | null;

/** The place to deal with something, and the text of the link to it. */
interface Step {
  href: string;
  action: string;
}

export interface SystemFailure extends Step {
  /** Begins with `import:` for a problem of an import. */
  id: string;
  title: string;
  details: string;
  examples: { record: string; consequence: string }[];
  ageSeconds: number | null;
  count: number | null;
  owner: string;
  lastComplete: string | null;
  historical?: boolean;
}

export interface SavedConnection {
  provider: string;
  importsOff: boolean;
  state: string;
  affected: number;
  conflicts: number;
  impact: string;
  lastComplete: string | null;
  href: string;
}

export interface DeskQueue {
  key: string;
  title: string;
  count: number;
  /** New messages; only the inbox has this. */
  unread: number;
  oldest: { ageSeconds: number | null; name: string; type?: string; received: string; owner: Owner } | null;
  /** What the age is counted from. */
  ageBasis: string;
  assigned: number;
  unassigned: number;
  next: { href: string; label: string };
}

export interface ShowToday extends Step {
  title: string;
  time: string;
  timeZone: string;
  venue: string;
  status: string;
  published: boolean;
  owner: Owner;
}

export interface Origins {
  explicitTest: number;
  otherOrUnknown: number;
}

export interface CommunityTotals {
  accounts: Origins & { total: number; activeConfirmed: number };
  shows: { total: number; knownImported: number; otherOrUnknown: number };
  verifiedCheckins: number;
  checkinCategories: Origins;
  earnedStickers: number;
  stickerCategories: Origins;
  notice: string;
}

/** What needs attention within a member's scope. */
export interface DeskOverview {
  landing: string;
  scope: { global: boolean; label: string };
  system: { items: SystemFailure[]; notice: string; integrations: SavedConnection[] };
  /** Ten at most. */
  urgent: (Step & { title: string; ageSeconds: number | null; owner: Owner })[];
  urgentTotal: number;
  queues: DeskQueue[];
  /** Twenty at most. */
  today: ShowToday[];
  todayTotal: number;
  totals: CommunityTotals | null;
  generatedAt: string;
}

/** `GET /admin/release`. */
export interface ReleaseStatus {
  notice: string;
  /** The evidence belongs to the very files that are served. */
  evidenceCurrent: boolean;
  version: string;
  candidate: string;
  recordedAt?: string;
  checks: { title: string; result: string; scope: string }[];
  journeys: { title: string; description: string; href: string; action: string }[];
  knownLimits: { title: string; state: string; details: string }[];
  /** Empty if none was taken. */
  sourceHash: string;
}
