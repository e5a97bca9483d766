/** Opens and sends the library's dialogs. */
import { path, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { readPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type {
  MediaBulkAction,
  MediaBulkChange,
  MediaFields,
  MediaItem,
  MediaLibraryResult,
  PhotoCredit,
} from '../../records/media-records.ts';
import { discardQuestion, readMediaPermissions } from '../shared/media-permissions.ts';
import { bulkMarkup, deleteMarkup, detailsMarkup } from './dialog-markup.ts';

/**
 * Opens the dialogs and describes how each of their forms is sent. Details and delete first load
 * the newest record, while bulk takes the files it is given; the opener then stores them in
 * variables that the matching entry of forms reads when sending, so a form relies on its opener
 * having run. dialogForm adds the shared handling around each entry: the writing flag, closing and
 * redrawing after success, and the focus after a refusal. The revisions sent along come from the
 * loaded records, and each conflict handler fetches newer ones for the next try.
 */
interface Library {
  /** The current list, with the shows and bands that a file can be linked to. */
  result(): MediaLibraryResult;
  isPhotographer(): boolean;
  /** Runs when the server has accepted a change. */
  written(): void;
}

/** Finds the field that a refusal is about. */
const blamed: [words: RegExp, field: string][] = [
  [/credit|creator/i, 'creatorName'],
  [/alt text|description/i, 'alt'],
  [/rights|permission/i, 'rightsAttestation'],
];

/**
 * Visibility goes into the result only if the form has that field, so a form without it sends no
 * value for it.
 */
const detailsIn = (form: HTMLFormElement, data: FormData, file: MediaItem): MediaFields => {
  /** Stored values without a checkbox in the form are kept. */
  const chosen = (name: string, held: string[]): string[] => {
    // FormData leaves out unticked boxes, so the elements themselves have to show which choices
    // were offered. With a, b and z stored, a, b and c offered, and b and c ticked, the result is
    // b, c and z: a was unticked, while z had no box.
    const offered = new Set([...form.querySelectorAll<HTMLInputElement>(`[name=${name}]`)].map(({ value }) => value));
    return [...data.getAll(name).map(String), ...held.filter((value) => !offered.has(value))];
  };
  return {
    creatorName: String(data.get('creatorName')),
    caption: String(data.get('caption')),
    alt: String(data.get('alt')),
    credits: { ...readPhotoCredits(data), genres: chosen('photoGenres', file.credits.genres) },
    eventIds: chosen('eventIds', file.eventIds),
    artistIds: chosen('artistIds', file.artistIds),
    ...(data.has('visibility') && { visibility: data.get('visibility') === 'public' ? 'public' : 'private' }),
    ...readMediaPermissions(data),
  };
};

/** The credits for several photos. They replace all earlier ones, so only the checkbox applies them. */
const bulkCredits = (data: FormData): PhotoCredit | undefined => {
  const credits = readPhotoCredits(data);
  if (data.has('applyCredits')) return credits;
  // Credits that were filled in without ticking the box stop the sending with a message, instead
  // of being dropped unnoticed. Some values are lists, so they are flattened before the search for
  // anything filled in.
  if (Object.values(credits).flat().some(Boolean))
    throw new Error('Check “Replace the credits on all selected photos too”, or clear the credits.');
  return undefined;
};

const bindFinding = (form: HTMLFormElement): void => {
  for (const box of form.querySelectorAll<HTMLInputElement>('[data-media-find]')) {
    // The search stays within its own fieldset, which keeps the shows and the artists apart. The
    // markup therefore has to place each search field inside one.
    const choices = box.closest('fieldset') as HTMLElement;
    const lines = choices.querySelectorAll<HTMLElement>('.checkbox-line');
    box.addEventListener('input', () => {
      narrow(lines, box.value);
      // This reads what narrow has just hidden, so it has to come second. A ticked line that is
      // still visible counts as a choice; otherwise the search field waits for one.
      if ([...lines].some((line) => !line.hidden && line.querySelector(':checked'))) choiceMade(box);
      else awaitChoice(box);
    });
    choices.addEventListener('change', ({ target }) => {
      // The search field's own change event bubbles up here as well, and typing in it is not a
      // choice.
      if (target !== box) choiceMade(box);
    });
  }
};

export type LibraryDialogs = ReturnType<typeof createLibraryDialogs>;

export const createLibraryDialogs = (shell: ScreenHelpers, library: Library) => {
  const { api, dialog, state } = shell;
  /** The file in the open dialog. */
  let file: MediaItem;
  let change: { action: MediaBulkAction; files: MediaItem[] };
  let isWriting = false;

  const read = (id = '') => api<MediaItem>(path`/media-library/${id}`);
  const openForm = () => dialog.querySelector('form') as HTMLFormElement;

  const open = (markup: Markup): void => {
    shell.modal(markup);
    // The form exists only after the modal has been drawn. The word typed to confirm a deletion
    // does not count as unsaved work.
    askBeforeClosing(dialog, openForm(), discardQuestion, (form) => form.id !== 'media-delete-form' && hasTyping(form));
    bindFinding(openForm());
  };

  const openDetails = (): void => open(detailsMarkup(state, file, library.result(), library.isPhotographer()));

  // The part of the entry other than send passes through unchanged, including its conflict
  // handler. Without a list of fields, a refusal puts the focus on the error line.
  const dialogForm = ({ send, ...row }: Sending<unknown>, fields: typeof blamed = []): Sending<unknown> => ({
    ...row,
    inert: true,
    async send(...sent) {
      isWriting = true;
      try {
        await send(...sent);
      } finally {
        // A failed request has to clear the flag too, or act would go on ignoring the page's
        // buttons.
        isWriting = false;
      }
    },
    async saved() {
      // The selection is cleared before the page is drawn again, so the new drawing starts without
      // it.
      library.written();
      dialog.close();
      await drawAfterWrite(shell, { session: true, message: 'Media updated.' });
    },
    failed(message, form) {
      // The first matching row wins: "Creator permission is missing" leads to creatorName,
      // although the row about permission fits as well. Without a match, or if the form lacks the
      // field, the error line gets the focus.
      const [, name = ''] = fields.find(([words]) => words.test(message)) ?? [];
      // Lets a script focus the line without making it a stop for the Tab key.
      errorLine(form).tabIndex = -1;
      ((form.elements.namedItem(name) as HTMLElement | null) ?? errorLine(form)).focus();
    },
  });

  return {
    isWriting: () => isWriting,

    async details(button: HTMLElement): Promise<void> {
      // The credit fields need the catalogue, which the page itself does not load.
      const [newest] = await Promise.all([read(button.dataset.id), shell.loadCatalog()]);
      if (!button.isConnected) return;
      file = newest;
      openDetails();
    },

    async bulk(button: HTMLElement, action: MediaBulkAction, files: MediaItem[]): Promise<void> {
      // Of the bulk forms, only this one has credit fields, so the others open without waiting for
      // the catalogue.
      if (action === 'associate') await shell.loadCatalog();
      if (!button.isConnected || !files.length) return;
      change = { action, files };
      open(bulkMarkup(state, action, files, library.result()));
    },

    async delete(button: HTMLElement): Promise<void> {
      // Deleting starts from the open details form, and the new dialog takes its place, so typed
      // details would be lost.
      if (hasTyping(openForm()) && !confirm(discardQuestion)) return;
      const newest = await read(button.dataset.id);
      // The member may have closed the dialog while the record was loading, and it must not
      // reappear.
      if (!button.isConnected || !dialog.open) return;
      file = newest;
      open(deleteMarkup);
    },

    forms: {
      details: dialogForm(
        {
          send: (form, data) =>
            api(path`/media-library/${file.id}`, 'PUT', {
              revision: file.revision,
              fields: detailsIn(form, data, file),
            }),
          // The redrawn dialog keeps what was typed, and shows the newest values of everything else.
          async onConflict(form) {
            const newest = await read(file.id);
            // If the form is gone, the file variable may already belong to another dialog and has
            // to stay as it is.
            if (!form.isConnected) return;
            file = newest;
            if (dialog.open) openDetails();
          },
        },
        blamed,
      ),

      bulk: dialogForm({
        send(_, data) {
          // Read first, so that its error comes before any request. For associate, eventIds is
          // sent even when nothing is ticked, as an empty list.
          const credits = bulkCredits(data);
          return api('/media-library/bulk', 'POST', {
            action: change.action,
            items: change.files.map(({ id, revision }) => ({ id, revision })),
            ...(change.action === 'associate' && { eventIds: data.getAll('eventIds').map(String) }),
            ...(credits && { credits }),
          } satisfies MediaBulkChange);
        },
        // The records are updated in place. They are the same objects as in the page's list, so
        // both the next try and the list get the new revisions.
        onConflict: () => Promise.all(change.files.map(async (listed) => Object.assign(listed, await read(listed.id)))),
      }),

      delete: dialogForm({
        send: (_, data) =>
          api(path`/media-library/${file.id}`, 'DELETE', {
            revision: file.revision,
            confirmation: data.get('confirmation'),
          }).catch((failure) => {
            // The file was already deleted by an earlier press whose answer was lost.
            if (statusOf(failure) !== 404) throw failure;
          }),
        // This form shows nothing of the record, so fresh values for the next try are enough and
        // the typed word can stay.
        onConflict: async () => Object.assign(file, await read(file.id)),
      }),
    },
  };
};
