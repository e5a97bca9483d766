/** The routes of the closeout workspace. */
import { Hono } from 'hono';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { CloseoutIndex, Listed, RecapDraft } from '../../../site/records/closeout-records.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { showsWith, workOn } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { matches } from '../../staff/paging.ts';
import { isClosedOut } from '../closeouts.ts';
import {
  appealCoaching,
  coachingFor,
  coachingView,
  decidesAppeal,
  planVerdict,
  reviseCoaching,
  startCoaching,
} from './coaching.ts';
import { checkCloseout, planClose, planCredits, planReopen, reviewGroup, saveRecap } from './decisions.ts';
import { isOver } from './facts.ts';
import { assignFollowup, followupFor, followupView, recordOutcome } from './followups.ts';
import { planPublish, planWithdraw } from './publication.ts';
import { recapDraft, reviewOf } from './review.ts';

const indexOf = (call: Call): CloseoutIndex => {
  const account = member(call);
  const { town } = call.var;
  const notes = [...town.coachingNotes.values()].filter(
    (note) => note.account === account.id || decidesAppeal(account, note),
  );
  if (!notes.length && !workspaceOf(town, account).available) refuse(403, 'Closeout is for the crew of a show.');
  const q = text(call.req.query('q'), 200);
  const page = Math.max(1, Math.trunc(Number(call.req.query('page'))) || 1);
  // One number serves three lists of different lengths, so the shorter ones run out.
  const listed = <Item>(all: Item[]): Listed<Item> => ({
    items: all.slice((page - 1) * 20, page * 20),
    page,
    total: all.length,
    more: all.length > page * 20,
  });
  const shows = showsWith(town, account, 'manage').filter(
    ({ id, title, date, venue, published }) =>
      (published || town.productions.get(id)?.privateDraft === false) && matches(q, title, date, venue),
  );
  const [over, coming] = [true, false].map((wanted) => shows.filter((show) => isOver(town, show) === wanted));
  const named = listed([...(over ?? []).reverse(), ...(coming ?? [])]);
  return {
    ...(q && { q }),
    shows: {
      ...named,
      items: named.items.map((show) => ({
        id: show.id,
        title: show.title,
        date: show.date,
        timeZone: show.timeZone ?? sceneZone,
        status: isClosedOut(town, show.id) ? 'closed' : 'open',
      })),
    },
    followups: listed(
      [...town.followups.values()]
        .filter(({ owner }) => owner === account.id)
        .sort((one, other) => other.status.localeCompare(one.status) || one.due.localeCompare(other.due))
        .map(({ id, title, due, status, show }) => ({
          id,
          due,
          status,
          // Titles like “Prepare the settlement” occur on every show, so add the show's name.
          title: [title, town.shows.get(show)?.title].filter(Boolean).join(' · '),
        })),
    ),
    coaching: listed(
      notes
        .reverse()
        .map((note) => ({ id: note.id, own: note.account === account.id, state: note.appeal?.state ?? 'active' })),
    ),
  };
};

/** The writes with a preview, and the right that each needs. */
const plans = {
  verify_credits: ['financial', planCredits],
  close: ['financial', planClose],
  reopen: ['financial', planReopen],
  publish: ['admin', planPublish],
  withdraw: ['admin', planWithdraw],
} as const;

/** Makes a write, only once for each request id. Returns the id of the new record, if there is one. */
const written = async (call: Call, write: (sent: Sent) => unknown) => {
  const sent = await body(call);
  return call.json(await once(call.var.town, member(call), sent.requestId, () => ({ id: Object(write(sent)).id })));
};

const show = '/workspace/closeout/show/:id';
const closing = (call: Call) => workOn(call, 'financial');
const followup = (call: Call) => followupFor(call.var.town, member(call), call.req.param('id') ?? '');
const coaching = (call: Call) => {
  const account = member(call);
  const { town } = call.var;
  return [town, account, coachingFor(town, account, call.req.param('id') ?? '')] as const;
};

export const routes = new Hono<Env>()
  .get('/workspace/closeout', (call) => call.json(indexOf(call)))
  .get(show, (call) => call.json(reviewOf(workOn(call, 'manage'))))
  .post(show, async (call) => {
    closing(call);
    const { action, intent } = await body(call);
    if (action === 'review') return written(call, (sent) => reviewGroup(closing(call), sent));
    const kinds = Object.keys(plans) as (keyof typeof plans)[];
    const [right, plan] = plans[oneOf(kinds, intent, 'Choose what to record.')];
    if (action !== 'preview' && action !== intent) refuse(400, 'Confirm the action that was previewed.');
    const work = workOn(call, right);
    return call.json(
      await twoSteps(call, (sent: Sent) => {
        checkCloseout(work, sent);
        return plan(work, sent);
      }),
    );
  })
  .get(`${show}/recap`, (call) => call.json({ copy: recapDraft(closing(call)) } satisfies RecapDraft))
  .post(`${show}/recap`, (call) => written(call, (sent) => saveRecap(closing(call), sent)))
  .post(`${show}/followup/:item`, (call) =>
    written(call, (sent) => assignFollowup(closing(call), call.req.param('item'), sent)),
  )
  .post(`${show}/coaching/new`, (call) => written(call, (sent) => startCoaching(closing(call), sent)))
  .get('/workspace/closeout/followup/:id', (call) => call.json(followupView(...followup(call))))
  .post('/workspace/closeout/followup/:id', (call) => written(call, (sent) => recordOutcome(...followup(call), sent)))
  .get('/workspace/closeout/coaching/:id', (call) => call.json(coachingView(...coaching(call))))
  .post('/workspace/closeout/coaching/:id', async (call) => {
    const about = coaching(call);
    const { action } = await body(call);
    if (action === 'save') return written(call, (sent) => reviseCoaching(...about, sent));
    if (action === 'appeal') return written(call, (sent) => appealCoaching(...about, sent));
    oneOf(['preview', 'resolve'], action, 'Choose what to record.');
    return call.json(await twoSteps(call, (sent: Sent) => planVerdict(...about, sent)));
  });
