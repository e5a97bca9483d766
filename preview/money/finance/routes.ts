/** The paths of Pay & finance. */

import { Hono } from 'hono';
import type { ReceiptFile } from '../../../site/records/finance-records.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { showAtWork } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse, text } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { isDeleted } from '../../server/rights.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { audit } from '../../staff/audit.ts';
import { reasonFrom } from '../closeouts.ts';
import { type PayLine, reconcileSales } from '../pay-lines.ts';
import { auditLine } from './audit-line.ts';
import { plannedExport } from './export.ts';
import { plannedLineAction } from './line-actions.ts';
import { saveLine } from './line-terms.ts';
import { financeRights } from './rights.ts';
import { plannedSettlement } from './settlements.ts';
import { indexView, lineView, settlementView, showView } from './views.ts';

/** The member and the show. Checks no rights on the show yet, as payees may have none. */
const actingOn = (call: Call, id = call.req.param('id') ?? ''): Acting => {
  const { town } = call.var;
  const account = member(call);
  const show = town.shows.get(id);
  if (!show || isDeleted(town, id)) return refuse(404, 'This show is no longer available.');
  // Follows a merged show to the one that took it in, over several merges if need be, and checks
  // each on the way. Callers have to use the id of the returned show, not the one in the path.
  return show.mergedInto ? actingOn(call, show.mergedInto) : { town, account, show };
};

/**
 * Reading is the least that staff need. Writes check more on their own: `saveLine` asks for
 * `edit`, and the revenue route for `admin`.
 */
const staffOn = (call: Call): Acting => {
  const acting = actingOn(call);
  return financeRights(acting.town, acting.account, acting.show.id).read
    ? acting
    : refuse(403, 'Only the show’s lead, its finance readers and administrators see its finances.');
};

/** A line of the show, for its payee, finance staff and the reviewers of its hours. For others it does not exist. */
const lineFor = (call: Call, { town, account, show }: Acting): PayLine => {
  const line = town.payLines.get(call.req.param('line') ?? '');
  const { read, hours } = financeRights(town, account, show.id);
  // The rights were worked out for the show in the path, so a line of another show must not pass
  // on them. Reviewers of hours reach only lines that are paid by the hour.
  return line?.show === show.id &&
    (read || line.terms.payeeId === account.id || (hours && line.terms.basis === 'hourly'))
    ? line
    : refuse(404, 'This finance line is not available to your account.');
};

const show = '/workspace/finance/show/:id';

/**
 * Most writes go through `twoSteps`, which is given a function that makes the plan. Saving a line
 * and the revenue write directly, inside `once`.
 */
export const routes = new Hono<Env>()
  .get('/workspace/finance', (call) =>
    call.json(indexView(call.var.town, member(call), text(call.req.query('q'), 200), call.req.query('page'))),
  )
  .get(show, (call) => call.json(showView(staffOn(call))))
  .get(`${show}/settlement`, (call) => call.json(settlementView(staffOn(call))))
  .get(`${show}/line/:line`, (call) => {
    // Not `staffOn`, because payees without finance rights may open their own line. `lineFor`
    // decides that.
    const acting = actingOn(call);
    return call.json(lineView(acting, lineFor(call, acting)));
  })
  .get(`${show}/receipt/:line/:receipt`, async (call) => {
    // Here `staffOn` comes first, so a payee who can see the line still needs the right to read
    // finances for its receipts.
    const { receipt, receiptHistory } = lineFor(call, staffOn(call));
    // The id is looked up among the current and former receipts of this line, so a path cannot
    // name a file that belongs elsewhere.
    const { id } = [receipt, ...receiptHistory].find((one) => one?.id === call.req.param('receipt')) ?? {};
    return call.json((await privateFileAnswer(call.var.town, id)) satisfies ReceiptFile);
  })
  .post(`${show}/revenue`, async (call) => {
    const sent = await body(call);
    const acting = staffOn(call);
    const work = showAtWork(acting.town, acting.account, acting.show.id, 'admin');
    await once(work.town, work.account, sent.requestId, () => {
      reconcileSales(work, { ...sent, policy: sent.policy ?? '', reason: reasonFrom(sent) });
    });
    return call.json({});
  })
  .post(`${show}/line/:line`, async (call) => {
    const sent = await body(call);
    // Saving is for finance staff. The other actions may come from a payee submitting hours, so
    // `lineFor` and the plan check those.
    const acting = sent.action === 'save' ? staffOn(call) : actingOn(call);
    if (sent.action !== 'save') {
      const line = lineFor(call, acting);
      return call.json(await twoSteps(call, (signed: Sent) => plannedLineAction(acting, line, signed)));
    }
    // The audit entry follows the save in the same callback. A refused save therefore leaves no
    // entry, and the id of the line is what `once` gets back.
    const id = await once(acting.town, acting.account, sent.requestId, () => {
      // The word `new` in the path creates a line. Anything else has to be an existing line that
      // `lineFor` allows.
      const line = saveLine(acting, call.req.param('line') === 'new' ? undefined : lineFor(call, acting), sent);
      const saved = auditLine(acting.show, 'save', `saved the line for ${line.terms.payee}`, reasonFrom(sent));
      audit(acting.town, { ...saved, actor: acting.account });
      return line.id;
    });
    return call.json({ id });
  })
  .post(`${show}/settlement`, async (call) => {
    const acting = staffOn(call);
    return call.json(await twoSteps(call, (sent: Sent) => plannedSettlement(acting, sent)));
  })
  .post(`${show}/export`, async (call) => {
    const acting = staffOn(call);
    return call.json(await twoSteps(call, (sent: Sent) => plannedExport(acting, sent)));
  });
