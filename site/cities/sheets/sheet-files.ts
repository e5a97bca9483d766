/** The attachments of an imported sheet. One is only saved if its checksum is the recorded one. */
import { type Api, messageOf, path } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fileBlob } from '../../kit/forms/files.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { button, emptyLine, recordList, recordRow, stamp, statusLine } from '../../kit/parts.ts';
import type { SheetAsset } from '../../records/sheet-records.ts';
import { partNumbers, sheetsRoute } from '../shared/sheet-parts.ts';

/**
 * From 1,048,576 bytes up the size is in MB with one decimal, so 1,572,864 gives "1.5 MB". Below
 * that it is in whole KB, rounded up so that a file of 1 byte reads "1 KB" and not "0 KB".
 */
export const sizeLabel = (bytes: number): string =>
  bytes >= 1_048_576 ? `${(bytes / 1_048_576).toFixed(1)} MB` : `${Math.ceil(bytes / 1024)} KB`;

/** Writes to the status line of a panel, in the error colour after a failure. */
export const sayIn = (box: Element, words: string, failed = false): void => {
  // The box must contain a status line, as the cast hides a null that would throw on the next
  // line.
  const line = box.querySelector('.status-line') as HTMLElement;
  line.textContent = words;
  // The class is set or removed on each call, so a later success also clears the error colour.
  line.classList.toggle('work-error', failed);
};

/**
 * An available file gets a download button and no stamp. Otherwise a known size means that the
 * upload is awaited, and a missing or zero size that there is no source file.
 */
const fileRow = ({ index, name, bytes, available }: SheetAsset): Markup =>
  recordRow({
    title: bytes ? `${name} · ${sizeLabel(bytes)}` : name,
    stamp: !available && (bytes ? stamp('waiting', 'Awaiting upload') : stamp('none', 'Source file unavailable')),
    actions: available && button('Download', { small: true, attributes: html`data-notion-file="${index}"` }),
  });

/**
 * The list brings its own status line, because it takes the place of the panel's content and the
 * downloads still report through sayIn.
 */
export const fileList = (assets: readonly SheetAsset[]): Markup =>
  html`${recordList(assets.map(fileRow))}${statusLine()}`;

/** Returns nothing if the page was left in the meantime. */
const verifiedFile = async (api: Api, sheet: string, asset: SheetAsset, signal: AbortSignal) => {
  const { index, bytes, mime, sha256 } = asset;
  const waiting = partNumbers(bytes);
  const parts = [] as Blob[];
  const read = async (part: number) =>
    fileBlob({ mime, ...(await api<{ base64: string }>(sheetsRoute + path`/${sheet}/file/${index}/${part}`)) });
  // Fetches four parts at a time, so 9 parts go as 4, 4 and 1. Promise.all returns results in the
  // order of the requests, so the parts join up correctly whichever answer comes first.
  while (waiting.length) {
    // The signal is not handed to the requests. Leaving the page lets the current four finish and
    // stops before the next ones.
    if (signal.aborted) return undefined;
    parts.push(...(await Promise.all(waiting.splice(0, 4).map(read))));
  }
  // Browsers offer crypto.subtle only in a secure context, such as https.
  if (!crypto.subtle) throw new Error('Open this site over https to check and download the file.');
  const file = new Blob(parts, { type: mime });
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer()));
  // Each byte becomes two lower-case hex digits, so 10 gives "0a". Without the padding the text
  // would be too short to equal the recorded checksum.
  if (Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('') !== sha256)
    throw new Error('The attachment did not pass its integrity check. Upload its original pack again.');
  return signal.aborted ? undefined : file;
};

/**
 * Call this once the list is in the box, since it looks up the buttons by file index. Files
 * without a button are skipped, and the signal removes the listeners when the page is left.
 */
export const bindDownloads = (
  box: Element,
  api: Api,
  sheet: string,
  assets: SheetAsset[],
  signal: AbortSignal,
): void => {
  const download = async (asset: SheetAsset) => {
    sayIn(box, `Preparing ${asset.name}…`);
    try {
      const file = await verifiedFile(api, sheet, asset, signal);
      // No file and no error means that the page was left, so nothing is saved or reported.
      if (!file) return;
      saveFile(file, asset.name, { keptFor: 1500 });
      sayIn(box, 'Original file verified and downloaded.');
    } catch (failure) {
      sayIn(box, messageOf(failure), true);
    }
  };
  for (const asset of assets) {
    const pressed = box.querySelector<HTMLButtonElement>(`[data-notion-file="${asset.index}"]`);
    pressed?.addEventListener('click', () => whileDisabled([pressed], () => download(asset)), { signal });
  }
};

/** The list replaces the button of the panel. */
export const showImportedFiles = (pressed: HTMLButtonElement, api: Api, signal: AbortSignal): Promise<void> =>
  whileDisabled([pressed], async () => {
    // The parent carries the id of the sheet, so the button has to stay a direct child of that
    // element.
    const box = pressed.parentElement as HTMLElement;
    const sheet = box.dataset.notionShowFiles ?? '';
    try {
      const { assets } = await api<{ assets: SheetAsset[] }>(sheetsRoute + path`/${sheet}/assets`);
      if (signal.aborted) return;
      fill(box, assets.length ? fileList(assets) : emptyLine('No attachments on the source sheet.'));
      bindDownloads(box, api, sheet, assets, signal);
      // The pressed button has been replaced, which would lose the keyboard focus. A tabIndex of
      // -1 lets the box take it by script without adding a tab stop.
      box.tabIndex = -1;
      box.focus();
    } catch (failure) {
      if (!signal.aborted) sayIn(box, messageOf(failure), true);
    }
  });
