/** The working copy of a spread, and the steps back and forth through its changes. */
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import type { BookDesign, BookSpread, SpreadEntry, SpreadNote } from '../../records/book-design-records.ts';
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

/** The font is checked with the note's stored paper, as a note without a font uses that of its paper. */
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
