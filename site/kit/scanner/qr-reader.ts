/** Finds the text of a QR code in a picture, on this device. */
import { deferredPage } from '../deferred.ts';

/** The text of the code in a picture that is drawn at a size; empty when there is none. */
export type ReadQr = (picture: CanvasImageSource, width: number, height: number) => string;

const decoder = deferredPage(() => import('qr/decode.js'));

/** A reader with one drawing surface. The decoder is fetched on first use, and again after a failure. */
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
    // What is transparent counts as paper.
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
