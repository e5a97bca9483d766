/** Everything that the operations desk shows of one show. Money is left out for those without financial rights. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { ShowCrewView, ShowOperationsView } from '../../../site/records/operations-records.ts';
import type { AssignablePerson } from '../../../site/records/production-store-records.ts';
import { isHere } from '../../account/people.ts';
import { holdRecord } from '../../booking/holds.ts';
import { confirmedLineup, offerRecord } from '../../booking/offers.ts';
import { campaignRecord, campaignStatus, postingOf, promoItemsOn } from '../../booking/promo-items.ts';
import { rosterGenres, rosterOf } from '../../booking/roster.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { ledgerOf } from '../../money/pay-lines.ts';
import { activePages } from '../../pages/access/pages.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { runOfShowView } from '../../production/run-of-show/schedule-routes.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { isOpen } from '../../shows/listings.ts';
import { isOpen as isCallOpen, isDrafted, waitingFor } from '../../staffing/open-work/openings.ts';
import { fellThrough, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { callTimesOf, uncoveredRoles } from '../../staffing/shifts/views.ts';
import { proposalsOf } from '../changes/proposals.ts';
import { partnerRecord } from '../partners.ts';
import { showFactsOf } from '../show-facts.ts';
import { artworkOf } from './artwork.ts';
import { bookingStatusOf } from './booking-status.ts';
import { deskCloseoutOf } from './closeout.ts';
import { postingsOf, releasePacksOf } from './release-packs.ts';
import { shiftRecord } from './shift-records.ts';

/** The people who speak for the show's bands and its venue, and those whom its other records name. */
const partnersOf = ({ town, show }: ShowAtWork): string[] => {
  const bands = [...show.artistIds, ...rowsOn(town.offers, show.id).flatMap(({ artistId }) => artistId ?? [])];
  const pages = [...bands.map((id) => `artist:${id}`), `venue:${show.venueId}`];
  return [
    ...[...town.memberships.values()].flatMap(({ page, account, actions, hidden }) =>
      pages.includes(page) && actions.length && !hidden ? account : [],
    ),
    ...[...rowsOn(town.partners, show.id), ...rowsOn(town.promoItems, show.id), ...rowsOn(town.followups, show.id)].map(
      ({ owner }) => owner,
    ),
  ];
};

/** Those beyond the crew whom the desk names. */
const contactsOf = (work: ShowAtWork, members: AssignablePerson[]): AssignablePerson[] => {
  const { town, show, rights } = work;
  const ids = new Set([
    ...(rights.manage ? partnersOf(work) : []),
    ...shiftsOn(town, show.id).flatMap(({ account = '', backups }) => [account, ...backups]),
  ]);
  return [...ids].flatMap((id) => {
    const account = town.accounts.get(id);
    const person = personOf(town, id);
    const isNew = account && isHere(account) && !members.some((member) => member.id === id);
    return isNew && person ? { ...person, qualifies: [], doorScopes: [] } : [];
  });
};

/** The one tab that also opens to those who staff the show without producing it. */
export const crewView = (work: ShowAtWork): ShowCrewView => {
  const { town, show, production, rights } = work;
  const { id, title, published, timeZone = sceneZone } = show;
  const { date, time, doorsTime, venue, lineup, ticketUrl } = showFactsOf(town, show);
  const { admin, edit, financial, assignShifts: staffs, review } = rights;
  const members = crewPeople(town);
  const leadName = personOf(town, production.lead)?.name ?? '';
  const { entries, shifts: planned, conflicts } = runOfShowView(work).schedule;
  const shifts = shiftsOn(town, id).sort(
    (one, other) => +fellThrough(one) - +fellThrough(other) || one.terms.startsAt.localeCompare(other.terms.startsAt),
  );
  return {
    event: {
      id,
      title,
      date,
      time,
      doorsTime,
      venue,
      lineup,
      ticketUrl,
      published,
      timeZone,
      leadName,
      publicEventId: isOpen(show) ? id : undefined,
      cancelled: isOff(town, id),
    },
    rights: { admin, edit, financial, assign: staffs, review },
    members,
    contacts: contactsOf(work, members),
    leadId: production.lead,
    shifts: shifts.map((shift) => shiftRecord(town, shift, { staffs, runs: true })),
    callTimes: callTimesOf(town, show),
    interest: staffs
      ? shifts.flatMap(({ id: shiftId, interested = [] }) => interested.map((owner) => ({ shiftId, owner })))
      : [],
    schedule: { entries, shifts: planned, conflicts },
    presetRoles: uncoveredRoles(town, id),
    openCalls: [...town.openings.values()]
      .filter((opening) => staffs && opening.show === id && (isCallOpen(town, opening) || isDrafted(town, opening)))
      .map((opening) => ({
        id: opening.id,
        title: opening.title,
        role: opening.commitment.role,
        waiting: waitingFor(town, opening).length,
        isDraft: opening.state === 'draft',
      })),
  };
};

export const deskView = (work: ShowAtWork): ShowOperationsView => {
  const { town, show, production, rights } = work;
  const { id, timeZone } = show;
  const { edit, financial, assign } = rights;
  const crew = crewView(work);
  return {
    ...crew,
    rights: { ...crew.rights, assign },
    revision: production.revision,
    today: town.clock.day(0, timeZone),
    leadName: crew.event.leadName ?? '',
    venues: activePages(town, 'venue')
      .flatMap((page) => town.venues.get(page.slice('venue:'.length)) ?? [])
      .map((one) => ({ id: one.id, name: one.name }))
      .sort((one, other) => one.name.localeCompare(other.name)),

    booking: bookingStatusOf(work),
    holds: rowsOn(town.holds, id).map((hold) => holdRecord(town, hold)),
    offers: rowsOn(town.offers, id).map((offer) => offerRecord(work, offer)),
    artists: edit ? rosterOf(town, show) : [],
    showGenres: show.genres,
    rosterGenres: rosterGenres(town),
    rosterAccess: rights.roster,
    reviewGap: rights.dateReview,

    ...(financial && { ledger: ledgerOf(town, id), closeout: deskCloseoutOf(work) }),

    promo: { artwork: artworkOf(town, id) },
    campaign: promoItemsOn(town, id).map((item) => campaignRecord(town, item)),
    partners: rowsOn(town.partners, id).map((partner) => partnerRecord(town, partner)),
    confirmedBands: confirmedLineup(town, show),

    changes: proposalsOf(work),
    releaseSchedule: postingsOf(town, id).map((item) => {
      const { due, channel, title, proof } = item;
      return { due, channel, title, proof, status: campaignStatus(item), posting: postingOf(item) };
    }),
    publishing: releasePacksOf(town, show),
  };
};
