/** Behind the scenes: everything that the preview page does, and that journeys do with a plain POST. */
import { Hono } from 'hono';
import { morvaneStartInstant } from '../site/shows/show-clock.ts';
import { type Call, type Desk, oneOf, refuse } from './desk.ts';
import { type FaultKind, faultKinds } from './faults.ts';
import { outbox } from './mail.ts';
import { changeRule } from './measurements.ts';
import { type Account, withUsername } from './people.ts';
import look from './preview-page.css?inline';
import { previewPage } from './preview-page.ts';
import { decideFeature } from './scene/feature-requests.ts';
import { beginSession } from './sessions.ts';
import { startAgain } from './town.ts';

/** The fields of a form, or of a record sent as JSON. */
const fields = async (call: Call): Promise<Record<string, string>> => {
  // A call without a content type is read as a form. `String` below turns every JSON value into
  // text, so 3 becomes '3' and null becomes the word 'null'.
  const sent = call.req.header('Content-Type')?.includes('json') ? await call.req.json() : await call.req.parseBody();
  return Object.fromEntries(Object.entries(sent).map(([name, value]) => [name, String(value)]));
};

const personNamed = (call: Call, username: string | undefined): Account =>
  withUsername(call.var.town, username) ?? refuse(404, 'Nobody here goes by that name.');

const decisions = ['accepted', 'changes_requested', 'denied', 'restricted'] as const;

export const behind = new Hono<Desk>()
  .use(async (call, next) => {
    // This stands before the routes because Hono runs handlers in the order they were added. A
    // request without an Origin header passes, and so does a GET.
    const origin = call.req.header('Origin');
    if (call.req.method !== 'GET' && origin && origin !== new URL(call.req.url).origin)
      refuse(403, 'Another site cannot do this.');
    await next();
  })
  .get('/', (call) => call.html(previewPage(call.var.town, call.var.account).toString()))
  .get('/look.css', (call) => call.body(look, 200, { 'Content-Type': 'text/css' }))
  .get('/mail', (call) => call.json(outbox(call.var.town)))
  .post('/sign-in', async (call) => {
    const { username, to = '/preview/' } = await fields(call);
    const account = personNamed(call, username);
    // Signing in here also lifts a disabling, so a disabled account can be used again at once.
    account.disabled = false;
    beginSession(call, account.id);
    return call.redirect(/^\/(?!\/)/.test(to) ? to : '/preview/', 303);
  })
  .post('/decide', async (call) => {
    const { username, decision, message } = await fields(call);
    const account = personNamed(call, username);
    account.entry = oneOf(decisions, decision, 'Choose a decision.');
    // Without a message the key itself goes, so that the text of an earlier decision does not stay
    // beside a new one.
    if (message) account.memberMessage = message;
    else delete account.memberMessage;
    // A 303 makes the browser fetch the page with a GET, so reloading it does not send the form
    // again.
    return call.redirect('/preview/', 303);
  })
  .post('/decide-feature', async (call) => {
    // Only the exact word 'approved' approves; any other decision, or none, is passed on as false.
    const { show = '', decision, message = '' } = await fields(call);
    await decideFeature(call.var.town, show, decision === 'approved', message);
    return call.redirect('/preview/', 303);
  })
  .post('/trouble', async (call) => {
    const { faults } = call.var.town;
    const { kind = '', times = '1', path = '' } = await fields(call);
    // An empty kind clears the list in place, so whatever else holds this array sees it empty too.
    // A count of 'abc', '0' or '-3' becomes 1.
    if (!kind) faults.length = 0;
    else if (kind in faultKinds) faults.push({ kind: kind as FaultKind, left: Math.max(1, Number(times) || 1), path });
    else refuse(400, 'Choose what happens to the call.');
    return call.redirect('/preview/', 303);
  })
  .post('/clock', async (call) => {
    const { at = '' } = await fields(call);
    const [day = '', time = ''] = at.split('T');
    // An `at` that ends in Z or an offset is already an exact instant. Without one,
    // '2030-05-04T21:00' is split into its day and time, and `morvaneStartInstant` works out the
    // instant.
    const instant = /(?:Z|[+-]\d\d:\d\d)$/.test(at) ? Date.parse(at) : morvaneStartInstant(day, time);
    if (at && !Number.isFinite(instant)) refuse(400, 'Choose a day and a time.');
    // An empty `at` is not refused above: it hands the clock undefined instead of an instant.
    call.var.town.clock.set(at ? instant : undefined);
    return call.redirect('/preview/', 303);
  })
  .post('/measurement-rule', (call) => {
    changeRule(call.var.town);
    return call.redirect('/preview/', 303);
  })
  .post('/restart', (call) => {
    startAgain(call.var.town);
    return call.redirect('/preview/', 303);
  });
