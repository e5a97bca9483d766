/** The work behind a K.X TV video: offers, sources, cuts, clearance and release. */
import type { VideoCompanion, VideoRelease } from './music-records.ts';
import type { DatedShow } from './photography-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export type VideoType = 'interview' | 'live_set' | 'recap' | 'livestream' | 'short_form' | 'edit';

export type SourceUse = 'edit' | 'public_video' | 'promo_clips';

export interface VideoBrief {
  formats: string;
  duration: string;
  equipment: string;
  audio: string;
  captureDate: Day;
  start: string;
  end: string;
  /** The edit deadline. */
  due: Day;
  contactId: string;
  instructions: string;
}

export interface VideoOffer {
  owner: string;
  status: 'offered' | 'accepted' | 'declined';
  /** For its owner and those who manage the project. */
  compensation?: string;
}

/** A source. Its `url` is empty if it was not shared with the viewer; the same is true of a version. */
export interface VideoSource {
  id: string;
  revision: number;
  data: { title: string; url: string; credit: string; uses: SourceUse[]; withdrawn: boolean };
}

export interface VideoVersion {
  id: string;
  revision: number;
  data: {
    number: number;
    status: 'submitted' | 'approved' | 'changes_requested' | 'declined' | 'withdrawn';
    url: string;
    credit: string;
    note: string;
    submittedAt: Timestamp;
    publicAllowed: boolean;
    review: string;
  };
}

export interface VideoFeedback {
  data: { versionId: string; seconds: number; message: string };
}

type PublicDetails = 'title' | 'url' | 'credits' | 'participants' | 'transcript' | 'chapters' | 'releaseAt';

/** `thumbnailId` names a file of the media library. */
export type ReleaseDetails = Pick<VideoRelease, PublicDetails | `caption${'Status' | 'Note' | 'Reviewed'}`> & {
  thumbnailId: string;
};

/** A separate clip beside a published release. */
export interface CompanionClip extends Pick<VideoCompanion, 'title' | 'url' | 'credit' | 'transcript'> {
  state: 'submitted' | 'approved' | 'published' | 'withdrawn';
}

export interface VideoProjectData {
  title: string;
  type: VideoType;
  brief: VideoBrief;
  capture: VideoOffer;
  edit: VideoOffer;
  publishId: string;
  rights: { state: 'pending' | 'cleared' | 'declined' };
  approvedVersionId: string;
  release: ReleaseDetails | null;
  publication: { state: string } | null;
  companion?: CompanionClip;
  linkCheck: { status: string; checkedAt: Timestamp } | null;
  history: { action: string; at: Timestamp }[];
}

export interface VideoRights {
  manager: boolean;
  review: boolean;
  /** The viewer has accepted the capture work. */
  capture: boolean;
  editor: boolean;
  /** The capture work was offered to the viewer. */
  ownCapture: boolean;
  ownEdit: boolean;
  publisher: boolean;
}

/** `GET /workspace/video/<id>`. */
export interface VideoProject extends VideoRights {
  id: string;
  revision: number;
  status: string;
  event: { title: string } | null;
  people: { id: string; name: string }[];
  canRelease: boolean;
  clipReviewer: boolean;
  /** The release is published, and each of its sources may be used in promo clips. */
  canPrepareClip: boolean;
  clipRemovable: boolean;
  sources: VideoSource[];
  sourceNext: number | null;
  versions: VideoVersion[];
  versionNext: number | null;
  feedback: VideoFeedback[];
  /** For the editor. */
  sourceChoices?: { id: string; title: string }[];
  /** For the publish owner. */
  thumbnailChoices?: { id: string; credit: string }[];
  data: VideoProjectData;
}

export interface VideoWorkRow extends Record<'capture' | 'edit' | 'publish', { name: string } | null> {
  id: string;
  title: string;
  type: VideoType;
  event: { title: string } | null;
  due: Day;
  status: string;
  rightsPending: boolean;
  reviewPending: boolean;
  editDue: boolean;
}

/** `GET /workspace/video`. */
export interface VideoWorkList {
  items: VideoWorkRow[];
  next: number | null;
  create: boolean;
  people: WorkPerson[];
  publishers: { id: string; name: string }[];
  shows: DatedShow[];
  artists: { id: string; name: string }[];
  ownSources: VideoSource[];
  ownVersions: VideoVersion[];
  contributionNext: number | null;
}
