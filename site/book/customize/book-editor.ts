/** The dialog in which a member styles their book, with a sample that follows every choice. */
import {
  type CosmeticPreset,
  cosmeticPreset,
  mountCosmeticPresetPicker,
} from '../../account/shared/community-cosmetic-presets.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { BookCustomization } from '../../records/book-design-records.ts';
import { accessOf, ownBook, saveDesign } from '../bound/own-book.ts';
import { miniatureCover } from '../cover/community-book-cover.ts';
import { loadBookLooks, withBookLooks } from '../looks/book-sheets.ts';
import { revealStage } from '../opening/reveal-stage.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { isCategory, openedAwards } from '../shared/sticker-rules.ts';
import { lookSample, mountBookPickers, setPicker } from './community-book-pickers.ts';
import { type Choices, changesOf, startOf, withPack } from './customization.ts';
import {
  coverSample,
  type Editing,
  editorMarkup,
  examplesOf,
  insideSample,
  LATEST,
  stickerChoices,
  stickersOf,
} from './editor-markup.ts';

/**
 * Opens the styling dialog, keeps a draft of the member's choices and sends what changed. The
 * cover method clones the saved choices into an editing object, which the handlers in mountEditor
 * alter before they update the pickers and the sample. The untouched start is kept beside it for
 * comparison. The function that mountEditor returns works out the changes, and a map keyed by form
 * lets the sender find it on submit.
 */
const tabKeys: Record<string, (now: number) => number> = {
  ArrowLeft: (now) => 1 - now,
  ArrowRight: (now) => 1 - now,
  Home: () => 0,
  End: () => 1,
};

/** Mounts one editor, and returns a function that gives its changes. */
const mountEditor = (
  root: HTMLElement,
  editing: Editing,
  start: Choices,
  startTab: string,
): (() => BookCustomization) => {
  const part = (hook: string) => root.querySelector(hook) as HTMLElement;
  const form = part('form') as HTMLFormElement;
  const preview = part('#kx-book-preview');
  const inlineStage = part('[data-book-inline-opening]');
  const tabs = [...root.querySelectorAll<HTMLElement>('[data-book-tab]')];
  const plays = loadGuard();
  let tab = startTab;
  /** The chosen pack, and the choices as they were before the first one. */
  let packed: { pack: CosmeticPreset; before: Choices } | undefined;

  const play = async (stage: HTMLElement): Promise<void> => {
    // Taken before the wait, so when a second play begins while the looks load, the earlier one
    // stops at the check below and cannot draw over the newer.
    const isNewest = plays.begin();
    const reveal = revealStage(examplesOf(editing)[0], editing.choices.inside.reveal);
    await loadBookLooks(reveal);
    if (!isNewest()) return;
    // Shown before it is scrolled to, since a hidden element has no box to scroll into view.
    stage.hidden = false;
    fill(stage, reveal);
    stage.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  };

  const redraw = (): void => {
    // Read before the sample is drawn again, so that a spread the member has opened stays open.
    const isSpreadOpen = preview.querySelector('details[open]') !== null;
    fill(preview, withBookLooks(tab === 'cover' ? coverSample(editing) : insideSample(editing, isSpreadOpen)));
  };

  const showTab = (next = 'cover'): void => {
    tab = next;
    for (const button of tabs) {
      const isActive = button.dataset.bookTab === tab;
      button.ariaSelected = String(isActive);
      // Only the active tab is reachable with the Tab key; the arrow keys lead to the other. The
      // first focus after mounting also looks for this 0.
      button.tabIndex = isActive ? 0 : -1;
      part(`#kx-book-panel-${button.dataset.bookTab}`).hidden = !isActive;
    }
    redraw();
  };

  /** Updates every picker's choice and redraws its picture: covers take their colours from other fields. */
  const showChoices = (): void => {
    const { cover, inside, categories } = editing.choices;
    // The sticker is split off because its options depend on the category and must be set together
    // with its value; the loop below sets values only.
    const { categorySticker, ...looks } = categories[editing.category];
    const stickers = form.elements.namedItem('categorySticker') as HTMLSelectElement;
    setPickerOptions(stickers, stickerChoices(stickersOf(editing)), categorySticker, LATEST);
    for (const [name, value] of Object.entries({ ...cover, ...inside, ...looks })) setPicker(form, name, value);
    // A second pass, once all fields hold their new values: in the first, these two pictures could
    // still be drawn from old values of fields set after them.
    for (const name of ['material', 'placement'] as const) setPicker(form, name, cover[name]);
  };

  const selectPack = (pack?: CosmeticPreset): void => {
    const now = editing.choices;
    // Going from pack A to pack B keeps the choices from before A, so dropping B brings those back
    // and not A's. The clone keeps later edits out of them. With no pack, everything returns to
    // that copy except the cover sticker, which stays as now chosen.
    const before = packed?.before ?? structuredClone(now);
    packed = pack && { pack, before };
    editing.choices = pack
      ? withPack(now, before, pack, editing.access)
      : { ...before, cover: { ...before.cover, sticker: now.cover.sticker } };
  };

  form.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLSelectElement)) return;
    const { name, value } = target;
    const { cover, inside, categories } = editing.choices;
    // Finds the draft that owns the field by its name. Category fields go to the category being
    // edited, so the others stay as they are.
    const holder = [cover, inside, categories[editing.category]].find((fields) => name in fields);
    if (holder) Object.assign(holder, { [name]: value });
    // Replaces editing.choices, so the parts taken from it above are out of date after this;
    // showChoices and redraw read it again.
    if (name === 'preset') selectPack(cosmeticPreset(value));
    if (name === 'category' && isCategory(value)) editing.category = value;
    if (!holder) inlineStage.hidden = true;
    // The note about one paper for all categories no longer fits once another paper or category is
    // picked.
    if (!holder || name === 'paper') part('[data-book-paper-status]').textContent = '';
    showChoices();
    redraw();
    if (name === 'reveal' && tab === 'inside')
      void play(matchMedia('(max-width: 760px)').matches ? inlineStage : part('[data-book-opening-stage]'));
  });

  const presses: Record<string, (button: HTMLElement) => unknown> = {
    bookTab: ({ dataset }) => showTab(dataset.bookTab),
    bookPlayOpening: () => play(part('[data-book-opening-stage]')),
    bookPreviewToggle(button) {
      const isShown = root.toggleAttribute('data-show-preview');
      button.ariaExpanded = String(isShown);
      button.textContent = isShown ? 'Hide preview' : 'Show preview';
    },
    bookPaperAll() {
      const { paper } = editing.choices.categories[editing.category];
      // Changes only the drafts. The current category keeps its own paper, so no picker or sample
      // needs redrawing.
      for (const draft of Object.values(editing.choices.categories)) draft.paper = paper;
      part('[data-book-paper-status]').textContent = 'Paper selected for all categories. Save to apply.';
    },
  };
  root.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('button');
    // Each data attribute on the pressed button is tried as a key, so data-book-tab runs bookTab.
    // Names without a handler are skipped, and a click outside a button runs nothing.
    for (const hook in button?.dataset) presses[hook]?.(button);
  });

  part('[role=tablist]').addEventListener('keydown', (event) => {
    // With two tabs, 1 - now turns 0 into 1 and 1 into 0, so both arrows wrap. Another key gives
    // -1, which finds no tab and leaves the key its usual effect.
    const next = tabs[tabKeys[event.key]?.(tabs.indexOf(event.target as HTMLElement)) ?? -1];
    if (!next) return;
    event.preventDefault();
    showTab(next.dataset.bookTab);
    next.focus();
  });

  const packs = root.querySelector('.kx-pack-picker');
  const miniature = ({
    id,
    book: { material, materialColor, emblem, spine = start.cover.spine },
  }: CosmeticPreset): Markup => lookSample('cover', id, miniatureCover({ material, materialColor, emblem, spine }));
  if (packs) mountCosmeticPresetPicker(packs, miniature, { showEmptyOption: true });
  mountBookPickers(form, { awards: editing.awards });
  showTab(startTab);
  tabs.find(({ tabIndex }) => tabIndex === 0)?.focus();
  // Reads editing.choices at each call, because selecting a pack puts a new object there.
  return () => changesOf(editing.choices, start, editing.access, packed?.pack);
};

export const createBookCoverEditors = (shell: ScreenHelpers) => {
  const { state, modal, dialog } = shell;
  const changes = new WeakMap<Element, () => BookCustomization>();

  return {
    async cover(startTab = 'cover', startCategory = '', startSticker = ''): Promise<void> {
      const profile = await ownBook(shell);
      const { bookDesign: design = defaultBookDesign() } = profile;
      const access = accessOf(state);
      const awards = openedAwards(profile);
      const start = startOf(design, access);
      // Edits go to the clone, so start remains the baseline that changesOf compares with.
      const choices = structuredClone(start);
      const category = isCategory(startCategory) ? startCategory : 'shows';
      // A cover sticker that is not among the opened awards is dropped from the draft.
      if (!awards.some(({ id }) => id === choices.cover.sticker)) choices.cover.sticker = '';
      // The requested sticker is preselected only if this category offers it.
      if (stickersOf({ awards, category }).some(({ id }) => id === startSticker))
        choices.categories[category].categorySticker = startSticker;
      const editing = { design, access, awards, choices, category } satisfies Editing;

      // Add the pickers once the dialog is open, so that they are mounted with their pictures.
      modal(html`<h2>Customize Sticker Book</h2><div class="kx-book-editor"></div>`, true);
      const root = dialog.querySelector('.kx-book-editor') as HTMLElement;
      fill(root, editorMarkup(editing));
      const form = root.querySelector('form') as HTMLFormElement;
      const chosen = mountEditor(root, editing, start, startTab);
      changes.set(form, chosen);
      // Taken after the adjustments above, so a preselected sticker alone does not bring up the
      // question on closing. Comparing text also means that a choice changed and then put back
      // counts as unchanged.
      const opened = JSON.stringify(chosen());
      const isChanged = () => JSON.stringify(chosen()) !== opened;
      askBeforeClosing(dialog, form, 'Close and discard these unsaved changes?', isChanged);
    },

    form: sending({
      inert: true,
      async send(form: HTMLFormElement) {
        const sent = changes.get(form)?.() as BookCustomization;
        // Passes the sent changes on only if the save succeeded; otherwise saved gets a falsy
        // value and leaves the dialog open.
        return (await saveDesign(shell, { action: 'customize', ...sent })) && sent;
      },
      onConflict: 'kept',
      async saved(sent: BookCustomization | false, form: HTMLFormElement) {
        if (!sent) return;
        // The form may have left the page while the save was under way, and the shell's dialog
        // could then be showing something else.
        if (form.isConnected) dialog.close();
        await drawAfterWrite(shell, {
          message: sent.preset ? 'Sticker Book pack applied.' : 'Sticker Book updated.',
          success: true,
        });
      },
    }),
  };
};
