/** The private files of productions. Members who can see a record can read the files that it names. */
import { Hono } from 'hono';
import type { Account } from '../account/people.ts';
import { type Env, member, refuse } from '../server/http.ts';
import { privateFileAnswer } from '../server/private-files.ts';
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
  (town, account, file) =>
    [...town.tasks.values()]
      .flatMap(({ commission }) => commission?.open?.attempts ?? [])
      .some(({ artist, files }) => artist === account.id && files.some(({ id }) => id === file)),
];

export const routes = new Hono<Env>().get('/workspace/files/:id', async (call) => {
  const { town } = call.var;
  const account = member(call);
  const id = call.req.param('id');
  if (!readers.some((reads) => reads(town, account, id))) refuse(404, 'This file is not available to your account.');
  return call.json(await privateFileAnswer(town, id));
});
