/** Private feedback to the staff. */
import type { PhotoCredit } from './media-records.ts';
import type { CommunityPhoto } from './photo-records.ts';

/** `POST /submissions`. */
export interface PrivateSubmission {
  kind: string;
  target: string;
  body: string;
  contact: string;
  evidenceLinks: string[];
  requestId: string;
  /** For an attendance correction. */
  correction?: { eventId: string; verified: boolean };
  /** For a credit correction, with the revision of the credits that it corrects. */
  proposedCredits?: PhotoCredit & { revision: number };
}

export interface SubmissionReceipt {
  message: string;
  /** Where the member can follow its progress. */
  href?: string;
}

/** `GET /credit-request?target=<photo>`. */
export interface CreditRequest {
  photo: CommunityPhoto & { revision: number; noBand: boolean };
  photographers: { id: string; name: string; username: string }[];
}
