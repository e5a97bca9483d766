/** Reads the text of a QR code from a picture, on this device. */
import { deferredPage } from '../deferred.ts';

/** Returns the text of the code in a picture, which is drawn at the given size; the empty text when there is none. */
export type ReadQr = (picture: CanvasImageSource, width: number, height: number) => string;

const decoder = deferredPage(() => import('qr/decode.js'));

/** Makes a reader. The decoder loads with the first one, and again after a failure. */
export const qrReader = async (): Promise<ReadQr> => {
  const { decodeQR } = await decoder.ready().catch(() => {
    throw new Error('Could not load the QR scanner. Try again or use the backup code.');
  });
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
  return (picture, across, down) => {
    const width = Math.max(1, Math.round(across));
    const height = Math.max(1, Math.round(down));
    Object.assign(canvas, { width, height });
    // Transparent parts count as white paper.
    surface.fillStyle = 'white';
    surface.fillRect(0, 0, width, height);
    surface.drawImage(picture, 0, 0, width, height);
    try {
      return decodeQR({ width, height, data: surface.getImageData(0, 0, width, height).data }, { timeLimit: 100 });
    } catch {
      return '';
    }
  };
};
