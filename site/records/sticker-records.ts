/** What a sticker of the sticker book is, and how it is earned. */
import type { BookDesign } from './book-design-records.ts';

export interface StickerDefinition {
  id: string;
  name: string;
  description?: string;
  /** "kx-attendance" marks a rank of the attendance series. */
  series?: string;
  tier?: string;
  criteria: { kind: string; threshold?: number; contribution?: string; eventId?: string };
  /** Awarded from verified evidence only; otherwise staff approve it. */
  automatic: boolean;
  published: boolean;
  /** A show's sticker that can no longer be earned. */
  earningState?: 'cancelled' | 'unavailable';
  artwork: string;
  shape?: string;
  color: string;
  material?: string;
  /** A placeholder until the real artwork is there. */
  placeholder?: boolean;
  artistCredit?: { name: string; url?: string };
  artworkVersion?: string;
  event?: { date: string };
}

/** A sticker in a member's book; it carries its definition's id. */
export interface EarnedSticker {
  id: string;
  definition: StickerDefinition;
  /** When it was awarded. */
  earned: string;
  /** Present if the credit behind the sticker was withdrawn. */
  creditLabel?: string;
  /** A reversed sticker stays in the book, but counts for no rank. */
  creditStatus?: 'reversed';
}

export type StickerCategory = 'shows' | 'attendance' | 'contributions';

/** The sticker fields of a member's profile. A private book withholds most of them. */
export interface StickerBook {
  /** Opened and sealed. */
  book?: EarnedSticker[];
  /** The ids of the sealed ones; in the own book only. */
  unopenedStickers?: string[];
  /** The member's progress towards stickers not yet earned; in the own book only. */
  progress?: { definition: StickerDefinition; value: number }[];
  attendanceTotal?: number;
  attendanceTiers?: StickerDefinition[];
  featured?: string[];
  bookPublic?: boolean;
  /** The viewer may not see this profile at all. */
  locked?: boolean;
  bookDesign?: BookDesign;
  cosmeticAccess?: CosmeticAccessKey[] | true;
}

/** `POST /sticker-opening`. */
export interface StickersOpened {
  opened: string[];
}

/** A grant: `book:<group>:<value>`, `book:noteFont:<font>`, `profile:<group>:<value>` or `pack:<preset id>`. */
export type CosmeticAccessKey = string;

/** `GET /wallet`. */
export interface Wallet {
  rewards: { eligible: boolean }[];
  history: { state: string }[];
}
