/** The pictures and films of the preview server: those that people uploaded, and those that the darkroom draws. */
import type { MiddlewareHandler } from 'hono';
import { developed, nameOf } from '../art/darkroom.ts';
import { type Env, refuse } from './http.ts';
import type { Town } from './town.ts';

export const stores = () => ({
  /** By address on the site, for anybody who has it. What is not for everybody goes into `privateFiles`. */
  files: new Map<string, { bytes: Uint8Array }>(),
});

const signatures: [type: string, at: number, letters: string][] = [
  ['video/mp4', 4, 'ftyp'],
  ['audio/wav', 8, 'WAVE'],
  ['image/webp', 8, 'WEBP'],
  ['image/jpeg', 0, '\xff\xd8\xff'],
  ['image/png', 0, '\x89PNG'],
  ['image/gif', 0, 'GIF8'],
  ['application/pdf', 0, '%PDF-'],
];

/** What a file is, told by its first bytes and not by its name. */
export const typeOf = (bytes: Uint8Array): string => {
  const start = Buffer.from(bytes.subarray(0, 12)).toString('latin1');
  return signatures.find(([, at, letters]) => start.startsWith(letters, at))?.[0] ?? '';
};

const endings: Record<string, RegExp> = {
  'application/pdf': /\.pdf$/i,
  'image/jpeg': /\.jpe?g$/i,
  'image/png': /\.png$/i,
  'image/webp': /\.webp$/i,
};

/**
 * The type of a PDF or picture, and its name with an ending that fits: devices open a file by its ending. Nothing for
 * other kinds of files.
 */
export const documentOf = (bytes: Uint8Array, name: string): { type: string; name: string } | undefined => {
  const type = typeOf(bytes);
  const ending = endings[type];
  return ending && { type, name: ending.test(name) ? name : `${name}.${type.split('/')[1]}` };
};

/** The picture in a form, unchanged. Refuses other kinds of files. */
export const pictureFrom = (base64: unknown): Buffer => {
  const bytes = Buffer.from(typeof base64 === 'string' ? base64 : '', 'base64');
  if (bytes.length > 4 * 1_048_576) refuse(413, 'Choose an image smaller than 4 MB.');
  return /image\/(?:jpeg|png|webp)/.test(typeOf(bytes)) ? bytes : refuse(400, 'Choose a JPEG, PNG or WebP image.');
};

/** Stores a file under a folder of the site, and returns its address. */
export const keepFile = (town: Town, folder: string, bytes: Uint8Array, ending: 'webp' | 'mp4'): string => {
  const address = `${folder}/${nameOf(bytes)}.${ending}`;
  town.files.set(address, { bytes });
  return address;
};

/** Serves the file at an address, films also in parts. Other addresses are left to the next route. */
export const showFile: MiddlewareHandler<Env> = async (call, next) => {
  const found = call.var.town.files.get(call.req.path)?.bytes ?? (await developed(call.req.path));
  if (!found) return next();
  const file = new Uint8Array(found);
  const headers = {
    'Content-Type': typeOf(file),
    'Cache-Control': 'private, max-age=86400',
    'Accept-Ranges': 'bytes',
  };
  const [, from = '', to = ''] = /^bytes=(\d+)-(\d*)$/.exec(call.req.header('Range') ?? '') ?? [];
  if (!from) return call.body(file, 200, headers);
  const end = Math.min(Number(to || file.length), file.length - 1);
  if (Number(from) > end) return call.body(null, 416, { 'Content-Range': `bytes */${file.length}` });
  return call.body(file.slice(Number(from), end + 1), 206, {
    ...headers,
    'Content-Range': `bytes ${from}-${end}/${file.length}`,
  });
};
