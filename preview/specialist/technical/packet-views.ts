/** Who may do what on a technical packet, and the packet as each of them sees it. */
import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { listedStartTime } from '../../../site/kit/time/show-clock.ts';
import type { TechnicalPacket } from '../../../site/records/technical-records.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { onDutyLead } from '../../operations/lead/command.ts';
import { bandRights } from '../../pages/band-team.ts';
import { producersOf } from '../../production/productions.ts';
import { digest, refuse } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isCovered, isOff, openProposal, shiftsOn, staffsShow } from '../../staffing/shifts/shifts.ts';
import { confirmedShifts, eventFacts, namedPerson, showNamed } from '../desk-facts.ts';
import {
  advanceOf,
  bandsOf,
  contactOf,
  documentsOf,
  factsOf,
  isTechnical,
  keptPacket,
  leadOf,
  packetBasis,
  scheduleOf,
  uploadsOf,
  versionOf,
} from './packets.ts';

export type AtPacket = ReturnType<typeof atPacket>;

/** With a `band`, the packet as that band's own people see and edit it. */
export const atPacket = (town: Town, account: Account, id: string | undefined, band?: string) => {
  const show = showNamed(town, id);
  const manage = runsShow(town, account, show.id);
  const isTechnicalLead = Boolean(town.productions.get(show.id)?.positions.technical?.includes(account.id));
  // In a band's view the shifts stay empty, even for somebody who also works a technical shift
  // here. The `issue` write looks in this list, so it finds nothing to record against there.
  const shifts = band ? [] : confirmedShifts(town, account, show.id).filter(isTechnical);
  // The role is looked up only for a band in the confirmed lineup. With any other band the answer
  // is 404, even for those who run the show.
  const bandRole =
    band && bandsOf(town, show).some((one) => one.id === band) ? bandRights(town, account, band) : undefined;
  if (band && !bandRole) refuse(404, 'This band is not confirmed for this show.');
  // Being on duty opens the packet but is left out of `canEdit` below. The same goes for a
  // technical shift: it lets somebody read, not edit.
  const isOnDuty = onDutyLead(town, show.id) === account.id;
  if (!(manage || isTechnicalLead || isOnDuty || shifts.length || bandRole?.workspace))
    refuse(403, 'A confirmed technical shift on this show, or leading it, opens its packet.');
  const isOn = !isOff(town, show.id);
  return {
    town,
    account,
    show,
    band,
    manage,
    shifts,
    isOn,
    canEdit: isOn && Boolean(manage || isTechnicalLead || bandRole?.edit),
  };
};

/** The people who can be chosen as responsible for a fact, or as the contact. */
export const peopleOf = ({ town, account, show, band }: AtPacket): string[] => {
  // Also the list that `personFrom` accepts, so whoever is missing here cannot be saved as an
  // owner.
  const { facts } = keptPacket(town, show.id);
  const crew = shiftsOn(town, show.id).filter((shift) => isCovered(shift) && isTechnical(shift));
  // Owners already named stay in the list after leaving the crew, so that a fact can be saved
  // again unchanged. A band gets only the owners of its own facts: for band `x`, `band:x:input`
  // counts and `load-in` does not.
  const named = Object.entries(facts).flatMap(([key, { ownerId }]) =>
    !band || key.startsWith(`band:${band}:`) ? ownerId : [],
  );
  const leads = town.productions.get(show.id)?.positions.technical ?? [];
  const others = band ? [] : [...producersOf(town, show.id), ...leads, ...crew.map((shift) => shift.account ?? '')];
  // The set removes people who hold several roles, and the filter drops ids without an account,
  // such as those of removed people.
  return [...new Set([leadOf(town, show.id), contactOf(town, show.id), ...others, ...named, account.id])].filter((id) =>
    town.accounts.has(id),
  );
};

export const packetView = (at: AtPacket): TechnicalPacket => {
  const { town, account, show, band, manage, shifts, isOn, canEdit } = at;
  const kept = keptPacket(town, show.id);
  const basis = packetBasis(town, show);
  // Acknowledgements are appended, so the last one by this person counts. Somebody who has none is
  // neither current nor in need of a new review.
  const read = kept.acknowledgements.findLast(({ by }) => by === account.id);
  const artists = bandsOf(town, show).filter(({ id }) => !band || id === band);
  const contactId = contactOf(town, show.id);
  // Those who run the show see every update, the others their own, and the contact also equipment
  // issues. The result is newest first; `map` has made a new array by then, so `reverse` leaves
  // the stored order alone.
  const issues = (band ? [] : kept.updates)
    .filter(({ by, kind }) => manage || by === account.id || (kind === 'equipment' && contactId === account.id))
    .map(({ by, shift: _shift, ...update }) => ({ ...update, owner: namedPerson(town, by) }))
    .reverse();
  // Advances name their band but carry no id, so they are matched by name.
  const advance = advanceOf(town, show).filter(({ artist }) => !band || artist === artists[0]?.name);
  const start = listedStartTime(show.showTime || show.time);
  // Collected in one object because `activityRevision` is a digest of it. `generatedAt` is added
  // afterwards; inside the digest, it would give a new revision whenever the clock moved on.
  const packet = {
    basis,
    artists,
    issues,
    contactId,
    canEdit,
    artistId: band,
    version: versionOf(town, show.id, basis),
    event: eventFacts(town, show),
    manage: manage && !band,
    canAcknowledge: isOn && !band,
    canConfirmCompletion: staffsShow(town, account, show.id),
    acknowledgement: {
      current: read?.basis === basis,
      at: read?.at,
      needsReview: Boolean(read && read.basis !== basis),
    },
    publicTiming: start ? { start, doors: clockValue(show.doorsTime) || undefined } : null,
    shifts: shifts.map((shift) => {
      const { role, date, call, start, out, location } = shift.terms;
      // Tells the worker that other terms are proposed, without showing them; the terms listed are
      // those on the shift itself.
      const pendingTerms = Boolean(openProposal(town, shift));
      return { id: shift.id, status: shift.status, role, date, call, start, out, location, pendingTerms };
    }),
    schedule: scheduleOf(town, show.id),
    lead: namedPerson(town, leadOf(town, show.id)) ?? null,
    contact: namedPerson(town, contactId) ?? null,
    contactRevision: kept.contactRevision,
    people: canEdit || manage ? peopleOf(at).flatMap((id) => personOf(town, id) ?? []) : [],
    documents: documentsOf(town, show, band),
    files: uploadsOf(town, show.id, band),
    sections: factsOf(town, show)
      .filter(({ artistId }) => !band || artistId === band)
      .map(({ sourceSays: _says, ...fact }) => ({ ...fact, sourceHref: manage ? fact.sourceHref : undefined })),
    legacyAdvance: advance.length > 0 ? advance : undefined,
  };
  // This revision also changes with immaterial facts, such as who is responsible for something.
  return { ...packet, activityRevision: digest(packet), generatedAt: town.clock.stamp() };
};
