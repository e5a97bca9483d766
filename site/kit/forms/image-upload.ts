/** Images are checked, resized and converted on the device before they are uploaded. */
import type { UploadedImage } from '../../records/media-records.ts';
import { type Api, isRefusal, messageOf } from '../answers.ts';
import { pictureTypes } from './files.ts';
import { uploadNotice } from './upload-notice.ts';

const largestFile = 12 * 1024 * 1024;
const longestSide = 1600;
const quality = 0.86;
/** 4 MB as Base64 text. */
const longestText = 5_592_408;

export const imageRefusal = 'Choose a JPEG, PNG or WebP image smaller than 12 MB.';

export const isAcceptedImage = ({ type, size }: File): boolean => pictureTypes.includes(type) && size <= largestFile;

const draw = async (file: File): Promise<HTMLCanvasElement> => {
  const bitmap = await createImageBitmap(file);
  const scale = Math.min(1, longestSide / Math.max(bitmap.width, bitmap.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(bitmap.width * scale));
  canvas.height = Math.max(1, Math.round(bitmap.height * scale));
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas;
};

/** Browsers that cannot write WebP silently produce a PNG. JPEG is the small format that all can write. */
const exported = (canvas: HTMLCanvasElement): string => {
  const webp = canvas.toDataURL('image/webp', quality);
  if (webp.startsWith('data:image/webp')) return webp;
  const context = canvas.getContext('2d');
  if (context) {
    // JPEG has no transparency, so transparent parts would turn black.
    context.globalCompositeOperation = 'destination-over';
    context.fillStyle = '#fff';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  return canvas.toDataURL('image/jpeg', quality);
};

/** The image as Base64 text; `undefined` if no file was chosen. */
export const imageData = async (file?: File | null): Promise<string | undefined> => {
  if (!file?.size) return undefined;
  if (!isAcceptedImage(file)) throw new Error(imageRefusal);
  const address = exported(await draw(file));
  const text = address.slice(address.indexOf(',') + 1);
  if (text.length > longestText)
    throw new Error('This image is still too large after resizing. Choose a smaller image.');
  return text;
};

const fieldOf = (file: File): HTMLInputElement | undefined =>
  [...document.querySelectorAll<HTMLInputElement>('input[type=file]')].find(({ files }) =>
    [...(files ?? [])].includes(file),
  );

/**
 * Uploads a chosen image. The same `requestId` sent again is the same upload. Returns `undefined` if no file was
 * chosen.
 */
export const imageUpload = async (
  api: Api,
  file?: File | null,
  credit = '',
  caption = '',
  requestId?: string,
): Promise<UploadedImage | undefined> => {
  if (!file?.size) return undefined;
  const notice = uploadNotice(`Preparing ${file.name}`);
  fieldOf(file)?.after(notice);
  try {
    const base64 = await imageData(file);
    (notice.querySelector('span') as HTMLElement).textContent = `Uploading ${file.name}`;
    return await api<UploadedImage>('/uploads', 'POST', { base64, credit, caption, ...(requestId && { requestId }) });
  } catch (failure) {
    if (isRefusal(failure)) throw failure;
    // The form itself was not sent yet. Without a status, the error does not count as a try that may have been saved.
    throw new Error(messageOf(failure));
  } finally {
    notice.remove();
  }
};
