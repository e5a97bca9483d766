/** Shows that bands share on their pages, and the posts and photos that bands are tagged in. */
import type { CommunityPhoto } from './photo-records.ts';
import type { Flyer } from './show-records.ts';

export interface ShowRepost {
  id: string;
  created: string;
  repostedBy: { id: string; href: string; name: string };
  event: { id: string; title: string; date: string; venue?: string; flyer?: Pick<Flyer, 'src'> & Partial<Flyer> };
}

/** `GET /bands/<id>/show-reposts`. */
export interface ShowRepostList {
  items: ShowRepost[];
}

/** `GET /events/<id>/repost-options`. */
export interface ShowRepostOptions {
  pages: { id: string; name: string; reposted: boolean }[];
}

/** `GET /bands/<id>/tag-notifications`. */
export interface BandTags {
  /** How many are unread. */
  count: number;
  items: {
    id: string;
    href: string;
    targetId: string;
    type: 'photo' | 'post';
    title: string;
    unread: boolean;
    created: string;
    photo?: CommunityPhoto;
  }[];
}
