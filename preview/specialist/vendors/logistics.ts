/** Everything that can be done on a show's vendor logistics page. */
import type { VendorSetup } from '../../../site/records/show-day-records.ts';
import type { BoothMap } from '../../../site/records/vendor-records.ts';
import { logVendorArrival } from '../../operations/day/day-routes.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { type Partner, savePartner } from '../../operations/partners.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { changeRow, fieldsFrom, onlyRow, read, type Sent, saveRow } from '../../server/desk-records.ts';
import { checkRevision, digest, refuse } from '../../server/http.ts';
import {
  bookingHref,
  bookingOfSlot,
  holdsSlot,
  keepsVendors,
  needsFrom,
  planOf,
  shownBooking,
  slotsOn,
  stallOnly,
  tellKeepers,
} from './bookings.ts';

/**
 * Reduces a setup to one digest of what is printed on the card, so that two setups can be compared
 * at a glance. Missing fields count as empty. Category, contact and phone are left out, so a new
 * phone number does not undo an acknowledgement, and neither does the confirmed flag itself.
 */
const cardOf = (setup: Partial<VendorSetup> = {}): string =>
  digest(
    [setup.spot, setup.call, setup.leave, setup.instructions, setup.tables, setup.outlets, setup.dimensions].map(
      (said) => said || '',
    ),
  );

/** A changed setup card has to be shared and acknowledged again. */
const changeSetup = (slot: Partner, changes: Partial<VendorSetup>): void => {
  const setup = { ...slot.setup, ...changes };
  // With an equal digest the setup is saved and the sharing state stays as it was. Otherwise both
  // flags fall, so moving the arrival from 18:00 to 17:00 means that the card is shared and
  // acknowledged once more. Card changes to an existing slot have to pass through here to keep
  // that rule.
  changeRow(
    slot,
    cardOf(setup) === cardOf(slot.setup) ? { setup } : { setup: { ...setup, confirmed: false }, setupShared: false },
  );
};

const needsConfirmed = ({ status }: Partner): void => {
  if (status !== 'confirmed') refuse(400, 'Confirm this vendor first.');
};

const offer = (work: ShowAtWork, sent: Sent): Partner => {
  const { town, account, show } = work;
  // Directory entries are keyed by the lower-case name, such as “night kettle tea”. An unknown key
  // is no error as long as a name was typed.
  const known = town.vendorDirectory.get(read.line(sent.known));
  const title =
    read.line(sent.name) || known?.name || refuse(400, 'Enter the vendor’s name, or choose one from the directory.');
  // Names are compared without regard to case, and only against slots that are still held, so a
  // vendor whose slot has ended can be offered a new one.
  if (slotsOn(town, show.id).some((slot) => holdsSlot(town, slot) && slot.title.toLowerCase() === title.toLowerCase()))
    refuse(400, `${title} has a slot on this show already.`);
  const terms = {
    type: 'vendor' as const,
    title,
    ...fieldsFrom(sent, { brief: read.text, expires: read.day, owner: read.line }),
  };
  if (terms.owner && !terms.brief) refuse(400, 'Write the terms of the agreement.');
  if (!terms.owner && terms.expires)
    refuse(400, 'Nobody is asked without an account. Choose theirs, or leave “Answer by” empty.');
  checkStillOn(town, show.id);
  // Vendors without an account cannot answer here: they have agreed elsewhere.
  const slot = terms.owner
    ? savePartner(work, undefined, { ...terms, status: 'offered' })
    : saveRow(town.partners, show.id, undefined, {
        ...terms,
        status: 'accepted',
        by: account.id,
        pay: {},
        questions: [],
        band: '',
        due: '',
        expires: '',
        answer: '',
        delivery: '',
        arrival: '',
        technical: '',
        stagePlot: '',
        version: 1,
        versions: [{ brief: terms.brief, at: town.clock.stamp() }],
      });
  // Contact details are carried over only if the slot has no account and keeps the directory's own
  // name. Otherwise the entry may describe somebody else, so just the stall needs are taken.
  if (known)
    slot.setup =
      terms.owner || title.toLowerCase() !== known.name.toLowerCase() ? stallOnly(known.needs) : { ...known.needs };
  return slot;
};

type SlotAction = (work: ShowAtWork, slot: Partner, sent: Sent) => unknown;

const onSlot: Record<string, SlotAction> = {
  confirm(work, slot) {
    checkStillOn(work.town, work.show.id);
    savePartner(work, slot, { status: 'confirmed' });
  },
  cancel(work, slot) {
    if (slot.arrivedAt) refuse(400, 'This vendor has arrived. Undo the arrival first.');
    // Clearing the spot frees the booth for others. For a vendor that had one, this also changes
    // the card and so withdraws its sharing.
    changeSetup(savePartner(work, slot, { status: 'cancelled' }), { spot: '' });
  },
  requirements(work, slot, sent) {
    changeSetup(slot, needsFrom(sent, slot.setup));
    // Coordinators hear of it when the vendor made the change, not when one of them typed it in.
    if (slot.owner === work.account.id) tellKeepers(work, `${slot.title} changed their setup requirements`);
  },
  assign: (_, slot, sent) =>
    changeSetup(slot, fieldsFrom(sent, { call: read.time, leave: read.time, instructions: read.text }, slot.setup)),
  place({ town, show }, slot, sent) {
    const spot = read.line(sent.spot);
    const { rows, powered } = planOf(town, show.id);
    // Sending the present booth again is not a move, so it skips the map and power checks. An
    // empty spot skips them too and takes the vendor off their booth.
    const isNew = spot && spot !== slot.setup?.spot;
    // On a show without a map any text is accepted, such as “By the bar”. With a map the name must
    // match a booth exactly.
    if (isNew && rows.length && !rows.flat().includes(spot)) refuse(400, 'Choose a booth on the map.');
    // With an empty spot this can find another vendor who has no booth yet, which is why the
    // refusal below also asks for a spot.
    const holder = slotsOn(town, show.id).find(
      (other) => other !== slot && holdsSlot(town, other) && other.setup?.spot?.toLowerCase() === spot.toLowerCase(),
    );
    if (spot && holder) refuse(400, `${holder.title} has that booth. Move them first.`);
    // Power matters only if the vendor asked for outlets and the map marks at least one powered
    // booth. With A1, A2 and B1 powered, a vendor with two outlets is refused B3.
    if (isNew && slot.setup?.outlets && powered.length && !powered.includes(spot))
      refuse(400, `${slot.title} needs power, and ${spot} has none.`);
    changeSetup(slot, { spot });
  },
  share(work, slot) {
    checkStillOn(work.town, work.show.id);
    needsConfirmed(slot);
    if (!slot.setup?.spot || !slot.setup.call) refuse(400, 'Give this vendor a booth and an arrival time first.');
    changeRow(slot, { setupShared: true });
    tellPeople(
      work,
      [slot.owner],
      `the setup card for ${slot.title} is ready`,
      bookingHref(bookingOfSlot(work.town, slot)),
    );
  },
  acknowledge(work, slot) {
    needsConfirmed(slot);
    // A slot without an account has nobody to answer for it, so a coordinator may acknowledge the
    // card there.
    if (slot.owner && slot.owner !== work.account.id) refuse(403, 'This vendor acknowledges their own setup card.');
    if (!slot.setupShared) refuse(400, 'This setup card has not been shared yet.');
    // The confirmed flag is not part of the digest, so setting it leaves the card shared.
    changeSetup(slot, { confirmed: true });
  },
  // Both values come from the slot itself and not from the request, whose revision belongs to the
  // booking as shown.
  arrival: (work, { id, revision }) => logVendorArrival(work, { id, revision }),
  'undo-arrival': (_, slot) => changeRow(slot, { arrivedAt: undefined }),
  // The lower-case title is the key, so saving a vendor again replaces their earlier entry.
  directory: ({ town }, { title, setup, owner }, sent) =>
    town.vendorDirectory.set(title.toLowerCase(), {
      name: title,
      note: read.text(sent.note),
      // Members gave their contact details to this show only, so the directory does not get them.
      needs: owner ? stallOnly(needsFrom({}, setup)) : needsFrom({}, setup),
    }),
};

/**
 * What a vendor may do to their own slot without coordinating the show. An action that is not
 * listed here is for coordinators.
 */
const ownActions = ['requirements', 'acknowledge', 'arrival'];

/**
 * Every vendor page changes slots through this function, so that the people concerned are always notified. The caller
 * has checked the revision.
 */
export const actOnSlot = (work: ShowAtWork, slot: Partner, sent: Sent): void => {
  const action = String(sent.action);
  if (!Object.hasOwn(onSlot, action)) refuse(400, 'Choose what to do with this vendor.');
  if (!keepsVendors(work) && !(slot.owner === work.account.id && ownActions.includes(action)))
    refuse(403, 'This is for those who coordinate this show’s vendors.');
  // Saving to the directory leaves the slot untouched, so it still works after the slot has ended.
  if (!holdsSlot(work.town, slot) && action !== 'directory')
    refuse(400, 'This vendor no longer has a slot on this show.');
  onSlot[action]?.(work, slot, sent);
};

const names = (line: unknown): string[] =>
  String(line ?? '')
    // Cells that were pasted from a spreadsheet have tabs between them.
    .split(/[,\t]/)
    .map(read.line);

/**
 * Tabs become commas before trimming, because a leading tab would be trimmed away and shift the
 * first row by one place. A first row of tab, A1, tab, A2 thus gives an empty place, A1 and A2.
 * Rows without a single name are dropped.
 */
const mapFrom = (sent: Sent): BoothMap => {
  // The text is trimmed, but the first cell may be empty.
  const rows = read
    .text(String(sent.rows ?? '').replaceAll('\t', ','))
    .split('\n')
    .map(names)
    .filter((row) => row.some(Boolean));
  const booths = rows.flat().filter(Boolean);
  const powered = names(sent.powered).filter(Boolean);
  if (rows.length > 12 || rows.some((row) => row.length > 12)) refuse(400, 'A map has at most 12 rows of 12 places.');
  // A name is a repeat if its first match lies before it: in “A1, a1” the second stands at 1 and
  // is found at 0.
  const twice = booths.find((name, at) => booths.findIndex((other) => other.toLowerCase() === name.toLowerCase()) < at);
  if (twice) refuse(400, `${twice} is on the map twice.`);
  const unknown = powered.find((name) => !booths.includes(name));
  return unknown ? refuse(400, `${unknown} has power, but is not on the map.`) : { rows, powered };
};

/** Refuses a map without a booth that a vendor already has. */
const saveMap = ({ town, show }: ShowAtWork, sent: Sent, changes: BoothMap): void => {
  const before = onlyRow(town.vendorPlans, show.id, sent);
  const held = planOf(town, show.id);
  // Only booths on the present map count. A vendor placed by free text before there was a map does
  // not block the first one.
  const lost = slotsOn(town, show.id).find(
    (slot) =>
      holdsSlot(town, slot) &&
      slot.setup?.spot &&
      held.rows.flat().includes(slot.setup.spot) &&
      !changes.rows.flat().includes(slot.setup.spot),
  );
  if (lost) refuse(400, `${lost.title} has the booth ${lost.setup?.spot}. Move them first.`);
  // The present application settings come first, so a preset, which has only rows and powered
  // booths, keeps them, while a layout replaces them.
  saveRow(town.vendorPlans, show.id, before, { open: held.open, note: held.note, ...changes });
};

const venueOf = ({ show }: ShowAtWork): string => show.venueId || refuse(400, 'This show has no venue yet.');

const onShow: Record<string, (work: ShowAtWork, sent: Sent) => unknown> = {
  layout(work, sent) {
    const applications = { open: sent.applications === 'open', note: read.text(sent.note) };
    saveMap(work, sent, { ...mapFrom(sent), ...applications });
  },
  'apply-preset': (work, sent) =>
    saveMap(
      work,
      sent,
      structuredClone(work.town.vendorPresets.get(venueOf(work)) ?? refuse(400, 'This venue has no preset.')),
    ),
  'save-preset'(work, sent) {
    const { rows = [], powered = [] } = onlyRow(work.town.vendorPlans, work.show.id, sent) ?? {};
    if (!rows.length) refuse(400, 'Save a booth map first.');
    // The copy keeps the venue's preset and this show's map from sharing their arrays.
    work.town.vendorPresets.set(venueOf(work), structuredClone({ rows, powered }));
  },
};

/**
 * Offers and map actions need a coordinator and are handled here. The rest concern one slot: it is
 * found among this show's slots, its revision is checked, and actOnSlot then decides who may do
 * what.
 */
export const changeLogistics = (work: ShowAtWork, sent: Sent): { id?: string } => {
  const { town, account, show } = work;
  const action = String(sent.action);
  if (action === 'offer' || Object.hasOwn(onShow, action)) {
    if (!keepsVendors(work)) refuse(403, 'This is for those who coordinate this show’s vendors.');
    if (action === 'offer') return { id: offer(work, sent).id };
    onShow[action]?.(work, sent);
    return {};
  }
  const slot =
    slotsOn(town, show.id).find(({ id }) => id === sent.id) ?? refuse(404, 'This vendor is no longer on this show.');
  // The page was given the booking's revision as shown to this member, so that is the one to
  // compare with.
  checkRevision(
    sent.revision,
    shownBooking(town, account, bookingOfSlot(town, slot)).revision,
    'This vendor changed since you opened the page.',
  );
  actOnSlot(work, slot, sent);
  return { id: slot.id };
};
