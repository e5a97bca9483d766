/** The browser's part of an upload: reading the file, sending it with progress, and its thumbnail. */
import { fileData } from '../../kit/forms/files.ts';
import type { Attempt } from './upload-queue.ts';

/** The file goes as it is, unscaled. */
export const readFile = (file: File): Promise<string> =>
  fileData(file, { megabytes: 4 }).catch(() => {
    throw new Error('Could not read this file.');
  });

/** Not through `api`: only this kind of request tells how much of its body has gone out. */
export const sendFile = (upload: object, csrf: string, { signal, progressed }: Attempt): Promise<void> =>
  new Promise((done, fail) => {
    const request = new XMLHttpRequest();
    const failWith = (message: string) => fail(new Error(message));
    request.open('POST', '/api/community/uploads');
    request.responseType = 'json';
    request.setRequestHeader('Content-Type', 'application/json');
    request.setRequestHeader('X-CSRF-Token', csrf);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) =>
      lengthComputable && progressed(Math.round((loaded / total) * 100));
    request.onload = () => {
      const answer: { error?: string } | null = request.response;
      if (!answer) failWith('Upload response unavailable. Retry this file.');
      else if (request.status < 200 || request.status > 299) failWith(answer.error || 'Upload failed.');
      else done();
    };
    request.onerror = () =>
      failWith('Upload response unavailable. Retry this file; its request is protected against duplicates.');
    request.onabort = () => fail(signal.reason);
    signal.addEventListener('abort', () => request.abort());
    request.send(JSON.stringify(upload));
  });

const longestSide = 160;

/** Decoded small, so that twenty large photos never lie in memory at full size. */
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
