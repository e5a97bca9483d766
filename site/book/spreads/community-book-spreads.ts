/**
 * Opening, saving, deleting and exporting spreads. A draft is kept after its dialog closes, until it is saved or
 * discarded.
 */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { formSaved } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { mergeFields } from '../../kit/sync/merge.ts';
import type { BookDesignAction, BookSpread, SpreadExport } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { accessOf, loadOwnerBook, ownBook, saveDesign, shownBook } from '../bound/own-book.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { openedAwards } from '../shared/sticker-rules.ts';
import { draftOf, newSpread, type SpreadDraft } from './spread-draft.ts';
import { mountSpreadEditor } from './spread-editor.ts';
import { editorForm } from './spread-editor-markup.ts';

/**
 * Counts the drafts of all members and spreads together, changed or not.
 */
const MOST_DRAFTS = 25;

/**
 * One entry per opened spread. `draft` and `saved` are separate copies, as a merge needs both what
 * the member began from and what they have now.
 */
interface KeptDraft {
  draft: SpreadDraft;
  /** The saved version that the draft began from. */
  saved: SpreadDraft;
  /**
   * Decides what reopening does: `true` brings the draft back, `false` lets the stored spread
   * replace it. It also makes the page ask before it is left.
   */
  isUnsaved: boolean;
}

/**
 * What the form's sender can do with the open draft, looked up by the form element.
 */
interface Editor {
  draft: SpreadDraft;
  /**
   * Resolves to `false` when the answer was dropped, and rejects when the write fails.
   */
  save(requestId: string): Promise<boolean>;
  /** Applies the draft's changes to the newest saved version. */
  renew(): Promise<void>;
}

/**
 * The drafts live in this closure, so they outlast each dialog but not a reload of the page.
 * `edit` fills the maps, the buttons and `form` work on what it left there, and each write goes
 * through `write`.
 */
export const createBookSpreads = (shell: ScreenHelpers) => {
  const { api, state, modal, dialog } = shell;
  /** By member and spread, the oldest first. */
  const drafts = new Map<string, KeptDraft>();
  // Held weakly, so that an editor can go once its form has been dropped.
  const editors = new WeakMap<Element, Editor>();
  // The latest write, with its failure swallowed. `edit` waits for it; otherwise it could bring
  // back a draft as unsaved while that same draft is being stored.
  let writing: Promise<unknown> = Promise.resolve();

  // Cancelling this event makes the browser ask before the page is left. Drafts that were opened
  // but not changed do not hold the member up.
  addEventListener('beforeunload', (event) => {
    if ([...drafts.values()].some(({ isUnsaved }) => isUnsaved)) event.preventDefault();
  });

  const tell = (form: Element, status: string) =>
    form.querySelector('[data-spread-save-status]')?.replaceChildren(status);

  /** Returns `false` if another member has signed in, so that the answer was dropped. */
  const write = (key: string, action: BookDesignAction): Promise<boolean> => {
    const written = saveDesign(shell, action).then((isKept) => {
      // Reached only when the write succeeds. After a failure the draft stays in the map and can
      // be reopened.
      drafts.delete(key);
      return isKept;
    });
    // The caller gets `written` and its failure; the copy in `writing` never rejects, so an
    // earlier failed save does not stop the next `edit`.
    writing = written.catch(() => {});
    return written;
  };

  const finish = async (form: Element, message: string): Promise<void> => {
    // If the form has gone already, the dialog may be showing something else, which must stay
    // open.
    if (form.isConnected) dialog.close();
    await drawAfterWrite(shell, { message, success: true });
  };

  /** Disables the form while the work runs, and shows a failure in it. */
  const attempt = (form: HTMLFormElement, work: () => Promise<unknown>) =>
    whileDisabled([form], work).catch((failure) => {
      // An error line in a form that nobody sees would be lost, so the failure becomes a toast.
      if (!form.isConnected || !dialog.open) return shell.toast(messageOf(failure));
      errorLine(form).textContent = messageOf(failure);
      errorLine(form).scrollIntoView({ block: 'center' });
    });

  const reread = async (): Promise<Profile> => {
    const profile = await ownBook(shell);
    await loadOwnerBook(shell, profile, 0);
    return profile;
  };

  // `saved` is taken out of the kept draft once, and its revision is read at each click. That
  // works because `renew` changes this object in place instead of replacing it.
  const bindOptions = (form: HTMLFormElement, key: string, { draft: { id }, saved }: KeptDraft): void => {
    const remove = form.querySelector<HTMLElement>('[data-spread-delete]');
    remove?.addEventListener('click', () => {
      // Deleting takes two presses: the attribute starts out empty, the first press sets it to
      // `confirm` and changes the label, and the second one sends.
      if (remove.dataset.spreadDelete !== 'confirm') {
        remove.dataset.spreadDelete = 'confirm';
        remove.textContent = 'Confirm delete spread';
        return;
      }
      void attempt(form, async () => {
        if (!(await write(key, { action: 'delete-spread', id, revision: saved.revision }))) return;
        formSaved(form);
        await finish(form, 'Spread deleted.');
      });
    });
    form.querySelector('[data-spread-reload]')?.addEventListener('click', () => {
      if (!confirm('Discard this unsaved draft and reload the last saved version?')) return;
      void attempt(form, async () => {
        const profile = await reread();
        // Another member may have signed in during the read. Their page is left alone, and the
        // draft stays under its owner's key.
        if (shell.userId() !== profile.id) return;
        // Must come before `edit`, which would otherwise restore the unsaved draft instead of the
        // stored spread.
        drafts.delete(key);
        // It may have been deleted elsewhere; the page behind shows the stored version either way.
        if (form.isConnected && dialog.open && !(await edit(id))) dialog.close();
        await shell.render({ again: 'read' });
      });
    });
  };

  /** Opens the editor; without an id, for a new spread. Returns `false` if the member has no such spread. */
  const edit = async (id = ''): Promise<boolean> => {
    // Wait for a running save of the draft before it is edited again.
    await writing;
    const profile = await ownBook(shell);
    const { spreads, spreadDefaults } = profile.bookDesign ?? defaultBookDesign();
    // An id that is not among the stored spreads gives `undefined`, and so `false` below. A new
    // spread starts from the member's default layout.
    const stored = id ? spreads?.find((spread) => spread.id === id) : newSpread(spreadDefaults);
    if (!stored) return false;
    // All unsaved new spreads of a member share the key ending in `:new`, so opening a new spread
    // again continues the same draft.
    const key = `${profile.id}:${id || 'new'}`;
    const access = accessOf(state);
    const known = drafts.get(key);
    const copyOf = (spread: BookSpread) => draftOf(structuredClone(spread), spreadDefaults, access);
    // A draft without changes is replaced by the newest saved version.
    const unsaved = known?.isUnsaved ? known : undefined;
    // The draft is copied even when it is restored, so the new dialog does not share its object
    // with the previous one. The unsaved draft keeps its old `saved`, as its changes were made
    // against that version.
    const kept: KeptDraft = {
      draft: copyOf(unsaved?.draft ?? stored),
      saved: unsaved?.saved ?? copyOf(stored),
      isUnsaved: unsaved !== undefined,
    };
    // With 25 drafts kept, opening another spread drops the first key of the map. A spread that
    // has a draft already replaces its own entry, so nothing needs to go.
    if (!known && drafts.size >= MOST_DRAFTS) drafts.delete([...drafts.keys()][0] as string);
    drafts.set(key, kept);

    // Add the fields once the dialog is open, so that the pickers are mounted with their pictures.
    modal(html`<h2>${id ? 'Edit spread' : 'New spread'}</h2><form class="kx-spread-editor"></form>`, true);
    const form = dialog.querySelector('form') as HTMLFormElement;
    // The bench holds the very object that is kept in `drafts`. Edits land there at once, which is
    // how they survive closing the dialog.
    const bench = { draft: kept.draft, profile, access, awards: openedAwards(profile) };
    fill(form, editorForm(bench, kept.isUnsaved));
    const show = mountSpreadEditor(form, bench, () => {
      kept.isUnsaved = true;
    });
    // Registered under the form, since the sender below is handed nothing but the form.
    editors.set(form, {
      draft: kept.draft,
      save(requestId) {
        // Read at the time of saving, so that a save after `renew` carries the newer revision.
        const { revision } = kept.saved;
        // `revision` follows the draft's fields on purpose: it overrides the draft's own, which
        // undo can set back. The request id goes along only for a new spread, which has no id yet.
        return write(key, { action: 'spread', ...kept.draft, revision, ...(!id && { requestId }) });
      },
      async renew() {
        const { bookDesign } = await reread();
        // A spread that was never stored has no newer version to merge with.
        if (!id) return drawLatest(shell);
        const newest = bookDesign?.spreads?.find((spread) => spread.id === id);
        if (!newest) throw new Error('This spread is gone.');
        const saved = copyOf(newest);
        // The merge compares the draft and the newest version with the one both began from, so it
        // has to run before the next line overwrites `kept.saved`.
        show(mergeFields(kept.saved, kept.draft, saved, 'sticker'));
        // Changed in place, because the delete button holds on to this same object and sends its
        // revision.
        Object.assign(kept.saved, saved);
      },
    });
    bindOptions(form, key, kept);
    if (!kept.draft.name) form.querySelector('input')?.focus();
    return true;
  };

  return {
    edit,

    form: sending({
      inert: true,
      // The form's own data is ignored; what is sent is the draft, which also holds placements and
      // order. A form without an editor counts as not kept.
      send(form: HTMLFormElement, _: FormData, requestId: string) {
        tell(form, 'Saving…');
        return editors.get(form)?.save(requestId) ?? false;
      },
      beside: (form) => editors.get(form)?.draft,
      onConflict: async (form) => editors.get(form)?.renew(),
      // For a dropped answer nothing is closed or announced.
      saved: (isKept: boolean, form: HTMLFormElement) => isKept && finish(form, 'Spread saved.'),
      failed(_: string, form: HTMLFormElement) {
        tell(form, 'Not saved · your edits are still here. The saved version is unchanged.');
        errorLine(form).scrollIntoView({ block: 'center' });
      },
    }),

    async exportSpread(button: HTMLElement): Promise<void> {
      const status = document.querySelector('[data-spread-export-status]');
      try {
        // The button stays disabled through both requests, so a second press cannot start another
        // export meanwhile.
        const shared = await whileDisabled([button as HTMLButtonElement], async () => {
          const { username = '' } = (await shownBook(shell)) ?? {};
          return api<SpreadExport>(
            path`/sticker-book/spread-share?username=${username}&id=${button.dataset.spreadExport ?? ''}`,
          );
        });
        const file = new Blob([JSON.stringify(shared, null, 2)], { type: 'application/json' });
        saveFile(file, 'kx-public-spread.json', { keptFor: 1000 });
        status?.replaceChildren('Public artwork, credits and explicitly shared notes exported.');
      } catch (failure) {
        status?.replaceChildren(messageOf(failure));
      }
    },
  };
};
