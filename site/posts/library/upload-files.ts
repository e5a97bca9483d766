/** The browser's part of an upload: reading the file, sending it with progress, and its thumbnail. */
import { fileData } from '../../kit/forms/files.ts';
import type { Attempt } from './upload-queue.ts';

/** The file is sent as it is, without resizing. */
export const readFile = (file: File): Promise<string> =>
  fileData(file, { megabytes: 4 }).catch(() => {
    throw new Error('Could not read this file.');
  });

interface Outcome {
  status: number;
  answer: { error?: string } | null;
}

type Send = (body: string, headers: Record<string, string>, attempt: Attempt) => Promise<Outcome>;

const address = '/api/community/uploads';

/** `api` is not used here, because only `XMLHttpRequest` reports upload progress. */
const withProgress: Send = (body, headers, { signal, progressed }) =>
  new Promise((done, fail) => {
    const request = new XMLHttpRequest();
    request.open('POST', address);
    request.responseType = 'json';
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) =>
      lengthComputable && progressed(Math.round((loaded / total) * 100));
    request.onload = () => {
      // Firefox treats an interrupted answer as complete.
      const isWhole = request.response || /^text\//.test(request.getResponseHeader('Content-Type') ?? '');
      if (isWhole) done({ status: request.status, answer: request.response });
      else fail();
    };
    request.onerror = fail;
    request.onabort = fail;
    signal.addEventListener('abort', () => request.abort());
    request.send(body);
  });

/** A desktop page that started offline has no CSRF token. The bridge adds one to `fetch` calls only. */
const withLentToken: Send = async (body, headers, { signal }) => {
  const response = await fetch(address, { method: 'POST', headers, body, signal });
  return { status: response.status, answer: await response.json().catch(() => null) };
};

export const sendFile = async (upload: object, csrf: string, attempt: Attempt): Promise<void> => {
  const send = csrf ? withProgress : withLentToken;
  const headers = { 'Content-Type': 'application/json', 'X-CSRF-Token': csrf };
  const { status, answer } = await send(JSON.stringify(upload), headers, attempt).catch(() => {
    attempt.signal.throwIfAborted();
    throw new Error('Upload response unavailable. Retry this file; its request is protected against duplicates.');
  });
  if (!answer) throw new Error('Upload response unavailable. Retry this file.');
  if (status < 200 || status > 299) throw new Error(answer.error || 'Upload failed.');
};

const longestSide = 160;

/** Decoded at a small size, so that twenty large photos do not fill the memory. */
export const thumbnailOf = async (file: File): Promise<Blob | undefined> => {
  const bitmap = await createImageBitmap(file, { resizeWidth: 128, resizeQuality: 'low' });
  try {
    const scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height));
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(bitmap.width * scale));
    canvas.height = Math.max(1, Math.round(bitmap.height * scale));
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    return (await new Promise<Blob | null>((made) => canvas.toBlob(made, 'image/webp', 0.65))) ?? undefined;
  } finally {
    bitmap.close();
  }
};
