/** The upload panel of the library: the drop zone, and the queue with a row for each file. */

import { formSaved, hasTyping } from '../../kit/forms/typing.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { actions } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import { mediaButton } from './library-markup.ts';
import { isFinished, type UploadQueue, type UploadQueueEntry } from './upload-queue.ts';

/**
 * Totals, bar and list are drawn empty; `drawQueue` fills them. The limits in the text repeat the
 * constants of upload-queue.ts, so change them together. `accept` guides the file chooser but does
 * not bind dropped files, which is why the queue checks type and size itself.
 */
export const uploadPanel = (open: boolean): Markup =>
  headForm(
    'Upload photos',
    html`<form id="media-upload-form" class="stack">
      <label class="media-drop">
        <strong>Drop photos here or choose files</strong>
        <input type="file" name="mediaFiles" multiple accept="${pictures}">
        <small>Up to 20 JPEG, PNG or WebP files · 4 MB each. No cropping; the full image stays intact.</small>
      </label>
      ${actions([
        mediaButton('upload', 'Upload queued files', { kind: 'primary' }),
        mediaButton('retry-failed', 'Retry failed files only'),
        mediaButton('clear-finished', 'Clear finished files'),
      ])}
      <p class="media-totals" role="status" tabindex="-1"></p>
      <progress class="thin" aria-label="Files uploaded" hidden></progress>
      <ul class="media-queue"></ul>
    </form>`,
    { open },
  );

/**
 * The listeners sit on elements inside the form, so a newly drawn form must be bound again, and
 * each form just once, or `choose` would get the files twice.
 */
export const bindDropZone = (form: HTMLElement, choose: (files: File[]) => void): void => {
  const zone = form.querySelector('.media-drop') as HTMLElement;
  const chooser = zone.querySelector('input') as HTMLInputElement;
  chooser.addEventListener('change', () => {
    // Copied into an array first, because clearing the field below also empties its file list.
    const files = [...(chooser.files ?? [])];
    // The files are in the queue now. Clearing the field makes it possible to choose the same file again.
    chooser.value = '';
    choose(files);
  });
  zone.addEventListener('dragover', (event) => {
    // Without this the browser would not allow a drop here.
    event.preventDefault();
    zone.classList.add('dragging');
  });
  zone.addEventListener('dragleave', () => zone.classList.remove('dragging'));
  zone.addEventListener('drop', (event) => {
    // Keeps the browser from opening the dropped file in place of the page.
    event.preventDefault();
    zone.classList.remove('dragging');
    choose([...(event.dataTransfer?.files ?? [])]);
  });
};

/**
 * Builds the parts that stay the same; `drawRow` adds the status, message and progress. The key is
 * on the row, where `drawQueue` looks it up, and on both buttons.
 */
const newRow = ({ key, file }: UploadQueueEntry): HTMLElement =>
  built(html`<li data-key="${key}">
    <span class="media-queue-picture">Photo</span>
    <div>
      <strong>${file.name}</strong>
      <p></p>
      <progress class="thin" max="100" aria-label="${file.name} upload progress"></progress>
    </div>
    ${actions([
      mediaButton('cancel', 'Cancel', { small: true, id: key }),
      mediaButton('retry', 'Retry this file', { small: true, id: key }),
    ])}
  </li>`).firstElementChild as HTMLElement;

/**
 * The whole value must match, so `retry` does not find `retry-failed`.
 */
const buttonIn = (root: Element, action: string) =>
  root.querySelector(`[data-media-action="${action}"]`) as HTMLButtonElement;

const drawRow = (
  row: HTMLElement,
  { status, message, progress, preview, invalid }: UploadQueueEntry,
  running: boolean,
) => {
  const picture = row.firstElementChild as HTMLElement;
  // The picture is put in once, when the span still holds nothing but text. Later draws leave it
  // alone.
  if (preview && !picture.firstElementChild) fill(picture, html`<img src="${preview}" alt="" loading="lazy">`);
  row.dataset.status = status;
  setText(row.querySelector('p'), message || status);
  (row.querySelector('progress') as HTMLProgressElement).value = progress;
  buttonIn(row, 'cancel').disabled = status === 'complete' || status === 'cancelled';
  // A refused file can't be retried, as it would be refused again. During a run the button is
  // disabled, because the queue ignores a second run.
  Object.assign(buttonIn(row, 'retry'), { hidden: status !== 'failed' || invalid, disabled: running });
};

/** Updates the panel from the queue. Rows are updated in place, so that progress does not reload the pictures. */
export const drawQueue = (form: HTMLElement, queue: UploadQueue): void => {
  const entries = queue.entries();
  const running = queue.isRunning();
  // Remembered before the buttons change, since disabling or hiding the focused one can lose the
  // focus.
  const focused = form.contains(document.activeElement) ? (document.activeElement as HTMLElement) : undefined;
  const list = form.querySelector('.media-queue') as HTMLElement;
  // Rows still in this map after the loop have no entry any more. With rows a, b and entries b, c,
  // row b is updated, c is appended, and a is left over and removed.
  const rows = new Map([...list.querySelectorAll('li')].map((row) => [row.dataset.key, row]));
  for (const entry of entries) {
    drawRow(rows.get(entry.key) ?? list.appendChild(newRow(entry)), entry, running);
    rows.delete(entry.key);
  }
  for (const gone of rows.values()) gone.remove();

  const count = (status: UploadQueueEntry['status']) => entries.filter((entry) => entry.status === status).length;
  const totals = form.querySelector('.media-totals') as HTMLElement;
  // `false` and 0 are filtered out. Three files, one complete and one failed, read "1 of 3
  // uploaded privately · processing · 1 need attention" during a run.
  const parts = [
    `${count('complete')} of ${entries.length} uploaded privately`,
    running && 'processing',
    count('cancelled') && `${count('cancelled')} cancelled`,
    count('failed') && `${count('failed')} need attention`,
  ];
  setText(totals, parts.filter(Boolean).join(' · '));
  // A progress bar needs a maximum above zero, so an empty queue uses 1 and hides the bar.
  const overall = { max: entries.length || 1, value: count('complete'), hidden: !entries.length };
  Object.assign(form.querySelector(':scope > progress') as HTMLProgressElement, overall);
  form.ariaBusy = String(running);

  // Refused files also have the status `failed`; without this check they would enable "retry" with
  // nothing to send.
  const hasValid = (status: UploadQueueEntry['status']) =>
    entries.some((entry) => !entry.invalid && entry.status === status);
  buttonIn(form, 'upload').disabled = running || !hasValid('queued');
  buttonIn(form, 'retry-failed').disabled = running || !hasValid('failed');
  buttonIn(form, 'clear-finished').disabled = running || !entries.some(isFinished);
  // Moves the focus to the totals if the button that had it can no longer be used, so keyboard
  // users keep their place.
  if (focused?.matches(':disabled, [hidden]')) totals.focus({ preventScroll: true });
  // Nothing is left to lose once each file is complete, cancelled or refused. This also holds for
  // an empty queue. A failed file that could be retried keeps the form unsaved.
  if (!running && entries.every(isFinished) && hasTyping(form)) formSaved(form);
};
