/** The community server of this machine: the routes of every module as one app. */

import { Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { compress } from 'hono/compress';
import { HTTPException } from 'hono/http-exception';
import type { Refusal } from '../../site/records/plain-answers.ts';
import { controls } from '../controls/controls.ts';
import { ticketRedirects } from '../money/show-cycle/promo-links.ts';
import { mediaFiles } from '../posts/media-files.ts';
import { sendDueMail } from '../posts/notifications/notice-mail.ts';
import { players } from '../posts/players/players.ts';
import { publicCalendars } from '../shows/calendars.ts';
import { publicFeed } from '../shows/finding.ts';
import { playersPath } from './addresses.ts';
import { faulty } from './faults.ts';
import { showFile } from './files.ts';
import { type Env, refuse } from './http.ts';
import { checkToken, knowCaller } from './sessions.ts';
import { everyModule, type Town } from './town.ts';

const community = new Hono<Env>().use(faulty).use(checkToken);
// No cache may keep one member's answers for the next.
community.use(async (call, next) => {
  await next();
  if (!call.res.headers.has('Cache-Control')) call.header('Cache-Control', 'no-store');
});
for (const { routes } of everyModule) if (routes) community.route('/', routes);

/** The names of this machine for itself. A request to another name may come from the page of another site. */
const ownHosts = ['localhost', '127.0.0.1', '[::1]'];

/** Room for the largest file that any form takes. */
const largestBody = 24 * 1_048_576;

export const createApp = (town: Town) => {
  const app = new Hono<Env>({ strict: false });
  app.use(async (call, next) => {
    if (!ownHosts.includes(new URL(call.req.url).hostname))
      refuse(403, 'The preview server answers this machine alone. Open it at http://localhost.');
    await next();
  });
  app.use(
    bodyLimit({ maxSize: largestBody, onError: () => refuse(413, 'This is too large to send. Choose smaller files.') }),
  );
  app.use(async (call, next) => {
    call.set('town', town);
    // What is due by the clock is done before a call is answered, and its mail sent. Mail that the call causes follows
    // right after it.
    for (const { due } of everyModule) due?.(town);
    sendDueMail(town);
    await next();
    sendDueMail(town);
    call.header('Date', new Date(town.clock.now()).toUTCString());
  });
  app.use(compress());
  app.use(knowCaller);
  app.use(showFile);
  app.route('/community/media', mediaFiles);
  app.route('/api/community', community);
  app.route(playersPath, players);
  app.route('/preview', controls);
  app.route('/data', publicFeed);
  app.route('/calendars', publicCalendars);
  app.route('/t', ticketRedirects);
  app.notFound((call) => call.json({ error: 'There is nothing at this address.' } satisfies Refusal, 404));
  app.onError((failure, call) => {
    if (failure instanceof HTTPException)
      return call.json({ error: failure.message } satisfies Refusal, failure.status);
    console.error(failure);
    return call.json({ error: 'Something broke on the server. Try again.' } satisfies Refusal, 500);
  });
  return app;
};
