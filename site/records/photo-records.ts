/** A photo of the scene with the people who are credited for it. */

export interface CommunityPhoto {
  id: string;
  /** Use `photoAddress`: it finds the picture that exists. */
  src?: string;
  /** Used if `src` is missing. */
  url?: string;
  /** A display-size copy. */
  preview?: string;
  alt: string;
  /** The credit as one line. */
  label: string;
  caption?: string;
  genres?: string[];
  eventIds?: string[];
  /** Username of the member whose portfolio holds it. */
  owner?: string;
  band?: string;
  bandId?: string;
  venue?: string;
  venueId?: string;
  credit?: string;
  photographer?: string;
  photographerId?: string;
  photographerUsername?: string;
}

/** `GET /photos?destination=site`: a photo of the public home page. */
export interface SitePhoto extends CommunityPhoto {
  src: string;
  /** A copy for strips of small pictures. */
  thumbnail?: string;
  scale?: 'big';
}

/** A published set of photos. */
export interface Gallery {
  id: string;
  title: string;
  images: CommunityPhoto[];
}

/** `GET /photos/<id>/view`. */
export interface PhotoView {
  photo: CommunityPhoto;
}

/* ---- Photos on the pages of bands and venues ---- */

export type PhotoPageKind = 'artist' | 'venue';

export interface PhotoPage {
  kind: PhotoPageKind;
  id: string;
  name: string;
  href: string;
}

/** A portfolio photo that a page has reposted. */
export interface PhotoRepost {
  id: string;
  created?: string;
  updatedAt?: string;
  photo: CommunityPhoto;
  repostedBy: PhotoPage;
}

/** One slice of a page's reposts, newest first. */
export interface RepostList {
  items: PhotoRepost[];
  /** The cursor of the older ones; empty or absent when there are none. */
  next?: string;
}

/** `GET /photos/<id>/repost-options`. */
export interface PhotoRepostOptions {
  pages: (Omit<PhotoPage, 'href'> & { reposted: boolean })[];
}

/** `POST /shared-pages/<kind>/<id>/reposts`. */
export interface RepostState {
  reposted: boolean;
}

export type ImageAttribution = Pick<CommunityPhoto, 'photographer' | 'credit' | 'photographerUsername'>;

/** The tagged photos that replace a page's own images, with their credits. */
export interface PageImages {
  photoUrl?: string;
  bannerUrl?: string;
  photoAttribution?: ImageAttribution;
  bannerAttribution?: ImageAttribution;
}

/** What the details of a band or venue page hold of its photos. */
export interface PagePhotos {
  /** Both are absent when there are none. */
  featuredPhotos?: CommunityPhoto[];
  reposts?: RepostList;
}

export interface PagePhotoSettings {
  /** In page order, at most three. */
  featured: string[];
  /** The tagged photo that is the profile image; empty for the page's own upload. */
  photoId: string;
  bannerId: string;
  revision: number;
}

export interface TaggedPhoto extends CommunityPhoto {
  reposted?: boolean;
  /** `false` refuses a use; no verdict allows it. */
  permissions?: { profile?: boolean; banner?: boolean; repost?: boolean };
}

/** `GET /shared-pages/<kind>/<id>/photos`. */
export interface PagePhotoMenu {
  page: PhotoPage;
  settings: PagePhotoSettings;
  selected: { featuredPhotos: CommunityPhoto[]; photo: CommunityPhoto | null; banner: CommunityPhoto | null };
  photos: TaggedPhoto[];
  /** The offset of the next slice. */
  next: number | null;
  total: number;
}
