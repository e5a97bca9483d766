/** Photo coverage of shows: the brief, the access to one show, and the batches that are delivered. */
import type { PhotoCredit } from './media-records.ts';
import type { PayoutTerms } from './payout-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { NamedPerson } from './volunteer-records.ts';

type Named = { name: string } | null;

export interface DatedShow {
  id: string;
  title: string;
  date: Day;
}

export interface PhotoBrief {
  shootStart: string;
  shootEnd: string;
  area: string;
  due: Day;
  restrictions: string;
  brief: string;
  deliverables: string;
  compensation: string;
  uses: string;
  credit: string;
  contactId: string;
}

export interface DeliveredPhoto extends Partial<PhotoCredit> {
  id: string;
  src?: string;
  preview?: string;
  alt?: string;
  caption?: string;
  unavailable?: boolean;
  /** Its creator offered it for the show's gallery. */
  consent?: boolean;
}

export type BatchStatus =
  'submitted' | 'changes_requested' | 'declined' | 'replaced' | 'approved' | 'published' | 'withdrawn';

export interface PhotoBatch {
  id: string;
  revision: number;
  reviewer: Named;
  /** May be in `data` instead. */
  files?: DeliveredPhoto[];
  data: {
    version: number;
    status: BatchStatus;
    submittedAt: Timestamp;
    note: string;
    /** Present once it is reviewed. */
    review?: string;
    publicationIds: string[];
    files?: DeliveredPhoto[];
  };
}

/** What the viewer may do with a batch. */
export interface BatchRights {
  own: boolean;
  review: boolean;
  publish: boolean;
}

/** `GET /workspace/photography/<id>`. Its id is that of the crew offer it rests on. */
export interface PhotoAssignment extends BatchRights {
  id: string;
  title: string;
  status: string;
  /** The photographer has accepted the current brief. */
  accepted: boolean;
  access: 'pending' | 'confirmed' | 'revoked' | 'out_of_date';
  assign: boolean;
  canDeliver: boolean;
  directPay: boolean;
  offerType: 'partner' | 'shift';
  revision: number;
  briefRevision: number;
  terms: (PhotoBrief & PayoutTerms) | null;
  contact: NamedPerson | null;
  owner: Named;
  showLead: Named;
  reviewLead: Named;
  event: DatedShow & { venue: string; timeZone?: string };
  batches: PhotoBatch[];
  gallery: { id: string } | null;
  history: { action: string; at: Timestamp; person: Named; note: string }[];
}

/** `GET /workspace/photography`. */
export interface PhotographyList {
  items: (Pick<PhotoAssignment, 'id' | 'title' | 'owner' | 'status' | 'access'> & {
    event: { title: string; date: Day; venue: string };
    due: Day;
  })[];
  next: number | null;
  /** Those that the viewer may assign. */
  shows: DatedShow[];
  photographers: WorkPerson[];
  qualified: boolean;
  publicShows: DatedShow[];
  accessShows: DatedShow[];
  voluntary: { id: string; title: string; version: number; status: BatchStatus }[];
}

/** `GET /workspace/photography/batch/<id>`. */
export interface PhotoBatchView extends BatchRights {
  event: { title: string; timeZone?: string };
  batch: PhotoBatch;
}

export interface PhotoAccessPass {
  person: NamedPerson | null;
  start: string;
  end: string;
  area: string;
  restrictions: string;
}

/** `GET /workspace/photography/access`. */
export interface PhotoAccessList {
  event: { title: string; date: Day };
  passes: PhotoAccessPass[];
}

export interface PhotographerProfile {
  style: string;
  credit: string;
  sceneId: string;
  availability: 'not_set' | 'available' | 'limited' | 'unavailable';
  booking: 'contact_links' | 'not_accepting';
  galleryIds: string[];
  /** 0 until it is saved. */
  revision: number;
}

/** `GET /workspace/photography/profile`. */
export interface PhotographerProfileView {
  /** Until it is saved there may be nothing in it. */
  profile?: Partial<PhotographerProfile> | null;
  scenes: { id: string; name: string }[];
  galleries: { id: string; title: string }[];
}
