/** Private conversations between one member and the staff, and the reports that begin some of them. */

export type CaseState = 'new' | 'assigned' | 'waiting_member' | 'waiting_staff' | 'resolved' | 'closed';

export type CaseCategory =
  | 'suggestion'
  | 'complaint'
  | 'tip'
  | 'safety'
  | 'information'
  | 'attendance'
  | 'image_removal'
  | 'attribution'
  | 'report'
  | 'ambassador'
  | 'appeal'
  | 'account_deletion'
  | 'venue_review'
  | 'venue_reply'
  | 'access';

/** Which of the staff may read a case. */
export type CaseLane = 'support' | 'restricted' | 'attendance' | 'media' | 'access' | 'publication';

export type CasePriority = 'routine' | 'high' | 'urgent';

export interface CaseMessage {
  side: 'member' | 'staff';
  at: string;
  body: string;
  links?: string[];
}

/** A link to a record that a case is about. */
export interface CaseLink {
  href: string;
  label: string;
  /** It leads to a photo. */
  image?: boolean;
}

/** `POST /reports`. */
export interface PrivateReport {
  requestId: string;
  targetType: string;
  targetId: string;
  category: string;
  reason: string;
  evidenceLinks: string[];
  /** Empty when there is no image. */
  evidenceMediaId: string;
}

export interface ReportReceipt {
  id: string;
  message: string;
  status: string;
}
