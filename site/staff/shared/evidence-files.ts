/** Private evidence, loaded with the reader's own access: pictures open over the page, other files are downloaded. */
import type { Api } from '../../kit/answers.ts';
import { downloadFile, fileBlob } from '../../kit/forms/files.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { button } from '../../kit/parts.ts';
import type { CaseFileContent } from '../../records/case-records.ts';
import './evidence-files.css';

/** Shows a picture until it is closed. */
export const showPicture = (src: string, alt: string, close: Markup): HTMLDialogElement => {
  closeEvidence();
  const dialog = built(
    html`<dialog class="evidence-view" data-kx-overlay aria-label="${alt}">${close}<img src="${src}" alt="${alt}"></dialog>`,
  ).firstElementChild as HTMLDialogElement;
  dialog.querySelector('button')?.addEventListener('click', () => dialog.close());
  dialog.addEventListener('close', () => dialog.remove());
  document.body.append(dialog);
  dialog.showModal();
  return dialog;
};

/** For a screen's `stop`: closes the evidence together with its page. */
export const closeEvidence = (): void => document.querySelector<HTMLDialogElement>('.evidence-view[open]')?.close();

/** `isCurrent` tells whether the page is still open once the file has loaded. */
export const openEvidence = async (api: Api, route: string, isCurrent: () => boolean): Promise<void> => {
  const file = await api<CaseFileContent>(route);
  if (!isCurrent()) return;
  if (!file.mime.startsWith('image/')) return downloadFile({ ...file, filename: file.name });
  const address = URL.createObjectURL(fileBlob(file));
  const close = button('Close', { attributes: html`aria-label="Close evidence image"` });
  showPicture(address, 'Private case evidence', close).addEventListener('close', () => URL.revokeObjectURL(address));
};
