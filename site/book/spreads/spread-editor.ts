/** Working on the draft of a spread. Every change goes through `change`, which makes it a step that can be undone. */
import { spreadSharingSummary } from '../../account/shared/sharing-copy.ts';
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { fill } from '../../kit/markup.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { bindReorder } from '../../kit/widgets/reorder.ts';
import { sought } from '../../kit/words.ts';
import type { SpreadNote, StickerPlacement } from '../../records/book-design-records.ts';
import { mountBookPickers, setPicker } from '../customize/community-book-pickers.ts';
import { spreadStickerLimit } from '../shared/book-design.ts';
import { spreadPlacement } from '../shared/spread-placement.ts';
import { stickerCategory } from '../shared/sticker-rules.ts';
import { bindCanvasDrag } from './canvas-drag.ts';
import { placementStyle } from './spread-artwork.ts';
import { createHistory, newNote, type SpreadDraft } from './spread-draft.ts';
import {
  candidateList,
  canvas,
  captionList,
  entryList,
  preview,
  toolbar,
  type Workbench,
} from './spread-editor-markup.ts';

/**
 * Both the number of candidates shown at first and the number that each press of More adds. A new
 * search or category goes back to it.
 */
const CANDIDATES_AT_ONCE = 40;

/** The form's own fields, with the draft's value for each. */
const settings: Record<string, string> = {
  spreadName: 'name',
  spreadLayout: 'layout',
  freeArrangement: 'arranged',
  shareSpread: 'shared',
};

/** Mounts the editor. Returns a function that replaces the draft by another version, as a step that can be undone. */
export const mountSpreadEditor = (
  form: HTMLFormElement,
  bench: Workbench,
  markUnsaved: () => void,
): ((version: SpreadDraft) => void) => {
  // Every closure below, the history and the bench hold this same `draft` object, so it must be
  // altered in place. Putting another object in its stead would leave them working on the old one.
  const { draft, profile, access, awards } = bench;
  const part = (name: string) => form.querySelector(`[data-spread-${name}]`) as HTMLInputElement;
  const every = (name: string) => [...form.querySelectorAll<HTMLButtonElement>(`[data-spread-${name}]`)];
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const say = (error: string) => form.querySelector('.form-error')?.replaceChildren(error);
  // Does nothing when the root is absent or holds no match, so callers may pass a row that a
  // redraw has removed.
  const focusFirst = (root?: Element | null, control = 'button:enabled') => {
    const first = root?.querySelector<HTMLElement>(control);
    if (first) focusAndReveal(first);
  };
  const history = createHistory(draft);
  const blankNote = () => newNote(profile.bookDesign?.spreadDefaults ?? {}, access);
  // The selection is kept as a sticker id, not as an index, so it still points to the same sticker
  // after a move. It is undefined while the draft has no entries.
  let selected = draft.entries[0]?.sticker;
  let shown = CANDIDATES_AT_ONCE;
  // Gives -1 when nothing is selected, or when an undo took the selected sticker away.
  // `draft.entries[-1]` is undefined, which is what `place` and `remove` test for.
  const selectedIndex = () => draft.entries.findIndex(({ sticker }) => sticker === selected);

  /* ---- Drawing ---- */

  /** Updates the parts that follow the draft, without redrawing the control in use. */
  const follow = (): void => {
    for (const button of every('history')) button.disabled = !history.can(button.dataset.spreadHistory as 'undo');
    for (const button of every('select')) button.ariaPressed = String(button.dataset.spreadSelect === selected);
    // Rows are matched to entries by position, so the list must be drawn in the order of
    // `draft.entries`. An index of -1 marks no row.
    for (const [index, row] of every('index').entries())
      row.toggleAttribute('data-selected', index === selectedIndex());
    // Dragging, typing a placement and undo alter these values without touching the checkboxes, so
    // they are written back here.
    field('freeArrangement').checked = draft.arranged;
    field('shareSpread').checked = draft.shared;
    part('sharing-summary').textContent = spreadSharingSummary(profile, draft.shared);
    // A hidden preview is left stale, since `showMode` calls this function again on revealing it.
    if (!part('preview').hidden) fill(part('preview'), preview(bench));
  };

  // Called without an argument, it keeps the selection and redraws the toolbar with the current
  // placement and index.
  const select = (sticker = selected): void => {
    selected = sticker;
    fill(part('toolbar'), toolbar(bench, selectedIndex()));
    follow();
  };

  const drawCandidates = (): void => {
    const words = sought(part('search').value.trim());
    const category = field('spreadCategory').value;
    // With the category `all`, the first item of the array matches for every award. With another,
    // only the award's own category can match. The name must contain the search as well, and both
    // are normalized by `sought` before they are compared.
    const matches = awards.filter(
      ({ definition }) =>
        ['all', stickerCategory(definition)].includes(category) && sought(definition.name).includes(words),
    );
    fill(part('choices'), candidateList(bench, matches, shown));
  };

  // The order matters: `select` comes last because it marks rows and canvas buttons, which have to
  // be the newly drawn ones.
  const drawAll = (): void => {
    fill(part('entries'), entryList(bench));
    fill(part('captions'), captionList(bench));
    mountBookPickers(form);
    part('add-caption').disabled = draft.captions.length >= spreadStickerLimit;
    drawCandidates();
    fill(part('canvas'), canvas(bench));
    select();
  };

  /** Draws everything, including the form's own fields. */
  const drawWhole = (): void => {
    // `drawAll` leaves the name and layout fields alone, so undo, redo and a replaced version,
    // which can alter both, come through here.
    field('spreadName').value = draft.name;
    clearInvalid(field('spreadName'));
    setPicker(form, 'spreadLayout', draft.layout);
    drawAll();
  };

  // Any mode but `edit` shows the preview. The `hidden` flags are set before `follow`, which fills
  // the preview only if it is visible.
  const showMode = (mode?: string): void => {
    for (const button of every('mode')) button.ariaPressed = String(button.dataset.spreadMode === mode);
    part('arrange').hidden = mode !== 'edit';
    part('preview').hidden = mode === 'edit';
    follow();
  };

  /* ---- Changing ---- */

  const unsaved = (): void => {
    markUnsaved();
    part('save-status').textContent = 'Unsaved changes · Save spread to keep them.';
  };

  // The history takes its step before `work` runs, while the draft still has its earlier state.
  // The default `drawAll` rebuilds the lists and would replace a field in use, so edits made by
  // typing pass `follow` instead.
  const change = (work: () => unknown, draw = drawAll): void => {
    history.step();
    unsaved();
    work();
    draw();
  };

  // Records no step of its own: the caller must have called `arrangeFreely` first. Thus the many
  // moves of one drag are undone together. Only the style of the sticker's button is rewritten, so
  // the element under the pointer stays in place.
  const place = (patch: Partial<StickerPlacement>): void => {
    const entry = draft.entries[selectedIndex()];
    if (!entry) return;
    entry.placement = spreadPlacement({ ...entry.placement, ...patch });
    every('select')[selectedIndex()]?.setAttribute('style', placementStyle(entry.placement));
  };

  const arrangeFreely = () => change(() => Object.assign(draft, { arranged: true }), follow);

  const typePlacement = (input: HTMLInputElement): void => {
    const name = input.dataset.spreadTransform as keyof StickerPlacement;
    const value = input.valueAsNumber;
    // Enter and the later `change` event can both bring the same number. If Enter has already
    // placed 12, the second call finds 12 in the placement and adds no step. An empty field gives
    // NaN and is ignored.
    if (!input.validity.valid || Number.isNaN(value) || value === draft.entries[selectedIndex()]?.placement[name])
      return;
    arrangeFreely();
    place({ [name]: value });
  };

  const move = (from: number, to: number): void => {
    if (from === to || !draft.entries[to]) return;
    // The inner `splice` runs first, so `to` is the index in the finished list. Moving 0 to 2 in
    // A, B, C leaves B, C, then puts A at 2: B, C, A.
    change(() => draft.entries.splice(to, 0, ...draft.entries.splice(from, 1)));
    focusFirst(every('index')[to]);
  };

  const remove = (index: number): void => {
    const note = draft.entries[index]?.note;
    if (!note) return;
    // Refused before the question is asked, because a kept note needs a free place among the
    // captions. A sticker without note text is removed with no question.
    if (note.text && draft.captions.length >= spreadStickerLimit) {
      say('Remove a standalone note to keep this caption.');
      return;
    }
    const keeps = note.text && confirm('Keep this sticker’s note as a standalone caption?');
    say('');
    change(() => {
      if (keeps) draft.captions.push({ ...note, shared: false });
      draft.entries.splice(index, 1);
      // Runs after the removal, so the index is that of the shortened list. Removing C at 2 from
      // A, B, C, D selects B at 1; removing A at 0 selects B, now at 0. Removing the last one left
      // selects nothing.
      selected = draft.entries[Math.max(0, index - 1)]?.sticker;
    });
    focusFirst(every('index')[selectedIndex()] ?? part('choices'));
  };

  /** The index of the entry that a button belongs to, in the list or in the toolbar of the selected sticker. */
  const indexAt = (button: HTMLElement): number =>
    Number(button.closest<HTMLElement>('[data-spread-index]')?.dataset.spreadIndex ?? selectedIndex());

  // Keyed by the `dataset` name of a button's attribute: `data-spread-add="x"` calls `spreadAdd`
  // with `x`. An action for a new button needs only an entry here.
  const presses: Record<string, (value: string, button: HTMLElement, event: MouseEvent) => void> = {
    spreadMode: showMode,
    spreadSelect: select,
    spreadListSelect(sticker) {
      select(sticker);
      part('canvas').scrollIntoView({ block: 'nearest' });
      every('select')[selectedIndex()]?.focus({ preventScroll: true });
    },
    spreadAdd(sticker, _, { detail }) {
      selected = sticker;
      const { entries } = draft;
      // The arguments are evaluated before the push, so the third sticker gets its starting
      // placement from a length of 2.
      change(() => entries.push({ sticker, note: blankNote(), placement: spreadPlacement({}, entries.length) }));
      // `detail` is 0 for a click made with the keyboard. The redraw has replaced the pressed
      // button, so focus must be put somewhere; with a pointer it is left alone.
      if (detail === 0) focusFirst(part('choices').querySelector(':enabled') ? part('choices') : part('toolbar'));
    },
    spreadMore() {
      // With 40 shown, the next batch starts at index 40. Focus goes to its first enabled button,
      // so a keyboard user carries on where the list had ended.
      const first = shown;
      shown += CANDIDATES_AT_ONCE;
      drawCandidates();
      every('add')
        .find(({ disabled }, index) => index >= first && !disabled)
        ?.focus();
    },
    spreadMove: (way, button) => move(indexAt(button), indexAt(button) + Number(way)),
    spreadRemove: (_, button) => remove(indexAt(button)),
    spreadAddCaption() {
      change(() => draft.captions.push(blankNote()));
      every('caption').at(-1)?.querySelector('textarea')?.focus();
    },
    spreadRemoveCaption(index) {
      change(() => draft.captions.splice(Number(index), 1));
      // The redraw has enabled this button again, even if the captions were at their limit, so it
      // can take the focus.
      part('add-caption').focus({ preventScroll: true });
    },
    spreadHistory(way) {
      // Bypasses `change`, which would record the undo itself as a new step.
      history.go(way as 'undo' | 'redo');
      unsaved();
      drawWhole();
      focusFirst(part('toolbar'));
    },
  };

  const edit = ({ target, type }: Event): void => {
    const control = target as HTMLInputElement;
    const { name, dataset } = control;
    if (dataset.spreadTransform && type === 'change') typePlacement(control);
    if (type === 'input' && ('spreadSearch' in dataset || name === 'spreadCategory')) {
      shown = CANDIDATES_AT_ONCE;
      drawCandidates();
    }
    const key = dataset.noteField ?? settings[name];
    const holder = (dataset.noteField ? noteAt(control) : draft) as Record<string, unknown> | undefined;
    const value = control.type === 'checkbox' ? control.checked : control.value;
    // Typing fires `input` and then `change` with the same value. The comparison lets only the
    // first through, so one edit does not become two steps.
    if (!key || !holder || holder[key] === value) return;
    change(() => {
      holder[key] = value;
      // `follow` does not draw the canvas, so a new layout has to redraw it here.
      if (key === 'layout') fill(part('canvas'), canvas(bench));
    }, follow);
  };

  // A control outside a note editor gives the index NaN and so no note, at which `edit` stops.
  const noteAt = (control: Element): SpreadNote | undefined => {
    const { noteEditor, noteIndex } = control.closest<HTMLElement>('[data-note-editor]')?.dataset ?? {};
    return noteEditor === 'entry' ? draft.entries[Number(noteIndex)]?.note : draft.captions[Number(noteIndex)];
  };

  // The listeners sit on the form, so controls drawn later need no binding of their own.
  form.addEventListener('input', edit);
  form.addEventListener('change', edit);
  form.addEventListener('click', (event) => {
    const button = (event.target as Element).closest('button');
    for (const [hook, value = ''] of Object.entries(button?.dataset ?? {}))
      presses[hook]?.(value, button as HTMLElement, event);
  });
  // Enter confirms a number or a search, but does not submit the spread.
  part('arrange').addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    if (event.target.dataset.spreadTransform) typePlacement(event.target);
  });
  // Show the controls if a number is refused, so that it can be corrected.
  part('arrange').addEventListener('invalid', () => showMode('edit'), true);

  // A drag takes one step when it begins, and `place` then alters the draft directly. The closing
  // `select` brings the toolbar's numbers up to date.
  bindCanvasDrag(part('canvas'), { pressed: select, began: arrangeFreely, moved: place, ended: select });
  bindReorder(part('entries'), {
    card: '[data-spread-index]',
    grip: '[data-spread-grip]',
    idOf: ({ dataset }) => dataset.spreadIndex ?? '',
    move: (from, to) => move(Number(from), Number(to)),
  });
  drawAll();
  // Copies the version's properties into the shared draft. A property that the version lacks keeps
  // its present value.
  return (version) => change(() => Object.assign(draft, version), drawWhole);
};
