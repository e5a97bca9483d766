/** A QR code as the source of a picture: a black and white PNG, with the quiet margin that readers need. */
import { crc32, deflateSync } from 'node:zlib';
import { encodeQR } from 'qr';

const word = (value: number): Buffer => Buffer.from(value.toString(16).padStart(8, '0'), 'hex');

const chunk = (name: string, ...content: Buffer[]): Buffer => {
  const named = Buffer.concat([Buffer.from(name), ...content]);
  return Buffer.concat([word(named.length - 4), named, word(crc32(named))]);
};

export const qrPicture = (text: string): string => {
  const modules = encodeQR(text, 'raw', { border: 4 });
  // With one bit a pixel, a module is one byte wide and eight lines high. Each line begins with its filter: none.
  const lines = modules.flatMap((row) => Array(8).fill(Buffer.from([0, ...row.map((dark) => (dark ? 0 : 255))])));
  const png = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', word(lines.length), word(lines.length), Buffer.from([1, 0, 0, 0, 0])),
    chunk('IDAT', deflateSync(Buffer.concat(lines))),
    chunk('IEND'),
  ]);
  return `data:image/png;base64,${png.toString('base64')}`;
};
