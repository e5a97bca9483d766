/*
 * Answers the vendor pages below /workspace: a member's own bookings, one booking, the desk across
 * shows and the logistics of one show. Stored bookings are turned into what the asking member may
 * see by shownBooking, mostly by way of bookingsWhere. Each post reads its body first and then
 * runs the change inside once, under the request id that was sent. The rules for the changes
 * themselves lie in the functions called there, while the refusals here decide who may open the
 * desk and the logistics page.
 */
import { Hono } from 'hono';
import type { VendorDesk, VendorLogistics, VendorWork } from '../../../site/records/vendor-records.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { showAtWork, showsWith, workOn } from '../../production/productions.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { holds, showRights } from '../../server/rights.ts';
import { apply, changeBooking, isVendor, openShowsFor, workAround } from './applications.ts';
import { allBookings, keepsVendors, needsFrom, planOf, rowOf, shownBooking, vendorShow } from './bookings.ts';
import { changeLogistics } from './logistics.ts';

/**
 * The test runs on the plain row, so bookings that do not fit are never prepared for display. The
 * result is in order of show date, earliest first, which the vending page relies on.
 */
const bookingsWhere = (call: Call, fits: (row: ReturnType<typeof rowOf>) => boolean) =>
  allBookings(call.var.town)
    .filter((booking) => fits(rowOf(booking)))
    .map((booking) => shownBooking(call.var.town, member(call), booking))
    .sort((one, other) => one.show.date.localeCompare(other.show.date));

/**
 * The id may be that of the application or of the slot, so an address keeps working once an
 * application has led to a slot.
 */
const bookingOn = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const id = call.req.param('booking');
  const booking = allBookings(town).find(({ application, slot }) => application?.id === id || slot?.id === id);
  return booking
    ? { booking, work: workAround(town, account, booking) }
    : refuse(404, 'This vendor booking is no longer there.');
};

const deskOf = (call: Call): VendorDesk => {
  const { town } = call.var;
  const account = member(call);
  const asked = call.req.query('show');
  // A requested show gives a list of one, or none if this member does not keep its vendors.
  // Otherwise the list has undated and coming shows, plus one whose date has passed while it still
  // counts as its show day.
  const kept = asked
    ? [showAtWork(town, account, asked, 'view')].filter(keepsVendors).map(({ show }) => show)
    : showsWith(town, account).filter(
        (show) =>
          (!show.date || show.date >= town.clock.day() || isShowDay(town, show)) &&
          keepsVendors({ rights: showRights(town, account, show.id) }),
      );
  // An empty desk is fine for a vendor coordinator who asked for no particular show. Anybody else
  // without a show is refused.
  if (!kept.length && (asked || !holds(account, 'vendor_coordinator')))
    refuse(403, 'The Vendor Desk is for those who coordinate vendors.');
  const shows = kept.map((show) => ({ ...vendorShow(town, show), open: planOf(town, show.id).open }));
  // The picker needs just the shows, so the bookings are not gathered for it.
  const bookings = call.req.query('picker')
    ? []
    : bookingsWhere(call, ({ show }) => kept.some(({ id }) => id === show));
  return { shows, bookings, show: asked ? shows[0] : undefined };
};

const logisticsOf = (call: Call): VendorLogistics => {
  const work = workOn(call, 'view');
  const { town, account, show } = work;
  const edit = keepsVendors(work);
  // Coordinators get all bookings of the show, others their own. A member without either is
  // refused below, while a coordinator may see an empty page.
  const bookings = bookingsWhere(call, (row) => row.show === show.id && (edit || row.owner === account.id));
  if (!edit && !bookings.length)
    refuse(403, 'Vendor logistics are for this show’s vendors and those who coordinate them.');
  const { revision, open, note, rows, powered } = planOf(town, show.id);
  const known = [...town.vendorDirectory].map(([id, { name, note, needs }]) => ({
    id,
    name,
    note,
    category: needs.category,
  }));
  // Members and directory stay empty for those who cannot edit. The preset is undefined without a
  // venue, and false if the venue has none saved.
  return {
    show: vendorShow(town, show),
    edit,
    plan: { revision, open, note, rows, powered },
    vendors: bookings.filter(({ slot }) => slot),
    waiting: bookings.filter(({ state }) => state === 'submitted').length,
    preset: show.venueId ? town.vendorPresets.has(show.venueId) : undefined,
    members: edit ? crewPeople(town).filter(({ qualifies }) => qualifies.includes('vendor')) : [],
    directory: edit ? known : [],
  };
};

export const routes = new Hono<Env>()
  .basePath('/workspace')
  .get('/vending', (call) => {
    const { town } = call.var;
    const account = member(call);
    const bookings = bookingsWhere(call, ({ owner }) => owner === account.id);
    // Bookings are sorted by date, so this is the one for the latest show that came from an
    // application, or else the last of all. It fills in the next application form.
    const last = bookings.findLast(({ application }) => application) ?? bookings.at(-1);
    return call.json({
      bookings,
      isVendor: isVendor(town, account),
      usual: last ? { name: last.name, ...needsFrom({}, last.setup) } : {},
      openShows: openShowsFor(town, account).map((show) => ({
        ...vendorShow(town, show),
        note: planOf(town, show.id).note,
      })),
    } satisfies VendorWork);
  })
  .post('/vending/apply/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const account = member(call);
    return call.json(
      await once(town, account, sent.requestId, () => ({ id: apply(town, account, call.req.param('id'), sent).id })),
    );
  })
  .get('/vending/application/:booking', (call) => {
    const { booking, work } = bookingOn(call);
    return call.json({ ...shownBooking(work.town, work.account, booking), coordinates: keepsVendors(work) });
  })
  .get('/vending/application/:booking/photo', async (call) =>
    call.json(await privateFileAnswer(call.var.town, bookingOn(call).booking.application?.photo?.id ?? '')),
  )
  .post('/vending/application/:booking', async (call) => {
    const sent = await body(call);
    // Looked up after the body has arrived, so the change starts from the booking as it is then.
    const { booking, work } = bookingOn(call);
    await once(work.town, work.account, sent.requestId, () => changeBooking(work, booking, sent));
    return call.json({});
  })
  .get('/staff/vendors', (call) => call.json(deskOf(call)))
  .get('/staff/show/:id/vendor-logistics', (call) => call.json(logisticsOf(call)))
  .post('/staff/show/:id/vendor-logistics', async (call) => {
    const sent = await body(call);
    // Viewing is enough to get this far, because vendors act on their own slots here.
    // changeLogistics checks the right for each action.
    const work = workOn(call, 'view');
    return call.json(await once(work.town, work.account, sent.requestId, () => changeLogistics(work, sent)));
  });
