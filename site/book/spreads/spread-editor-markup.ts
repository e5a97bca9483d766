/** The spread editor's form, and the parts of it that are drawn again while a member works. */
import type { CosmeticAccess } from '../../account/shared/community-customization.ts';
import { audienceLabel, sectionAudience, spreadSharingSummary } from '../../account/shared/sharing-copy.ts';
import { area, checked, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { SpreadNote, StickerPlacement } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { bookPicker } from '../customize/community-book-pickers.ts';
import { withBookLooks } from '../looks/book-sheets.ts';
import { bookChoices, noteStyles, spreadLayouts, spreadStickerLimit } from '../shared/book-design.ts';
import { noteFontChoices } from '../shared/note-looks.ts';
import { visitorCopy } from '../shared/spread-sharing.ts';
import { stickerArtMarkup } from '../shared/sticker-art.ts';
import { type Award, categories } from '../shared/sticker-rules.ts';
import { placementStyle, spreadArtwork } from './spread-artwork.ts';
import type { SpreadDraft } from './spread-draft.ts';
import '../customize/editor-dialog.css';
import './spread-editor.css';

/** A draft, and what its owner has to work with. */
export interface Workbench {
  /**
   * The live object that the editor changes. The functions here only read it, so a part shows a
   * change once it is drawn again.
   */
  draft: SpreadDraft;
  profile: Profile;
  /**
   * Narrows the pickers to the layouts, papers and fonts that this member may choose.
   */
  access: CosmeticAccess;
  /**
   * The caller passes the opened stickers. An entry whose sticker is missing here stays in the
   * draft but counts as unavailable.
   */
  awards: readonly Award[];
}

const UNAVAILABLE = 'Unavailable sticker';

/**
 * Gives `undefined` for a sticker that is not among the awards, and each caller supplies its own
 * words for that case.
 */
const definitionOf = ({ awards }: Workbench, sticker: string) => awards.find(({ id }) => id === sticker)?.definition;

/**
 * The type matters: inside the form, a button without it would submit and save the spread. `hook`
 * is a piece of markup with the attributes by which the editor finds the button.
 */
const button = (words: string, hook: Markup, disabled = false): Markup =>
  html`<button type="button" class="pill" ${hook} ${disabled && html`disabled`}>${words}</button>`;

const missingNote = html`<p class="kx-sticker-credit">
  Unavailable stickers stay in your draft.
  Their artwork and notes are hidden from visitors until the sticker is available again.
</p>`;

/**
 * The frame of the editor, with empty places for the canvas, toolbar, candidates, entries,
 * captions and preview, which the functions below draw. The `data-spread-…` attributes are what
 * other code looks up, such as the save status and the delete button, so a renamed one must change
 * there too.
 */
export const editorForm = (bench: Workbench, isRestored: boolean): Markup => {
  const { draft, profile, access } = bench;
  // Worked out when the form is built; one missing sticker is enough to show the explanation.
  const isMissingSome = draft.entries.some(({ sticker }) => !definitionOf(bench, sticker));
  // The options at the end need a stored spread, so they are left out while the id is empty. The
  // preview starts hidden, in step with the pressed state of the two mode buttons.
  return html`<div class="kx-spread-settings">
      ${input('spreadName', 'Spread name', draft.name, 'text', html`required maxlength="80" autocomplete="off"`)}
      ${bookPicker('spreadLayout', 'Layout', bookChoices(spreadLayouts, access), draft.layout)}
      ${checked('freeArrangement', 'Use my positions / turn off for the selected pack layout', draft.arranged)}
      ${checked('shareSpread', 'Share with people who can view my Sticker Book', draft.shared)}
    </div>
    <div class="kx-spread-sharing">
      <p data-spread-sharing-summary>${spreadSharingSummary(profile, draft.shared)}</p>
      <details>
        <summary>What sharing includes</summary>
        <p>
          Sharing shows this spread’s stickers to your Sticker Book audience: ${audienceLabel(profile, 'book')}.
          Show-specific stickers also follow your attendance visibility. Each note has its own sharing checkbox.
        </p>
        <p>Turn sharing off and Save spread to stop future in-app access. A downloaded export can be kept or forwarded by whoever receives it.</p>
        <a class="text-button" href="#/settings/activity">Review activity sharing</a>
      </details>
      ${isMissingSome && missingNote}
    </div>
    <div class="kx-spread-modes">
      <div role="group" aria-label="Spread editor view">
        ${button('Arrange', html`data-spread-mode="edit" aria-pressed="true"`)}${button('Preview', html`data-spread-mode="preview" aria-pressed="false"`)}
      </div>
      <p role="status" data-spread-save-status>${isRestored ? 'Unsaved draft restored.' : 'Changes stay here until Save spread.'}</p>
    </div>
    <div data-spread-arrange>
      <div role="group" aria-label="Spread arrangement preview" data-spread-canvas></div>
      <div role="group" aria-label="Selected sticker controls" data-spread-toolbar></div>
      <section class="kx-spread-candidates">
        <h3>Choose stickers</h3>
        <label>Search opened stickers<input type="search" autocomplete="off" data-spread-search></label>
        ${bookPicker('spreadCategory', 'Category', Object.entries({ all: 'All categories', ...categories }), 'all')}
        <div data-spread-choices></div>
      </section>
      <section>
        <h3>On this spread</h3>
        <p class="hint">Drag on desktop or use the arrows to reorder.</p>
        <div data-spread-entries></div>
      </section>
      <section>
        <h3>Standalone notes</h3>
        <div data-spread-captions></div>
        ${button('Add a note', html`data-spread-add-caption`)}
      </section>
    </div>
    <div data-spread-preview hidden></div>
    <p class="form-error" role="alert"></p>
    <div class="kx-editor-foot"><button type="submit" class="pill primary">Save spread</button></div>
    ${
      draft.id &&
      html`<details>
        <summary>More spread options</summary>
        <div class="actions">
          ${button('Reload saved version', html`data-spread-reload`)}
          <button type="button" class="pill danger" data-spread-delete>Delete spread</button>
        </div>
      </details>`
    }`;
};

/**
 * The same fields serve both kinds of note. Kind and index say which one is meant: `entry` with 2
 * is the note of the third sticker, `caption` with 2 the third standalone note. The index is a
 * position, so the list must be drawn again after a move or a removal. The `data-note-field`
 * values are the property names of `SpreadNote`.
 */
const noteEditor = ({ access }: Workbench, kind: 'entry' | 'caption', index: number, note: SpreadNote): Markup =>
  html`<div data-note-editor="${kind}" data-note-index="${index}">
    ${area('noteText', kind === 'entry' ? 'Sticker note' : 'Standalone note', note.text, html`rows="2" maxlength="180" data-note-field="text"`)}
    ${bookPicker('noteStyle', 'Note paper', bookChoices(noteStyles, access), note.style, { attributes: html`data-note-field="style"` })}
    ${bookPicker('noteFont', 'Note font', noteFontChoices(access), note.font, { attributes: html`data-note-field="font"` })}
    <label class="checkbox-line"><input type="checkbox" data-note-field="shared" ${note.shared && html`checked`}>Include this note when shared</label>
    <p class="hint">This note is included only when the spread itself is shared. Otherwise it stays private.</p>
  </div>`;

/**
 * Each row carries its position at the time of drawing, while its Arrange button names the sticker
 * itself, which stays right after a reorder.
 */
export const entryList = (bench: Workbench): Markup => {
  const { entries } = bench.draft;
  if (!entries.length) return html`<p class="kx-book-blank">Pick an opened sticker to start.</p>`;
  // An unavailable sticker gets a row as well, so that it can still be moved or removed. The first
  // row cannot go up and the last cannot go down; a single entry has both arrows disabled. A note
  // with text starts unfolded.
  return html`${entries.map(({ sticker, note }, index) => {
    const name = definitionOf(bench, sticker)?.name ?? UNAVAILABLE;
    return html`<div data-spread-index="${index}">
      <div class="kx-spread-entry">
        <span class="kx-grip" aria-hidden="true" data-spread-grip>⠿</span>
        <strong>${name}</strong>
        <span class="actions">
          ${button('Arrange', html`data-spread-list-select="${sticker}"`)}
          ${button('↑', html`data-spread-move="-1" aria-label="Move ${name} earlier"`, index === 0)}
          ${button('↓', html`data-spread-move="1" aria-label="Move ${name} later"`, index === entries.length - 1)}
          ${button('×', html`data-spread-remove aria-label="Remove ${name}"`)}
        </span>
      </div>
      <details ${note.text && html`open`}>
        <summary>${note.text ? 'Edit note' : 'Add a note'}</summary>
        ${noteEditor(bench, 'entry', index, note)}
      </details>
    </div>`;
  })}`;
};

/**
 * Standalone notes belong to no sticker, so their position is all that identifies them. Without
 * any, nothing is drawn, and the form's own button adds the first.
 */
export const captionList = (bench: Workbench): Markup =>
  html`${bench.draft.captions.map(
    (note, index) =>
      html`<div data-spread-caption="${index}">${noteEditor(bench, 'caption', index, note)}<button type="button" class="text-button" data-spread-remove-caption="${index}">Remove note</button></div>`,
  )}`;

/**
 * `matches` is already filtered by the caller; `shown` just limits how many are drawn. With 30
 * matches and 12 shown, the first 12 appear with a button for more; with exactly 12 there is no
 * button.
 */
export const candidateList = ({ draft: { entries } }: Workbench, matches: readonly Award[], shown: number): Markup => {
  if (!matches.length) return html`<p class="kx-book-blank">No opened stickers match.</p>`;
  // Two things disable a candidate: it is on the spread already, or the spread is full. Only the
  // first adds the word Added, so on a full spread the others are disabled without it.
  return html`${matches.slice(0, shown).map(({ id, definition }) => {
    const isAdded = entries.some(({ sticker }) => sticker === id);
    const cannotAdd = isAdded || entries.length >= spreadStickerLimit;
    return html`<button type="button" class="kx-sticker-button" data-spread-add="${id}" ${cannotAdd && html`disabled`}>
      <span aria-hidden="true">${stickerArtMarkup(definition)}</span>${definition.name}<i>${isAdded && ' · Added'}</i>
    </button>`;
  })}${matches.length > shown && button('Show more matches', html`data-spread-more`)}`;
};

/**
 * Each sticker button must stay a direct child of the page element, because dragging measures the
 * button's parent to turn pointer positions into percent. The page is drawn as arranged even if
 * the draft has that turned off, and unavailable stickers get a frame here so that they can be
 * selected, while `spreadArtwork` leaves them out.
 */
export const canvas = (bench: Workbench): Markup =>
  withBookLooks(
    html`<div class="kx-spread-art kx-arranged-spread" data-spread-layout="${bench.draft.layout}">${bench.draft.entries.map(
      ({ sticker, placement }, index) => {
        const definition = definitionOf(bench, sticker);
        const art = definition
          ? stickerArtMarkup(definition)
          : html`<span class="kx-empty-frame">${UNAVAILABLE}</span>`;
        return html`<button type="button" data-spread-select="${sticker}" data-spread-position="${index}" style="${placementStyle(placement)}" aria-label="Arrange ${definition?.name ?? UNAVAILABLE}">
          ${art}
        </button>`;
      },
    )}</div>`,
  );

/**
 * The ranges and steps match those of `spreadPlacement`. If they drifted apart, a number accepted
 * here, say 95 across, would be pulled back to 88 the next time the draft is copied.
 */
const transforms: [keyof StickerPlacement, label: string, min: number, max: number, step: number][] = [
  ['x', 'Move across (%)', 12, 88, 0.1],
  ['y', 'Move down (%)', 12, 88, 0.1],
  ['rotation', 'Rotate (degrees)', -180, 180, 1],
  ['size', 'Size', 0.5, 1.6, 0.1],
];

/** With the controls of the entry at `index`, when there is one. */
export const toolbar = (bench: Workbench, index: number): Markup => {
  const { entries } = bench.draft;
  // An index outside the list, such as -1, finds no entry, and the hint takes the place of the
  // controls.
  const entry = entries[index];
  // Undo and Redo are drawn with or without a selection. The layer buttons use the same
  // `data-spread-move` values as the arrows in the list, since the order of the entries is also
  // the order of the layers. With three entries and index 0, Layer back is disabled and Layer
  // forward is not.
  return html`<div class="actions">${button('Undo', html`data-spread-history="undo"`)}${button('Redo', html`data-spread-history="redo"`)}</div>
    ${
      entry
        ? html`<strong>Selected: ${definitionOf(bench, entry.sticker)?.name || 'sticker'}</strong>
          <div class="kx-spread-numbers">${transforms.map(
            ([field, label, min, max, step]) =>
              html`<label>${label}<input type="number" value="${entry.placement[field]}" min="${min}" max="${max}" step="${step}" data-spread-transform="${field}"></label>`,
          )}</div>
          <div class="actions">
            ${button('Layer back', html`data-spread-move="-1"`, index === 0)}
            ${button('Layer forward', html`data-spread-move="1"`, index === entries.length - 1)}
            ${button('Remove from spread', html`data-spread-remove`)}
          </div>`
        : html`<p class="hint">Select a sticker on the page or in the list to Move, Rotate, Size or Layer it.</p>`
    }`;
};

/**
 * Three cases, narrowest first: the spread is not shared; it is shared and the book has an
 * audience; or it is shared, but the book's own settings still hold it back.
 */
const previewNotice = ({ draft, profile }: Workbench): string => {
  if (!draft.shared) return 'Private preview · only u can see this spread.';
  // A missing `bookPublic` counts as public; just an explicit `false` closes the book. An audience
  // of `only_you` leads to the last notice even when the book is public.
  return profile.bookPublic !== false && sectionAudience(profile, 'book') !== 'only_you'
    ? 'Shared preview · only explicitly shared notes appear.'
    : 'Your Sticker Book audience still limits this spread. Shared notes preview below.';
};

/**
 * Draws from the draft, so unsaved changes show up too. A shared draft first goes through
 * `visitorCopy`, which leaves out the notes that are not shared; a private one shows its owner all
 * notes. The copy is a new object, so the hidden notes stay in the draft.
 */
export const preview = (bench: Workbench): Markup => {
  const { draft, awards } = bench;
  return withBookLooks(html`<p class="kx-sticker-tag">${previewNotice(bench)}</p>
    <h3>${draft.name || 'Untitled spread'}</h3>
    <div class="kx-spread-page">${spreadArtwork(draft.shared ? visitorCopy(draft) : draft, awards)}</div>`);
};
