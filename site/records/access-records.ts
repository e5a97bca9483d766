/** What members may do and where, and who gave it to them. */
import type { Permission } from './session-records.ts';

/** `GET /access`. */
export interface AccessView {
  /** The member may give access. */
  canGrant: boolean;
  /** The member sees everybody's records. */
  admin: boolean;
  people: { id: string; name: string; username: string }[];
  /** What can be granted: labels by permission key. */
  grantActions: Record<string, string>;
  /** Labels of every permission key. */
  actions: Record<string, string>;
  /** Where a permission can apply: a show, a page, the whole site. */
  scopes: { type: string; id: string; name: string }[];
  invitations: AccessInvitation[];
  grants: AccessGrant[];
  /** Shows that the member leads. */
  assignments: { href: string; show: string; kind: string }[];
  /** Older staff permissions. */
  legacy: Permission[];
}

export interface AccessInvitation {
  id: string;
  revision?: number;
  data: { action: string; reason: string };
  recipient: string;
  scopeLabel: string;
  state: 'pending' | 'accepted' | 'declined' | 'cancelled' | 'expired';
  grantorName: string;
  expires: string;
  /** Addressed to this member. */
  mine: boolean;
  canCancel: boolean;
}

export interface AccessGrant {
  id: string;
  person: string;
  label: string;
  state: 'active' | 'revoked' | 'expired';
  scopeLabel: string;
  grantorName: string;
  created: string;
  /** Empty for no expiry. */
  expires: string;
  reason: string;
  canRevoke: boolean;
}

/** `POST /access`. */
export type AccessChange =
  | {
      operation: 'grant' | 'invite';
      userId: string;
      action: string;
      /** The chosen scope, whole and by its parts: `<type>|<id>`. */
      scope: string;
      scopeType: string;
      scopeId: string;
      /** An instant, or empty for no expiry. */
      expires: string;
      reason: string;
    }
  | { operation: 'accept' | 'decline' | 'cancel'; id: string; revision?: number }
  | { operation: 'revoke'; id: string; reason: string };
