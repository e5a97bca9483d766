/** The community server of this machine: every counter of the town behind one door. */
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { HTTPException } from 'hono/http-exception';
import { access } from './access.ts';
import { accounts } from './accounts.ts';
import { adminOverview } from './admin-overview.ts';
import { behind } from './behind.ts';
import { geography } from './boroughs.ts';
import { catalogue } from './catalogue.ts';
import { connections } from './connections.ts';
import type { Desk } from './desk.ts';
import { entry } from './entry.ts';
import { faulty } from './faults.ts';
import { showFile } from './files.ts';
import { identity } from './identity.ts';
import { invites } from './invites.ts';
import { journal } from './journal.ts';
import { measurementResults } from './measurement-results.ts';
import { measurements } from './measurements.ts';
import { uploads } from './media.ts';
import { operatorLedger } from './operator-ledger.ts';
import { posts } from './posts.ts';
import { preferences } from './preferences.ts';
import { profiles } from './profiles.ts';
import { reactions } from './reactions.ts';
import { release } from './release.ts';
import { rewardDesk } from './rewards.ts';
import { publicCalendars } from './scene/calendars.ts';
import { shows } from './scene/counters.ts';
import { publicFeed } from './scene/finding.ts';
import { checkToken, knowCaller } from './sessions.ts';
import { standing } from './standing.ts';
import type { Town } from './town.ts';
import { workspace } from './workspace.ts';

const community = new Hono<Desk>().use(faulty).use(checkToken);
for (const counter of [
  standing,
  accounts,
  entry,
  preferences,
  identity,
  catalogue,
  connections,
  profiles,
  journal,
  geography,
  adminOverview,
  invites,
  access,
  measurements,
  measurementResults,
  operatorLedger,
  posts,
  reactions,
  rewardDesk,
  workspace,
  uploads,
  release,
  shows,
])
  community.route('/', counter);

export const createApp = (town: Town) => {
  const app = new Hono<Desk>({ strict: false });
  app.use(async (call, next) => {
    call.set('town', town);
    await next();
    call.header('Date', new Date(town.clock.now()).toUTCString());
  });
  app.use(compress());
  app.use(knowCaller);
  app.use(showFile);
  app.route('/api/community', community);
  app.route('/preview', behind);
  app.route('/data', publicFeed);
  app.route('/calendars', publicCalendars);
  app.notFound((call) => call.json({ error: 'There is nothing at this address.' }, 404));
  app.onError((failure, call) => {
    if (failure instanceof HTTPException) return call.json({ error: failure.message }, failure.status);
    console.error(failure);
    return call.json({ error: 'Something broke on the server. Try again.' }, 500);
  });
  return app;
};
