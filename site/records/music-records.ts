/** An artist's music links, and the videos of K.X TV. */

export type PlayerService = 'spotify' | 'soundcloud' | 'youtube';
export type MusicService = PlayerService | 'bandcamp' | 'appleMusic';

/** What a recognised link points to. */
export interface MusicTarget {
  service: MusicService;
  label: string;
  /** The item's id; at SoundCloud its path. */
  id?: string;
  kind?: 'track' | 'album' | 'artist';
  playable: boolean;
}

/** The music fields of a band's press kit. */
export interface MusicKit extends Partial<Record<`${MusicService}Url`, string>> {
  /** The sample that the artist chose, or their main link. */
  musicUrl?: string;
  musicLabel?: string;
  /** The fingerprint of the links as the band's team confirmed them. */
  musicConfirmation?: string;
  musicConfirmedAt?: string;
  musicEmbedApproved?: boolean;
  musicContext?: string;
  musicContextSource?: string;
  musicContextCredit?: string;
  musicContextCreditUrl?: string;
}

export interface ListeningContext {
  links: { url: string; label: string; key: 'music' | MusicService; confirmed: boolean }[];
  preview: (MusicTarget & { url: string; title: string; confirmedAt: string }) | null;
  context: { text: string; source: 'artist' | 'editorial'; credit: string; creditUrl: string } | null;
}

/** An act as its music row shows it. */
export interface MusicArtist {
  id: string;
  name: string;
  genres?: string[];
  image?: string | undefined;
  listening?: ListeningContext | undefined;
  canManageMusic?: boolean;
}

export interface VideoChapter {
  seconds: number;
  label: string;
}

/** A shorter video that goes with a release. */
export interface VideoCompanion {
  title: string;
  url: string;
  credit: string;
  transcript: string;
  videoId?: string;
  thumbnail?: string;
  thumbnailCredit?: string;
  participants?: string;
  captionNote?: string;
  chapters?: VideoChapter[];
}

export interface VideoRelease extends Omit<VideoCompanion, 'credit'> {
  /** The id of its video project. */
  id: string;
  credits: string;
  state: 'published' | 'scheduled';
  releaseAt: string;
  captionStatus: 'provider_captions' | 'transcript' | 'none';
  captionReviewed: boolean;
  event: { id: string; title: string } | null;
  artists: { id: string; name: string }[];
  companion: VideoCompanion | null;
}

/** `GET /videos`. */
export interface VideoList {
  items: VideoRelease[];
  /** The offset of the following page. */
  next: number | null;
}
