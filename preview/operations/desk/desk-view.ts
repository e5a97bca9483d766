/** Everything that the operations desk shows of one show. Money is left out for those without financial rights. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { ShowOperationsView } from '../../../site/records/operations-records.ts';
import type { AssignablePerson } from '../../../site/records/production-store-records.ts';
import { isHere } from '../../account/people.ts';
import { holdRecord } from '../../booking/holds.ts';
import { confirmedLineup, offerRecord } from '../../booking/offers.ts';
import { campaignRecord, campaignStatus, promoItemsOn } from '../../booking/promo-items.ts';
import { rosterGenres, rosterOf } from '../../booking/roster.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { financeRights } from '../../money/finance/rights.ts';
import { ledgerOf } from '../../money/pay-lines.ts';
import { activePages } from '../../pages/access/pages.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { runOfShowView } from '../../production/run-of-show/schedule-routes.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { isOpen } from '../../shows/listings.ts';
import { fellThrough, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { callTimesOf, uncoveredRoles } from '../../staffing/shifts/views.ts';
import { proposalsOf } from '../changes/proposals.ts';
import { partnerRecord } from '../partners.ts';
import { showFactsOf } from '../show-facts.ts';
import { artworkOf } from './artwork.ts';
import { bookingStatusOf } from './booking-status.ts';
import { deskCloseoutOf } from './closeout.ts';
import { postingsOf, releasePacksOf } from './release-packs.ts';
import { shiftRecord } from './shift-records.ts';

/** The people of the show's bands and venue, and those named in its other records. */
const partnersOf = ({ town, show }: ShowAtWork): string[] => {
  // An offer without an artistId adds nothing here. The same band can occur twice, which does no
  // harm because the list is only used for a membership test.
  const bands = [...show.artistIds, ...rowsOn(town.offers, show.id).flatMap(({ artistId }) => artistId ?? [])];
  const pages = [...bands.map((id) => `artist:${id}`), `venue:${show.venueId}`];
  // Hidden memberships and those without actions are left out, so their holders are not listed
  // through their page. Someone can still appear more than once, and membersOf removes the repeats
  // with its Set.
  return [
    ...[...town.memberships.values()].flatMap(({ page, account, actions, hidden }) =>
      pages.includes(page) && actions.length && !hidden ? account : [],
    ),
    ...[...rowsOn(town.partners, show.id), ...rowsOn(town.promoItems, show.id), ...rowsOn(town.followups, show.id)].map(
      ({ owner }) => owner,
    ),
  ];
};

/** The crew, and everybody else whom the desk names. */
const membersOf = (work: ShowAtWork): AssignablePerson[] => {
  const { town, show, rights } = work;
  const crew = crewPeople(town);
  // Those who only staff the show get the accounts on its shifts, including the backups, while
  // managers also get the people of the partner pages and records.
  const ids = new Set([
    ...(rights.manage ? partnersOf(work) : []),
    ...shiftsOn(town, show.id).flatMap(({ account = '', backups }) => [account, ...backups]),
  ]);
  const others = [...ids].flatMap((id) => {
    const account = town.accounts.get(id);
    const person = personOf(town, id);
    // The crew list already holds its own members, so a second entry with the same id is kept out
    // here.
    const isNew = account && isHere(account) && !crew.some((member) => member.id === id);
    // People from outside the crew get empty lists for qualifies and doorScopes, so they can be
    // named on the desk without appearing fit for a role.
    return isNew && person ? { ...person, qualifies: [], doorScopes: [] } : [];
  });
  return [...crew, ...others];
};

/**
 * Builds the part of the view that every reader's answer starts from. The type of crewAlone is
 * derived from the keys returned here, so a required view field that is added to neither of the
 * two fails the type check.
 */
const crewOf = (work: ShowAtWork) => {
  const { town, show, production, rights } = work;
  const { id, title, published, timeZone = sceneZone } = show;
  const { date, time, venue, lineup, ticketUrl } = showFactsOf(town, show);
  const { admin, edit, financial, assignShifts: staffs, review } = rights;
  const leadName = personOf(town, production.lead)?.name ?? '';
  const { entries, shifts: planned } = runOfShowView(work).schedule;
  // Shifts that fell through go to the end, because true counts as 1 and false as 0. When both
  // sides are equal the difference is 0, and the start times decide.
  const shifts = shiftsOn(town, id).sort(
    (one, other) => +fellThrough(one) - +fellThrough(other) || one.terms.startsAt.localeCompare(other.terms.startsAt),
  );
  // The day called today is taken in the show's own time zone. The people interested in a shift
  // are listed, one pair per person and shift, just for readers who may assign shifts.
  return {
    event: {
      id,
      title,
      date,
      time,
      venue,
      lineup,
      ticketUrl,
      published,
      timeZone,
      leadName,
      publicEventId: isOpen(show) ? id : undefined,
    },
    rights: { admin, edit, financial, assign: staffs, review },
    leadName,
    revision: production.revision,
    today: town.clock.day(0, timeZone),
    members: membersOf(work),
    shifts: shifts.map((shift) => shiftRecord(shift, { staffs, runs: true })),
    callTimes: callTimesOf(town, show),
    interest: staffs
      ? shifts.flatMap(({ id: shiftId, interested = [] }) => interested.map((owner) => ({ shiftId, owner })))
      : [],
    schedule: { entries, shifts: planned },
    presetRoles: uncoveredRoles(town, id),
  };
};

/** Empty values for the other records: people who only staff a show, or only read its finances, do not see them. */
const crewAlone: Omit<ShowOperationsView, keyof ReturnType<typeof crewOf>> = {
  venues: [],
  booking: { stage: '', checklist: [], ticketHandoff: '' },
  holds: [],
  offers: [],
  artists: [],
  showGenres: [],
  rosterGenres: [],
  rosterAccess: false,
  reviewGap: false,
  promo: { artwork: [] },
  campaign: [],
  partners: [],
  confirmedBands: [],
  changes: [],
  releaseSchedule: [],
  publishing: [],
};

/**
 * Starts from crewOf and spreads further fields over it, so later spreads win. Keep that order,
 * since the narrower answers rely on overwriting crew fields.
 */
export const deskView = (work: ShowAtWork): ShowOperationsView => {
  const { town, account, show, rights } = work;
  const { id } = show;
  const { edit, financial, assign } = rights;
  // The right to read finances is separate from rights.financial: this one opens the ledger, while
  // the other opens the closeout for managers.
  const readsFinance = financeRights(town, account, id).read;
  const crew = crewOf(work);
  // Without the right to manage, the other records are blanked by crewAlone. A reader who cannot
  // assign shifts loses members and shifts too, and a finance reader gets the ledger back, with
  // financial set to true.
  if (!rights.manage)
    return {
      ...crew,
      ...crewAlone,
      ...(!rights.assignShifts && { members: [], shifts: [] }),
      ...(readsFinance && {
        rights: { ...crew.rights, financial: true },
        ledger: ledgerOf(town, id),
      }),
    };
  // The assign right from crewOf means assigning shifts. For managers it is replaced here by
  // rights.assign, which can differ. Venues come from active pages, and a page without a venue
  // record is dropped.
  return {
    ...crew,
    rights: { ...crew.rights, assign },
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

    ...(readsFinance && { ledger: ledgerOf(town, id) }),
    ...(financial && { closeout: deskCloseoutOf(work) }),

    promo: { artwork: artworkOf(town, id) },
    campaign: promoItemsOn(town, id).map((item) => campaignRecord(town, item)),
    partners: rowsOn(town.partners, id).map((partner) => partnerRecord(town, partner)),
    confirmedBands: confirmedLineup(town, show),

    changes: proposalsOf(work),
    releaseSchedule: postingsOf(town, id).map((item) => {
      // Copies only these fields of the posting and adds a computed status, so other fields of the
      // item do not reach the desk.
      const { due, channel, title, proof } = item;
      return { due, channel, title, proof, status: campaignStatus(item) };
    }),
    publishing: releasePacksOf(town, show),
  };
};
