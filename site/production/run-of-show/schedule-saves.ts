/**
 * The autosave of a run of show, as plain logic: one save at a time, the handling of conflicts, and the status text.
 */
import { isUnanswered, mayWorkLater, messageOf, statusOf } from '../../kit/answers.ts';
import { afterPause } from '../../kit/forms/after-pause.ts';
import { inTime } from '../../kit/sync/poller.ts';
import type { LiveRowPatch, ShowLiveUpdate } from '../../records/live-records.ts';
import type { RunOfShowRow, ScheduleSaved } from '../../records/run-of-show-records.ts';
import type { LiveRowEditor } from '../shared/live-rows.ts';
import { mergeRowPatch } from '../shared/row-patch.ts';

export type SaveState = 'saved' | 'saving' | 'attention';

export interface ScheduleSaving {
  rows: LiveRowEditor<RunOfShowRow>;
  signal: AbortSignal;
  send(patch: LiveRowPatch<RunOfShowRow>): Promise<ScheduleSaved>;
  readSaved(): Promise<ShowLiveUpdate>;
  /** New rows without a time or a name, which are not saved yet. */
  startedRows(): RunOfShowRow[];
  /** Whether a time field contains something that is not a time. */
  hasUnreadTime(): boolean;
  note(state: SaveState, text: string): void;
  warnings(conflicts: string[]): void;
  /** A conflict began or ended. `saved` has the saved rows, once they are known. */
  conflict(isOpen: boolean, saved?: RunOfShowRow[]): void;
  locked(isLocked: boolean): void;
}

const autosaveWait = 650;
const answerLimit = 20_000;

export const createScheduleSaves = (page: ScheduleSaving) => {
  const { rows, signal, note } = page;
  let endPause: (() => void) | undefined;
  let saving: Promise<void> | undefined;
  /** The rows in the running save. */
  let sent = '';
  let isWanted = false;
  let isInConflict = false;
  let isLocked = false;
  /** The last save may have been carried out, although it failed. */
  let isInDoubt = false;
  /** The last save did not reach the server, or there was no session. The next live answer sends it again. */
  let isCutOff = false;
  let revision = 0;
  let editor = '';
  /** The newest answer that arrived during a save. It may be newer than that save's own answer. */
  let held: ShowLiveUpdate | undefined;

  const isHalted = () => isLocked || isInConflict || signal.aborted;
  const dirty = () =>
    Boolean(rows.patch()) || page.hasUnreadTime() || page.startedRows().some(({ notes }) => notes !== '');

  /** Updates the status text, and returns the patch if it can be sent. */
  const sendable = (): LiveRowPatch<RunOfShowRow> | undefined => {
    if (isHalted()) return undefined;
    const patch = rows.patch();
    if (patch?.next.every(({ value }) => value.time && value.activity)) {
      note('saving', 'Saving schedule…');
      return patch;
    }
    if (!patch && page.hasUnreadTime()) note('attention', 'Enter a time like 7:00 PM.');
    else if (patch || page.startedRows().length)
      note('attention', 'Finish the start time and activity to save the schedule.');
    else note('saved', 'Schedule saved');
    return undefined;
  };

  const setConflict = (isOpen: boolean, saved?: ShowLiveUpdate['schedule']): void => {
    isInConflict = isOpen;
    page.conflict(
      isOpen,
      saved?.map(({ value }) => value),
    );
    if (isOpen) note('attention', 'Saved schedule changed while you were editing. Your rows are still here.');
  };

  const lock = (): void => {
    isLocked = true;
    endPause?.();
    page.locked(true);
    if (dirty()) note('attention', 'Schedule draft kept in this tab');
  };

  /** Returns whether the answer contained rows that are not older than those on the page. */
  const take = (answer: ShowLiveUpdate | undefined): boolean => {
    if (!answer?.schedule || answer.revision < revision || signal.aborted) return false;
    revision = answer.revision;
    editor = answer.scheduleEditor ?? '';
    if (answer.conflicts) page.warnings(answer.conflicts);
    rows.receive(answer.schedule);
    if (isInConflict) setConflict(true, answer.schedule);
    else if (!dirty() && !page.startedRows().length)
      note('saved', editor ? `Schedule saved · ${editor}` : 'Schedule saved');
    return true;
  };

  const meetConflict = async (): Promise<void> => {
    const answer = await inTime(page.readSaved(), answerLimit).catch(() => undefined);
    const isKnown = take(answer);
    const patch = rows.patch();
    // After a lost answer, the conflicting rows may be the member's own.
    const isOwn = isInDoubt && isKnown && (!patch || mergeRowPatch(answer?.schedule ?? [], patch));
    isInDoubt = false;
    if (isOwn) isWanted = true;
    else setConflict(true, answer?.schedule);
  };

  const attempt = async (): Promise<void> => {
    const patch = sendable();
    if (!patch) return;
    sent = JSON.stringify(patch);
    try {
      const saved = await inTime(page.send(patch), answerLimit);
      revision = Math.max(revision, saved.revision);
      isInDoubt = false;
      isCutOff = false;
      editor = '';
      page.warnings(saved.conflicts);
      rows.ack(patch, saved.liveRows);
      isWanted = Boolean(sendable());
    } catch (failure) {
      if (statusOf(failure) === 409) return meetConflict();
      if (mayWorkLater(failure)) rows.unanswered(patch);
      // After a lost session, the next answer means that the member has signed in again.
      isCutOff = isUnanswered(failure) || statusOf(failure) === 401;
      isInDoubt = isCutOff || mayWorkLater(failure);
      note('attention', isUnanswered(failure) ? 'Schedule draft kept in this tab' : messageOf(failure));
    }
  };

  /** Saves now. Resolves when the saves requested in the meantime have finished too. */
  const save = (): Promise<void> => {
    endPause?.();
    endPause = undefined;
    // If the same rows are already being sent, a second press needs no new save.
    isWanted ||= !saving || JSON.stringify(rows.patch()) !== sent;
    saving ??= (async () => {
      while (isWanted) {
        isWanted = false;
        await attempt();
        take(held);
        held = undefined;
      }
      saving = undefined;
    })();
    return saving;
  };

  signal.addEventListener('abort', () => endPause?.());

  const saveAgain = (): void => {
    if (!saving && !endPause && rows.patch()) void save();
  };

  return {
    save,
    lock,
    /** Call it when the connection works again. The server may have had a problem until then. */
    retry: () => isInDoubt && saveAgain(),
    /** The member has signed in again: what was typed is saved now. */
    unlock(): void {
      isLocked = false;
      page.locked(false);
      void save();
    },
    isHalted,
    canSave: () => !isLocked,
    revision: () => revision,
    /** Whether there are unsaved rows, or rows that are being saved. */
    dirty: () => dirty() || Boolean(saving),
    editor: () => editor,
    edited(): void {
      endPause?.();
      endPause = afterPause(save, autosaveWait);
      sendable();
    },
    receive(answer: ShowLiveUpdate): void {
      if (!answer.canEdit && !isLocked) lock();
      if (saving) held = answer.schedule && answer.revision >= (held?.revision ?? 0) ? answer : held;
      else take(answer);
      if (isCutOff) saveAgain();
    },
    async flush(): Promise<void> {
      await save();
      if (dirty()) throw new Error('Finish saving the run of show before leaving.');
    },
    blur(): void {
      if (!saving && !signal.aborted) rows.blur();
    },
    applyMine(): Promise<void> {
      rows.blur();
      rows.retryWithSaved();
      setConflict(false);
      return save();
    },
    useSaved(): void {
      rows.discard();
      setConflict(false);
      sendable();
    },
  };
};

export type ScheduleSaves = ReturnType<typeof createScheduleSaves>;
