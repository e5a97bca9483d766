/** The staffing manager: a batch of offers goes out whole or not at all. */
import { Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { nightInZone } from '../../../site/kit/time/scene-clock.ts';
import type { StaffingView } from '../../../site/records/shift-records.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { showAtWork } from '../../production/productions.ts';
import { body, type Env, member, once, refuse, text } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { staffReliability } from '../reliability.ts';
import { draftShift, offerKey, sendShift } from './offers.ts';
import type { Shift } from './shifts.ts';
import { shiftRoles, wantedFrom } from './terms.ts';
import { callTimesOf, showsToStaff, staffedShow } from './views.ts';

const mostRows = 250;

/**
 * Turns one row of the form into a draft without sending it. Each check stops at the first
 * refusal, so a row reports one problem at a time.
 */
const draftRow = (town: Town, by: string, show: string, row: Record<string, unknown>): Shift => {
  const { role, date, call, out, payoutBasis, expectedPayout, briefing, terms } = row;
  // Fields are picked by name, so anything else in the row, apart from `owner`, is ignored.
  const wanted = wantedFrom({ role, date, call, out, payoutBasis, expectedPayout, briefing, terms });
  const account = text(row.owner) || refuse(400, 'Choose a crew member.');
  if (!wanted.compensation) refuse(400, 'Choose a pay type. Enter 0 for unpaid.');
  if (!wanted.briefing) refuse(400, 'Say where to report.');
  // Dates are compared as text. A missing date becomes an empty string, which sorts before any day
  // and is refused as well.
  if ((wanted.date ?? '') < nightInZone(town.clock.now())) refuse(400, 'Choose a date from today on.');
  return draftShift(town, by, { show, account, terms: wanted });
};

/** Every refusal names its offer by number. */
const draftBatch = (town: Town, by: string, show: string, rows: unknown[]): Shift[] => {
  // Maps each offer's key to its number in the batch. Numbers start at 1, so that the first offer
  // is not mistaken for a missing entry when its duplicate is looked up.
  const numbers = new Map<string, number>();
  return rows.map((row, index) => {
    try {
      // `Object` turns null into an empty object, so a malformed row gets an ordinary refusal with
      // its number instead of a TypeError.
      const shift = draftRow(town, by, show, Object(row));
      const double = numbers.get(offerKey(shift));
      if (double) refuse(400, `This is the same as offer ${double}.`);
      numbers.set(offerKey(shift), index + 1);
      return shift;
    } catch (failure) {
      if (!(failure instanceof HTTPException)) throw failure;
      // The hint depends on the wording of the refusal: if the phrase changes where it is raised,
      // the hint disappears.
      const way = failure.message.includes('occurs twice') ? ' “Offer a shift” has that choice.' : '';
      // A third row without pay reads “Offer 3: Choose a pay type. Enter 0 for unpaid. Nothing was
      // sent now.” The original status is kept.
      const message = `Offer ${index + 1}: ${failure.message}${way} Nothing was sent now.`;
      throw new HTTPException(failure.status, { message });
    }
  });
};

export const routes = new Hono<Env>()
  .get('/workspace/staff/staffing', (call) => {
    const { town } = call.var;
    const account = member(call);
    // Either role also opens the staffing page for somebody who has no show to staff.
    const canSeeReliability = holds(account, 'staffing_manager') || holds(account, 'operations_lead');
    if (call.req.query('view') === 'reliability')
      return canSeeReliability
        ? call.json({ people: staffReliability(town) })
        : refuse(403, 'Staff reliability is private to staffing managers and operations leads.');
    const asked = call.req.query('show');
    const scope = asked ? showAtWork(town, account, asked, 'assignShifts') : undefined;
    const scoped = scope?.show.id ?? '';
    // Tonight's show can still be staffed after midnight.
    const day = nightInZone(town.clock.now());
    // Shows before the current night drop out, except the one that was asked for by id.
    const shows = showsToStaff(town, account, scoped).filter(({ id, date }) => date >= day || id === scoped);
    if (!shows.length && !canSeeReliability) refuse(403, 'Show staffing access is required.');
    return call.json({
      shows: shows.map((show) => {
        const { timeZone, ...staffed } = staffedShow(town, show);
        return { ...staffed, callTimes: callTimesOf(town, show), ...(show.published && { publicEventId: show.id }) };
      }),
      people: crewPeople(town),
      roles: Object.keys(shiftRoles),
      scoped,
      day,
      canSeeReliability,
    } satisfies StaffingView);
  })
  .post('/workspace/staff/staffing', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { eventId, rows, operationId } = await body(call);
    const { show } = showAtWork(town, account, text(eventId) || refuse(400, 'Choose a show.'), 'assignShifts');
    if (!Array.isArray(rows) || !rows.length || rows.length > mostRows)
      return refuse(400, `Send 1 to ${mostRows} offers in one batch.`);
    // `draftBatch` must finish all rows before the first `sendShift`. If row 40 is refused, its
    // exception ends the work while rows 1 to 39 are still unsent. Drafting and sending row by row
    // would break that.
    const send = () => ({
      sent: draftBatch(town, account.id, show.id, rows).map((shift) => sendShift(town, shift)).length,
    });
    // The work is handed over as a function, so that `once` can decide by `operationId` whether to
    // run it.
    return call.json(await once(town, account, operationId, send));
  });
