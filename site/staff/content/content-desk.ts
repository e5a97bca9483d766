/** The write process of the Content Desk: every change is previewed, and only the previewed one can be confirmed. */

import { isRefusal, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { errorLine, type Sending, sending } from '../../kit/forms/form-sender.ts';
import { keepPage, textsOf } from '../../kit/forms/form-values.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { forgetTyping, formSaved } from '../../kit/forms/typing.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { note } from '../../kit/parts.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { signed } from '../../kit/sync/reviewed-write.ts';
import { whileAwaited } from '../../kit/sync/writes.ts';
import { counted } from '../../kit/words.ts';
import type {
  ContentBulkChange,
  ContentBulkPreview,
  ContentChange,
  ContentEntry,
  ContentList,
  ContentPreview,
} from '../../records/content-records.ts';
import { accessChanged, openEditor, outOfScope } from './content-editor.ts';
import { listPage } from './content-list.ts';
import { bulkReview, changeReview } from './content-previews.ts';
import { type RecordPlace, recordPage } from './content-record.ts';
import { listHref, recordHref, sectionOf, sections } from './content-sections.ts';
import './content-desk.css';

const retained = ' Your edits are retained.';
const texts = { refused: retained, failed: ' Your typed edits stay here. Read latest before previewing again.' };

interface Page extends RecordPlace {
  route: string;
  list?: ContentList;
  record?: ContentEntry;
}

const rowBoxes = (root: ParentNode): HTMLInputElement[] => [
  ...root.querySelectorAll<HTMLInputElement>('[data-cc-form="rows"] [name=item]:enabled'),
];

export const createContentDesk = (shell: ScreenHelpers) => {
  const { api } = shell;
  /** The page that was drawn last, and the one that is mounted. */
  let drawn: Page | undefined;
  let open:
    | { page: Page; root: HTMLElement; listening: AbortController; editor?: ReturnType<typeof openEditor> }
    | undefined;

  const opened = () => {
    if (!open) throw new Error(outOfScope);
    return open;
  };
  const route = () => opened().page.route;
  const allSaved = () => open?.root.querySelectorAll('[data-cc-form]').forEach((form) => void formSaved(form));

  /** The route of the record whose change was last previewed. */
  let changed = '';
  /** The show date of the last change that was sent. The form may have another one by now. */
  let sentDate = '';
  const steps = signed<ContentChange, ContentPreview, { id?: string }>(api, route, ({ intent }) => intent);
  const editing = reviewPage<ContentChange, ContentPreview, { id?: string }>(shell, {
    preview: steps.preview,
    apply(input, preview, requestId) {
      sentDate = input.entry.date ?? '';
      return steps.apply(input, preview, requestId);
    },
    input(form, data) {
      changed = route();
      return opened().editor?.change(form, data) as ContentChange;
    },
    panel: changeReview,
    listedIn() {
      const { id, section } = opened().page;
      // The list has several pages, so it is filtered by the date of the new show.
      const filter = sentDate && path`?from=${sentDate}&until=${sentDate}`;
      return id === 'new' ? [sections[section].title, listHref(section) + filter] : undefined;
    },
    texts: { ...texts, done: 'Content action recorded.' },
    async done({ id }, { intent }) {
      const page = open?.page;
      // Publishing and archiving change the catalogue that members' pages use, so the session is read again.
      const session = ['publish', 'version', 'archive'].includes(intent);
      // Leave members where they are if they have opened another page in the meantime.
      const isHere = page?.route === changed && page.hash === location.hash;
      if (isHere && page.record && page.id !== id) {
        allSaved();
        shell.go(id ? recordHref(page.section, id) : listHref(page.section));
        if (session) await shell.refresh();
      } else await drawAfterWrite(shell, { session });
    },
  });

  const batch = reviewPage<ContentBulkChange, ContentBulkPreview, { updated: number }>(shell, {
    ...signed(api, route, 'bulk_apply', 'bulk_preview'),
    input(_, data) {
      const { root, page } = opened();
      const { items, filters, number } = page.list as ContentList;
      const ticked = rowBoxes(root).flatMap(({ checked, value }) => (checked ? value : []));
      return {
        ...textsOf(data, 'change', 'sceneId', 'reason'),
        items: items.filter(({ id }) => ticked.includes(id)).map(({ id, version }) => ({ id, version })),
        filters: { ...filters, page: number },
      };
    },
    panel: bulkReview,
    texts: { ...texts, done: ({ updated }) => `${counted(updated, 'exact selected change')} saved.` },
    done() {
      open?.root.querySelectorAll('[data-cc-form="rows"]').forEach(forgetTyping);
      return drawAfterWrite(shell, { session: true });
    },
  });

  const mountList = (root: HTMLElement, page: Page, signal: AbortSignal): void => {
    const count = (): void => {
      const line = root.querySelector('[data-cc-count]');
      if (line) line.textContent = String(rowBoxes(root).filter(({ checked }) => checked).length);
    };
    const select = ({ target }: Event): void => {
      const which = (target as Element).closest<HTMLElement>('[data-cc-select]')?.dataset.ccSelect;
      if (!which) return;
      for (const box of rowBoxes(root)) if (box.checked !== (which === 'all')) box.click();
    };
    /** A refusal may concern only this write. Reading the list again shows whether access has ended. */
    const checkAccess = async (event: Event & { detail?: number; confirming?: boolean }): Promise<void> => {
      if ([401, 409].includes(event.detail ?? 0) || !(await api(page.route).then(() => false, isRefusal))) return;
      fill(root, note('error', event.confirming ? accessChanged : outOfScope));
    };
    root.addEventListener('change', count, { signal });
    root.addEventListener('click', select, { signal });
    root.addEventListener('kx-write-refused', checkAccess, { signal });
    count();
  };

  const stop = (): void => {
    open?.listening.abort();
    open = undefined;
    editing.stop();
    batch.stop();
  };

  const forms: Record<'filters' | 'bulk' | 'editor' | 'upload', Sending<unknown>> = {
    editor: {
      ...editing.form,
      async send(form, data) {
        await editing.form.send(form, data);
        if (form.isConnected && errorLine(form).textContent) open?.editor?.nameMissing(form);
      },
      failed: (_, form) => open?.editor?.nameMissing(form),
    },
    bulk: batch.form,
    filters: {
      staysUnsaved: true,
      send(_, data) {
        const chosen = [...data].flatMap(([name, value]) => (value ? [[name, String(value)]] : []));
        const { root, page } = opened();
        root.querySelectorAll('[data-cc-form="rows"]').forEach(forgetTyping);
        const hash = `${listHref(page.section)}?${new URLSearchParams(chosen)}`;
        // The page is drawn again in place, as the reason of a bulk change may be written before its records are found.
        shell.readdress(hash, hash !== location.hash);
        const written = root.querySelectorAll('form');
        // The address without a section has just got one, and would leave them behind.
        written.forEach(keepPage);
        // Not awaited, as the next search may be sent before the answer to this one.
        void whileAwaited(() => drawBeside(written, () => shell.render({ again: 'read' })));
      },
    },
    upload: sending({
      staysUnsaved: true,
      onConflict: 'kept',
      tail: retained,
      inert: true,
      async send(_: HTMLFormElement, data: FormData, requestId: string) {
        const { credit, caption } = textsOf(data, 'credit', 'caption');
        const { editor } = opened();
        const media = credit.trim() && (await imageUpload(api, data.get('image') as File, credit, caption, requestId));
        if (!media) throw new Error('Choose an image and its creator credit.');
        if (open?.editor === editor) editor?.uploaded({ id: media.id, label: caption || credit });
      },
      saved(_, form) {
        form.reset();
        shell.toast('Image uploaded privately. Publication is still a separate action.');
      },
    }),
  };

  return {
    forms,
    stop,
    async page({ params, hash, query, fresh }: Visit<{ section?: string; record?: string }>): Promise<Markup> {
      const section = sectionOf(params.section);
      const id = params.record ?? '';
      const from = query.get('return') ?? '';
      const back = from.startsWith('#/admin/content/') ? from : listHref(section);
      const page: Page = {
        section,
        id,
        hash,
        back,
        route: path`/admin/content-desk/${section}` + (id && path`/${id}`),
      };
      const filters = new URLSearchParams([...query].filter(([name]) => name !== 'return'));
      if (id) page.record = await fresh(api<ContentEntry>(page.route));
      else page.list = await fresh(api<ContentList>(withQuery(page.route, filters)));
      // The address without a section is not a list, so a record gets the section's own list as its way back.
      const here = params.section ? hash : withQuery(listHref(section), filters);
      const startsShows = Boolean(shell.state.session.workspace?.canStart);
      const body = page.record
        ? recordPage(page.record, page)
        : listPage(section, page.list as ContentList, here, startsShows);
      const framed = await fresh(
        shell.staffFrame(
          'content',
          html`<section class="work-space" data-content-desk data-content-page="${section}" data-content-id="${id}">${body}</section>`,
        ),
      );
      drawn = page;
      return framed;
    },
    mount(main: HTMLElement): void {
      const root = main.querySelector<HTMLElement>('[data-content-desk]');
      if (!root || !drawn) return;
      stop();
      const page = drawn;
      const listening = new AbortController();
      const { signal } = listening;
      open = { page, root, listening };
      if (!page.record) mountList(root, page, signal);
      else
        open.editor = openEditor(root, { api, signal, record: page.record, place: page, load: () => api(page.route) });
    },
  };
};

export type ContentDesk = ReturnType<typeof createContentDesk>;
