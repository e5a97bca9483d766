import type { Permission } from './session-records.ts';

/** `GET /admin/overview`: what the Admin Desk holds for a member of the staff. */
export interface AdminOverview {
  permissions: Permission[];
  staffScope?: {
    /** The page that their desk begins with. */
    landing?: string;
    label?: string;
  };
  /** What waits, by queue. */
  approvalCounts?: Record<string, number>;
  deploymentVersion?: string;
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
  sourceHash: string;
}
