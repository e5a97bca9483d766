/** The crew tab's one form for a shift: its worker, terms and state at once, through the steps of the shift store. */
import { isDeepStrictEqual } from 'node:util';
import type { CrewShortlist } from '../../../site/records/operations-records.ts';
import type { ShiftStatus } from '../../../site/records/shift-records.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { attach, fieldsFrom, fileFrom, read, type Sent } from '../../server/desk-records.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { otherDuty, scheduleCheck } from '../../staffing/schedule-check.ts';
import { recordStatus } from '../../staffing/shifts/moves.ts';
import { offerShift, reviseShift, termsAnew, unfitFor } from '../../staffing/shifts/offers.ts';
import {
  changeShift,
  checkShift,
  fellThrough,
  openProposal,
  type Shift,
  shiftsOn,
} from '../../staffing/shifts/shifts.ts';
import type { StoredTerms } from '../../staffing/shifts/stored-terms.ts';
import { completeTerms, differencesOf, type Wanted, wantedFrom } from '../../staffing/shifts/terms.ts';
import { shiftStatusLabels } from '../../staffing/shifts/views.ts';
import { assignableFrom } from '../partners.ts';

/** Runs several steps on a show's shifts. If one is refused, all are undone, and their notices are not sent. */
export const allOrNothing = <Result>(town: Town, show: string, steps: () => Result): Result => {
  // A deep copy, as the steps may change the stored shifts in place, and a plain list would then
  // hold the changed ones.
  const before = structuredClone(shiftsOn(town, show));
  const told = town.notices.size;
  try {
    // The steps must finish synchronously. A promise that is rejected later would not reach this
    // `catch`, and nothing would be undone.
    return steps();
  } catch (refusal) {
    // Shifts that the steps opened are not in the copy, so they are removed first. Then the copies
    // replace the ones that were there before.
    for (const { id } of shiftsOn(town, show)) if (!before.some((shift) => shift.id === id)) town.shifts.delete(id);
    for (const shift of before) town.shifts.set(shift.id, shift);
    // A Map keeps the order of insertion, so everything after the first `told` keys is new. With 5
    // notices before and 7 now, the last two go, along with their deliveries.
    for (const id of [...town.notices.keys()].slice(told)) {
      town.notices.delete(id);
      town.noticeDeliveries.delete(id);
    }
    throw refusal;
  }
};

/**
 * Takes any value as the id, because it comes straight from a form or a query. A missing id finds
 * no shift and ends in the 404.
 */
export const shiftOn = (town: Town, show: string, id: unknown): Shift => {
  const shift = town.shifts.get(String(id));
  return shift?.show === show ? shift : refuse(404, 'This shift is no longer on this show.');
};

/**
 * What the form asks for, once it has been read. An empty `owner` means that nobody is assigned.
 */
interface Wish {
  status: ShiftStatus;
  owner: string;
  terms: Wanted;
  /** For the history: how the shift was confirmed, or why it changes. */
  record: string;
}

const askFirst = 'Set the status to offered to ask this crew member, or leave the crew member unassigned.';

/**
 * These three describe the pay together. If one of them is edited, `overWaiting` takes all three
 * from the form, so that a new rate is not joined to the basis of another proposal.
 */
const pay = ['compensation', 'payoutBasis', 'payoutRate'] as const;

/** Adds only the edited fields to the pending terms: the form shows the agreed ones. */
const overWaiting = (waiting: Wanted, shown: StoredTerms, edited: (keyof StoredTerms)[]): Wanted => {
  const taken = pay.some((name) => edited.includes(name)) ? [...edited, ...pay] : edited;
  return { ...waiting, ...Object.fromEntries(taken.map((name) => [name, shown[name]])) };
};

/** Returns the shift that has the place afterwards. */
const revised = (
  { town, account: { id: by } }: ShowAtWork,
  shift: Shift,
  { status, owner, terms, record }: Wish,
): Shift => {
  // An unassigned shift has no account, which equals the empty owner of the form, so leaving it
  // unassigned is no change.
  const isOther = owner !== (shift.account ?? '');
  // An open place has no worker. The old name may still stand in the form, but a new one is
  // refused, since a person has to be asked through an offer.
  if (status === 'needed') {
    if (owner && isOther) refuse(400, askFirst);
    return reviseShift(town, by, recordStatus(town, by, shift, status, record), terms);
  }
  // Fills up the terms of the form from those of the shift, so that `edited` lists real
  // differences and not fields that were left out.
  const whole = completeTerms(town, shift.show, terms, shift.terms);
  const edited = differencesOf(shift.terms, whole);
  const isCancelled = status === 'cancelled' && shift.status !== status;
  // Both changes of status keep the agreed terms, so the new ones would be lost.
  if (edited.length && (isCancelled || (status === 'completed' && shift.status === 'confirmed')))
    refuse(400, `A ${status} shift cannot get new terms. Change its terms or its status, not both at once.`);
  if (isCancelled && isOther && owner)
    refuse(
      400,
      'A cancelled shift cannot get another crew member. Change the crew member or the status, not both at once.',
    );
  if (isCancelled) return recordStatus(town, by, shift, status, record);
  const isEdited = isOther || edited.length > 0;
  // Saving a shift that fell through without edits returns it untouched, so `saveShift` can still
  // update its notes or backups. An edit needs a new status first, as it would otherwise change a
  // place that is no longer active.
  if (status === shift.status && fellThrough(shift))
    return isEdited ? refuse(400, `This shift is ${status}. Set the status to offered or needed to change it.`) : shift;
  if (!owner) refuse(400, 'Choose the crew member, or set the status to needed.');
  // A cancelled shift keeps its history, and another one is opened for the place.
  const place = shift.status === 'cancelled' ? recordStatus(town, by, shift, 'needed', record) : shift;
  // If a proposal is still open, the new terms build on it. Otherwise a save that edits only the
  // start time would drop the other changes that are waiting.
  const proposal = openProposal(town, shift);
  const wanted = proposal ? overWaiting(termsAnew(town, proposal.terms), whole, edited) : terms;
  // The shift is revised only if the worker or terms changed, another shift was opened for the
  // place, or the old one fell through. In all other cases just the status is recorded.
  const asked = isEdited || place !== shift || fellThrough(shift) ? reviseShift(town, by, place, wanted, owner) : shift;
  return recordStatus(town, by, asked, status, record);
};

const added = ({ town, account: { id: by }, show }: ShowAtWork, { status, owner, terms, record }: Wish): Shift => {
  // The owner has to fit the status: `needed` wants none, and every other status wants one. The
  // message follows from which of the two is wrong.
  if (status === 'needed' ? owner : !owner)
    refuse(400, owner ? askFirst : 'Choose the crew member, or set the status to needed.');
  if (status === 'cancelled') refuse(400, 'A new shift cannot be cancelled.');
  const worked = status === 'attended' || status === 'completed';
  const shift = offerShift(town, by, { show: show.id, account: owner || undefined, terms, worked });
  // The end is known only once `offerShift` has completed the terms, so this check comes after the
  // shift was stored. `allOrNothing` around it removes the shift again. Work that is already done
  // may lie in the past.
  if (!worked && shift.terms.endsAt <= town.clock.stamp())
    refuse(400, 'This shift would already be over. Check its date and times.');
  return recordStatus(town, by, shift, status, record);
};

const shiftFields = {
  status: read.choice(Object.keys(shiftStatusLabels) as ShiftStatus[], 'Choose a status.'),
  owner: read.line,
  backup: read.line,
  backup2: read.line,
  backup3: read.line,
  proof: read.link,
  reason: read.text,
  openToCrew: read.line,
};

/**
 * Puts a stored shift into the shape of the form, with empty text for whatever is missing.
 * `saveShift` uses it to fill in the earlier values and to find out whether anything changed.
 */
const fieldsOf = ({ status, account = '', backups, proof = '', reason = '', openToCrew }: Shift) => {
  const [backup = '', backup2 = '', backup3 = ''] = backups;
  return { status, owner: account, backup, backup2, backup3, proof, reason, openToCrew: openToCrew ? 'on' : 'off' };
};

/**
 * Everything about the form is checked first. Then the change of the shift and the fields kept
 * beside it are saved as one unit, so a refusal in a later step leaves no half-changed shift.
 */
export const saveShift = (work: ShowAtWork, sent: Sent): Shift => {
  const { town, show } = work;
  const before = sent.id ? shiftOn(town, show.id, sent.id) : undefined;
  if (before) checkShift(before, sent.revision);
  const held = before && fieldsOf(before);
  const file = fileFrom(sent);
  const { status, owner, backup, backup2, backup3, ...fields } = fieldsFrom(sent, shiftFields, held);
  const backups = [backup, backup2, backup3].filter(Boolean);
  // Only newly named backups are checked. One who was named earlier stays, so an old entry does
  // not block an unrelated change.
  for (const id of backups) if (!before?.backups.includes(id)) assignableFrom(town, id);
  if (new Set(backups).size < backups.length) refuse(400, 'Name each backup once.');
  // A person who was a backup before may become the crew member, which is how a backup moves up.
  // The name is taken out of the backups further down.
  if (backups.some((id) => id === owner && !before?.backups.includes(id)))
    refuse(400, 'The crew member cannot be their own backup.');
  // An unchanged note is about an earlier step or worker, so it says nothing about this one.
  const [proof = '', reason = ''] = (['proof', 'reason'] as const).map((name) =>
    fields[name] === held?.[name] ? '' : fields[name],
  );
  // The history gets one entry: the new reason, else the new proof, else the name of the file. It
  // stays empty if none of them is new.
  const record = reason || proof || (file ? `Written confirmation: ${file.name}` : '');
  const wish = { status, owner, record, terms: wantedFrom(sent, before?.terms) };
  return allOrNothing(town, show.id, () => {
    // If the very same object comes back, no step replaced the shift, and its notes stay as the
    // form has them. Otherwise only newly written notes are kept, as the old ones were about the
    // earlier state.
    const shift = before ? revised(work, before, wish) : added(work, wish);
    const kept = {
      ...(shift === before ? { proof: fields.proof, reason: fields.reason } : { proof, reason }),
      backups: backups.filter((id) => id !== shift.account),
      openToCrew: fields.openToCrew === 'on',
    };
    // Without any change the revision must stay, as the worker may be about to answer.
    if (!file && isDeepStrictEqual(fieldsOf({ ...shift, ...kept }), fieldsOf(shift))) return shift;
    return changeShift(town, shift, { ...kept, ...(file && { confirmation: attach(town, file) }) });
  });
};

/** Who could take a shift, the most experienced first. Those with another duty on this show at that time come last. */
export const shortlistFor = ({ town, show }: ShowAtWork, shift: Shift): CrewShortlist => {
  // A duty on the same show does not rule a person out, but puts them after everybody who is free.
  // Those whom `scheduleCheck` blocks are left out altogether.
  const isBusy = (id: string) => Boolean(otherDuty(town, id, shift));
  const members = crewPeople(town)
    .filter(({ id }) => id !== shift.account && !unfitFor(town, id, show.id, shift.terms))
    .filter(({ id }) => !scheduleCheck(town, id, shift).blocked)
    .map(({ id, name, username }) => {
      const worked = ownedBy(town.shifts, id).filter(({ status }) => status === 'attended' || status === 'completed');
      // Without a venue on this show the list is empty, so two shows that both lack one do not
      // count as the same place. This figure is shown only, and does not affect the order.
      const here = worked.filter((one) => show.venueId && town.shows.get(one.show)?.venueId === show.venueId);
      const roleExperience = worked.filter(({ terms }) => terms.role === shift.terms.role).length;
      return { id, name, username, roleExperience, venueExperience: here.length };
    })
    .sort(
      (one, other) => Number(isBusy(one.id)) - Number(isBusy(other.id)) || other.roleExperience - one.roleExperience,
    );
  return { members };
};
