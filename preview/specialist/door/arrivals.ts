/** Finds out who is at the door, with one finder for each kind of lookup. A lookup admits nobody. */
import { guestlistLabel } from '../../../site/crew/shared/workspace-guest.ts';
import { sought } from '../../../site/kit/words.ts';
import type { DoorLookupKind, DoorVerdict, RosterEntry } from '../../../site/records/door-records.ts';
import { isHere, withUsername } from '../../account/people.ts';
import { type Reservation, ranOut } from '../../book/benefits/reservations.ts';
import { codeShown, isCheckinOpen, type StoredCode } from '../../book/participation/checkin-codes.ts';
import { type Evidence, entryTonight, isInTonight } from '../../book/participation/ledger.ts';
import { personOf } from '../../crew/crew-members.ts';
import { guestEntryOf, guestsAtDoor, isUndone } from '../../operations/day/door.ts';
import type { Acting } from '../../operations/desk-news.ts';
import type { Sent } from '../../server/desk-records.ts';
import { digest, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { doorPrice } from './doors.ts';

/** Codes that were valid when they were looked up, by lookup id. Their entry may be sent long after they expired. */
export const stores = () => ({ verifiedCodes: new Map<string, StoredCode>() });

/** The verdict and, for a valid arrival, the records that its entry will use. */
export interface Arrival {
  /**
   * The other fields name the records behind the arrival, and a verdict that turns somebody away
   * comes without them.
   */
  verdict: DoorVerdict;
  code?: StoredCode;
  /**
   * Missing when the member holds nothing usable for this show; their admission is then for the
   * worker to settle.
   */
  reservation?: Reservation | undefined;
  guest?: string;
  /**
   * The seat exactly as the ticket report stored it, not the shorter id that a choice shows.
   */
  seat?: string;
}

/**
 * The operation is the id of one lookup and its entry. The code finder is the one that needs it,
 * to recognize a code it has verified before.
 */
type Finder = (door: Acting, value: string, operation: string) => Arrival;
type Who = Pick<DoorVerdict, 'person' | 'label'>;

const turnedAway = (status: DoorVerdict['status'], message: string, more: Partial<DoorVerdict> = {}): Arrival => ({
  verdict: { status, message, ...more },
});

/**
 * An observed time with a T in it is a full timestamp and is shown as the moment of admission.
 * Otherwise only the time of recording can be given. Without an entry the verdict carries no time.
 */
const alreadyIn = (entry: Evidence | undefined, who: Who): Arrival =>
  turnedAway('already_admitted', 'This entry is on record. Do not record it again.', {
    ...who,
    ...(entry &&
      (entry.observedAt.includes('T') ? { admittedAt: entry.observedAt } : { recordedAt: entry.recordedAt })),
  });

/**
 * An unpublished show is not named, so its title and date stay unknown at another door.
 */
const otherShow = (town: Town, what: string, id: string | undefined): Arrival => {
  const show = town.shows.get(id ?? '');
  return turnedAway(
    'wrong_event',
    `This ${what} is for ${show?.published ? `${show.title}, ${show.date}` : 'another show'}.`,
  );
};

/* ---- Members ---- */

const isForTheDoor = ({ accepted }: Reservation): boolean => ['admission', 'voucher'].includes(accepted.type);

/**
 * The state is not looked at here: each caller decides whether redeemed or expired reservations
 * count.
 */
const reservationsAt = ({ town, show }: Acting): Reservation[] =>
  [...town.reservations.values()].filter((held) => held.show === show.id && isForTheDoor(held));

/** Reservations run out when check-in closes, but a device may still send an entry from before that. */
const isUsable = ({ town, show }: Acting, held: Reservation): boolean =>
  held.state === 'confirmed' || (ranOut(held) && !isCheckinOpen(town, show));

/**
 * Both kinds of reservation that count at the door are entered as a voucher, including those of
 * the type admission.
 */
const entitlementOf = ({ guests, access }: Reservation) =>
  ({ admission: 'voucher', entitlement: { guests, access } }) as const;

/**
 * An entry for tonight is checked before the reservation, so a member who is already in is told so
 * whatever they still hold. A reservation passed as named is taken without checking that it is
 * usable; byBenefit and rosterOf do that themselves. A member without a reservation is still
 * valid, but the verdict then suggests no admission.
 */
const memberArrival = (door: Acting, id: string, named?: Reservation): Arrival => {
  const { town, show } = door;
  const account = town.accounts.get(id);
  if (!account || !isHere(account))
    return turnedAway('needs_review', 'No member was found. Check the exact handle, or record a walk-up.');
  const person = personOf(town, id);
  const entry = entryTonight(town, id, show.id);
  if (entry) return alreadyIn(entry, { person });
  const reservation = named ?? reservationsAt(door).find((held) => held.account === id && isUsable(door, held));
  const message = 'Member found. Verify their admission before recording the entry.';
  return { verdict: { status: 'valid', message, person, ...(reservation && entitlementOf(reservation)) }, reservation };
};

const byCode: Finder = (door, value, operation) => {
  const { town, account, show } = door;
  // The key joins the worker, the show, the operation and the code. A verified code therefore
  // helps only the same lookup when it is sent again, not another worker or a new lookup.
  const lookup = digest([account.id, show.id, operation, value]);
  const verified = town.verifiedCodes.get(lookup);
  const code = verified ?? codeShown(town, value);
  if (!code) return turnedAway('needs_review', 'This code is not known. Ask for a fresh code or the member’s handle.');
  // The show where a code was used counts before the one it was issued for. A code with neither
  // can be shown at any door.
  const usedFor = code.used?.show ?? code.show;
  if (usedFor && usedFor !== show.id) return otherShow(town, 'code', usedFor);
  // The member is looked up before the expiry, so that somebody who came in with this code hears
  // that they are on record and not that the code expired.
  const arrival = memberArrival(door, code.account);
  if (arrival.verdict.status !== 'valid') return arrival;
  // Having been verified earlier excuses only the time limit; a used code is still turned away. A
  // code that expires at this very moment counts as expired.
  if (code.used || (!verified && code.expires <= town.clock.now()))
    return turnedAway('expired', 'This code has expired. Ask for a fresh code.');
  // Remembered only once the checks have passed, so a code that was turned away gains no extra
  // time.
  town.verifiedCodes.set(lookup, code);
  return { ...arrival, code };
};

const byBenefit: Finder = (door, value) => {
  const { town, show } = door;
  // The value may be the scanned text with its prefix or the bare id, which is what the roster
  // sends.
  const held = town.reservations.get(value.replace(/^kx:benefit:/, ''));
  if (!held) return turnedAway('needs_review', 'This reservation was not found. Look up the holder’s handle instead.');
  if (!isForTheDoor(held)) return turnedAway('needs_review', 'This benefit is not an admission.');
  if (held.show !== show.id) return otherShow(town, 'reservation', held.show);
  const arrival = memberArrival(door, held.account, held);
  // When the member is already in or not found, that answer is more useful than the state of the
  // reservation. A holder whose redeemed reservation is scanned again thus gets the verdict for an
  // entry on record. Only a valid member with an unusable reservation reaches the message below.
  if (isUsable(door, held) || arrival.verdict.status !== 'valid') return arrival;
  const message = `This reservation cannot be used: it is ${held.state.replaceAll('_', ' ')}.`;
  return turnedAway(held.state === 'expired' ? 'expired' : 'needs_review', message, { person: arrival.verdict.person });
};

/* ---- Tickets and the guest list ---- */

const plain = (words: string): string => sought(words).trim();

/** The seats of the ticket reports that were imported, for every show. */
const ticketsIn = (town: Town) =>
  [...town.participation.values()].flatMap(({ seat, type, show, status, orderState }) => {
    // Entries at the door are kept in the same collection and may carry a seat too; they are
    // skipped so that a used seat is not listed twice. The stored seat is a JSON list whose second
    // and third parts are the ticket and the place: it_7002 and 1 give the id it_7002/1.
    if (!seat || type === 'verified_entry') return [];
    const [, ticket = '', place = ''] = JSON.parse(seat) as string[];
    const id = `${ticket}/${place}`;
    const name = `Ticket ${ticket} · seat ${place}`;
    return { id, name, ticket, seat, show, isGood: status === 'accepted', orderState };
  });

/**
 * The imported ticket carries the same seat text, so isInTonight is what tells an entry from it.
 */
const seatEntry = (town: Town, seat: string): Evidence | undefined =>
  [...town.participation.values()].find((record) => record.seat === seat && isInTonight(town, record));

/**
 * Only the id and the name go out. The worker's choice comes back as the value of a new lookup, so
 * the ids must be ones that the finder accepts.
 */
const chooseAmong = (found: { id: string; name: string }[], message: string): Arrival =>
  turnedAway('needs_review', message, { choices: found.map(({ id, name }) => ({ id, name })) });

const ticketUnknown =
  'This ticket is not in the ticket report. Check the number, look the name up, then ask the show lead.';

/** The buyer of a ticket may not be the person who brings it, so the entry names no member. */
const byTicket: Finder = ({ town, show }, value) => {
  // Either the ticket number or the full id of one seat matches, whatever the capitals. Other
  // shows are searched too, in order to say that a ticket belongs elsewhere.
  const named = ticketsIn(town).filter(({ id, ticket }) => [id, ticket].map(plain).includes(plain(value)));
  // Seats of this show go first: several need a choice, and another show is mentioned only if none
  // is here. An entry on record is then reported before a ticket that is no longer good.
  const here = named.filter((ticket) => ticket.show === show.id);
  const [ticket] = here;
  if (here.length > 1) return chooseAmong(here, 'This ticket has several seats. Choose the one that is entering.');
  if (!ticket && named[0]) return otherShow(town, 'ticket', named[0].show);
  if (!ticket) return turnedAway('needs_review', ticketUnknown);
  const { name: label, seat } = ticket;
  const entry = seatEntry(town, seat);
  if (entry) return alreadyIn(entry, { label });
  if (!ticket.isGood)
    return turnedAway(
      'needs_review',
      `This ticket was ${ticket.orderState}. They can pay here, or ask the show lead.`,
      {
        label,
      },
    );
  return { verdict: { status: 'valid', message: 'This seat has not been used.', label, admission: 'paid' }, seat };
};

const guestsAt = ({ town, show }: Acting) =>
  guestsAtDoor(town, show.id).map(({ id, first, last, band, admitted }) => {
    // The name is kept apart from the band, so that searching for a word of the band's name does
    // not find its guests.
    const own = `${first} ${last}`.trim();
    return { id, own, name: band ? `${own} · ${guestlistLabel(band)}` : own, admitted };
  });

/** Members whose access to the guest list is a benefit. */
const holdersAt = (door: Acting) => {
  // Redeemed reservations stay in, so that a holder who has come in is reported as on record
  // instead of missing from the list.
  const held = reservationsAt(door).filter((one) => one.state === 'redeemed' || isUsable(door, one));
  // Somebody with two reservations appears once. Accounts without a person to show are dropped.
  return [...new Set(held.map(({ account }) => account))].flatMap((account) => personOf(door.town, account) ?? []);
};

const byGuest: Finder = (door, value) => {
  const { town, show } = door;
  const words = plain(value).split(' ');
  // An exact id settles a choice made earlier. Otherwise each typed word must be a whole word of
  // the name, in any order: Wen finds Wen Takeda, but Tak does not.
  const isNamed = (id: string, name: string) =>
    id === value || words.every((word) => plain(name).split(' ').includes(word));
  const guests = guestsAt(door).filter(({ id, own }) => isNamed(id, own));
  const holders = holdersAt(door).filter(({ id, name }) => isNamed(id, name));
  const found = [...guests, ...holders.map(({ id, name, username }) => ({ id, name: `${name} · @${username}` }))];
  if (found.length > 1) return chooseAmong(found, 'Several guests have this name. Choose the one who is entering.');
  // At most one person is left here, either a guest or a holder. A holder goes through the member
  // lookup, which brings their reservation along.
  const [guest] = guests;
  const [holder] = holders;
  if (holder) return memberArrival(door, holder.id);
  if (!guest)
    return turnedAway(
      'needs_review',
      'This name is not on the guestlist. Try the first or last name alone, then ask the show lead.',
    );
  const label = guest.name;
  // If no entry can be found for an admitted guest, the answer is the same but has no time.
  if (guest.admitted) return alreadyIn(town.participation.get(guestEntryOf(town, show.id, guest.id) ?? ''), { label });
  return { verdict: { status: 'valid', message: 'On the guestlist.', label, admission: 'guest' }, guest: guest.id };
};

/** Walk-ups are known only by a typed label. An earlier entry with the same one is shown, for the worker to decide. */
const byWords: Finder = ({ town, show }, value) => {
  const label = value || 'Walk-up';
  // The newest matching entry is taken, leaving out those that were undone. An empty value matches
  // nothing, because walk-ups without a name share one label and would be warned about each other.
  const entry = [...town.doorEntries.values()].findLast(
    ({ show: at, entry, answer }) =>
      value && at === show.id && answer.status === 'admitted' && answer.label === label && !isUndone(town, entry),
  );
  const message = entry
    ? 'An entry under this name is already recorded. Record another only if this is somebody else.'
    : 'The entry is counted without an account.';
  // Cash is suggested only when the show has a door price. An earlier entry does not change the
  // valid status; its time is only added.
  const verdict: DoorVerdict = { status: 'valid', message, label, ...(doorPrice(town, show) && { admission: 'cash' }) };
  return { verdict: { ...verdict, ...(entry && { admittedAt: entry.answer.admittedAt }) } };
};

/**
 * The keys are also the list of lookup kinds that arrivalAt accepts, so a new kind needs only its
 * finder here.
 */
const finders: Record<DoorLookupKind, Finder> = {
  code: byCode,
  // An unknown handle becomes an empty id, which leads to the answer that no member was found.
  member: (door, value) => memberArrival(door, withUsername(door.town, value.replace(/^@/, ''))?.id ?? ''),
  ticket: byTicket,
  guest: byGuest,
  benefit: byBenefit,
  walkup: byWords,
};

export const operationOf = (sent: Sent): string =>
  text(sent.operationId, 100) || refuse(400, 'Look this person up again.');

export const arrivalAt = (door: Acting, sent: Sent): Arrival => {
  const kind = oneOf(Object.keys(finders) as DoorLookupKind[], sent.kind, 'Choose the lookup method.');
  const value = text(sent.value, 180);
  // A walk-up may be nameless; the other kinds have nothing to search for without a value.
  if (!value && kind !== 'walkup') refuse(400, 'Enter the code or exact identifier.');
  const arrival = finders[kind](door, value, operationOf(sent));
  const { person } = arrival.verdict;
  // An entry may name the member seen at its lookup. If the value now leads to somebody else, the
  // new verdict drops the code and the reservation, so they cannot be used for the wrong person.
  // Arrivals without a person skip this check.
  return sent.expectedMemberId && person && person.id !== sent.expectedMemberId
    ? turnedAway('needs_review', 'This no longer names the member who was looked up. Look them up again.')
    : arrival;
};

/** The people who are expected, with only what identifies them: no addresses, no ticket buyers, no list of members. */
export const rosterOf = (door: Acting): RosterEntry[] => {
  const { town, show } = door;
  const guests = guestsAt(door).map(
    ({ id, name, admitted }): RosterEntry => ({ kind: 'guest', value: id, label: name, admission: 'guest', admitted }),
  );
  const holders = reservationsAt(door).flatMap((held): RosterEntry[] => {
    // The reservation is passed as named, so this tells only whether its holder is in. A person
    // comes back with two verdicts, valid or already admitted, which is why anything but valid
    // means admitted below.
    const { status, person } = memberArrival(door, held.account, held).verdict;
    if (!person || !['confirmed', 'redeemed'].includes(held.state)) return [];
    return [
      { kind: 'benefit', value: held.id, label: person.name, ...entitlementOf(held), admitted: status !== 'valid' },
    ];
  });
  // Tickets that are no longer good are left out of the roster, though looking one up still
  // explains its state.
  const tickets = ticketsIn(town)
    .filter((ticket) => ticket.show === show.id && ticket.isGood)
    .map(
      ({ id, name, seat }): RosterEntry => ({
        kind: 'ticket',
        value: id,
        label: name,
        admission: 'paid',
        admitted: Boolean(seatEntry(town, seat)),
      }),
    );
  return [...guests, ...holders, ...tickets];
};
