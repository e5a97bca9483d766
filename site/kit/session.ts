/** What the signed-in member may do. */
import type { Session } from '../records/session-records.ts';

const holds = (session: Session, ...capabilities: string[]): boolean =>
  (session.user?.permissions ?? []).some(({ capability }) => capabilities.includes(capability));

/** Signed in, and admitted to the community. */
export const isAdmitted = (session: Session): boolean => Boolean(session.user) && session.admission?.approved !== false;

export const isAdministrator = (session: Session): boolean => holds(session, 'admin');

export const canReview = (session: Session): boolean =>
  holds(session, 'admin', 'profile_approval', 'page_approval', 'submissions');

const deskCapabilities = [
  'admin',
  'content',
  'checkin',
  'attendance_review',
  'moderation',
  'submissions',
  'profile_approval',
  'page_approval',
];

/** Whether the Admin Desk has any page for the member. */
export const opensAdminDesk = (session: Session): boolean => holds(session, ...deskCapabilities);

export const isStaff = (session: Session): boolean =>
  opensAdminDesk(session) ||
  (session.user?.permissions ?? []).some(
    ({ capability, event_id }) => capability === 'operations_lead' && event_id === '*',
  );
