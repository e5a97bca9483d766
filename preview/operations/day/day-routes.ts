/** The routes of the control room. */
import { Hono } from 'hono';
import type { ShowAtWork } from '../../production/productions.ts';
import { doneAt } from '../../server/clock.ts';
import { changeRow, checkRow, namedRow, type Sent } from '../../server/desk-records.ts';
import { body, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import { makeMove } from '../../staffing/shifts/moves.ts';
import { checkShift, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { saveNotice } from './day-notices.ts';
import { dayOn, dayView, runsDay, timingView, vendorsOf } from './day-view.ts';
import { admitGuest, admitMember } from './door.ts';
import { isShowDay, logProgress } from './progress.ts';

const notToday = 'Arrivals are recorded on the day of the show.';

/** An arrival may be sent late, and twice. The first one counts, with the time at which it was recorded. */
const logArrival = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show } = work;
  // The id is looked up among the shifts of this show only, so an id that is not one of them ends
  // in a 404 before any right is checked.
  const shift =
    shiftsOn(town, show.id).find(({ id }) => id === sent.id) ?? refuse(404, 'This shift is no longer on this show.');
  if (shift.account !== account.id && !runsDay(work)) refuse(403, 'Only the show’s lead logs the arrivals of others.');
  // This return stands before the checks of day, time and revision. A repeat of a recorded arrival
  // is thus answered as a success and changes nothing, even when the shift has a newer revision by
  // then.
  if (shift.arrivedAt) return;
  if (sent.day !== show.date) refuse(409, 'The show has moved to another date since this arrival was recorded.');
  // The check of the show day uses this time and not the moment of the request, and the move is
  // recorded under it.
  const at = doneAt(town.clock, sent.at);
  if (!isShowDay(town, show, at)) refuse(409, notToday);
  checkShift(shift, sent.shiftRevision);
  makeMove(town, account.id, shift, 'arrive', {}, at);
};

/**
 * The vendor is found through `vendorsOf`, so members can log arrivals only for vendors in their
 * own day view. Unlike a shift's arrival, this one takes the server's clock and ignores any time
 * that was sent.
 */
export const logVendorArrival = (work: ShowAtWork, sent: Sent): void => {
  const seen = vendorsOf(work).find(({ id }) => id === sent.id);
  const vendor = work.town.partners.get(seen?.id ?? '') ?? refuse(404, 'This vendor is no longer on this show.');
  if (vendor.arrivedAt) return;
  if (!seen?.canLog) refuse(409, notToday);
  checkRow(vendor, sent);
  if (vendor.status !== 'confirmed') refuse(409, 'Confirm this vendor first.');
  changeRow(vendor, { arrivedAt: work.town.clock.stamp() });
};

/**
 * Each handler takes its show from `dayOn`, which refuses members without a part in the day. The
 * posting ones then ask for a narrower right, here or in the function they call.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/agency/show/:id')
  .get('/day', (call) => call.json(dayView(dayOn(call))))
  .get('/day-timing', (call) => call.json(timingView(dayOn(call))))
  .post('/day-progress', async (call) => {
    const sent = await body(call);
    const work = dayOn(call);
    if (oneOf(['arrival', 'schedule'], sent.type, 'Choose what to record.') === 'arrival') logArrival(work, sent);
    else if (runsDay(work)) logProgress(work, sent);
    else refuse(403, 'Only the show’s lead starts and finishes activities.');
    return call.json({ ok: true });
  })
  .post('/day_note', async (call) => {
    const sent = await body(call);
    const work = dayOn(call);
    const { town, account, show, rights } = work;
    if (!rights.manage) refuse(403, 'Only the people who produce this show post updates.');
    // The lookup and the save both sit inside the callback, so a repeat with the same
    // `operationId` neither writes the update again nor tells its audience twice.
    const save = () => ({ id: saveNotice(work, namedRow(town.dayNotices, show.id, sent), sent).id });
    return call.json(await once(town, account, sent.operationId, save));
  })
  .post('/vendor-arrival', async (call) => {
    const sent = await body(call);
    logVendorArrival(dayOn(call), sent);
    return call.json({ ok: true });
  })
  .post('/door', async (call) => {
    const sent = await body(call);
    const work = dayOn(call);
    if (!work.rights.door) refuse(403, 'You have no door access for this show.');
    if (oneOf(['guest', 'member'], sent.type, 'Choose a guest or a member.') === 'member')
      return call.json(await admitMember(work, sent));
    const guest = text(sent.guest);
    // A repeat gets the first answer again, and not the message that this guest is already in.
    const press = sent.at && `${work.show.id} ${guest} ${sent.at}`;
    // The key joins show, guest and time. The same guest sent with a later time is therefore a new
    // press, which reaches `admitGuest` and can be answered with "already in".
    return call.json(await once(work.town, work.account, press, () => admitGuest(work, guest, sent.at)));
  });
