/** The form for a show that a member remembers, and what it sends. */

import { type Api, apiError, beforeWrite } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { area, checked, input, labelWithNote } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { controlsOf, presentForm, recordedValue } from '../../kit/forms/form-values.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { hasTyping, renewFields } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { fileId, fileKey } from '../../kit/sync/request-ids.ts';
import type { JournalView, MemoryEdit, SavedMemory, ShowMemory } from '../../records/journal-records.ts';
import { memorySharingSummary, type Shared } from '../shared/sharing-copy.ts';

/* ---- What the form shows ---- */

type Memory = Partial<ShowMemory>;

const nameFields = ({ historical, event }: Memory): Markup => html`
  ${input('title', 'Show name', historical ? event?.title : '', 'text', html`required maxlength="160"`)}
  ${input('date', 'Date / leave blank if unknown', historical ? event?.date : '', 'date')}`;

const photoFields = ({
  photos = [],
}: Memory): Markup => html`<fieldset class="memory-photos"><legend>${labelWithNote('Memory photos / optional')}</legend>
  ${photos.map(
    ({ id, url, alt }) =>
      html`<label><img src="${url}" alt="${alt}" loading="lazy"><span class="checkbox-line"><input type="checkbox" name="memoryPhotos" value="${id}" checked>Keep photo</span></label>`,
  )}
  <label class="memory-files">Add up to 8 photos, 4 MB each<input type="file" name="memoryFiles" multiple accept="${pictures}"></label>
  <p class="muted">Photos stay private unless u explicitly share them below. No attendance credit is awarded.</p></fieldset>`;

const sharingFields = ({ featured = false, sharePhotos = false }: Memory, profile: Shared | undefined): Markup => html`
  ${checked('featured', 'Feature this memory on my profile', featured)}
  ${checked('sharePhotos', 'Include these photos with the featured memory', sharePhotos)}
  <p data-memory-sharing-summary role="status">${memorySharingSummary(profile, { featured, sharePhotos })}</p>
  <p class="muted">Uncheck Feature this memory and Save to stop showing it on your profile. Your saved private journal entry remains. <a href="#/settings/activity">Review activity sharing</a></p>`;

interface Kind {
  /** Only the member can see it, so it cannot be featured. */
  isPrivate?: boolean;
}

/** A memory without a listed show has a name and date of its own. */
const isUnlisted = ({ id, eventId, historical }: Memory): boolean =>
  id ? Boolean(historical && id.startsWith('memory-')) : !eventId;

const memoryFields = (memory: Memory, profile: Shared | undefined, { isPrivate = false }: Kind): Markup => html`
  ${isUnlisted(memory) && nameFields(memory)}
  ${input('lineup', 'Lineup / optional', memory.lineup, 'text', html`maxlength="500"`)}
  ${area('note', 'What do u remember?', memory.note, html`maxlength="1200" rows="5"`)}
  ${photoFields(memory)}${!isPrivate && sharingFields(memory, profile)}
  <p class="form-error" role="alert"></p><button class="pill primary">Save memory</button>`;

export const unsavedQuestion = 'Discard unsaved show memories? Choose Cancel to stay and save them.';

export const memoryForm = (memory: Memory, profile: Shared | undefined, kind: Kind = {}): Markup =>
  html`<form class="memory-form" data-show-memory="${memory.id ?? memory.eventId}" data-memory-revision="${memory.revision ?? 0}" data-unsaved-question="${unsavedQuestion}" ${kind.isPrivate && html`data-private-note`}>${memoryFields(memory, profile, kind)}</form>`;

/** Explains who can see the memory with the current choices. */
export const tellSharing = (form: HTMLFormElement, profile: Shared | undefined): void => {
  const data = new FormData(form);
  const line = form.querySelector('[data-memory-sharing-summary]');
  if (line)
    line.textContent = memorySharingSummary(profile, {
      featured: data.has('featured'),
      sharePhotos: data.has('sharePhotos'),
    });
};

/* ---- What it sends ---- */

const mostPhotos = 8;
const largestPhoto = 4 * 1024 * 1024;

const loadJournal = (api: Api) => api<JournalView>('/show-journal');

/** The photos of a form that are already on the server. */
const kept = new WeakMap<HTMLFormElement, Map<string, string>>();

const keptOf = (form: HTMLFormElement): Map<string, string> => {
  const known = kept.get(form) ?? new Map<string, string>();
  kept.set(form, known);
  return known;
};

const uploadPhotos = async (api: Api, form: HTMLFormElement, files: File[]): Promise<string[]> => {
  const uploaded = keptOf(form);
  const ids: string[] = [];
  for (const file of files) {
    const key = fileKey(file);
    const id = uploaded.get(key) ?? (await imageUpload(api, file, '', 'Private show memory', fileId(form, file)))?.id;
    if (!id) continue;
    uploaded.set(key, id);
    ids.push(id);
  }
  return ids;
};

const journalEdit = async (api: Api, form: HTMLFormElement, data: FormData): Promise<MemoryEdit> => {
  const photos = data.getAll('memoryPhotos') as string[];
  const files = (data.getAll('memoryFiles') as File[]).filter(({ size }) => size);
  if (photos.length + files.length > mostPhotos) throw new Error('Keep up to 8 photos per memory.');
  if (files.some(({ size }) => size > largestPhoto))
    throw new Error('Each photo must be 4 MB or smaller. Your edits are still here.');
  const { memoryPhotos, memoryFiles, ...fields } = Object.fromEntries(data) as Record<string, string>;
  return {
    ...(fields as { note: string }),
    eventId: form.dataset.showMemory ?? '',
    revision: Number(form.dataset.memoryRevision),
    photos: [...photos, ...(await uploadPhotos(api, form, files))],
    featured: data.has('featured'),
    sharePhotos: data.has('sharePhotos'),
  };
};

/** Whether this is the short form of the show page, which has no revision. */
const isShort = ({ dataset }: HTMLFormElement): boolean => dataset.memoryRevision === undefined;

/** The value of a field when the form was drawn. */
const recordedIn = (form: HTMLFormElement, name: string): string => {
  const control = controlsOf(form).find((one) => one.name === name);
  return control ? recordedValue(control).trim() : '';
};

type Words = Pick<MemoryEdit, 'note' | 'featured'>;

/** What a short form has sent. If there was no answer, it may have been saved. */
const sentWords = new WeakMap<HTMLFormElement, Words>();

/** The show page only asks for a note. The other parts of an existing memory are sent back unchanged. */
const noteEdit = async (api: Api, form: HTMLFormElement, data: FormData): Promise<MemoryEdit> => {
  const show = form.dataset.showMemory ?? '';
  const { entries } = await beforeWrite(loadJournal(api));
  const held = entries.find(({ id, eventId }) => id && eventId === show);
  const drawn: Words = { note: recordedIn(form, 'note'), featured: recordedIn(form, 'featured') === 'true' };
  const isKnown = [drawn, sentWords.get(form)].some(
    (words) => words && held?.note.trim() === words.note && held.featured === words.featured,
  );
  if (held && !isKnown) throw apiError('This memory was changed elsewhere.', 409);
  const note = String(data.get('note') ?? '').trim();
  const featured = data.has('featured');
  sentWords.set(form, { note, featured });
  return {
    eventId: held?.id ?? show,
    revision: held?.revision ?? 0,
    note,
    ...(held && { lineup: held.lineup }),
    photos: held?.photos.map(({ id }) => id) ?? [],
    featured,
    sharePhotos: held?.sharePhotos ?? false,
  };
};

export const unsavedMemories = (): HTMLFormElement[] =>
  [...document.querySelectorAll<HTMLFormElement>('[data-show-memory]')].filter(hasTyping);

const fileField = (form: HTMLFormElement) => form.elements.namedItem('memoryFiles') as HTMLInputElement;

/** When the form is drawn again, unsaved typing and chosen photos are moved to the new one, which stays open. */
const carryOver = (old: HTMLFormElement, next: HTMLFormElement): void => {
  if (next === old) return;
  unfold(next);
  kept.set(next, keptOf(old));
  if (!fileField(old)?.files?.length) return;
  fileField(next).files = fileField(old).files;
  fileField(next).dispatchEvent(new Event('input', { bubbles: true }));
};

/** Draws the page again without losing memories that are being written. */
const drawAround = async (draw: () => Promise<unknown>): Promise<void> => {
  const unsaved = unsavedMemories();
  await draw();
  for (const form of unsaved) carryOver(form, presentForm(form));
};

/** A memory that is new to the page may be in the closed fold of its year. */
const drawToCheck = async (shell: ScreenHelpers): Promise<void> => {
  const known = shell.screen('journal').current()?.showAll() ?? [];
  await drawAround(() => drawLatest(shell));
  for (const form of document.querySelectorAll<HTMLFormElement>('.journal-entry [data-show-memory]'))
    if (!known.includes(form.dataset.showMemory ?? '')) unfold(form.closest('.journal-entry') as Element);
};

/** The saved memory stays visible. Its form was much higher than the line that remains. */
const foldAway = (form: HTMLFormElement): void => {
  const fold = form.closest('details');
  if (!fold) return;
  fold.open = false;
  const line = fold.querySelector('summary');
  line?.focus({ preventScroll: true });
  (fold.closest('.journal-entry') ?? line)?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};

/** Sends every memory form: those of the journal, and the short one of the show page. */
export const memoryWriter = (shell: ScreenHelpers): Sending<unknown> => {
  const { api, state } = shell;
  return sending({
    async send(form, data, requestId): Promise<SavedMemory> {
      const edit = await (isShort(form) ? noteEdit : journalEdit)(api, form, data);
      return api<SavedMemory>('/show-journal', 'PUT', { ...edit, requestId });
    },
    async saved({ id, revision = 0 }: SavedMemory, form) {
      if (form.dataset.showMemory === '') {
        // Empty the form for the next new memory before the page is drawn again, as that may fail.
        kept.delete(form);
        fileField(form).value = '';
        renewFields(form, memoryFields({}, state.session.profile, {}));
      } else if (!isShort(form)) {
        form.dataset.showMemory = id;
        form.dataset.memoryRevision = String(revision);
      }
      if (!hasTyping(form)) foldAway(form);
      // The session contains the member's own page, which shows the featured memory.
      await drawAround(() => drawAfterWrite(shell, { message: 'Memory saved.', success: true, session: true }));
    },
    async onConflict(form) {
      const about = form.dataset.showMemory;
      if (isShort(form) || !about) return drawToCheck(shell);
      const { entries, privateNotes } = await loadJournal(api);
      const newest = [...entries, ...privateNotes].find(({ id, eventId }) => id === about || eventId === about);
      if (!newest) throw new Error('This memory is gone.');
      form.dataset.memoryRevision = String(newest.revision);
      renewFields(form, memoryFields(newest, state.session.profile, { isPrivate: 'privateNote' in form.dataset }));
    },
  });
};
