/** The older, tabbed console of the Admin Desk. It keeps no records of its own. */
import { Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type {
  BulkAction,
  BulkResults,
  CheckinPreview,
  VerifiedAttendance,
} from '../../../site/records/console-records.ts';
import type { AdminOverview } from '../../../site/records/staff-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { codeAtDoor, codeShown, isCheckinOpen } from '../../book/participation/checkin-codes.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, keyOf, member, once, oneOf, ownedBy, refuse, text } from '../../server/http.ts';
import { staff } from '../../server/rights.ts';
import { reasonOf } from '../../specialist/door/doors.ts';
import { recordEntry } from '../../specialist/door/entries.ts';
import { deskStaff, frameOf } from '../admin-overview.ts';
import { memberInScope } from '../members/standing.ts';
import { changes } from './changes.ts';
import { consoleLists } from './lists.ts';

/**
 * Builds the handler for a single change. The table of changes gives both the right it needs and
 * the function that makes it, and the right is checked before the body is read.
 */
const alone = (action: BulkAction) => async (call: Call) => {
  const { town } = call.var;
  const [needs, change] = changes[action];
  const actor = staff(call, needs);
  const sent = await body(call);
  await once(town, actor, sent.requestId, () => change({ town, actor }, sent));
  return call.json({});
};

/**
 * Finds the show for door work and insists that its check-in is open. In expressions like this one
 * refuse ends the request by throwing, so the code after it can count on a non-empty id.
 */
const doorFor = (call: Call, sent: Sent): ShowAtWork => {
  const door = showAtWork(call.var.town, member(call), text(sent.eventId) || refuse(400, 'Choose a show.'), 'door');
  if (isCheckinOpen(door.town, door.show)) return door;
  return refuse(409, `This door is not open: ${reasonOf(door.town, door.show).toLowerCase()}.`);
};

/** The holder of a member code, for the preview at the door. Does not use the code up. */
const holderOf = ({ town, show }: ShowAtWork, sent: Sent): CheckinPreview => {
  const shown = text(sent.memberCode, 80) || refuse(400, 'Scan the QR or enter the seven-digit backup.');
  const seen = codeShown(town, shown);
  // A code already used for this very show is accepted as it was seen, so a second scan can report
  // that the member is checked in. An unknown code, or one used elsewhere, goes through codeAtDoor
  // instead.
  const { account } = seen?.used?.show === show.id ? seen : codeAtDoor(town, shown, show.id);
  const holder: Account = town.accounts.get(account) ?? refuse(404, 'This member is not available.');
  return { member: cardOf(town, holder), alreadyCheckedIn: town.attendance.has(keyOf(account, show.id)) };
};

/**
 * Runs holderOf for its refusals alone and ignores the preview it returns, so that a check-in
 * meets the same conditions as the preview.
 */
const checkIn = (door: ShowAtWork, sent: Sent): void => {
  holderOf(door, sent);
  // A single confirmation by the staff stands for both the identity and the admission. The
  // operationId is new on each call, so it cannot link two attempts; the requestId given to once
  // is what a repeat has in common.
  const { status, message } = recordEntry(door, {
    kind: 'code',
    value: sent.memberCode,
    operationId: crypto.randomUUID(),
    admission: sent.admission,
    evidence: sent.evidence,
    verifiedIdentity: sent.confirmed,
    confirmedAdmission: sent.confirmed,
    moneyCollected: false,
  });
  // A member who was admitted before counts as a success. Other outcomes become a 409 with the
  // message of the entry.
  if (status !== 'admitted' && status !== 'already_admitted') refuse(409, message);
};

export const routes = new Hono<Env>()
  .get('/admin', (call) => {
    const { town } = call.var;
    const account = deskStaff(call);
    return call.json({ ...frameOf(town, account), ...consoleLists(town, account) } satisfies AdminOverview);
  })
  .post('/admin/account-review', alone('account-review'))
  .post('/admin/profile-review', alone('profile-review'))
  .post('/admin/band-review', alone('band-review'))
  .post('/admin/shared-page-review', alone('shared-page-review'))
  .post('/admin/venue-access-revoke', alone('venue-access-revoke'))
  .post('/admin/bulk', async (call) => {
    deskStaff(call);
    const { action, items } = await body(call);
    // The action has to be known before its right can be looked up, so the specific right is
    // checked only after the body is read. The call to deskStaff above covers the time before
    // that.
    const [needs, change] = changes[oneOf(Object.keys(changes) as BulkAction[], action, 'There is no such change.')];
    const working = { town: call.var.town, actor: staff(call, needs) };
    if (!Array.isArray(items) || !items.length || items.length > 5) return refuse(400, 'Send 1 to 5 changes at once.');
    // Items are changed one after another and answered in the same order. If the second of three
    // is refused, the first stays changed and the third is still tried. The change must be
    // synchronous, as a rejected promise would escape this try.
    const results = items.map((item) => {
      try {
        change(working, { ...item });
        return { ok: true };
      } catch (failure) {
        // Only refusals become results of an item. Other errors fail the whole request, although
        // earlier items may already be changed.
        if (!(failure instanceof HTTPException)) throw failure;
        return { ok: false, error: failure.message };
      }
    });
    return call.json({ results } satisfies BulkResults);
  })
  .get('/admin/attendance', (call) => {
    const { town } = call.var;
    const { id } = memberInScope(town, staff(call, 'attendance_review'), call.req.query('userId'));
    return call.json({ eventIds: ownedBy(town.attendance, id).map(({ show }) => show) } satisfies VerifiedAttendance);
  })
  .post('/admin/checkin-preview', async (call) => {
    deskStaff(call);
    const sent = await body(call);
    return call.json(holderOf(doorFor(call, sent), sent));
  })
  .post('/admin/checkin', async (call) => {
    const account = deskStaff(call);
    const sent = await body(call);
    // The door is looked up inside the callback, so its checks belong to the work handed to once,
    // while the staff check runs before it.
    await once(call.var.town, account, sent.requestId, () => checkIn(doorFor(call, sent), sent));
    return call.json({});
  });
