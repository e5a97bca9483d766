/** Integration Health: for full administrators alone. */
import { Hono } from 'hono';
import type { ImportPlan, IntegrationHealthView, SyncStatus } from '../../../site/records/integration-records.ts';
import { body, type Call, type Env, refuse, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import { audit } from '../../staff/audit.ts';
import { conflictsOf, identityConflictsOf, proposalsOf, resolveConflict, reviewTicketShow } from './decisions.ts';
import { authority } from './fields.ts';
import { integrationHealthOf, syncStatusOf } from './health.ts';
import { applyPlan, receiptOf } from './plans.ts';
import { checkOpen, requestRun } from './runs.ts';
import { providerKeys, providerNames, sourceOf } from './sources.ts';

/**
 * One `page` number cuts the proposals, the issues and the conflicts at the same offset, while
 * each list reports its own total.
 */
const pageLength = 25;

const viewOf = (call: Call): IntegrationHealthView => {
  const { town } = call.var;
  const query = call.req.query();
  // A missing or unknown provider falls back to `ticket`.
  const provider = providerKeys.find((key) => key === query.provider) ?? 'ticket';
  // Pages count from zero: `2` starts at item 50, `2.7` is cut to 2, and a negative number or a
  // word becomes 0.
  const first = Math.max(0, Math.trunc(Number(query.page)) || 0) * pageLength;
  const cut = <Item>(all: Item[]) => all.slice(first, first + pageLength);
  const isTicket = provider === 'ticket';
  // Proposals exist for `ticket` alone. When one is asked for by id, it is found whatever the
  // page, and `proposalTotal` still counts them all.
  const proposalId = isTicket && query.proposal;
  const proposals = isTicket ? proposalsOf(town) : [];
  const conflicts = conflictsOf(town, provider);
  const identities = isTicket ? identityConflictsOf(town) : [];
  const { issues } = sourceOf(town, provider);
  return {
    provider,
    authority,
    rows: integrationHealthOf(town),
    proposals: proposalId ? proposals.filter(({ id }) => id === proposalId) : cut(proposals),
    proposalTotal: proposals.length,
    ...(proposalId && { proposalId }),
    identityConflicts: identities.filter(({ id }) => !query.identity || id === query.identity),
    issues: cut(issues),
    issueTotal: issues.length,
    conflicts: cut(conflicts),
    conflictTotal: conflicts.length,
  };
};

/**
 * Both plan routes look a plan up here, so an unknown id ends in the same 404. The callers rely on
 * `refuse` not returning.
 */
const planOf = (call: Call, id: unknown) =>
  call.var.town.importPlans.get(String(id)) ?? refuse(404, 'This import preview is no longer available.');

/**
 * Makes a handler from a decision function, whose result becomes the message. The fields are
 * evaluated in order, so the rights are checked before the body is read.
 */
const deciding = (decide: typeof resolveConflict) => async (call: Call) =>
  call.json({ message: decide({ account: administrator(call), town: call.var.town, sent: await body(call) }) });

export const routes = new Hono<Env>()
  .get('/admin/integration-health', (call) => {
    administrator(call);
    return call.json(viewOf(call));
  })
  .get('/admin/sync-status', (call) => {
    administrator(call);
    return call.json(syncStatusOf(call.var.town) satisfies SyncStatus);
  })
  .get('/admin/import-plan', (call) => {
    administrator(call);
    return call.json(planOf(call, call.req.query('id')).shown satisfies ImportPlan);
  })
  .post('/admin/import-plan', async (call) => {
    const actor = administrator(call);
    const { town } = call.var;
    const sent = await body(call);
    const plan = planOf(call, sent.id);
    const reason = text(sent.reason, 2000) || refuse(400, 'Enter a reason for applying this import.');
    if (sent.confirm !== true) refuse(400, 'Confirm that you reviewed the changes.');
    // A repeated request gets an answer here instead of applying the plan twice. This comes before
    // `checkOpen`, so the answer is the same when the source has been paused since.
    if (plan.shown.state !== 'preview') return call.json({ message: 'This preview was already applied.' });
    // The source may have been paused after the preview was prepared; then nothing is applied.
    checkOpen(sourceOf(town, plan.provider));
    applyPlan(town, plan);
    const name = providerNames[plan.provider];
    const object = { id: plan.shown.id, name, href: `#/integrations/${plan.provider}` };
    audit(town, { actor, action: 'integration.import', did: `applied an import from ${name}`, object, reason });
    return call.json({ message: receiptOf(plan) });
  })
  .post('/admin/ticket-show-review', deciding(reviewTicketShow))
  .post('/admin/source-conflict', deciding(resolveConflict));

// Adds one route for each source: `sync-shows` for `ticket`, and `sync-notion`, `sync-instagram`
// and `sync-descriptions` under their own keys.
for (const key of providerKeys)
  routes.post(`/admin/sync-${key === 'ticket' ? 'shows' : key}`, (call) => {
    administrator(call);
    return call.json(requestRun(call.var.town, key));
  });
