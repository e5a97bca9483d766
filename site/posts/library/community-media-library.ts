/** "Your Media": the member's private files, the upload queue, and the selection for changing several files at once. */
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { built, fill } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { MediaBulkAction, MediaLibraryResult } from '../../records/media-records.ts';
import type { LibraryDialogs } from './library-dialogs.ts';
import { countLine, libraryMarkup, mediaCards, resultsMarkup } from './library-markup.ts';
import { readFile, sendFile, thumbnailOf } from './upload-files.ts';
import { bindDropZone, drawQueue, uploadPanel } from './upload-panel.ts';
import { createUploadQueue, isFinished } from './upload-queue.ts';

/**
 * Keeps a member's media list, selection and upload queue alive between drawings of the page. A
 * visit runs through page, which loads the list and returns markup, and then mount, which binds to
 * the drawn element; select and act answer what the member does there. The selection is a set of
 * ids, and the checkboxes are redrawn from it. Dialogs read the current list through a function
 * and clear the selection after a successful change, while finished uploads cause a reload.
 */
const mostSelected = 20;

export type MediaLibrary = ReturnType<typeof createMediaLibrary>;

export const createMediaLibrary = (shell: ScreenHelpers) => {
  const { api, state, toast } = shell;
  let query = new URLSearchParams();
  let result: MediaLibraryResult = { items: [], total: 0, next: null, events: [], artists: [] };
  const selected = new Set<string>();
  const lists = loadGuard();
  let root: HTMLElement | null = null;
  let isBusy = false;

  const isPhotographer = () => state.session.profile?.types?.includes('photographer') ?? false;
  // Gives null once the page has left the document, so answers and upload progress that come late
  // find nothing to draw on.
  const part = (selector: string) => (root?.isConnected ? root.querySelector<HTMLElement>(selector) : null);

  /* ---- The list ---- */

  const list = (asked: URLSearchParams) => api<MediaLibraryResult>(`/media-library?${asked}`);

  const take = (answer: MediaLibraryResult): void => {
    result = answer;
    // Bulk actions must not count files that the list no longer holds. A reload asks without the
    // offset of loadMore, so a file selected further down drops out as well if the new answer
    // lacks it.
    for (const id of selected) if (!answer.items.some((item) => item.id === id)) selected.delete(id);
  };

  const drawSelection = (): void => {
    const bar = part('.media-selection');
    if (!bar) return;
    bar.hidden = selected.size === 0;
    (bar.querySelector('[role=status]') as HTMLElement).textContent = `${selected.size} selected`;
    // Boxes follow the set and not the other way round. This also unticks a box whose selection
    // was refused.
    for (const box of root?.querySelectorAll<HTMLInputElement>('[data-media-select]') ?? [])
      box.checked = selected.has(box.value);
  };

  const clearSelection = (): void => {
    selected.clear();
    drawSelection();
  };

  const reload = async (): Promise<void> => {
    if (!root?.isConnected) return;
    // Begun before the request, so that of two overlapping reloads only the newer one may draw,
    // even if the older answer arrives last.
    const isNewest = lists.begin();
    const answer = await list(query);
    const results = part('.media-results');
    const count = part('.media-count');
    if (!isNewest() || !results || !count) return;
    take(answer);
    fill(results, resultsMarkup(result, selected, query));
    count.textContent = countLine(result);
    drawSelection();
  };

  const loadMore = async (button: HTMLElement): Promise<void> => {
    // The offset comes last and so replaces one that is already in the query. A parameter that
    // occurs several times keeps only its last value here.
    const answer = await list(new URLSearchParams({ ...Object.fromEntries(query), offset: `${result.next}` }));
    // A detached button belongs to a list that has been redrawn or left, and these files would not
    // fit the present one.
    if (!button.isConnected) return;
    // New uploads may have moved files that are already shown to this page of the list.
    const shown = new Set(result.items.map(({ id }) => id));
    const added = answer.items.filter(({ id }) => !shown.has(id));
    // Total and next come from the new answer, while the items are joined. With a and b shown and
    // b and c arriving, only c is added.
    result = { ...answer, items: [...result.items, ...added] };
    const cards = built(mediaCards(added, selected));
    // Looked up before the cards are inserted, because a document fragment is empty afterwards.
    const first = cards.querySelector('input');
    part('.media-grid')?.append(cards);
    first?.focus({ preventScroll: true });
    if (result.next === null) button.remove();
  };

  /* ---- Uploads ---- */

  const drawUploads = (): void => {
    const form = part('#media-upload-form');
    if (form) drawQueue(form, queue);
  };

  const queue = createUploadQueue({
    member: shell.userId,
    read: readFile,
    // The token is read anew for each sending, so a session renewed while files wait is taken into
    // account.
    send: (upload, attempt) => sendFile(upload, state.session.csrf ?? '', attempt),
    thumbnail: thumbnailOf,
    changed: drawUploads,
    sent: reload,
  });
  // One listener serves the library for its whole life. An empty queue lets the member leave
  // without a question, because every is true for an empty list.
  addEventListener('beforeunload', (event) => {
    if (!queue.entries().every(isFinished)) event.preventDefault();
  });

  const checkMember = (): void => {
    if (queue.adoptMember()) selected.clear();
  };

  /* ---- Buttons ---- */

  let opened: LibraryDialogs | undefined;
  const dialogs = async (): Promise<LibraryDialogs> => {
    const { createLibraryDialogs } = await import('./library-dialogs.ts');
    // Checking and assigning happen after the import without a pause between them, so two quick
    // calls still share one set of dialogs. The isWriting check in act depends on that. The list
    // is passed as a function because result is replaced with each load.
    opened ??= createLibraryDialogs(shell, { result: () => result, isPhotographer, written: clearSelection });
    return opened;
  };

  /** These actions never wait, so that cancelling always works. */
  const queueActions: Record<string, (key?: string) => unknown> = {
    upload: () => queue.run(({ status }) => status === 'queued'),
    'retry-failed': () => queue.run(({ status }) => status === 'failed'),
    retry: (key) => queue.run((entry) => entry.key === key),
    cancel(key) {
      for (const entry of queue.entries()) if (entry.key === key) queue.cancel(entry);
    },
    'clear-finished': queue.clearFinished,
  };

  const pageActions: Record<string, (button: HTMLButtonElement) => unknown> = {
    details: async (button) => (await dialogs()).details(button),
    delete: async (button) => (await dialogs()).delete(button),
    async bulk(button) {
      const items = result.items.filter(({ id }) => selected.has(id));
      return (await dialogs()).bulk(button, button.value as MediaBulkAction, items);
    },
    more: loadMore,
    'clear-selection'() {
      clearSelection();
      part('.media-count')?.focus({ preventScroll: true });
    },
  };

  return {
    checkMember,
    dialogs,

    async page(visit: Visit) {
      checkMember();
      const answer = await visit.fresh(list(visit.query));
      // A reload still under way belongs to the old query and would otherwise overwrite this
      // answer. Query and result change only after loading has succeeded, so a failed visit leaves
      // the earlier pair matching.
      lists.drop();
      query = visit.query;
      take(answer);
      const uploads = uploadPanel(query.get('upload') === '1' || queue.entries().length > 0);
      return libraryMarkup({ query, result, selected, isPhotographer: isPhotographer(), uploads });
    },

    mount(host: HTMLElement): void {
      const drawn = host.querySelector<HTMLElement>('.media-library');
      // Mounting the same element again must not bind the drop zone a second time.
      if (drawn === root) return;
      root = drawn;
      const form = part('#media-upload-form');
      if (!form) return;
      bindDropZone(form, (files) => queue.choose(files) || toast('Choose up to 20 files per batch.'));
      drawSelection();
      drawUploads();
    },

    select({ checked, value }: HTMLInputElement): void {
      if (!checked) selected.delete(value);
      else if (selected.size < mostSelected) selected.add(value);
      else toast('Select up to 20 photos at once.');
      drawSelection();
    },

    async act(button: HTMLButtonElement): Promise<unknown> {
      const { mediaAction: action = '', id } = button.dataset;
      if (action in queueActions) return queueActions[action]?.(id);
      // The flag covers the time until an action has finished, such as loading a dialog; isWriting
      // covers the sending of a form inside it. Queue actions have already returned above and pass
      // both.
      if (isBusy || opened?.isWriting()) return;
      isBusy = true;
      try {
        // Without await here, finally would release the flag while the action is still running.
        return await whileDisabled([button], async () => pageActions[action]?.(button));
      } finally {
        isBusy = false;
      }
    },
  };
};
