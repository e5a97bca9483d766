/** What a sticker of the sticker book is, and how it is earned. */

export interface StickerDefinition {
  id: string;
  name: string;
  description?: string;
  /** "kx-attendance" marks a rank of the attendance series. */
  series?: string;
  tier?: string;
  criteria: { kind: string; threshold?: number; contribution?: string; eventId?: string };
  /** Awarded from verified evidence alone; otherwise staff approve it. */
  automatic: boolean;
  published: boolean;
  /** A show's sticker that can no longer be earned. */
  earningState?: 'cancelled' | 'unavailable';
  artwork: string;
  shape?: string;
  color: string;
  material?: string;
  artistCredit?: { name: string; url?: string };
  event?: { date: string };
}

/** A sticker in a member's book; it carries its definition's id. */
export interface EarnedSticker {
  id: string;
  definition: StickerDefinition;
  /** When it was awarded. */
  earned: string;
}
