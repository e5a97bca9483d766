/** Shown after a refused save: the member's draft beside the saved version, and three ways to continue. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { built, fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { actions, asTyped, button, facts, hint } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PhaseField } from '../../records/production-records.ts';
import { correctionLabels } from '../shared/phase-rules.ts';
import type { Conflict, PhaseDraft, SavedPhase } from './phase-draft.ts';

interface ConflictBlockOptions {
  /**
   * Changed in place when the member decides: takeSaved or keepOwn is called on it before anything
   * is saved.
   */
  draft: PhaseDraft;
  definition: readonly PhaseField[];
  /** Reads the phase in its saved state. */
  latest(): Promise<SavedPhase>;
  /**
   * Runs for both "Save my edits" and "Save combined edits".
   */
  save(): Promise<unknown>;
  /** Runs when the saved values were accepted, and saves the remaining edits. */
  gaveWay(): Promise<unknown>;
  toast(message: string): void;
}

/** Labels for the parts of the form that are neither fields nor its report. */
const otherLabels = new Map([
  ['preferredDates', 'Preferred show dates'],
  ['requestedVenueIds', 'Requested venues'],
  ['evidenceTaskIds', 'Supporting evidence'],
  ['links', 'Links'],
]);

/**
 * Puts a hidden block after the form's error line and returns the means to open and close it.
 * Inside, compare fetches the saved phase and draws the conflicts, and resolve carries out the
 * choice the member then makes.
 */
export const mountConflictBlock = (form: HTMLFormElement, options: ConflictBlockOptions) => {
  const { draft, definition } = options;
  // The comparison has tabindex -1 so that compare can move the focus to it, without making it a
  // stop for the Tab key.
  const block = built(
    html`<div class="guide-conflict" hidden>${button('Compare with saved version', { attributes: html`data-guide-compare` })}<div class="stack" tabindex="-1" data-guide-comparison></div></div>`,
  ).firstElementChild as HTMLElement;
  const area = block.lastElementChild as HTMLElement;
  form.querySelector('.form-error')?.after(block);
  // Where both have a label for the same key, the one from correctionLabels wins because it comes
  // later.
  const labels = new Map([...otherLabels, ...correctionLabels(definition)]);

  /** A value as readable text: a choice by its label, a table row as one line. */
  const words = (value: unknown): string => {
    // Lists have to be handled before objects, since an array is an object too and would otherwise
    // be joined into one line.
    if (Array.isArray(value)) return value.map(words).join('\n');
    if (typeof value === 'boolean') return value ? 'Yes' : 'No';
    // Empty cells are dropped: a row with "Bar", "" and "Two staff" reads "Bar · Two staff".
    if (value && typeof value === 'object') return Object.values(value).filter(Boolean).map(words).join(' · ');
    const text = String(value ?? '');
    if (/^\d{4}-\d\d-\d\d$/.test(text)) return dayLabel(text);
    if (/^\d\d:\d\d$/.test(text)) return clockText(text);
    // A stored choice is only a value, so its wording is taken from the checkbox in the form that
    // carries the same value.
    const box = [...form.querySelectorAll<HTMLInputElement>('[type=checkbox]')].find((one) => one.value === text);
    return box?.closest('label')?.textContent?.trim() || guestlistLabel(text);
  };
  // The saved phase and the conflicting keys as last compared. The decision in resolve applies to
  // these, so it matches what the member was shown.
  let seen: { phase: SavedPhase; keys: string[] } | undefined;

  // Finds text areas only. A conflict in another kind of control gets no box for combining.
  const boxOf = (key: string) =>
    form.querySelector<HTMLTextAreaElement>(`textarea:is([data-guide-field="${key}"], [name="${key}"])`);
  const combineBoxes = () => [...area.querySelectorAll<HTMLTextAreaElement>('[data-combined-field]')];
  // A box's defaultValue is the text it was drawn with, so a difference means the member has
  // edited it.
  const combined = () => combineBoxes().filter(({ value, defaultValue }) => value !== defaultValue);
  const mayCombine = ({ key, saved, draft }: Conflict) =>
    typeof saved === 'string' && typeof draft === 'string' && boxOf(key);

  const clash = (conflict: Conflict): Markup => {
    const { key } = conflict;
    const label = labels.get(key) ?? key;
    // HTML drops a line break directly after the opening textarea tag. The extra one is there to
    // be dropped, so a draft that begins with a blank line keeps it.
    const combining =
      mayCombine(conflict) &&
      html`<label>
        Combine edits to ${label}
        <textarea rows="3" maxlength="${boxOf(key)?.maxLength}" data-combined-field="${key}">${'\n'}${String(conflict.draft)}</textarea>
      </label>`;
    return html`<section class="stack tight">
      <h4>${label}</h4>
      ${facts([
        ['Saved', asTyped(words(conflict.saved) || 'Blank')],
        ['Your draft', asTyped(words(conflict.draft) || 'Blank')],
      ])}
      ${combining}
    </section>`;
  };

  const compare = async (): Promise<void> => {
    const phase = await options.latest();
    const conflicts = draft.conflicts(phase);
    seen = { phase, keys: conflicts.map(({ key }) => key) };
    // Combining is not offered while the draft's patch holds table rows, even if some of the
    // conflicting texts could be combined.
    const offersCombined = conflicts.some(mayCombine) && !Object.keys(draft.patch()?.rows ?? {}).length;
    const way = (name: string, label: string) => button(label, { attributes: html`data-guide-resolve="${name}"` });
    // Drawing the comparison again replaces its boxes, so edited texts are collected first and put
    // back by key afterwards.
    const typed = new Map(combined().map(({ dataset, value }) => [dataset.combinedField, value]));
    fill(
      area,
      html`${conflicts.length ? conflicts.map(clash) : hint('The same fields no longer conflict. You can retry your edit.')}
        ${actions([offersCombined && way('combined', 'Save combined edits'), way('mine', 'Save my edits'), way('saved', 'Use saved values')])}`,
    );
    for (const box of combineBoxes()) box.value = typed.get(box.dataset.combinedField) ?? box.value;
    area.focus();
  };

  const resolve = async (way: string): Promise<void> => {
    // Without a comparison there is no phase to decide on.
    if (!seen) return;
    if (way === 'combined')
      for (const box of combineBoxes()) {
        // The combined text goes into the form's own box before the draft is told to keep its
        // side. The empty object takes the value if that box is gone.
        Object.assign(boxOf(box.dataset.combinedField ?? '') ?? {}, { value: box.value });
        // The text now counts as unedited, so a later open no longer holds the comparison for its
        // sake.
        box.defaultValue = box.value;
      }
    if (way === 'saved') draft.takeSaved(seen.phase, seen.keys);
    else draft.keepOwn(seen.phase, seen.keys);
    // The comparison is cleared only once this succeeds. If saving fails, it stays on screen and
    // the click handler shows the message.
    await (way === 'saved' ? options.gaveWay() : options.save());
    fill(area, nothing);
    // The pressed button has gone with the comparison, so the focus moves to the first of these
    // controls that is visible.
    const controls = form.querySelectorAll<HTMLElement>(
      '[data-guide-field], [data-guide-table] button, [type="submit"]',
    );
    [...controls].find((control) => control.checkVisibility())?.focus();
  };

  // One listener on the block also serves the buttons that compare draws later. A button without
  // data-guide-resolve starts a comparison.
  block.addEventListener('click', ({ target }) => {
    const pressed = (target as Element).closest('button');
    const way = pressed?.dataset.guideResolve;
    if (pressed)
      whileDisabled([pressed], () => (way ? resolve(way) : compare())).catch((failure) =>
        options.toast(messageOf(failure)),
      );
  });

  return {
    isOpen: (): boolean => !block.hidden,
    /** If the member is already combining texts in a comparison, it stays open as it is. */
    open(takesFocus: boolean): void {
      block.hidden = false;
      if (combined().length) return;
      fill(area, nothing);
      if (takesFocus) block.querySelector('button')?.focus();
    },
    // Only hides the block. What it contains stays until open clears it or a comparison is drawn
    // again.
    close(): void {
      block.hidden = true;
    },
  };
};
