/** The routes of the door station and of its offline companion. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { DoorOverview, DoorRoster, DoorShowList, DoorVerdict } from '../../../site/records/door-records.ts';
import { isCheckinOpen } from '../../book/participation/checkin-codes.ts';
import { capacitySource, currentReceipt } from '../../money/show-tools/door-drawer.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, refuse, text } from '../../server/http.ts';
import { arrivalAt, rosterOf } from './arrivals.ts';
import { canCorrect, doorOf, doorShows, openDoor, reasonOf } from './doors.ts';
import { recordEntry } from './entries.ts';

/**
 * Wraps the routes that work on an opened door. The show comes from the token in the body and not
 * from a show id that was sent, and doorOf refuses before the handler runs.
 */
const atDoor = (answer: (door: ShowAtWork, sent: Sent) => object) => async (call: Call) => {
  const account = member(call);
  const sent = await body(call);
  // The answer is passed on without being awaited, so a handler given to atDoor has to be
  // synchronous.
  return call.json(answer(doorOf(call.var.town, account, sent.contextToken), sent));
};

const overviewOf = (door: ShowAtWork): DoorOverview => {
  const { show, production } = door;
  // A capacity of 0 is sent as null, the same as one that was never set.
  return {
    room: show.venue,
    capacity: production.capacity || null,
    capacitySource,
    drawerHref: path`#/work/show-tools/door-drawer/${show.id}`,
    receipt: currentReceipt(door),
  };
};

/**
 * A closed door is answered with an expired verdict instead of an error, so the station can show
 * it like the result of any other lookup. The token may still be accepted at that time.
 */
const lookUp = (door: ShowAtWork, sent: Sent): DoorVerdict =>
  isCheckinOpen(door.town, door.show)
    ? arrivalAt(door, sent).verdict
    : { status: 'expired', message: `This door is no longer open: ${reasonOf(door.town, door.show).toLowerCase()}.` };

const roster = (door: ShowAtWork, sent: Sent): DoorRoster => {
  // Only the boolean true counts. A string "true" or a 1 is refused.
  if (sent.confirmed !== true) refuse(400, 'Confirm that this roster is for Door use only.');
  // Needed besides the token check, since a token outlives the door by doorCopyHours and would
  // otherwise still fetch the roster.
  if (!isCheckinOpen(door.town, door.show)) refuse(409, 'A roster is prepared only while the door is open.');
  return { preparedAt: door.town.clock.stamp(), entries: rosterOf(door) };
};

/**
 * Opening a door takes an event id and hands out the token. The four routes after it take that
 * token as contextToken, so a device has to open the door first.
 */
export const routes = new Hono<Env>()
  .get('/workspace/door', (call) => {
    const account = member(call);
    return call.json({
      shows: doorShows(call.var.town, account),
      canCorrect: canCorrect(account),
    } satisfies DoorShowList);
  })
  .post('/workspace/door/open', async (call) => {
    const account = member(call);
    const sent = await body(call);
    // Access to the show is settled before the confirmation is looked at, and the show the rest of
    // the request works with comes from here.
    const door = showAtWork(call.var.town, account, text(sent.eventId), 'door');
    if (sent.confirmed !== true) refuse(400, 'Confirm the date and venue of this show.');
    return call.json(openDoor(door));
  })
  .post(
    '/workspace/door/show-overview',
    atDoor((door) => ({ overview: overviewOf(door) })),
  )
  .post('/workspace/door/lookup', atDoor(lookUp))
  .post('/workspace/door/admit', atDoor(recordEntry))
  .post('/workspace/door/roster', atDoor(roster));
