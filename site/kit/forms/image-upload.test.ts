/*
 * Runs the image upload in a browser that can draw and decode images. `picture` makes a fully
 * transparent file of a given size, and `opened` decodes the Base64 text that comes back, so the
 * tests measure the resulting image itself. The API is a function of the test, which shows whether
 * a request was made and with what.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Api } from '../answers.ts';
import { imageData, imageUpload } from './image-upload.ts';

afterEach(() => vi.restoreAllMocks());

const picture = async (width: number, height: number, type = 'image/png'): Promise<File> => {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.clearRect(0, 0, width, height);
  return new File([await canvas.convertToBlob({ type })], 'flyer.png', { type });
};
const opened = async (base64 = '', type = 'image/webp') => {
  const answer = await fetch(`data:${type};base64,${base64}`);
  return createImageBitmap(await answer.blob());
};

// The longer side shrinks to 1600 and the other by the same factor; smaller images keep their
// size. 8000 × 1 has the factor 0.2, so its height would round to 0 if 1 were not the minimum.
test.each([
  [4000, 3000, 1600, 1200],
  [1200, 800, 1200, 800],
  [1601, 1, 1600, 1],
  [8000, 1, 1600, 1],
])('%d × %d is sent as %d × %d', async (width, height, sentWidth, sentHeight) => {
  const text = await imageData(await picture(width, height));
  // A WebP file names its format in bytes 8 to 11.
  expect(atob(text ?? '').slice(8, 12)).toBe('WEBP');
  expect(await opened(text)).toMatchObject({ width: sentWidth, height: sentHeight });
});

test('a browser without WebP sends JPEG, on white where nothing was drawn', async () => {
  // Kept before the spy replaces it, because the mock would otherwise call itself.
  const write = HTMLCanvasElement.prototype.toDataURL;
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(function (
    this: HTMLCanvasElement,
    type,
    quality,
  ) {
    return write.call(this, type === 'image/webp' ? 'image/png' : type, quality);
  });
  const bitmap = await opened(await imageData(await picture(4, 4)), 'image/jpeg');
  const context = new OffscreenCanvas(4, 4).getContext('2d');
  context?.drawImage(bitmap, 0, 0);
  expect([...(context?.getImageData(0, 0, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255]);
});

test('what is no fitting image is refused before anything is sent', async () => {
  const api = vi.fn() as unknown as Api;
  const refusal = 'Choose a JPEG, PNG or WebP image smaller than 12 MB.';
  await expect(imageUpload(api, new File(['x'], 'a.gif', { type: 'image/gif' }))).rejects.toThrow(refusal);
  // One byte more than 12 × 1024 × 1024.
  const heavy = new File([new Uint8Array(12_582_913)], 'a.png', { type: 'image/png' });
  await expect(imageUpload(api, heavy)).rejects.toThrow(refusal);
  // An empty file counts as no choice, not as an error.
  expect(await imageUpload(api, new File([], ''))).toBeUndefined();
  expect(api).not.toHaveBeenCalled();
});

test('says what happens beside the field, and stops saying it when the upload failed', async () => {
  const field = document.createElement('input');
  field.type = 'file';
  const chosen = new DataTransfer();
  chosen.items.add(await picture(2, 2));
  field.files = chosen.files;
  // The notice goes after the input in the document that holds this very file, so the field has to
  // be on the page.
  document.body.append(field);
  const notice = () => field.nextElementSibling?.textContent;
  const bodies: unknown[] = [];
  const api = (async (_route: string, _method: string, body: object) => {
    bodies.push([Object.keys(body), notice()]);
    throw new Error('No room left.');
  }) as unknown as Api;
  const upload = imageUpload(api, field.files[0], 'Mara V.');
  // This notice is set before the first `await`, so it can be read right after the call.
  expect(notice()).toBe('Preparing flyer.png');
  await expect(upload).rejects.toThrow('No room left.');
  expect([bodies, notice()]).toEqual([[[['base64', 'credit', 'caption'], 'Uploading flyer.png']], undefined]);
});
