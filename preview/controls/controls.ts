/** Everything that the preview page does. Journeys use the same routes with a plain POST. */

import { Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { startInstant } from '../../site/kit/time/show-clock.ts';
import { changeRule } from '../account/measurements.ts';
import { type Account, withUsername } from '../account/people.ts';
import { conditions, providerKeys, providerNames, type Source, sourceOf } from '../cities/integrations/sources.ts';
import { restoreReceipt } from '../cities/workflows/rollout.ts';
import { meddling } from '../pages/draft-meddling.ts';
import { mediaBytes } from '../posts/media-files.ts';
import { writeAlong } from '../production/second-editor.ts';
import { type FaultKind, faultKinds } from '../server/faults.ts';
import { typeOf } from '../server/files.ts';
import { type Call, type Env, oneOf, refuse } from '../server/http.ts';
import { outbox } from '../server/mail.ts';
import { beginSession } from '../server/sessions.ts';
import { startAgain } from '../server/town.ts';
import look from './preview-page.css?inline';
import { previewPage } from './preview-page.ts';
import { specimenRoutes } from './specimen-page.ts';

/** The fields of a form, or of a record sent as JSON. */
const fields = async (call: Call): Promise<Record<string, string>> => {
  const isJson = call.req.header('Content-Type')?.includes('json');
  const sent: unknown = await (isJson ? call.req.json() : call.req.parseBody()).catch(() =>
    refuse(400, 'This form cannot be read. Send it again.'),
  );
  // Turns every value into a string, so the routes treat JSON like a form: 3 becomes "3" and true
  // becomes "true". `Object(null)` is an empty object, so a JSON null gives no fields.
  return Object.fromEntries(Object.entries(Object(sent)).map(([name, value]) => [name, String(value)]));
};

const personNamed = (call: Call, username: string | undefined): Account =>
  withUsername(call.var.town, username) ?? refuse(404, 'Nobody here goes by that name.');

/** Redirects to the preview page, where the section of this form shows the result. */
const done = (call: Call, words: string): Response => {
  // Cuts everything up to the last slash: "/preview/clock" gives "clock", which is also the id of
  // the section to jump to.
  const section = call.req.path.replace(/.*\//, '');
  call.var.town.deed = { section, words };
  // With 303 the browser fetches the page with a GET, so reloading it does not send the form
  // again.
  return call.redirect(`/preview/#${section}`, 303);
};

export const controls = new Hono<Env>()
  .use(async (call, next) => {
    const origin = call.req.header('Origin');
    // Only a foreign `Origin` is refused. Journeys that send none get through, and so does every
    // GET. The refusal is thrown before `next()`, so the lines after it do not turn it into a
    // message on the page.
    if (call.req.method !== 'GET' && origin && origin !== new URL(call.req.url).origin)
      refuse(403, 'Another site cannot do this.');
    await next();
    // After a press on the preview page, a refusal is shown there too.
    const isPage = call.req.header('Accept')?.includes('text/html');
    // Hono catches what a route throws, keeps it in `call.error` and lets `next()` return
    // normally, so no try is needed. A browser is redirected to the section with the refusal's
    // words, while other callers keep the plain error status.
    if (call.error instanceof HTTPException && isPage) call.res = done(call, call.error.message);
  })
  .get('/', (call) => call.html(previewPage(call.var.town, call.var.account).toString()))
  .get('/look.css', (call) => call.body(look, 200, { 'Content-Type': 'text/css' }))
  // The site shows its members' pictures to members alone, and here nobody is signed in yet.
  .get('/face/:username', async (call) => {
    const { town } = call.var;
    const { id } = personNamed(call, call.req.param('username'));
    const media = town.media.get(town.profiles.get(id)?.photo ?? '');
    const bytes = media && (await mediaBytes(town, media, 'thumbnail'));
    if (!bytes) return refuse(404, 'There is no picture of them.');
    // The content type is worked out from the bytes themselves.
    return call.body(new Uint8Array(bytes), 200, { 'Content-Type': typeOf(bytes) });
  })
  .route('/parts', specimenRoutes)
  .get('/mail', (call) => call.json(outbox(call.var.town)))
  .post('/sign-in', async (call) => {
    const { username, to = '/preview/' } = await fields(call);
    // The visitor button sends an empty name. The session then begins without an account, which
    // also signs out whoever was signed in.
    const account = username ? personNamed(call, username) : undefined;
    // Choosing a disabled person here enables them again.
    if (account) account.disabled = false;
    beginSession(call, account?.id);
    // Accepts only a path on this site: one slash that is not followed by another slash, a
    // backslash or a space. "/community/" passes, while "//elsewhere" falls back to the preview
    // page.
    return call.redirect(/^\/(?![/\\\s])/.test(to) ? to : '/preview/', 303);
  })
  .post('/trouble', async (call) => {
    const { faults } = call.var.town;
    const { kind = '', times = '1', path = '' } = await fields(call);
    if (kind && !(kind in faultKinds)) refuse(400, 'Choose what happens to the call.');
    // Adds to the faults that already wait. The count is at least 1: "3" gives 3, while "0", "-2"
    // and "many" all give 1. An empty kind instead empties the list in place, so the town keeps
    // the same array.
    if (kind) faults.push({ kind: kind as FaultKind, left: Math.max(1, Number(times) || 1), path });
    else faults.length = 0;
    return done(call, kind ? 'Trouble is waiting. Go and meet it.' : 'All calls work again.');
  })
  .post('/co-edit', async (call) => {
    const { page = '', move, text = '' } = await fields(call);
    const name = oneOf(Object.keys(meddling) as (keyof typeof meddling)[], move, 'Choose what happens to the draft.');
    // The move does its work on the draft and returns the words that the page then shows.
    return done(call, meddling[name].run(call.var.town, page, text));
  })
  .post('/co-write', async (call) => done(call, writeAlong(call.var.town, await fields(call))))
  .post('/video-check', (call) => {
    const { videoHost } = call.var.town;
    videoHost.confirms = !videoHost.confirms;
    return done(call, videoHost.confirms ? 'Videos are found again.' : 'No video is found from now on.');
  })
  .post('/outside-sources', async (call) => {
    const sent = await fields(call);
    const key = oneOf(providerKeys, sent.source, 'Choose a source.');
    const condition = oneOf(Object.keys(conditions) as Source['condition'][], sent.condition, 'Choose its state.');
    if (condition === 'importsOff' && key !== 'ticket') refuse(400, 'Only Ticket Tailor has this setting.');
    // Changes the town's own source record. `retryAfter` goes back to 0 with each new state, so no
    // wait is carried over from the one before.
    Object.assign(sourceOf(call.var.town, key), { condition, retryAfter: 0 });
    return done(call, `${providerNames[key]}: ${conditions[condition]}.`);
  })
  .post('/staging-restore', (call) => done(call, restoreReceipt(call.var.town)))
  .post('/clock', async (call) => {
    const { clock } = call.var.town;
    const { at = '' } = await fields(call);
    const [day = '', time = ''] = at.split('T');
    // A value that ends in "Z" or an offset such as "+02:00" is an exact instant. Anything else,
    // like the value of the page's own field, is split into a day and a time and read as local
    // time by `startInstant`.
    const instant = /(?:Z|[+-]\d\d:\d\d)$/.test(at) ? Date.parse(at) : startInstant(day, time);
    if (at && !Number.isFinite(instant)) refuse(400, 'Choose a day and a time.');
    // An empty value brings back the machine's time. Otherwise the clock keeps only the difference
    // to it, and so goes on running.
    clock.set(at ? instant : undefined);
    return done(call, at ? 'The clock is set, and runs on from there.' : 'The clock is right again.');
  })
  .post('/measurement-rule', (call) => {
    changeRule(call.var.town);
    // Read after the change, so the words give the new version.
    return done(call, `Version ${call.var.town.measurementRule.version} is in force.`);
  })
  .post('/restart', (call) => {
    startAgain(call.var.town);
    // Comes after the restart, so that its words are written into the town as it is now.
    return done(call, 'The town is as it was at first.');
  });
