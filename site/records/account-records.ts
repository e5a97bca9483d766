/** What the server says about an account: how far its admission is, who sees what of it, and whom it invited. */
import type { PublicShow } from './show-records.ts';

/* ---- Admission ---- */

export type EntryState =
  'email_needed' | 'email_sent' | 'waiting_review' | 'changes_requested' | 'restricted' | 'accepted';

export interface EntryStatus {
  state: EntryState;
  /** Seconds until another confirmation e-mail may be asked for. */
  retryAfter?: number;
  /** "failed" when the last confirmation e-mail could not be sent. */
  delivery?: string;
  /** A note from the reviewers. */
  memberMessage?: string;
  preparation?: EntryPreparation;
  onboarding?: { done: boolean };
  /** Where to go after admission when this tab remembers no page. */
  returnTo?: string;
}

/** What a person prepares while they wait. */
export interface EntryPreparation {
  /** The introduction that the reviewers read. */
  bio: string;
  /** Shows to save once they are let in. */
  shows: string[];
}

/** A show as people who are not let in yet see it. */
export interface EntryShow extends PublicShow {
  lineup?: string[];
  /** Cancelled, postponed or otherwise not going ahead as listed. */
  disrupted?: boolean;
  admissionState?: string;
}

/** The latest decision of staff about a restricted account. */
export interface ModerationNotice {
  action: string;
  at: string;
  policy: string;
  message: string;
  /** When staff review the decision again; empty when no date was set. */
  reviewAt: string;
}

/* ---- Who sees what ---- */

export type Privacy = 'public' | 'private' | 'ghost';
export type Audience = 'everyone' | 'followers' | 'only_you';
export type SharedSection = 'plans' | 'attendance' | 'book' | 'follows' | 'media' | 'tags' | 'activity';

/** The audience of each part of a personal page. */
export type ProfileSharing = Record<SharedSection, Audience>;

export interface AccountPreferences {
  revision: number;
  privacy: Privacy;
  sharing: ProfileSharing;
  blocked: { display_name: string; username: string }[];
  connections: ProfileLink[];
  deletionRequest?: { status: string };
}

export interface ProfileLink {
  provider: string;
  purpose: string;
  state: string;
  url: string;
}

/** The account's writes: each server path with the body it takes. */
export interface AccountChange {
  '/settings': {
    currentPassword: string;
    disable: boolean;
    /** These three are absent for test accounts; an empty password stays as it is. */
    email?: string;
    newPassword?: string;
    confirmPassword?: string;
  };
  '/delete-account': { currentPassword: string; confirmation: string; confirmPurge: string };
  '/account/preferences': {
    revision: number | string;
    privacy?: Privacy;
    sharing?: Partial<ProfileSharing>;
    /** The provider whose link is removed from the profile. */
    disconnect?: string;
  };
  '/account/blocks': { username: string; unblock?: boolean };
  '/account/export': Record<string, never>;
  '/account/deletion-request': Record<string, never>;
}

/* ---- Invites to sign up ---- */

/** For an invite that is sent for the first time. */
export interface NewSignupInvite {
  action: 'send';
  /** The name of the tool that it is sent from. */
  source: string;
  role: string;
  email: string;
}

/** For an invite that was sent before. */
export interface SignupInviteStep {
  action: 'resend' | 'withdraw';
  id: string;
  revision: number;
}

/** `POST /workspace/signup-invites`. */
export type SignupInviteChange = (NewSignupInvite | SignupInviteStep) & { showId: string; requestId: string };

export type SignupInviteStatus =
  'sending' | 'sent' | 'uncertain' | 'failed' | 'signup_pending' | 'verified' | 'expired' | 'withdrawn';

export interface SignupInvite {
  id: string;
  email: string;
  revision: number;
  status: SignupInviteStatus;
  /** The name of the tool that sent it. */
  source: string;
  role?: string;
  date?: string;
  sentAt?: string;
  expires: string;
  /** What the coordinator can do next, in words. */
  followUp?: string;
  /** Where to go on with staffing this person. */
  resume?: string;
  review?: string;
  reviewRecognition?: string;
  mayResend: boolean;
  mayWithdraw: boolean;
  history: { state: SignupInviteStatus; at: string }[];
}

export interface SignupInviteView {
  /** Whether the server can send invitation e-mail. */
  configured: boolean;
  /** The tools this member may send from. */
  sources: string[];
  items: SignupInvite[];
  show?: string;
  showId?: string;
}

/** What somebody sees who has opened their invite. */
export type SignupInviteState =
  'verified' | 'confirm_email' | 'check_email' | 'wrong_account' | 'associate' | 'ready' | 'unavailable';

/** What staff have decided about a member, with its notices. */
export interface Decision {
  id: string;
  target: { label: string };
  notices: ModerationNotice[];
}

/** `GET /entry/moderation`. */
export interface DecisionList {
  items: Decision[];
}

/** `GET /entry/shows`. */
export interface EntryShows {
  shows: EntryShow[];
}

/** `POST /entry/signup-invite`. */
export interface SignupInviteAnswer {
  state: SignupInviteState;
}

/** `POST /verify`. */
export interface Confirmed {
  returnTo?: string;
  message?: string;
}

/** `POST /account/export`: a member's own records by their kind. The site hands them over as a file, unread. */
export type AccountExport = Record<string, unknown>;
