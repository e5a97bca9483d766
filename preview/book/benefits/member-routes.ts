/** Reserving a benefit, and everything that its holder or the staff then do with the reservation. */

import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type {
  BenefitCode,
  BenefitWish,
  MemberBenefits,
  ReservationAction,
} from '../../../site/records/benefit-records.ts';
import type { Wallet } from '../../../site/records/sticker-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import type { Sent } from '../../server/desk-records.ts';
import {
  body,
  type Call,
  checkRevision,
  type Env,
  member,
  once,
  oneOf,
  ownedBy,
  refuse,
  text,
} from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { admit } from '../participation/admit.ts';
import { qrPicture } from '../qr-picture.ts';
import { offerOf, offersFor } from './offers.ts';
import { hold, moveReservation, openStates, type Reservation, redeem } from './reservations.ts';
import { handlesReservation, isBenefitsStaff, reservationView } from './views.ts';

/**
 * Every check comes before `hold`, so a refused wish takes no place. The offer is worked out for
 * this account, because what is available and how much remains depend on who asks.
 */
export const reserve = (town: Town, account: string, sent: Sent<BenefitWish>): Reservation => {
  const stored = town.benefits.get(text(sent.rewardId));
  if (!stored?.definition.published) return refuse(404, 'This benefit is no longer offered.');
  const offer = offerOf(town, account, stored);
  const show = text(sent.eventId);
  const guests = Number(sent.guests ?? 0);
  if (!offer.available) refuse(409, offer.reason);
  // If the benefit has shows, one of them must be chosen, and it must not be cancelled. If it has
  // none, naming a show is refused as well, because nothing in the empty list matches.
  if ((show || offer.events.length) && !offer.events.some(({ id, cancelled }) => id === show && !cancelled))
    refuse(400, 'Choose an eligible show.');
  // Text that is no number becomes NaN, which is neither 0 nor 1, so it is refused here like 2 or
  // -1.
  if (guests !== 0 && !(guests === 1 && offer.details.plusOne))
    refuse(400, 'This benefit does not include that guest.');
  // A guest takes a place of their own: with 1 remaining and 1 guest, 1 is less than 2.
  if (offer.remaining < 1 + guests) refuse(409, 'Only one is left: it cannot include a guest.');
  return hold(town, { account, reward: stored.id, show, guests });
};

interface ReservationRequest {
  town: Town;
  held: Reservation;
  actor: Account;
  sent: Sent<ReservationAction>;
}

/**
 * An empty reason stops the action. The actions call this before they move the reservation, so
 * nothing has changed by then.
 */
const reasonOf = ({ sent }: ReservationRequest): string => text(sent.reason, 1000) || refuse(400, 'Enter the reason.');
const changed = (): never => refuse(409, 'That can no longer be done with this reservation. Reload it.');

/** Each action returns its name for the audit history, or '' when the holder did it. */
const actions = {
  // The handler below lets anyone who may see the reservation get this far, so the check for the
  // holder has to be here.
  confirm({ town, held, actor }: ReservationRequest) {
    if (held.account !== actor.id) refuse(403, 'Only the holder can confirm a reservation.');
    if (held.access) refuse(409, 'Ambassador access is confirmed on its own page.');
    if (held.state !== 'reserved') changed();
    const stored = town.benefits.get(held.reward);
    // Eligibility is worked out again, because it may have been lost since the hold was made.
    if (stored && !offerOf(town, actor.id, stored).eligible)
      refuse(409, 'Your accepted evidence no longer meets the requirements.');
    // The name and the need for approval come from what the holder accepted, not from the
    // definition as it stands now. An edit by staff in between does not change this reservation.
    const { name, benefit } = held.accepted;
    const told = benefit.approval ? 'Waiting for staff approval.' : 'Confirmed by the holder.';
    const to = benefit.approval ? 'pending_approval' : 'confirmed';
    moveReservation(town, held, to, { by: actor.id, reason: 'Confirmed by the holder.', told });
    if (!benefit.approval) return '';
    // The work goes to the present owner of the benefit, and to the one in the accepted terms if
    // none is set now.
    const owner = stored?.definition.benefit.fulfillmentOwnerId || benefit.fulfillmentOwnerId;
    const text = `A reservation of ${name} waits for approval.`;
    const href = path`#/work/benefits/reservation/${held.id}`;
    tell(town, { account: owner, actor: actor.id, kind: 'work', text, href });
    return '';
  },
  // Open to the holder and to staff who handle the benefit. The name it returns differs, so only a
  // cancellation by someone else reaches the audit history. Both must give a reason, which the
  // holder is also told.
  cancel(request: ReservationRequest) {
    const { town, held, actor } = request;
    if (!openStates.includes(held.state)) changed();
    const reason = reasonOf(request);
    moveReservation(town, held, 'cancelled', { by: actor.id, reason, told: reason });
    return held.account === actor.id ? '' : 'cancelled';
  },
  approve(request: ReservationRequest) {
    const { town, held, actor } = request;
    if (held.state !== 'pending_approval') changed();
    // Staff can hold benefits too, so handling a benefit is not enough to approve it: the holder
    // must be someone else. `redeem` keeps the same rule.
    if (held.account === actor.id) refuse(403, 'Another staff member must approve your own benefit.');
    const told = 'Approved by staff.';
    moveReservation(town, held, 'confirmed', { by: actor.id, reason: reasonOf(request), told });
    return 'approved';
  },
  redeem(request: ReservationRequest) {
    const { town, held, actor, sent } = request;
    if (sent.verified !== true) refuse(400, 'Verify the holder and actual handoff / admission first.');
    if (held.account === actor.id) refuse(403, 'Another staff member must verify your own benefit.');
    const guests = Number(sent.guests ?? 0);
    // Read before the two ways part, so that neither starts without a reason. An admission uses
    // the same text as its evidence.
    const reason = reasonOf(request);
    const by = actor.id;
    // An admission or voucher for a show goes through `admit`, which takes the show and the guest
    // count along with the reservation. Anything else is handed over directly. The `redeem` called
    // there is the imported function, not this method, because a method's name is not in scope
    // inside it.
    if (held.show && ['admission', 'voucher'].includes(held.accepted.type))
      admit(town, {
        show: held.show,
        reservation: { id: held.id, guests },
        admission: 'voucher',
        evidence: reason,
        by,
      });
    else redeem(town, held, { guests, reason, by });
    return 'redeemed';
  },
  // Stricter than the other staff actions: handling the benefit is not enough. It works from any
  // state but 'returned', so a confirmed reservation that was cancelled can still give its place
  // back.
  return(request: ReservationRequest) {
    const { town, held, actor, sent } = request;
    if (!isAdministrator(actor)) refuse(403, 'This is for full administrators.');
    if (held.state === 'returned') changed();
    if (sent.returnToStock !== true) refuse(400, 'Verify that the capacity or stock can actually be returned.');
    const told = 'Staff returned this to the allocation.';
    moveReservation(town, held, 'returned', { by: actor.id, reason: reasonOf(request), told });
    return 'returned';
  },
};

/** Carries out one of these actions. The caller has checked that the actor may see the reservation. */
export const actOnReservation = (
  town: Town,
  actor: Account,
  held: Reservation,
  sent: Sent<ReservationAction>,
): void => {
  // The choices are the keys of `actions`, so a new method there can be asked for without a second
  // list to maintain.
  const action = oneOf(Object.keys(actions) as (keyof typeof actions)[], sent.action, 'Choose what to do.');
  // These two are left out because a holder may do them without being staff. Their methods decide
  // the rest.
  if (!['confirm', 'cancel'].includes(action) && !handlesReservation(town, actor, held))
    refuse(403, 'This is for staff who handle this benefit.');
  // Checked before the action runs, so that nobody acts on a state that they have not seen.
  checkRevision(sent.revision, held.revision, 'This reservation changed. Reload it before you continue.');
  const did = actions[action]({ town, held, actor, sent });
  // What a holder does to their own reservation is not audited. A refused action does not get here
  // either, so the history has only what was done.
  if (!did) return;
  const holder = town.accounts.get(held.account);
  const { name } = held.accepted;
  audit(town, {
    actor,
    action: `benefit.${action}`,
    did: `${did} a reservation of ${name}${holder ? ` for ${cardOf(town, holder).display_name}` : ''}`,
    object: { id: held.id, name, href: path`#/work/benefits/reservation/${held.id}` },
    reason: text(sent.reason),
  });
};

/** The reservation of a call. For callers who may not see it, it does not exist. */
const reservationAt = (call: Call, as: 'holder' | 'staff' | 'either'): Reservation => {
  // As 'holder' only the account's own reservations count, as 'staff' only those it handles, and
  // as 'either' both. A missing reservation and a hidden one get the same 404, so the answer does
  // not tell which it was.
  const { town } = call.var;
  const account = member(call);
  if (as === 'staff' && !isBenefitsStaff(town, account)) refuse(403, 'This is for staff who handle benefits.');
  const held = town.reservations.get(call.req.param('id')?.toLowerCase() ?? '');
  const isSeen =
    held &&
    ((as !== 'staff' && held.account === account.id) || (as !== 'holder' && handlesReservation(town, account, held)));
  return isSeen ? held : refuse(404, 'This reservation was not found, or is not yours to see.');
};

export const routes = new Hono<Env>()
  .get('/wallet', (call) => {
    const { town } = call.var;
    const { id } = member(call);
    return call.json({
      rewards: offersFor(town, id).map(({ available }) => ({ eligible: available })),
      // The wallet shows every unused reservation as reserved.
      history: ownedBy(town.reservations, id).map(({ state }) => ({
        state: openStates.includes(state) ? 'reserved' : state,
      })),
    } satisfies Wallet);
  })
  .get('/benefits', (call) => {
    const { town } = call.var;
    const account = member(call);
    // 1 for open and 0 for closed, so the sort puts open ones first. Sorting is stable, so within
    // each group the reversed order stays.
    const isOpen = ({ state }: Reservation) => Number(openStates.includes(state));
    return call.json({
      canManage: isBenefitsStaff(town, account),
      offers: offersFor(town, account.id),
      history: ownedBy(town.reservations, account.id)
        .reverse()
        .sort((one, other) => isOpen(other) - isOpen(one))
        .map((held) => reservationView(town, held, false)),
      accessPath: '#/access',
    } satisfies MemberBenefits);
  })
  .post('/benefits/reserve', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<BenefitWish>(call);
    // A repeated request id gives back the reservation made the first time, so a second press does
    // not take another place.
    const held = await once(town, account, sent.requestId, () => reserve(town, account.id, sent));
    return call.json(reservationView(town, held, false));
  })
  .get('/benefits/reservations/:id', (call) => {
    // Any text counts, even '0'; only a missing or empty `staff` asks as the holder.
    const staff = Boolean(call.req.query('staff'));
    return call.json(reservationView(call.var.town, reservationAt(call, staff ? 'staff' : 'holder'), staff));
  })
  .post('/benefits/reservations/:id', async (call) => {
    const { town } = call.var;
    const account = member(call);
    // `held` is looked up before the action and shown after it. The reply is right only because
    // actions change this same object instead of storing a new one.
    const held = reservationAt(call, 'either');
    const sent = await body<ReservationAction>(call);
    await once(town, account, sent.operationId, () => actOnReservation(town, account, held, sent));
    return call.json(reservationView(town, held, handlesReservation(town, account, held)));
  })
  .get('/benefits/reservations/:id/code', (call) => {
    // Looked up as the holder, so staff who handle the reservation cannot fetch its code here. The
    // picture carries the id and not the state, which may change after it was drawn.
    const held = reservationAt(call, 'holder');
    if (held.state !== 'confirmed') refuse(409, 'Only a confirmed reservation has a code.');
    const message = 'Show this to staff. They look up its current state before you use it.';
    return call.json({ image: qrPicture(`kx:benefit:${held.id}`), message } satisfies BenefitCode);
  });
