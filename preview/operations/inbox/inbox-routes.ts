/** The routes of the offers inbox. */
import { Hono } from 'hono';
import type { InboxItem, OffersInboxView } from '../../../site/records/offers-inbox-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { body, type Call, type Env, member, oneOf, refuse, text } from '../../server/http.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { availabilityOf, blockDate } from '../../staffing/open-work/availability.ts';
import { leadsOf, type Shift, tellOfShift } from '../../staffing/shifts/shifts.ts';
import { swapsFor } from '../../staffing/shifts/swaps.ts';
import { changeNoticesFor } from '../changes/changes.ts';
import { deskHref } from '../desk-news.ts';
import { inboxItems, openRolesFor } from './inbox-items.ts';
import { reconfirm } from './reconfirmation.ts';
import { respond } from './responses.ts';

/** The item of a call's `:id`. Other members' items do not exist for the caller. */
const ownItem = (call: Call): InboxItem =>
  inboxItems(call.var.town, member(call)).find(({ id }) => id === call.req.param('id')) ??
  refuse(404, 'This assignment is not available to your account.');

/**
 * The routes take the account from the call, never from the body or the path. The item routes look
 * an id up among the caller's own items before anything is written, and the writes answer with
 * little more than an id.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/agency')
  .get('/inbox', (call) => {
    const { town } = call.var;
    const account = member(call);
    // Of the blocked dates only the date itself is sent, wrapped in the same `data` shape as other
    // records.
    return call.json({
      items: inboxItems(town, account),
      changes: changeNoticesFor(town, account.id),
      unavailable: availabilityOf(town, account.id).legacy.map(({ date }) => ({ data: { date } })),
      swaps: swapsFor(town, account),
      openRoles: openRolesFor(town, account.id),
    } satisfies OffersInboxView);
  })
  .get('/assignment/:id', (call) =>
    call.json({
      changes: [],
      unavailable: [],
      swaps: [],
      openRoles: [],
      items: [ownItem(call)],
    } satisfies OffersInboxView),
  )
  .post('/response/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const item = ownItem(call);
    // The cast holds because `inboxItems` leaves out rows without a show, so `eventId` names one
    // that exists.
    respond({ town, account: member(call), show: town.shows.get(item.eventId) as ShowRecord }, item, sent);
    return call.json({ id: item.id });
  })
  .post('/shift-reconfirm/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    // Another member's shift ends here with 404. An item of the caller's own that is not a shift
    // passes, and is refused with 400 below.
    const { id } = ownItem(call);
    oneOf(['confirm'], sent.action, 'Choose an answer.');
    reconfirm(town, town.shifts.get(id) ?? refuse(400, 'Only a shift has a call time.'), sent);
    return call.json({ id });
  })
  .post('/open-role/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const { id: account } = member(call);
    const wants = oneOf(['request', 'withdraw'], sent.action, 'Choose an answer.') === 'request';
    // Works the open roles out again at the time of the post, so a role that was filled, closed or
    // has ended since the page was loaded gives 409. This holds for withdrawing too. `interested`
    // is the state before this change.
    const { id, interested } =
      openRolesFor(town, account).find(({ id }) => id === call.req.param('id')) ??
      refuse(409, 'This role is no longer open to you.');
    // The id was just read from a shift in this store, so the lookup finds it.
    const shift = town.shifts.get(id) as Shift;
    // The revision stays: a member's interest must not make an offer that the lead is writing out of date.
    shift.interested = [...(shift.interested ?? []).filter((other) => other !== account), ...(wants ? [account] : [])];
    // The leads hear of it only when the interest is new. A repeated request leaves one entry in
    // the list and sends no second message, and a withdrawal sends none.
    if (wants && !interested)
      tellOfShift(town, shift, leadsOf(town, shift), account, `${personName(town, account)} is interested`, {
        href: deskHref(shift.show, 'crew'),
      });
    return call.json({ id });
  })
  .post('/availability', async (call) => {
    const sent = await body(call);
    // Only an explicit `true` counts as available. A missing or different value blocks the date.
    blockDate(call.var.town, member(call).id, text(sent.date), sent.available !== true);
    return call.json({ ok: true });
  });
