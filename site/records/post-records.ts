/** An update that a member or a shared page has published. */

export interface CommunityPost {
  id: string;
  author: PostAuthor;
  created?: string;
  updatedAt?: string;
  /** Absent for a plain community update. */
  contentType?: string;
  /** Empty when the scene is not confirmed. */
  sceneId?: string;
  /** Absent means everyone. */
  audience?: 'everyone' | 'followers' | 'only_you';
  /** `person`, or the kind and id of a shared page. */
  publisher: string;
  /** Restricted rich text. */
  body: string;
  image?: string;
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
  href: string;
  photoUrl?: string;
  /** The kind of a shared page. */
  kind?: string;
  privacy?: string;
  roles?: string[];
}
