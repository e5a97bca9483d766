import { encodeQR } from 'qr';

/** A QR code as the source of a picture: black on white, with the quiet margin that readers need. */
export const qrPicture = (text: string): string =>
  `data:image/gif;base64,${Buffer.from(encodeQR(text, 'gif', { border: 4, scale: 8 })).toString('base64')}`;
