/** Members as staff see them, and the changes that staff make to them. */
import type { AccessGrant } from './access-records.ts';
import type { Permission } from './session-records.ts';
import type { CosmeticAccessKey } from './sticker-records.ts';

export type AccountState = 'active' | 'pending' | 'denied' | 'restricted' | 'unverified' | 'test';

export interface ListedMember {
  id: string;
  name: string;
  username: string;
  status: AccountState;
  verified: boolean;
  testAccount: boolean;
}

/** `GET /admin/members?q&state&page`. */
export interface MemberDirectory {
  items: ListedMember[];
  total: number;
  /** How many the viewer may see without any filter. */
  unfilteredTotal: number;
  page: number;
  more: boolean;
  filters: { q: string; state: string };
  /** The viewer may change recognitions and make test accounts. */
  canRecognize: boolean;
  /** For full admins: the members about whom a full-admin request waits. */
  adminReviews?: { name: string; userId: string }[] | null;
  version?: number;
}

/** `GET /admin/members` with `picker=members`. */
export interface FoundMembers {
  items: Pick<ListedMember, 'id' | 'name' | 'username'>[];
  more: boolean;
}

export type MemberTab =
  'overview' | 'associations' | 'participation' | 'recognitions' | 'access' | 'customization' | 'history';

/** Current work that a change may take away. */
export interface ActiveWork {
  title: string;
  kind: string;
  state: string;
  href: string;
}

export type AssociationKind = 'artist' | 'venue' | 'event';

export interface MemberAssociation {
  label: string;
  kind: AssociationKind;
  href: string;
  editable: boolean;
  /** The id of the page or show. */
  target: string;
}

export interface AttendanceItem {
  id: string;
  title: string;
  date: string;
  timeZone: string;
  checked: boolean;
  canAdd: boolean;
  version: number;
}

export interface MemberAttendance {
  filters: { q: string; checked: string; month: string; order: string };
  total: number;
  items: AttendanceItem[];
  page: number;
  more: boolean;
}

export interface PermissionChange {
  capability: string;
  /** A show, or "*" for all. */
  eventId: string;
  granted: boolean;
  expectedGranted: boolean;
}

/** A change of somebody's full admin, which a second administrator decides. */
export interface FullAdminRequest {
  id: string;
  revision: number;
  entry: PermissionChange;
  /** All of its changes, when it holds more than one. */
  entries?: PermissionChange[];
  state: 'pending' | 'approved' | 'rejected' | 'superseded';
  proposedBy: string;
  reason: string;
  canReject: boolean;
  /** False if the permissions have changed since they were proposed. */
  canReview: boolean;
}

export interface CosmeticChoice {
  id: CosmeticAccessKey;
  label: string;
  group?: string;
  /** The options that a pack unlocks. */
  includes?: CosmeticAccessKey[];
}

export interface MemberCosmetics {
  packs: CosmeticChoice[];
  options: CosmeticChoice[];
  /** What was granted directly. */
  ids: CosmeticAccessKey[];
  revision: number;
}

export interface ChangeEffect {
  field: string;
  before: unknown;
  after: unknown;
  access?: string;
  effect?: string;
  scope?: string;
  expiry?: string;
}

/** `GET /admin/members/<id>/<tab>`. What is optional comes with the tabs that show it. */
export interface MemberRecord {
  id: string;
  /** The tab that this answer contains. */
  tab: MemberTab;
  tabs: MemberTab[];
  identity: Omit<ListedMember, 'id'> & { email: string; created: string };
  version: number;
  /** The viewer is a full admin. */
  admin: boolean;
  work?: ActiveWork[];

  counts?: { associations: number; verifiedAttendance?: number };
  /** An open request to be removed; the id is that of its case. */
  removal?: { id: string; status: string; body: string } | null;
  canRestrict?: boolean;
  restriction?: { previousStatus: string; reason: string } | null;

  associations?: MemberAssociation[];

  attendance?: MemberAttendance;
  selfReported?: { show: string; date: string; state: string; detail: string }[];
  otherEvidence?: { type: string; state: string; show: string }[];

  /** The recognitions that the viewer may set, and those that are held. */
  choices?: string[];
  selected?: string[];
  managerBands?: string[];
  awards?: { name: string; created: string }[];

  policy?: { adminChanges: string };
  permissions?: (Permission & { scopeLabel?: string })[];
  /** What the viewer may grant for all shows. */
  capabilities?: string[];
  self?: boolean;
  grants?: Pick<AccessGrant, 'id' | 'label' | 'scopeLabel' | 'state' | 'expires' | 'reason'>[];
  /** What can be granted in a scope: labels by key. */
  actions?: Record<string, string>;
  adminRequests?: FullAdminRequest[];
  positions?: { id: string; title: string; label: string }[];

  cosmetics?: MemberCosmetics;

  reviewHistory?: { action: string; at: string; actor: string; reason: string; effects: ChangeEffect[] }[];
  history?: { action: string; created: string; actor: string; reason: string }[];
}

/* ---- Changes ---- */

export interface AttendanceChange {
  eventId: string;
  active: boolean;
  expectedVersion: number;
}

export interface RecognitionChange {
  role: string;
  assigned: boolean;
  expectedAssigned: boolean;
  /** `keep` leaves access alone; `change` also grants or removes what comes with the recognition. */
  accessChoice: string;
  bandIds: string[];
}

interface RestrictionFields {
  policy: string;
  memberMessage: string;
  reviewAt: string;
}

/** The own fields of each intent. */
export interface MemberIntents {
  association: { kind: string; target: string | null; assigned: boolean };
  attendance: { items: AttendanceChange[] };
  permission: { items: PermissionChange[] };
  grant: { grantAction: string; scopeType: string; scopeId: string; expires: string };
  revoke: { grantId: string };
  admin_decide: { reviewId: string; reviewVersion: number; decision: string };
  recognitions: { items: RecognitionChange[] };
  bulk: {
    role: string;
    assigned: boolean;
    accessChoice: string;
    filters: MemberDirectory['filters'] & { page: number };
    people: { id: string; version?: number }[];
  };
  award: { achievementId: string | null };
  contribution: { kind: string; reference: string };
  restrict: RestrictionFields;
  restore: RestrictionFields;
  delete: { banEmail: boolean };
}

export type MemberIntent = keyof MemberIntents;

/** An intent with its own fields. */
export type MemberWish = { [Intent in MemberIntent]: { intent: Intent } & MemberIntents[Intent] }[MemberIntent];

/** `POST /admin/members/<id>` and `POST /admin/members/bulk`, previewed and then confirmed. */
export type MemberChange = MemberWish & {
  reason: string;
  version?: number | undefined;
  handoffAcknowledged: boolean;
  handoffNote: string;
  /** These two only at the confirmation, when the preview asks for them. */
  currentPassword?: string;
  confirmation?: string;
};

export interface MemberChangePreview {
  signature: string;
  action?: MemberIntent;
  userId?: string;
  name?: string;
  username?: string;
  effect?: string;
  changes?: ChangeEffect[];
  /** One for each member of a bulk change. */
  itemsPreview?: { name: string; username: string; changes: ChangeEffect[] }[];
  work?: { count: number; notice: string; items: Omit<ActiveWork, 'state'>[] };
  deletion?: { counts: Record<string, number>; removed: string; retained: string; ownership: string };
  reauthRequired?: boolean;
  highRisk?: boolean;
}

export interface MemberChanged {
  /** It waits for a second administrator. */
  pending?: boolean;
  deleted?: boolean;
}

/** `POST /admin/test-accounts` makes one; `PUT` changes its sign-in. */
export interface TestAccount {
  displayName?: string;
  username: string;
  password: string;
  confirmPassword: string;
  userId?: string;
  expectedUsername?: string;
}

export interface SavedTestAccount {
  id: string;
  username: string;
}

/** `PUT /admin/members/<id>/customization`. */
export interface CustomizationGrants {
  ids: CosmeticAccessKey[];
  reason: string;
  revision: number;
}
