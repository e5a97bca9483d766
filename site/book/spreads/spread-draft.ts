/** The working copy of a spread, and the steps back and forth through its changes. */
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import type {
  BookDesign,
  BookSpread,
  SpreadEntry,
  SpreadNote,
  StickerPlacement,
} from '../../records/book-design-records.ts';
import { bookChoice, noteStyles, spreadLayouts } from '../shared/book-design.ts';
import { noteFont } from '../shared/note-looks.ts';
import { spreadPlacement } from '../shared/spread-placement.ts';

/** In the editor every sticker has a note, if only an empty one. */
export interface SpreadDraft extends BookSpread {
  entries: Required<SpreadEntry>[];
}

type Defaults = Partial<BookDesign['spreadDefaults']>;

export const newSpread = ({ layout }: Defaults): BookSpread => ({
  id: '',
  revision: 0,
  name: '',
  arranged: true,
  layout: layout || 'flyer',
  shared: false,
  entries: [],
  captions: [],
});

/** The font goes by the paper as it was, before that is replaced. */
const allowedNote = (note: SpreadNote, access: CosmeticAccess): SpreadNote => ({
  ...note,
  font: noteFont(note.font, note.style, access),
  style: bookChoice(noteStyles, note.style, 'plain', access),
});

export const newNote = (defaults: Defaults, access: CosmeticAccess): SpreadNote =>
  allowedNote(
    { text: '', style: defaults.noteStyle || 'hand', font: defaults.noteFont || 'editorial', shared: false },
    access,
  );

/** A copy to work on: complete, and in looks that the member may use. */
export const draftOf = (spread: BookSpread, defaults: Defaults, access: CosmeticAccess): SpreadDraft => ({
  ...spread,
  layout: bookChoice(spreadLayouts, spread.layout, 'four', access),
  entries: spread.entries.map(({ sticker, placement, note }, index) => ({
    sticker,
    placement: spreadPlacement(placement, index),
    note: note ? allowedNote(note, access) : newNote(defaults, access),
  })),
  captions: spread.captions.map((note) => allowedNote(note, access)),
});

/** Places row by row, so far apart that no sticker covers another one's name. */
const rowsOf = (size: number, rows: readonly number[], columns: readonly number[]): StickerPlacement[] =>
  rows.flatMap((y) => columns.map((x) => ({ x, y, size }))).map(spreadPlacement);

const wideRows = rowsOf(1, [17, 48, 79], [28, 72]);
const closeRows = rowsOf(0.7, [13, 37, 61, 85], [18, 50, 82]);
const rowsFor = (count: number) => (count > wideRows.length ? closeRows : wideRows);

const isSamePlace = (one: StickerPlacement, other?: StickerPlacement): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

const farthestFrom = (taken: readonly StickerPlacement[], places: readonly StickerPlacement[]): StickerPlacement => {
  const room = ({ x, y }: StickerPlacement) => Math.min(...taken.map((other) => Math.hypot(x - other.x, y - other.y)));
  return places.reduce((best, place) => (room(place) > room(best) ? place : best));
};

/** Adds a sticker. As long as nobody has arranged the others, all of them move up to make room. */
export const addSticker = (entries: SpreadDraft['entries'], sticker: string, note: SpreadNote): void => {
  const taken = entries.map(({ placement }) => placement);
  const isArranged = taken.some((place, index) => !isSamePlace(place, rowsFor(taken.length)[index]));
  const places = rowsFor(taken.length + 1);
  entries.push({ sticker, note, placement: farthestFrom(taken, places) });
  if (isArranged) return;
  for (const [index, entry] of entries.entries()) entry.placement = { ...entry.placement, ...places[index] };
};

const UNDO_DEPTH = 80;

/** The draft stays one object; going back or forth replaces what is in it. */
export const createHistory = (draft: SpreadDraft) => {
  const stacks = { undo: [] as string[], redo: [] as string[] };
  return {
    /** Called before a change. */
    step(): void {
      stacks.undo = [...stacks.undo, JSON.stringify(draft)].slice(-UNDO_DEPTH);
      stacks.redo = [];
    },
    can: (way: 'undo' | 'redo'): boolean => stacks[way].length > 0,
    go(way: 'undo' | 'redo'): void {
      const state = stacks[way].pop();
      if (!state) return;
      stacks[way === 'undo' ? 'redo' : 'undo'].push(JSON.stringify(draft));
      Object.assign(draft, JSON.parse(state));
    },
  };
};
