/** Everything under `/city-operations`. Each write but the answer to an invitation is previewed, then confirmed. */

import { Hono } from 'hono';
import type { InvitationReply } from '../../../site/records/city-records.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { type Intents, planOf } from './changes.ts';
import { handoffIntents, incomingHandoff, incomingIntents, offerTo } from './handoffs.ts';
import { answerInvitation, intakeIntents, intakeOf, ownInvitation, ownReview } from './intake.ts';
import { perspectiveOf } from './perspectives.ts';
import { allow, cityAtWork } from './rights.ts';
import { blankCity, creation, setupIntents } from './setup.ts';
import { cityNameFrom } from './step-values.ts';
import { cityIndex, cityReport, cityView } from './views.ts';

/**
 * The `as const` keeps this a tuple of three, so handlers can spread it as the leading arguments
 * of functions such as `cityAtWork` and `offerTo`. `member(call)` runs here, so each handler that
 * uses the tuple resolves the signed-in member first.
 */
const callParts = (call: Call) => [call.var.town, member(call), call.req.param('id') ?? ''] as const;

const workOf = (call: Call) => cityAtWork(...callParts(call));

/**
 * The team check comes before `twoSteps`, because a city can also be opened by organizers, who
 * read a reduced view and may not write. `intents` limits a route to its own kind of change.
 */
const write = async (call: Call, intents: Intents) => {
  const work = workOf(call);
  allow(work.isTeam);
  return call.json(await twoSteps(call, (sent: Sent) => planOf(work, intents, sent)));
};

/**
 * There is no city to open yet, so this skips `workOf` and asks for a platform administrator
 * instead.
 */
const create = async (call: Call) => {
  administrator(call);
  const [town, account, id] = callParts(call);
  const plan = (sent: Sent) => {
    // Between 1 and 60 characters must follow the prefix: `scene-pell-harbor` passes, while
    // `scene-` alone or a capital letter is refused.
    if (!/^scene-[a-z\d-]{1,60}$/.test(id)) refuse(400, 'This is not a valid city ID.');
    // An activated pilot is stored as a scene under the same ID, so a clash with either map would
    // overwrite a record.
    if (town.cityPilots.has(id) || town.scenes.has(id)) refuse(409, 'This city exists already.');
    return planOf({ town, account, city: blankCity(id, cityNameFrom(town, id, sent.name)) }, creation, sent);
  };
  return call.json(await twoSteps(call, plan));
};

/**
 * Order matters: the fixed prefixes stand before `/:id`, so `/invitation/…` is not taken for a
 * city. A post to `/:id` branches on its intent, as `create` has no stored city to work on.
 */
export const routes = new Hono<Env>()
  .basePath('/city-operations')
  .get('/', (call) => call.json(cityIndex(call.var.town, member(call), call.req.query('handoffsPage'))))
  .get('/invitation/:id', (call) => call.json(ownInvitation(...callParts(call))))
  .post('/invitation/:id', async (call) => {
    const [town, account, id] = callParts(call);
    const sent = await body<InvitationReply>(call);
    // `once` is keyed by the account and the request ID of the form, as there is no preview step
    // here to confirm.
    return call.json(await once(town, account, sent.requestId, () => answerInvitation(town, account, id, sent)));
  })
  .get('/review/:id', (call) => call.json(ownReview(...callParts(call))))
  .get('/incoming/:id', (call) => call.json(incomingHandoff(offerTo(...callParts(call), call.req.query('handoff')))))
  .post('/incoming/:id', async (call) => {
    const offer = offerTo(...callParts(call));
    return call.json(await twoSteps(call, (sent: Sent) => planOf(offer, incomingIntents, sent)));
  })
  .get('/:id', (call) => call.json(cityView(workOf(call))))
  .post('/:id', async (call) => ((await body(call)).intent === 'create' ? create(call) : write(call, setupIntents)))
  .get('/:id/perspective', (call) => call.json(perspectiveOf(workOf(call), call.req.query('as'))))
  .get('/:id/onboarding', (call) => call.json(intakeOf(workOf(call), call.req.query())))
  .post('/:id/onboarding', (call) => write(call, intakeIntents))
  .get('/:id/report', (call) => call.json(cityReport(workOf(call), call.req.query('days'))))
  .post('/:id/handoff', (call) => write(call, handoffIntents));
