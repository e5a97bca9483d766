/** The routes of the crew flow's tools. */
import { Hono } from 'hono';
import { keysOf } from '../../../site/specialist/shared/flow-words.ts';
import type { Account } from '../../account/people.ts';
import { crewMember, workspaceOf } from '../../crew/workspace.ts';
import { dayOn } from '../../operations/day/day-view.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, oneOf, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { decide, decisionsOf } from './decisions.ts';
import { dispatchOf, dispatchWrites } from './dispatch.ts';
import { bookingMonth } from './month.ts';
import { publicImpact } from './public-impact.ts';
import { applyRecipe, previewRecipe, recipesOf, saveRecipe } from './recipes.ts';
import { rehearsalOf, rehearsalShows, writeRehearsal } from './rehearsal.ts';
import { relationshipOf, writeRelationship } from './relationships.ts';
import { comparisonOf, reimbursementsOf, writeLesson } from './results.ts';
import { assignedShows, showWorkOf } from './show-work.ts';
import { termsOf, writeTerms } from './terms.ts';
import { savedViews, writeView } from './views.ts';

/**
 * Either right is enough. refuse does not return, which is why it can stand as a branch where an
 * Account is expected, and a handler that gets an account from here needs no further test.
 */
const producer = (call: Call): Account => {
  const account = member(call);
  const { canManage, canStart } = workspaceOf(call.var.town, account);
  return canManage || canStart ? account : refuse(403, 'This tool is for those who produce shows.');
};

/** Content editors may open the month planner too: they plan the public listings. */
const planner = (call: Call): Account => {
  // The content right is tested first, so its holder gets through without canManage or canStart.
  // Everybody else falls to producer, whose 403 is then the answer.
  const account = member(call);
  return holds(account, 'content') ? account : producer(call);
};

/**
 * Builds a POST handler from a gate and a write. The body is read and the gate passed before once
 * is reached, so a refused account gets no further. The write goes in as a closure beside the
 * account and the requestId, which leaves it to once to call it.
 */
const writing =
  (who: (call: Call) => Account, write: (town: Town, account: Account, sent: Sent) => object) => async (call: Call) => {
    const sent = await body(call);
    const account = who(call);
    const { town } = call.var;
    return call.json(await once(town, account, sent.requestId, () => write(town, account, sent)));
  };

/**
 * The town and account that writing hands over are dropped, because the ShowAtWork from open
 * carries both. open runs inside the write, so the show is looked up after the member check, and
 * its refusals come from within once. The handler is built anew for each call, since its closure
 * needs that call.
 */
const onShow = (open: (call: Call) => ShowAtWork, write: (work: ShowAtWork, sent: Sent) => object) => (call: Call) =>
  writing(member, (_, __, sent) => write(open(call), sent))(call);

/**
 * oneOf holds the action to the keys of dispatchWrites. A write that returns nothing yields {}, so
 * the handler still has an object to send as JSON.
 */
const dispatch = (work: ShowAtWork, sent: Sent): object =>
  dispatchWrites[oneOf(keysOf(dispatchWrites), sent.action, 'Choose an action.')]?.(work, sent) ?? {};

/**
 * Reads answer directly, while writes go through writing or onShow and so through once. The
 * exception is the POST on /public/:id: it hands the body to publicImpact without once, after
 * workOn has opened the show. The terms and public routes pass 'manage' to workOn in both their
 * GET and their POST, so keep each pair alike.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/flow')
  .get('/day/:id', (call) => call.json(dispatchOf(dayOn(call))))
  .post('/day/:id', onShow(dayOn, dispatch))
  .get('/rehearsal', (call) => call.json(rehearsalShows(call.var.town, crewMember(call))))
  .get('/rehearsal/:id', (call) => call.json(rehearsalOf(workOn(call))))
  .post('/rehearsal/:id', onShow(workOn, writeRehearsal))
  .get('/decisions', (call) => call.json(decisionsOf(call.var.town, crewMember(call))))
  .post('/decisions', writing(crewMember, decide))
  .get('/views', (call) => call.json(savedViews(call.var.town, crewMember(call), call.req.query('view'))))
  .post('/views', writing(crewMember, writeView))
  .get('/recipes', (call) => call.json(recipesOf(call.var.town, crewMember(call), call.req.query('show'))))
  .post('/recipes', writing(crewMember, saveRecipe))
  .post('/recipes/preview', writing(crewMember, previewRecipe))
  .post('/recipes/apply', writing(crewMember, applyRecipe))
  .get('/month', (call) => call.json(bookingMonth(call.var.town, planner(call), call.req.query('month'))))
  .get('/relationships', (call) => call.json(relationshipOf(call.var.town, producer(call), call.req.query())))
  .post('/relationships', writing(producer, writeRelationship))
  .get('/terms/:id', (call) => call.json(termsOf(workOn(call, 'manage'))))
  .post(
    '/terms/:id',
    onShow((call) => workOn(call, 'manage'), writeTerms),
  )
  .get('/advance', (call) => call.json(assignedShows(call.var.town, crewMember(call))))
  .get('/advance/:id', (call) => call.json(showWorkOf(workOn(call))))
  .get('/money', (call) => call.json(reimbursementsOf(call.var.town, producer(call))))
  .get('/results', (call) => call.json(comparisonOf(call.var.town, producer(call), call.req.query())))
  .post('/results', writing(producer, writeLesson))
  .get('/public/:id', (call) => call.json(publicImpact(workOn(call, 'manage'))))
  .post('/public/:id', async (call) => call.json(publicImpact(workOn(call, 'manage'), await body(call))));
