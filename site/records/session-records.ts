/** Who is signed in, and what the server says about them. */
import type { EntryStatus } from './account-records.ts';
import type { NotificationCounts } from './notification-records.ts';
import type { Profile } from './profile-records.ts';

export interface Permission {
  capability: string;
  /** A show's id, or "*" for all shows. */
  event_id: string;
}

export interface SessionUser {
  id: string;
  username: string;
  email: string;
  verified: boolean;
  testAccount?: boolean;
  permissions: Permission[];
}

/** An identity that a member may publish as. */
export interface ActingIdentity {
  value: string;
  name: string;
  authority?: string;
}

export interface SessionNavigation {
  identities: ActingIdentity[];
  actingAs: string;
  revision: number;
  /** The scene they browse; its shows and pages count as local. */
  sceneId?: string;
  sceneName?: string;
  homeSceneId?: string;
  /** The bands whose rehearsals they take part in. */
  rehearsalBands?: { id: string; name: string }[];
  cityOperations?: boolean;
  cityPending?: boolean;
}

/** What a member has in Crew HQ. */
export interface WorkspaceSummary {
  available: boolean;
  unread: number;
  taskUnread?: number;
  canManage?: boolean;
  canStart?: boolean;
  home?: string;
  /** The areas of Crew HQ that the member may open, by name; absent when the server does not distinguish them. */
  workAreas?: Partial<Record<string, boolean>> | null;
  flyerAssignments?: boolean;
  vendorDeskTab?: boolean;
  canViewRoster?: boolean;
  title?: string;
  openRoles?: number;
}

/** The signed-in state, replaced whole at every refresh. */
export interface Session {
  csrf?: string;
  local?: boolean;
  user?: SessionUser;
  entry?: EntryStatus;
  /** The member's own page. */
  profile?: Profile;
  admission?: { approved?: boolean; status?: string };
  navigation?: SessionNavigation;
  workspace?: WorkspaceSummary;
  notificationCounts?: Pick<NotificationCounts, 'unread'> & Partial<NotificationCounts>;
  unreadFollowPosts?: number;
  pageUpdates?: number;
  participationChanges?: number;
  pendingApprovals?: number;
  approvalCounts?: Record<string, number>;
  benefitsStaff?: boolean;
  adminSetupEligible?: boolean;
}

/** `POST /login`, `/register` and `/forgot`. */
export interface SignInAnswer extends Session {
  /** The account exists, but the member still has to sign in. */
  requiresSignIn?: boolean;
  message?: string;
}

/** `/presence`. Admitted members also receive their counts. */
export interface Presence extends Partial<Session> {
  online: number;
}

export interface WorkspaceAnswer {
  workspace: WorkspaceSummary;
}
