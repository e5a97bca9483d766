/** The private files of productions, for those whom a record of theirs is shown to. */
import { Hono } from 'hono';
import type { WorkspaceFile } from '../../site/records/desk-records.ts';
import type { Account } from '../account/people.ts';
import { developed } from '../art/darkroom.ts';
import { typeOf } from '../server/files.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { runsShow, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/** Whether a member may read a file. A store that names private files adds its line here. */
const readers: ((town: Town, account: Account, file: string) => boolean)[] = [
  (town, account, file) =>
    [...town.productions.values()].some(({ id, artwork }) => artwork === file && showRights(town, account, id).view),
  (town, account, file) =>
    [...town.tasks.values()].some(
      ({ files, assignee, show }) =>
        files.some(({ id }) => id === file) && (assignee === account.id || runsShow(town, account, show)),
    ),
];

export const routes = new Hono<Env>().get('/workspace/files/:id', async (call) => {
  const [{ town }, account, id] = [call.var, member(call), call.req.param('id')];
  const file = readers.some((reads) => reads(town, account, id)) && town.privateFiles.get(id);
  if (!file) return refuse(404, 'This file is not available to your account.');
  const bytes = (await developed(file.sample ?? '')) ?? file.bytes;
  return call.json({
    base64: Buffer.from(bytes).toString('base64'),
    mime: file.type || typeOf(bytes) || 'application/octet-stream',
    name: file.name ?? 'file',
  } satisfies WorkspaceFile);
});
