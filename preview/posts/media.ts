/** Pictures that members uploaded. */
import { Hono } from 'hono';
import { pictureFrom } from '../server/files.ts';
import { body, type Env, member, once, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface StoredMedia {
  id: string;
  account: string;
  /** Where it can be seen. */
  url: string;
  credit: string;
  caption: string;
  revision: number;
}

export const stores = () => ({ media: new Map<string, StoredMedia>() });

/** The address of a stored picture; nothing for an empty or unknown id. */
export const mediaUrl = (town: Town, id: string | undefined): string | undefined => town.media.get(id ?? '')?.url;

export const routes = new Hono<Env>().post('/uploads', async (call) => {
  const { id: account } = member(call);
  const { town } = call.var;
  const { base64, credit, caption, requestId } = await body(call);
  const stored = await once(
    town,
    call.var.account,
    requestId,
    () => {
      const bytes = pictureFrom(base64);
      const id = crypto.randomUUID();
      const record = { id, url: `/community/media/${id}`, credit: text(credit), caption: text(caption), revision: 1 };
      town.files.set(record.url, { account, bytes });
      town.media.set(id, { ...record, account });
      return record;
    },
    base64,
  );
  return call.json(stored);
});
