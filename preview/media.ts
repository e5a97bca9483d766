/** Pictures that members uploaded, and where they are drawn from. */
import { Hono } from 'hono';
import { body, type Desk, once, refuse, signedIn, text } from './desk.ts';
import type { Town } from './town.ts';

export interface StoredMedia {
  id: string;
  account: string;
  /** Where it is drawn from. */
  url: string;
  /** What was uploaded; the sample pictures hang in the darkroom instead. */
  bytes?: Uint8Array<ArrayBuffer>;
  credit: string;
  caption: string;
  revision: number;
}

export const mediaStores = () => ({ media: new Map<string, StoredMedia>() });

/** The Base64 length of 4 MiB. */
const longest = 5_592_408;

const kinds: [signature: string, type: string][] = [
  ['RIFF', 'image/webp'],
  ['\xff\xd8\xff', 'image/jpeg'],
  ['\x89PNG', 'image/png'],
];

const typeOf = (bytes: Uint8Array): string | undefined => {
  const start = String.fromCharCode(...bytes.subarray(0, 4));
  return kinds.find(([signature]) => start.startsWith(signature))?.[1];
};

/** The address of a stored picture; nothing for an empty or unknown id. */
export const mediaUrl = (town: Town, id: string | undefined): string | undefined => town.media.get(id ?? '')?.url;

export const uploads = new Hono<Desk>().post('/uploads', async (call) => {
  const account = signedIn(call);
  const { base64, credit, caption, requestId } = await body(call);
  if (typeof base64 !== 'string' || base64.length > longest) return refuse(413, 'Choose an image smaller than 4 MB.');
  const { town } = call.var;
  const stored = await once(town, account, requestId, () => {
    const bytes = new Uint8Array(Buffer.from(base64, 'base64'));
    if (!typeOf(bytes)) refuse(400, 'Choose a JPEG, PNG or WebP image.');
    const id = crypto.randomUUID();
    const record = { id, url: `/community/media/${id}`, credit: text(credit), caption: text(caption), revision: 1 };
    town.media.set(id, { ...record, account: account.id, bytes });
    return record;
  });
  return call.json(stored);
});

export const mediaFiles = new Hono<Desk>().get('/:id', (call) => {
  const stored = call.var.town.media.get(call.req.param('id'));
  if (!stored?.bytes) return call.notFound();
  return call.body(stored.bytes, 200, {
    'Content-Type': typeOf(stored.bytes) ?? 'application/octet-stream',
    'Cache-Control': 'private, max-age=86400, immutable',
  });
});
