/** How a member's sticker book looks, and the pages they lay out themselves. */
import type { StickerCategory, StickerDefinition } from './sticker-records.ts';

export interface BookCover {
  material: string;
  /** Without one, the material's own colour. */
  materialColor?: string;
  spine: string;
  placement: string;
  /** An opened sticker; empty for none. */
  sticker: string;
  emblem: string;
}

export interface BookBrowsing {
  view: string;
  sort: 'newest' | 'oldest';
  filter: 'all' | 'earned' | 'progress';
}

export type PedalControl = 'drive' | 'tone' | 'level' | 'eq1' | 'eq2' | 'eq3' | 'eq4' | 'eq5';

/** Whole numbers from 0 to 100. */
export type CoverControls = Partial<Record<PedalControl, number>>;

/** Which emblems are switched on. */
export type CoverToggles = Record<string, boolean>;

type ByCategory<Value> = Partial<Record<StickerCategory, Value>>;

export interface BookDesign {
  cover: BookCover;
  papers: Record<StickerCategory, string>;
  /** The sticker pinned as a category's cover. */
  categoryCovers: ByCategory<string>;
  categoryEmblems: ByCategory<string>;
  browsing: ByCategory<Partial<BookBrowsing>> & { lastCategory?: StickerCategory };
  reveal: string;
  spreadDefaults: { layout: string; noteStyle: string; noteFont: string };
  /** Absent while there are none. */
  spreads?: BookSpread[];
  coverControls?: CoverControls;
  coverToggles?: CoverToggles;
}

/* ---- Spreads ---- */

/** A sticker's centre in percent of the page, its turn in degrees and its scale. */
export interface StickerPlacement {
  x: number;
  y: number;
  rotation: number;
  size: number;
}

export interface SpreadNote {
  text: string;
  style: string;
  font: string;
  /** The note is shown to visitors of a shared spread. */
  shared: boolean;
}

export interface SpreadEntry {
  sticker: string;
  placement: StickerPlacement;
  /** A visitor gets only the notes that are shared. */
  note?: SpreadNote;
}

export interface BookSpread {
  /** Empty until it is first saved. */
  id: string;
  revision: number;
  name: string;
  /** Every sticker lies at its own placement; otherwise the layout orders them. */
  arranged: boolean;
  layout: string;
  shared: boolean;
  /** The first lies lowest. */
  entries: SpreadEntry[];
  captions: SpreadNote[];
}

/** `GET /sticker-book/spread-share`: what a shared spread shows, to be kept as a file. */
export interface SpreadExport extends Pick<BookSpread, 'name' | 'layout' | 'arranged'> {
  owner: string;
  stickers: (Pick<StickerDefinition, 'name' | 'artwork' | 'artistCredit'> & {
    placement: StickerPlacement;
    note?: string;
  })[];
  notes: string[];
}

/* ---- Changing a design ---- */

/** What the editor sends: only what changed, or everything that a pack sets. */
export interface BookCustomization {
  preset?: string;
  cover: Partial<BookCover>;
  inside: Partial<Record<'reveal' | 'spreadLayout' | 'noteStyle' | 'noteFont', string>> & {
    categories: ByCategory<Partial<Record<'paper' | 'view' | 'categoryEmblem' | 'categorySticker', string>>>;
  };
}

/** The body of `PUT /sticker-book/design`, which answers with the whole new design. */
export type BookDesignAction =
  | ({ action: 'customize' } & BookCustomization)
  | ({ action: 'browse'; category: StickerCategory } & BookBrowsing)
  | { action: 'cover-controls'; changes: CoverControls }
  | { action: 'cover-toggles'; changes: CoverToggles }
  /** A new spread is known by its `requestId` until it has an id. */
  | ({ action: 'spread'; requestId?: string } & BookSpread)
  | { action: 'delete-spread'; id: string; revision: number };
