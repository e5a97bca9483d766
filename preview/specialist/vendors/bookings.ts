/** A vendor's slot is a partner offer. A slot that began as an application names it. */
import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  BoothMap,
  VendorBooking,
  VendorNeeds,
  VendorPlan,
  VendorShow,
} from '../../../site/records/vendor-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { isShowDay } from '../../operations/day/progress.ts';
import { type Acting, tellPeople } from '../../operations/desk-news.ts';
import { type Partner, partnerState } from '../../operations/partners.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import { type Attached, fieldsFrom, read, rowsOn, type Sent, type ShowRow } from '../../server/desk-records.ts';
import { refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';

/**
 * A vendor's request for a spot on one show. There is no state for success: an offer is recorded
 * as a slot that names the application, and the application stays `submitted`.
 */
export interface Application extends ShowRow {
  owner: string;
  /** The same as `owner`: rows with an `account` are deleted with it, and so is the photo. */
  account: string;
  name: string;
  products: string;
  needs: VendorNeeds;
  photo?: Attached | undefined;
  state: 'submitted' | 'not_selected' | 'withdrawn';
  /**
   * Blank until a coordinator turns the application down; the answer may be blank too.
   */
  reply: string;
}

/**
 * A function and not a constant, so each call makes its own empty maps.
 */
export const stores = () => ({
  vendorApplications: new Map<string, Application>(),
  vendorPlans: new Map<string, ShowRow & VendorPlan>(),
  /** Booth maps, by venue. */
  vendorPresets: new Map<string, BoothMap>(),
  /** By name in lower case. */
  vendorDirectory: new Map<string, { name: string; note: string; needs: VendorNeeds }>(),
});

/**
 * Viewing is needed in any case: the right to manage, or to coordinate vendors, does not count
 * without it.
 */
export const keepsVendors = ({ rights }: Pick<ShowAtWork, 'rights'>): boolean =>
  rights.view && (rights.manage || rights.vendor);

export const vendorShow = (
  town: Town,
  { id, title, date, venue = '', timeZone = sceneZone }: ShowRecord,
): VendorShow => ({
  id,
  title,
  date,
  venue,
  timeZone,
  cancelled: isOff(town, id),
});

/**
 * A show without a plan reads as closed to applications. This default is not stored, and its
 * arrays are new at each call.
 */
export const planOf = (town: Town, show: string): VendorPlan =>
  rowsOn(town.vendorPlans, show)[0] ?? { revision: 0, open: false, note: '', rows: [], powered: [] };

export const slotsOn = (town: Town, show: string): Partner[] =>
  rowsOn(town.partners, show).filter(({ type }) => type === 'vendor');

/**
 * Asks the state that `partnerState` works out, not the stored status, so an offer that has lapsed
 * no longer holds its slot.
 */
export const holdsSlot = (town: Town, slot: Partner): boolean =>
  ['offered', 'accepted', 'confirmed'].includes(partnerState(town, slot));

/**
 * Applies to tables and outlets separately. Nothing sent counts as 0, 20 passes and 21 is refused.
 */
const counted = (sent: unknown): number => {
  const count = read.count(sent) ?? 0;
  return count > 20 ? refuse(400, 'Ask for at most 20 tables and 20 outlets.') : count;
};

/**
 * The address is optional, so a blank line passes. Otherwise it needs exactly one @ with text on
 * both sides and no spaces: `a@b` passes, `a@b@c` does not.
 */
const address = (sent: unknown): string =>
  /^(?:[^\s@]+@[^\s@]+)?$/.test(read.line(sent)) ? read.line(sent) : refuse(400, 'Enter a real email address.');

export const needsFrom = (sent: Sent, before?: Partial<VendorNeeds>): VendorNeeds =>
  fieldsFrom(
    sent,
    {
      category: read.line,
      tables: counted,
      outlets: counted,
      dimensions: read.line,
      needs: read.text,
      contact: read.line,
      phone: read.line,
      email: address,
    },
    before,
  );

/** Leaves out the vendor's contact details and access needs. */
export const stallOnly = <Needs>(needs: Needs) => ({ ...needs, contact: '', phone: '', email: '', needs: '' });

/** When an account is deleted, its slots stay without their private details. */
export const forgetVendor = (town: Town, account: string): void => {
  // Slots without a setup have nothing to clear. The `owner` is left on the slot, and applications
  // are not touched here.
  for (const slot of town.partners.values())
    if (slot.owner === account && slot.setup) slot.setup = stallOnly(slot.setup);
};

/** An application, a slot, or both. */
export interface Booking {
  application?: Application | undefined;
  slot?: Partner | undefined;
}

/**
 * The slot wins when there are both. The cast hides that a booking with neither would give
 * undefined, so at least one has to be set.
 */
export const rowOf = ({ slot, application }: Booking) => (slot ?? application) as Partner | Application;

/**
 * Here the application wins, unlike in `rowOf`, so the link sent at the start still fits after the
 * application has become a slot. `shownBooking` picks its `id` in the same order.
 */
export const bookingHref = ({ application, slot }: Booking): string =>
  path`#/work/vending/application/${application?.id ?? slot?.id ?? ''}`;

export const bookingOfSlot = (town: Town, slot: Partner): Booking => ({
  slot,
  application: town.vendorApplications.get(slot.applicationId ?? ''),
});

/**
 * Lists each application once, either alone or inside its slot's booking. For example, three
 * applications of which one has a slot, plus one slot without an application, give four bookings:
 * two, then two with slots.
 */
export const allBookings = (town: Town): Booking[] => {
  const slots = [...town.partners.values()]
    .filter(({ type }) => type === 'vendor')
    .map((slot) => bookingOfSlot(town, slot));
  // Includes withdrawn and refused applications, not just open ones. Comparing objects works
  // because `bookingOfSlot` takes them from this same map.
  const waiting = [...town.vendorApplications.values()].filter(
    (one) => !slots.some(({ application }) => application === one),
  );
  // Bookings whose show is gone are dropped, which is what lets later code treat the show as
  // found.
  return [...waiting.map((application) => ({ application })), ...slots].filter((one) =>
    town.shows.has(rowOf(one).show),
  );
};

/**
 * Builds what a viewer sees of a booking. The viewer changes only `own`; who may look is checked
 * elsewhere, as in `workAround`.
 */
export const shownBooking = (town: Town, viewer: Account, booking: Booking): VendorBooking => {
  const { application, slot } = booking;
  const { owner, show: showId } = rowOf(booking);
  const show = town.shows.get(showId) as ShowRecord;
  // A slot that is no longer held shows no spot, even if its record still has one. Before there is
  // a slot, the needs from the application stand in for the setup.
  const setup =
    slot && !holdsSlot(town, slot) ? { ...slot.setup, spot: '' } : (slot?.setup ?? application?.needs ?? {});
  return {
    id: application?.id ?? slot?.id ?? '',
    slot: slot?.id,
    show: vendorShow(town, show),
    own: owner === viewer.id,
    name: slot?.title ?? application?.name ?? '',
    ownerName: owner && personName(town, owner),
    // The sum never equals the application's own revision, so a form drawn before there was a slot is refused.
    revision: (slot?.revision ?? 0) + (application?.revision ?? 0),
    state: slot ? partnerState(town, slot) : (application?.state ?? 'submitted'),
    application: application && {
      products: application.products,
      reply: application.reply,
      photo: application.photo?.name ?? '',
    },
    versions: slot?.versions ?? [],
    expires: slot?.expires ?? '',
    setup,
    setupShared: Boolean(slot?.setupShared || slot?.setup?.confirmed),
    arrivedAt: slot?.arrivedAt,
    canLogArrival: isShowDay(town, show) && !isOff(town, show.id),
  };
};

/** Notifies the show's producers and everybody who coordinates its vendors. */
export const tellKeepers = (acting: Acting, news: string): void => {
  const { town, show } = acting;
  // A permission or a position only makes somebody a candidate. `keepsVendors` then checks their
  // rights on this very show, so a coordinator without rights here hears nothing.
  const coordinators = [...town.accounts.values()].filter(
    (account) =>
      (account.permissions.some(({ capability }) => capability === 'vendor_coordinator') ||
        town.productions.get(show.id)?.positions.vendors?.includes(account.id)) &&
      keepsVendors({ rights: showRights(town, account, show.id) }),
  );
  tellPeople(
    acting,
    [...producersOf(town, show.id), ...coordinators.map(({ id }) => id)],
    news,
    path`#/work/staff/vendors/${show.id}`,
  );
};
