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
