/** The community server of this machine: every counter of the town behind one door. */
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { HTTPException } from 'hono/http-exception';
import { behind } from './behind.ts';
import type { Desk } from './desk.ts';
import { faulty } from './faults.ts';
import { showFile } from './files.ts';
import { publicCalendars } from './scene/calendars.ts';
import { publicFeed } from './scene/finding.ts';
import { checkToken, knowCaller } from './sessions.ts';
import { everyCounter, type Town } from './town.ts';

/**
 * Both run, in this order, ahead of every counter the loop below mounts, because Hono applies
 * middleware in the order it was added.
 */
const community = new Hono<Desk>().use(faulty).use(checkToken);
for (const { counter } of everyCounter) if (counter) community.route('/', counter);

export const createApp = (town: Town) => {
  const app = new Hono<Desk>({ strict: false });
  // This comes first so that the later middleware and the routes can read the town from the call.
  app.use(async (call, next) => {
    call.set('town', town);
    await next();
    // Set after `next`, so that the finished response gets it, with the time of the town's own
    // clock.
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
    // Only an `HTTPException` passes on its own message and status. Other failures go to the
    // console, and the caller gets a fixed sentence.
    if (failure instanceof HTTPException) return call.json({ error: failure.message }, failure.status);
    console.error(failure);
    return call.json({ error: 'Something broke on the server. Try again.' }, 500);
  });
  return app;
};
