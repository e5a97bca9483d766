/** Shows a private file of an assignment on the page. */
import { isPicture } from '../../crew/shared/workspace-flyers.ts';
import { type Api, path } from '../../kit/answers.ts';
import { fileBlob } from '../../kit/forms/files.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { WorkspaceFile } from '../../records/desk-records.ts';

/**
 * Its object URL is released when the signal ends. Files other than pictures can only be saved, never opened as a page
 * of this site.
 */
export const filePreview = async (api: Api, id: string, signal: AbortSignal): Promise<Markup> => {
  const { base64, mime, name } = await api<WorkspaceFile>(path`/workspace/files/${id}`);
  signal.throwIfAborted();
  const isShown = isPicture(mime);
  const address = URL.createObjectURL(fileBlob({ base64, mime: isShown ? mime : 'application/octet-stream' }));
  signal.addEventListener('abort', () => URL.revokeObjectURL(address));
  return html`<figure class="work-preview">
    ${isShown && html`<img src="${address}" alt="${name}">`}
    <a class="pill small" href="${address}" download="${name}">${isShown ? 'Download image' : 'Download file'}</a>
    <figcaption>${name}</figcaption>
  </figure>`;
};
