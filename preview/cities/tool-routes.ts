/** The routes of a staff desk tool: one view, and one write. A repeated request id gets the first answer again. */
import { Hono } from 'hono';
import type { Sent } from '../server/desk-records.ts';
import { body, type Call, type Env, member, once } from '../server/http.ts';

interface Tool<Work> {
  /** The member and what they work on. Refuses everybody who may not use the tool. */
  open(call: Call): Work;
  read(work: Work, query: Record<string, string>): object;
  write?(work: Work, sent: Sent): unknown;
}

/** `key` is the path after `/workspace/staff`, such as `/review` or `/show/:id/audit`. Writes only return ids. */
export const toolRoutes = <Work>(key: string, { open, read, write }: Tool<Work>) => {
  const address = `/workspace/staff${key}`;
  const routes = new Hono<Env>().get(address, async (call) => call.json(await read(open(call), call.req.query())));
  if (!write) return routes;
  return routes.post(address, async (call) => {
    const sent = await body(call);
    const work = open(call);
    const answer = await once(call.var.town, member(call), sent.requestId, async () => {
      const { id, eventId } = Object(await write(work, sent));
      return { ok: true, id, eventId };
    });
    return call.json(answer);
  });
};
