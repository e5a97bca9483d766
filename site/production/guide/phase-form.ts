/** Autosave: a phase form sends what changed a moment after the last edit, and takes in what others have saved. */

import { type Api, mayBeDone, mayWorkLater, messageOf, path, statusOf } from '../../kit/answers.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { forgetTyping, hasTyping } from '../../kit/forms/typing.ts';
import { setText } from '../../kit/page/set-text.ts';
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
import { membersOf, savedDraft } from './phase-members.ts';
import { actOnRow, setupRows } from './phase-tables.ts';
import { checkScreenshots, sendScreenshots } from './screenshots.ts';

export interface Saving {
  /** The chosen screenshots go too. */
  files?: boolean;
  /** The member pressed a button of the form: what follows the save, if anything. */
  intent?: string;
}

export type PhaseForm = ReturnType<typeof mountPhaseForm>;

const typingPause = 650;
const retryAfter = 4000;
const answerLimit = 20_000;

/** A copy without what was typed before this code had come. */
const asDrawn = (form: HTMLFormElement): HTMLFormElement => {
  const copy = form.cloneNode(true) as HTMLFormElement;
  copy.reset();
  return copy;
};

/** Its listeners are the form's own, so it lives as long as its element, also over a redraw of the page around it. */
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

  /** The newest saved version that this page knows, and the revision that it is of. */
  let latest = savedDraft(phaseIn(view.guide), view.guide);
  let revision = view.project.revision;
  const tables = setupRows(form, latest, () => view.guide);
  const membersIn = (copy: HTMLFormElement) => membersOf(copy, phaseIn(view.guide), () => view.guide);
  const draft = createPhaseDraft(membersIn(form), tables, latest, membersIn(asDrawn(form)));

  let timer: ReturnType<typeof setTimeout> | undefined;
  let queue: Promise<unknown> = Promise.resolve();
  let isWriting = false;
  let isInDoubt = false;
  let isStopped = false;
  let isLost = false;

  const chosenFiles = (): File[] => [...(chooser?.files ?? [])];
  const isLocked = (): boolean => isLost || view.liveCanEdit === false;
  const dirty = (): boolean => Boolean(draft.patch()) || chosenFiles().length > 0 || isWriting;

  const say = (text: string, state?: 'saving' | 'saved' | 'files' | 'attention'): void => {
    setText(indicator, text);
    if (state && indicator) indicator.dataset.saveState = state;
  };

  const saveLater = (wait = typingPause): void => {
    clearTimeout(timer);
    if (!isStopped && !isLocked()) timer = setTimeout(() => void save().catch(() => {}), wait);
  };

  /* ---- Taking in ---- */

  const learn = (saved: SavedPhase, of: number): void => {
    if (of < revision) return;
    [latest, revision] = [saved, of];
    view.project.revision = Math.max(view.project.revision, of);
  };

  const merge = (): void => {
    if (isWriting) return;
    draft.receive(latest);
    // The page's own memory of typing would otherwise carry a saved text over a newer one.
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
    // This answer has no revision: it counts as the newest unless another came while it was on its way.
    if (latest === known) latest = read;
    return read;
  };

  /* ---- Saving ---- */

  const write = async (patch: GuidePatch): Promise<void> => {
    // A draft's date is the first of those that it asks for.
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
      // The desktop edition answers from its offline copy, which may be older than the page in all but this patch.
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

  /** A conflict may be with the member's own save whose answer was lost. That is nothing for them to decide. */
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
    // Files that were chosen meanwhile are still to be sent.
    if (chooser && chosenFiles().every((file) => files.includes(file))) chooser.value = '';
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
    setText(errorLine, '');
    if (files.length) await attach(files);
    if (follows) {
      const { project } = await api<ProductionView>(show);
      const answer = await api<{ revision: number }>(`${address}/${intent}`, 'POST', { revision: project.revision });
      view.project.revision = Math.max(view.project.revision, answer.revision);
    }
    merge();
    if (draft.patch()) edited();
    else if (chosenFiles().length) say('Draft saved · screenshots ready to attach', 'files');
    else say(`Saved to ${view.event.title}`, 'saved');
  };

  /** Saves never overlap. A failure is shown in the form, and passed on. */
  const save = (saving: Saving = {}): Promise<void> => {
    clearTimeout(timer);
    const attempt = queue
      .then(() => persist(saving))
      .catch((failure) => {
        const isConflict = 'isConflict' in Object(failure);
        say(isConflict ? 'Conflict · draft kept here' : 'Draft needs attention', 'attention');
        setText(errorLine, messageOf(failure));
        // Whatever was refused is among what was just written.
        if (saving.intent)
          for (const fold of form.querySelectorAll<HTMLDetailsElement>('.fold')) fold.open ||= hasTyping(fold);
        // Whoever is typing keeps the focus: their next keys would otherwise press the button.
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

  const edited = (): void => {
    say('Saving changes…', 'saving');
    saveLater();
  };

  const noEdits = '[data-request-venue-search], [data-combined-field], [data-genre-picker] :not([data-guide-field])';
  /** A run of show that was opened inside the form saves by itself. */
  const isOwn = (target: Element): boolean => !target.closest('[data-ros-id]');

  form.addEventListener('input', ({ target }) => {
    if (target === chooser) say('Screenshots ready to attach', 'files');
    else if (isOwn(target as Element) && !(target as Element).matches(noEdits)) edited();
  });
  form.addEventListener('change', () => dirty() || forgetTyping(form));
  form.addEventListener('focusout', () => setTimeout(merge));
  ignoreDoublePresses(form, '[data-guide-action="remove-row"]');
  form.addEventListener('click', (event) => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-guide-table] [data-guide-action]');
    if (!pressed) return;
    event.stopPropagation();
    if (actOnRow(pressed, tables, view.guide)) edited();
  });

  if (draft.patch()) edited();
  else if (chosenFiles().length) say('Screenshots ready to attach', 'files');

  /** Takes in the phase as the view has it now. */
  const follow = (): void => {
    learn(savedDraft(phaseIn(view.guide), view.guide), view.project.revision);
    paintCarried();
    merge();
    tellLocked();
  };

  const tellLocked = (): void => {
    if (isLocked() && dirty()) say('Not saved · your access to this show has changed', 'attention');
  };

  /** Sends what is left, unless the member has a conflict to decide first. */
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
    /** Whether it holds something that a page drawn from `next` lacks. */
    isAheadOf: (next: GuidedView): boolean => dirty() || revision > next.project.revision,
    /** Goes on in a page that was drawn anew around the form. */
    resume(next: GuidedView): void {
      [view, isStopped] = [next, false];
      if (next.project.revision >= revision) follow();
      else next.project.revision = revision;
      retry();
    },
    stop(): void {
      isStopped = true;
      clearTimeout(timer);
    },
    /** Access is gone. What was typed stays to be read. */
    lock(): void {
      isLost = true;
      clearTimeout(timer);
      find('fieldset')?.toggleAttribute('disabled', true);
      tellLocked();
    },
  };
};
