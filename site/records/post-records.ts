/** An update that a member or a shared page has published, and the private draft it is written in. */
import type { PhotoCredit } from './media-records.ts';

export type ContentType = 'community' | 'shows' | 'music' | 'media' | 'opportunities' | 'editorial' | 'commerce';

export type PostAudience = 'everyone' | 'followers' | 'only_you';

export interface CommunityPost extends Partial<PhotoCredit> {
  id: string;
  author: PostAuthor;
  created?: string;
  updatedAt?: string;
  /** Absent for a plain community update. */
  contentType?: ContentType;
  /** Empty when the scene is not confirmed. */
  sceneId?: string;
  /** Absent means everyone. */
  audience?: PostAudience;
  /** `person`, or the kind and id of a shared page. */
  publisher: string;
  /** Restricted rich text. */
  body: string;
  image?: string;
  mediaId?: string;
  /** The revision of the photo's details that the post was published with. */
  mediaRevision?: number;
  photographerUsername?: string;
  published: boolean;
  /** Hidden by staff. */
  hidden?: boolean;
  /** Held back by the author's visibility, approval or posting access. */
  publicVisible?: boolean;
  changeLog?: { at: string; fields: string[] }[];
  canEdit?: boolean;
  canRemove?: boolean;
  revision: number;
}

export interface PostAuthor {
  id: string;
  display_name: string;
  username?: string;
  href?: string;
  photoUrl?: string;
  /** The kind of a shared page. */
  kind?: string;
  privacy?: string;
  roles?: string[];
}

/** `GET /posts?author=`, `GET /posts?mine=1` and the posts of a shared page. */
export interface PostList {
  posts: CommunityPost[];
}

export interface DraftFields extends PhotoCredit {
  publisher: string;
  contentType: ContentType;
  sceneId: string;
  audience: PostAudience;
  body: string;
  /** Empty without a photo. */
  mediaId: string;
  /** 0 after a new upload. */
  mediaRevision: number;
  /** The published post that the draft changes, and its revision when the edit began. */
  editId: string;
  postRevision: number;
}

/** `GET /post-drafts/<id>`. */
export interface PostDraft {
  id: string;
  /** 0 until it is saved for the first time. */
  revision: number;
  state?: 'draft' | 'published';
  fields: DraftFields;
}

/** `GET /post-drafts`. */
export interface DraftList {
  drafts: { id: string; title: string; updated: string; revision: number }[];
}

/** `POST /post-drafts/<id>/publish`. */
export interface PublishedDraft {
  /** The post's id. */
  id: string;
  alreadyPublished: boolean;
}
