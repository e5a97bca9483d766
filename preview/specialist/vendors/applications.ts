/** From a member's application to the agreement that they accept. */
import type { Account } from '../../account/people.ts';
import { qualifiesOf } from '../../crew/crew-members.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { answerPartnerOffer, savePartner } from '../../operations/partners.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { noteActivity, productionOf, type ShowAtWork } from '../../production/productions.ts';
import { changeRow, fieldsFrom, fileFrom, read, type Sent, saveRow } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import { keepPrivateFile } from '../../server/private-files.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isListed } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import {
  type Application,
  allBookings,
  type Booking,
  bookingHref,
  holdsSlot,
  keepsVendors,
  needsFrom,
  planOf,
  rowOf,
  shownBooking,
  slotsOn,
  tellKeepers,
} from './bookings.ts';
import { actOnSlot } from './logistics.ts';

export const isVendor = (town: Town, account: Account): boolean => qualifiesOf(town, account).includes('vendor');

/** The shows that a member can apply to: again only after withdrawing, or after an offer lapsed. */
export const openShowsFor = (town: Town, { id }: Account): ShowRecord[] => {
  // Once there is a slot, the slot alone decides. An application keeps the state `submitted` after
  // an offer, so looking at that state would block a vendor whose offer lapsed. Without a slot,
  // `not_selected` still counts as taken; only `withdrawn` frees the show.
  const taken = allBookings(town)
    .filter(
      (one) =>
        rowOf(one).owner === id && (one.slot ? holdsSlot(town, one.slot) : one.application?.state !== 'withdrawn'),
    )
    .map((one) => rowOf(one).show);
  // A show without a stored plan is not considered. Dates are compared as text, and a show of
  // today still counts.
  return [...town.vendorPlans.values()]
    .flatMap(({ show }) => town.shows.get(show) ?? [])
    .filter((show) => planOf(town, show.id).open && isListed(show) && !isOff(town, show.id))
    .filter((show) => show.date >= town.clock.day() && !taken.includes(show.id))
    .sort((one, other) => one.date.localeCompare(other.date));
};

/**
 * The text fields, the needs and the file are all read before the photo is kept and the keepers
 * are told. A refused form therefore leaves no photo and no news behind.
 */
export const apply = (town: Town, account: Account, id: string, sent: Sent): Application => {
  if (!isVendor(town, account)) refuse(403, 'Add Vendor to your page before applying.');
  // The same list that the member is shown decides here, so a show that closed in the meantime is
  // refused.
  const show =
    openShowsFor(town, account).find((one) => one.id === id) ?? refuse(400, 'U can’t apply for this show right now.');
  const said = fieldsFrom(sent, {
    name: read.needed(read.line, 'Enter the name of your stall.'),
    products: read.needed(read.text, 'Say what you would sell.'),
  });
  const needs = needsFrom(sent);
  const file = fileFrom(sent);
  const photo = file && { id: keepPrivateFile(town, { ...file, account: account.id }), name: file.name };
  tellKeepers({ town, account, show }, `${said.name} applied for a vendor spot`);
  return saveRow(town.vendorApplications, id, undefined, {
    ...said,
    needs,
    photo,
    owner: account.id,
    account: account.id,
    state: 'submitted',
    reply: '',
  });
};

/** The show of a booking. Refuses all but its vendor and those who coordinate vendors. */
export const workAround = (town: Town, account: Account, booking: Booking): ShowAtWork => {
  // `work` is built before the check because `keepsVendors` needs its rights. The cast holds for
  // bookings from `allBookings`, which leaves out those whose show is gone.
  const { show, owner } = rowOf(booking);
  const work = {
    town,
    account,
    show: town.shows.get(show) as ShowRecord,
    production: productionOf(town, show),
    rights: showRights(town, account, show),
  };
  return owner === account.id || keepsVendors(work) ? work : refuse(403, 'This vendor booking is not yours.');
};

type Action = (work: ShowAtWork, booking: Booking, sent: Sent) => unknown;

/**
 * Both tests are needed: an offer makes a slot but leaves the application at `submitted`.
 */
const waiting = ({ application, slot }: Booking): Application =>
  !slot && application?.state === 'submitted'
    ? application
    : refuse(400, 'This application no longer waits for an answer.');

const answer =
  (status: 'accepted' | 'declined'): Action =>
  (work, { slot }) => {
    // The stored status can still say `offered` when the offer has lapsed, so the state from
    // `holdsSlot` is asked as well.
    if (slot?.status !== 'offered' || !holdsSlot(work.town, slot))
      return refuse(400, 'No agreement waits for your answer.');
    // Only accepting needs the show to be on; an offer for a cancelled show can still be declined.
    if (status === 'accepted') checkStillOn(work.town, work.show.id);
    changeRow(slot, answerPartnerOffer(work.town, slot, status));
    noteActivity(work.town, work.show.id, work.account.id, `${slot.title} ${status} the vendor agreement`);
    return tellKeepers(work, `${slot.title} ${status} the vendor agreement`);
  };

const byVendor: Record<string, Action> = {
  accept: answer('accepted'),
  decline: answer('declined'),
  withdraw(work, booking) {
    const { slot } = booking;
    if (slot && (!holdsSlot(work.town, slot) || slot.arrivedAt))
      refuse(400, 'This booking can no longer be withdrawn.');
    // A withdrawn slot is stored as declined, and its spot and confirmation are cleared. The rest
    // of the setup stays. Without a slot, the application itself is withdrawn, if it still waits.
    if (slot)
      changeRow(slot, { status: 'declined', setup: { ...slot.setup, spot: '', confirmed: false }, setupShared: false });
    else changeRow(waiting(booking), { state: 'withdrawn' });
    tellKeepers(work, `${slot?.title ?? booking.application?.name} withdrew`);
  },
};

const byCoordinator: Record<string, Action> = {
  offer(work, booking, sent) {
    const terms = fieldsFrom(sent, {
      brief: read.needed(read.text, 'Write the terms of the agreement.'),
      expires: read.day,
    });
    const { slot } = booking;
    // The expiry counts only while the offer is open. With the brief unchanged, a later date is a
    // new offer for an `offered` slot but is refused for an accepted one. A slot that is no longer
    // held may be offered again on the same terms.
    if (
      slot &&
      holdsSlot(work.town, slot) &&
      terms.brief === slot.brief &&
      (slot.status !== 'offered' || terms.expires === slot.expires)
    )
      refuse(400, 'These are already the terms.');
    if (slot?.arrivedAt) refuse(400, 'This vendor has arrived, so the agreement stays as it is.');
    // Reviving an old slot must not give one stall two places: it is refused if the same owner
    // holds another slot with the same title on this show.
    if (
      slot &&
      !holdsSlot(work.town, slot) &&
      slotsOn(work.town, slot.show).some(
        (other) => other.owner === slot.owner && other.title === slot.title && holdsSlot(work.town, other),
      )
    )
      refuse(400, `${slot.title} has a slot on this show already.`);
    // New terms put the slot back to `offered`, so a vendor who had accepted has to answer again.
    if (slot) return savePartner(work, slot, { ...terms, status: 'offered' });
    const { id, owner, name, needs } = waiting(booking);
    const made = savePartner(work, undefined, { ...terms, type: 'vendor', title: name, owner, status: 'offered' });
    // `applicationId` is how `bookingOfSlot` finds the application again. The needs are copied, so
    // replacing a field of the slot's setup leaves the application as it was sent.
    return Object.assign(made, { applicationId: id, setup: { ...needs } });
  },
  refuse(work, booking, sent) {
    const { owner } = changeRow(waiting(booking), { state: 'not_selected', reply: read.text(sent.reply) });
    tellPeople(work, [owner], 'your vendor application has an answer', bookingHref(booking));
  },
};

/**
 * The revision is checked before anything else, against the number from `shownBooking`, which adds
 * up slot and application. A form drawn before either of them changed is refused.
 */
export const changeBooking = (work: ShowAtWork, booking: Booking, sent: Sent): void => {
  const { town, account } = work;
  const action = String(sent.action);
  const { revision, own } = shownBooking(town, account, booking);
  checkRevision(sent.revision, revision, 'This booking changed since you opened it.');
  // The name picks the table, and the table picks the right: `accept` asks for the owner, so a
  // coordinator who is not the vendor gets the 403 below. Names outside `byVendor` fall to the
  // coordinator's table.
  const [allowed, actions] = Object.hasOwn(byVendor, action) ? [own, byVendor] : [keepsVendors(work), byCoordinator];
  // A name in neither table is taken as work on the slot, which needs a slot to exist.
  if (!Object.hasOwn(actions, action))
    actOnSlot(work, booking.slot ?? refuse(400, 'This vendor has no slot yet.'), sent);
  else if (allowed) actions[action]?.(work, booking, sent);
  else refuse(403, 'That answer is not yours to give.');
};
