/** The paths of the technical packet. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { TechnicalShiftList } from '../../../site/records/technical-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { matches, pageFrom } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { confirmedShifts } from '../desk-facts.ts';
import { atPacket, packetView } from './packet-views.ts';
import { packetWrites, reviewUpdate } from './packet-writes.ts';
import { isTechnical } from './packets.ts';

/**
 * Completed shifts go to the history list and the rest to the current one: a row stays when "is
 * completed" equals "history was asked for". Each row is paired with `isBehind` just for sorting,
 * and the last `map` drops it again.
 */
const listOf = (call: Call): TechnicalShiftList => {
  const { town } = call.var;
  const q = call.req.query('q') ?? '';
  // Just the exact text `1` opens the history; `history=true` gives the current list.
  const history = call.req.query('history') === '1';
  const rows = confirmedShifts(town, member(call))
    .filter((shift) => isTechnical(shift) && (shift.status === 'completed') === history)
    .map(({ show, status, terms: { role, date, call, out, timeZone, endsAt } }) => {
      // A shift whose show is gone from `town.shows` still gets a row, under this title.
      const { title = 'Unavailable show', venue = '' } = town.shows.get(show) ?? {};
      const row = {
        title,
        venue,
        status,
        role,
        date,
        call,
        out,
        timeZone,
        cancelled: isOff(town, show),
        href: path`#/work/technical/show/${show}`,
      };
      // False sorts as 0 and true as 1, so cancelled or ended shifts sink below the others. The
      // sort is stable, so within each group the order from `confirmedShifts` holds.
      return { row, isBehind: row.cancelled || endsAt < town.clock.stamp() };
    })
    .filter(({ row }) => matches(q, row.title, row.venue, row.role))
    .sort((one, other) => Number(one.isBehind) - Number(other.isBehind))
    .map(({ row }) => row);
  // The history is turned round after the sort, so a, b, c becomes c, b, a. `reverse` works in
  // place, which is harmless here because `rows` is a fresh array.
  const { items, page, more } = pageFrom(call, history ? rows.reverse() : rows, 20);
  return { q, history, items, page, hasMore: more };
};

/**
 * `band` is undefined when the packet is reached by its show alone.
 */
const packetOf = (call: Call) => atPacket(call.var.town, member(call), call.req.param('id'), call.req.param('band'));

const packet = new Hono<Env>()
  .get('/', (call) => call.json(packetView(packetOf(call))))
  .get('/file/:file', async (call) => {
    const { documents, files } = packetView(packetOf(call));
    const id = call.req.param('file');
    // A file opens only through a packet that lists it at this moment, so a link kept from earlier
    // stops working once the file leaves the packet. The leading `/file/` makes the whole id
    // count: `c` does not match `/file/abc`.
    const isListed = [...documents, ...files].some(({ href }) => href.endsWith(path`/file/${id}`));
    return call.json(await privateFileAnswer(call.var.town, isListed ? id : ''));
  })
  .post('/:write/:update?', async (call) => {
    // The body is awaited first, so the packet is looked up after that wait and the checks below
    // see its present state.
    const sent = await body(call);
    const at = packetOf(call);
    const { write, update } = call.req.param();
    // `Object.hasOwn` keeps inherited names such as `toString` from passing as actions. A second
    // segment goes with `issue` alone: `/issue` adds an update, `/issue/abc` reviews the update
    // `abc`.
    if (!Object.hasOwn(packetWrites, write) || (update && write !== 'issue')) refuse(404, 'There is no such action.');
    if (!at.isOn) refuse(403, 'This show is cancelled, so its packet is read-only.');
    await once(at.town, at.account, sent.requestId, () =>
      update ? reviewUpdate(at, update, sent) : packetWrites[write]?.(at, sent),
    );
    return call.json({ ok: true });
  });

/**
 * One packet app serves both addresses: `show/x/artist/y/section` sets `band` to `y`, and
 * `show/x/section` leaves it out.
 */
export const routes = new Hono<Env>()
  .get('/workspace/technical', (call) => call.json(listOf(call)))
  .route('/workspace/technical/show/:id/artist/:band', packet)
  .route('/workspace/technical/show/:id', packet);
