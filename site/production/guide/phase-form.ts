/** Autosave: a phase form sends its changes shortly after the last edit, and shows what others have saved. */

import { type Api, mayBeDone, mayWorkLater, messageOf, path, statusOf } from '../../kit/answers.ts';
import { afterPause } from '../../kit/forms/after-pause.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { labelOf } from '../../kit/forms/field-messages.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping, hasTyping } from '../../kit/forms/typing.ts';
import { setText } from '../../kit/page/set-text.ts';
import { emptyFileField } from '../../kit/parts/chosen-files.ts';
import { inTime } from '../../kit/sync/poller.ts';
import type {
  GuidedView,
  GuidePatch,
  GuidePhase,
  PhaseEvidence,
  PhaseSaveResult,
  ProductionView,
  ShowGuide,
} from '../../records/production-records.ts';
import { equal } from '../shared/row-patch.ts';
import { mountConflictBlock } from './conflict-block.ts';
import { guestlistNote, lineupLine, scheduleLine } from './fields.ts';
import { listOf } from './guide-parts.ts';
import { createPhaseDraft, type SavedPhase } from './phase-draft.ts';
import { isUnread, membersOf, savedDraft } from './phase-members.ts';
import { actOnRow, setupRows } from './phase-tables.ts';
import { checkScreenshots, sendScreenshots } from './screenshots.ts';

export interface Saving {
  /** Also send the chosen screenshots. */
  files?: boolean;
  /** The member pressed a button of the form: the action after the save, if any. */
  intent?: string;
}

export type PhaseForm = ReturnType<typeof mountPhaseForm>;

const typingPause = 650;
/** While a date is typed, each new part of it makes another valid date. */
const datePause = 2000;
const retryAfter = 4000;
const answerLimit = 20_000;

/** A copy of the form without edits made before this code was loaded. */
const asDrawn = (form: HTMLFormElement): HTMLFormElement => {
  const copy = form.cloneNode(true) as HTMLFormElement;
  copy.reset();
  return copy;
};

/** The listeners are on the form itself, so it works as long as its element exists, even after a redraw around it. */
export const mountPhaseForm = (
  form: HTMLFormElement,
  first: GuidedView,
  api: Api,
  toast: (message: string) => void,
) => {
  let view = first;
  const id = form.dataset.phase ?? '';
  const show = path`/workspace/shows/${view.event.id}`;
  const address = `${show}/guide/${id}`;
  const phaseIn = ({ steps }: ShowGuide) => steps.find((step) => step.id === id) as GuidePhase;
  const find = <Found extends Element = HTMLElement>(selector: string) => form.querySelector<Found>(selector);
  const indicator = find('.guide-draft-state');
  const errorLine = find('.form-error');
  const chooser = find<HTMLInputElement>('[name="proof"]');

  /** The newest saved version that this page has received, and its revision. */
  let latest = savedDraft(phaseIn(view.guide), view.guide);
  let revision = view.project.revision;
  const tables = setupRows(form, latest, () => view.guide);
  const membersIn = (copy: HTMLFormElement) => membersOf(copy, phaseIn(view.guide), () => view.guide);
  const draft = createPhaseDraft(membersIn(form), tables, latest, membersIn(asDrawn(form)));

  let endPause: (() => void) | undefined;
  let queue: Promise<unknown> = Promise.resolve();
  let isWriting = false;
  let isInDoubt = false;
  let isStopped = false;
  let isLost = false;

  const chosenFiles = (): File[] => [...(chooser?.files ?? [])];
  const isLocked = (): boolean => isLost || view.liveCanEdit === false;
  const unreadField = () => controlsOf(form).find(isUnread);
  const dirty = (): boolean => Boolean(draft.patch() || unreadField()) || chosenFiles().length > 0 || isWriting;

  const say = (text: string, state?: 'saving' | 'saved' | 'files' | 'attention'): void => {
    setText(indicator, text);
    if (state && indicator) indicator.dataset.saveState = state;
  };

  const saveLater = (wait: number): void => {
    endPause?.();
    if (!isStopped && !isLocked()) endPause = afterPause(() => save().catch(() => {}), wait);
  };

  /* ---- Receiving ---- */

  const learn = (saved: SavedPhase, of: number): void => {
    if (of < revision) return;
    [latest, revision] = [saved, of];
    view.project.revision = Math.max(view.project.revision, of);
  };

  const merge = (): void => {
    if (isWriting) return;
    draft.receive(latest);
    // Otherwise the page's own memory of typing could restore an old text over a newer one.
    if (!dirty()) forgetTyping(form);
  };

  const paintCarried = (): void => {
    const { fields } = phaseIn(view.guide);
    for (const summary of form.querySelectorAll<HTMLElement>('[data-lineup-summary]'))
      setText(summary.querySelector('[data-lineup-names]'), lineupLine(fields[summary.dataset.lineupSummary ?? '']));
    setText(find('[data-schedule-count]'), scheduleLine(fields.runOfShow));
    if (view.liveCanEdit !== undefined) find('fieldset')?.toggleAttribute('disabled', isLocked());
    const guests = find<HTMLFieldSetElement>('[data-guide-table][data-type="guests"]');
    if (!guests) return;
    guests.disabled = view.guide.guestlistDeadline.status !== 'open';
    const isLate = guests.disabled && tables.some(({ isClosed, editor }) => isClosed() && editor.patch());
    setText(
      find('[data-guestlist-note]'),
      guestlistNote(view.guide) + (isLate ? ' · Your last changes to it were not saved.' : ''),
    );
  };

  const readLatest = async (): Promise<SavedPhase> => {
    const known = latest;
    const guide = await api<ShowGuide>(`${show}/guide`);
    const read = savedDraft(phaseIn(guide), guide);
    // This answer has no revision. It counts as the newest unless another one arrived in the meantime.
    if (latest === known) latest = read;
    return read;
  };

  /* ---- Saving ---- */

  const write = async (patch: GuidePatch): Promise<void> => {
    // A draft's date is the first of its preferred dates.
    if (patch.changes.fields.preferredDates) {
      patch.changes.fields.date = listOf(patch.changes.fields.preferredDates)[0] ?? '';
      patch.base.fields.date = listOf(patch.base.fields.preferredDates)[0] ?? '';
    }
    isWriting = true;
    const known = revision;
    try {
      const answer = await inTime(api<PhaseSaveResult>(address, 'PUT', { patch }), answerLimit);
      const saved = savedDraft(answer, answer.request ? answer : view.guide);
      draft.ack(patch, saved);
      isInDoubt = false;
      if (answer.revision >= revision) Object.assign(phaseIn(view.guide), { fields: answer.fields });
      learn(saved, answer.revision);
      // An older revision is the desktop edition's offline copy: take only this patch's values from it.
      if (answer.revision < known)
        latest = { ...latest, ...patch.changes, fields: { ...latest.fields, ...patch.changes.fields } };
    } catch (failure) {
      if (mayBeDone(failure)) {
        draft.unanswered(patch);
        isInDoubt = true;
      }
      throw failure;
    } finally {
      isWriting = false;
      merge();
    }
  };

  /**
   * A conflict may be with the member's own earlier save, whose answer was lost. It is resolved without asking them.
   */
  const writeEdits = async (isExplicit: boolean): Promise<void> => {
    const patch = draft.patch(isExplicit);
    if (!patch) return;
    try {
      await write(patch);
    } catch (failure) {
      if (statusOf(failure) !== 409) throw failure;
      if (isInDoubt) await readLatest().then(merge);
      const again = draft.patch(isExplicit);
      const isSameStart = equal(again?.base, patch.base) && equal(again?.rows, patch.rows);
      if (again && (isSameStart || draft.conflicts(latest).length))
        throw Object.assign(failure as Error, { isConflict: true });
      await writeEdits(isExplicit);
    }
  };

  const attach = async (files: File[]): Promise<void> => {
    const evidence = await api<PhaseEvidence>(`${address}/evidence`, 'POST', { revision: view.project.revision });
    const evidenceTaskIds = [...new Set([...(latest.evidenceTaskIds ?? []), evidence.taskId])];
    learn({ ...latest, evidenceTaskIds, edited: {} }, evidence.revision);
    merge();
    await sendScreenshots(api, evidence, files);
    // Files that were chosen during the save still have to be sent.
    if (chooser && chosenFiles().every((file) => files.includes(file))) emptyFileField(chooser);
  };

  const persist = async ({ files: withFiles, intent }: Saving): Promise<void> => {
    const files = withFiles ? chosenFiles() : [];
    const follows = intent === 'submit' || intent === 'request-dates';
    checkScreenshots(files);
    if (draft.patch(Boolean(intent)) || files.length || follows) say('Saving…', 'saving');
    if (intent === 'submit' && find('[data-clock-input]:invalid'))
      throw new Error('Enter complete times such as 7:00 PM before submitting.');
    await writeEdits(Boolean(intent));
    conflict.close();
    const unread = unreadField() ?? (follows ? find<HTMLInputElement>('[data-request-venue-search]:invalid') : null);
    // During an autosave, the member may still be typing a date.
    const isBeingTyped = !intent && !withFiles && unread?.matches(':focus');
    if (unread && !isBeingTyped) throw new Error(`${labelOf(unread)}: ${unread.validationMessage}`);
    setText(errorLine, '');
    if (files.length) await attach(files);
    if (follows) {
      const { project } = await api<ProductionView>(show);
      const answer = await api<{ revision: number }>(`${address}/${intent}`, 'POST', { revision: project.revision });
      view.project.revision = Math.max(view.project.revision, answer.revision);
    }
    merge();
    if (draft.patch()) edited();
    else if (unread) say('Saving changes…', 'saving');
    else if (chosenFiles().length) say('Draft saved · screenshots ready to attach', 'files');
    else say(`Saved to ${view.event.title}`, 'saved');
  };

  /** Saves never overlap. A failure is shown in the form, and thrown. */
  const save = (saving: Saving = {}): Promise<void> => {
    endPause?.();
    const attempt = queue
      .then(() => persist(saving))
      .catch((failure) => {
        const isConflict = 'isConflict' in Object(failure);
        say(isConflict ? 'Conflict · draft kept here' : 'Draft needs attention', 'attention');
        setText(errorLine, messageOf(failure));
        // Open the folds with edits: the refused field is in one of them.
        if (saving.intent)
          for (const fold of form.querySelectorAll<HTMLDetailsElement>('.fold')) fold.open ||= hasTyping(fold);
        // Keep the focus of somebody who is typing: their next keys would press the button.
        const focused = document.activeElement;
        if (isConflict)
          conflict.open(
            Boolean(saving.intent) || (form.contains(focused) && !focused?.matches('input, textarea, select')),
          );
        else conflict.close();
        if (mayWorkLater(failure) && draft.patch()) saveLater(retryAfter);
        throw failure;
      });
    queue = attempt.catch(() => {});
    return attempt;
  };

  const conflict = mountConflictBlock(form, {
    draft,
    toast,
    definition: phaseIn(view.guide).definition,
    latest: readLatest,
    save: () => save(),
    async gaveWay() {
      const hasMore = Boolean(draft.patch());
      await save();
      if (!hasMore) say('Using the saved values');
    },
  });

  /* ---- Editing ---- */

  const edited = (pause = typingPause): void => {
    say('Saving changes…', 'saving');
    saveLater(pause);
  };

  const noEdits = '[data-request-venue-search], [data-combined-field], [data-genre-picker] :not([data-guide-field])';
  /** A run of show inside the form has an autosave of its own. */
  const isOwn = (target: Element): boolean => !target.closest('[data-ros-id]');

  /** The field of the last `input` event. */
  let heard: EventTarget | null = null;
  form.addEventListener('input', ({ target }) => {
    heard = target;
    if (target === chooser && chosenFiles().length) say('Screenshots ready to attach', 'files');
    else if (isOwn(target as Element) && !(target as Element).matches(noEdits))
      edited((target as Control).type === 'date' ? datePause : typingPause);
  });
  form.addEventListener('change', ({ target }) => {
    if (!dirty()) forgetTyping(form);
    // A value that the browser or another program has filled in may only come with this event.
    else if (target !== heard && draft.patch()) edited();
  });
  form.addEventListener('focusout', () => {
    if (unreadField()) edited();
    setTimeout(merge);
  });
  ignoreDoublePresses(form, '[data-guide-action="remove-row"]');
  form.addEventListener('click', (event) => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-guide-table] [data-guide-action]');
    if (!pressed) return;
    event.stopPropagation();
    if (actOnRow(pressed, tables, view.guide)) edited();
  });

  if (draft.patch()) edited();
  else if (chosenFiles().length) say('Screenshots ready to attach', 'files');

  /** Updates the form with the phase in the current view. */
  const follow = (): void => {
    learn(savedDraft(phaseIn(view.guide), view.guide), view.project.revision);
    paintCarried();
    merge();
    tellLocked();
  };

  const tellLocked = (): void => {
    if (isLocked() && dirty()) say('Not saved · your access to this show has changed', 'attention');
  };

  /** Sends the remaining edits, unless the member must first resolve a conflict. */
  const retry = (): void => {
    if (!conflict.isOpen() && (draft.patch() || isInDoubt)) saveLater(0);
  };

  return {
    form,
    id,
    dirty,
    save,
    follow,
    retry,
    isLocked,
    /** Whether the form has something that a page drawn from `next` would lack. */
    isAheadOf: (next: GuidedView): boolean => dirty() || revision > next.project.revision,
    /** Continues in a page that was redrawn around the form. */
    resume(next: GuidedView): void {
      [view, isStopped, isLost] = [next, false, false];
      if (next.project.revision >= revision) follow();
      else next.project.revision = revision;
      retry();
    },
    stop(): void {
      isStopped = true;
      endPause?.();
    },
    /** Call it when access has ended. The typed text stays readable. */
    lock(): void {
      isLost = true;
      endPause?.();
      find('fieldset')?.toggleAttribute('disabled', true);
      tellLocked();
    },
    unlock(): void {
      isLost = false;
      paintCarried();
      if (chosenFiles().length) say('Screenshots ready to attach', 'files');
      retry();
    },
  };
};
