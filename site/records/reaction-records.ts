/** Members' reactions to shows, photos, pages and posts. */

export type ReactionKind = 'love' | 'broken_heart' | 'surprised' | 'happy' | 'astonished' | 'dead' | 'tired';

export type ReactedType = 'photo' | 'event' | 'artist' | 'venue' | 'profile' | 'post' | 'achievement' | 'editorial';

/** The reactions to one item. */
export interface ReactionSummary {
  type: ReactedType;
  id: string;
  /** Kinds that nobody chose are absent. */
  counts: { kind: ReactionKind; count: number }[];
  mine: ReactionKind | null;
  /** Nobody can react to it here. */
  unavailable?: boolean;
}

/** `GET /reaction-counts`. */
export interface ReactionCounts {
  items: ReactionSummary[];
}
