/** The day of a show as one member may see it: producers all of it, crew their part, a vendor or a band the least. */

import type { VenueFactKey } from '../../../site/records/page-records.ts';
import type { PhaseId } from '../../../site/records/production-records.ts';
import type {
  DayAccess,
  DayShift,
  DayTimingView,
  DayVendor,
  ShowDayView,
} from '../../../site/records/show-day-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { documentsSharedWith } from '../../pages/band-workspace.ts';
import { effectiveFact } from '../../pages/venues/venues.ts';
import { guideOf, keptPhase } from '../../production/guide/guides.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { curfewOf } from '../../production/run-of-show/warnings.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { type Call, digest, refuse } from '../../server/http.ts';
import { isOpen, lineupOf } from '../../shows/listings.ts';
import { fellThrough, isCovered, isForThisNight, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { onDutyLead } from '../lead/command.ts';
import { isEngaged, type Partner, standsForBand } from '../partners.ts';
import { isMeantFor, noticesOn } from './day-notices.ts';
import { guestsAtDoor } from './door.ts';
import { isShowDay, progressOf, takesProgress, timingRowsOf } from './progress.ts';
import { venueLogistics } from './venue-logistics.ts';

/**
 * The right to see the day, the vendor list and the band plots all draw on this list, so a partner
 * that stops being engaged drops out of all three at once.
 */
const partnersOn = ({ town, show }: Pick<ShowAtWork, 'town' | 'show'>): Partner[] =>
  rowsOn(town.partners, show.id).filter(isEngaged);

/** Whether somebody is a producer or crew of the show, or a vendor or band that has accepted. */
export const hasPartInDay = (work: Pick<ShowAtWork, 'town' | 'account' | 'show' | 'rights'>): boolean => {
  // `view` is needed in every case. Beside it one reason is enough: the day right, the vendor
  // right, or owning an engaged partner of this show.
  const { view, day, vendor } = work.rights;
  return view && (day || vendor || partnersOn(work).some(({ owner }) => owner === work.account.id));
};

/** The show of a call's `:id`. Refuses members without a part in its day. */
export const dayOn = (call: Call): ShowAtWork => {
  const work = workOn(call);
  return hasPartInDay(work) ? work : refuse(403, 'Show Day opens once your work on this show is confirmed.');
};

/** Whether somebody can start and finish activities, and log the arrivals of others. */
export const runsDay = ({ town, account, show, rights }: ShowAtWork): boolean =>
  rights.manage || onDutyLead(town, show.id) === account.id;

/**
 * `canProgress` needs both the right to run the day and a show that takes progress at the moment,
 * so a lead can have `canProgress` false while still being able to log arrivals.
 */
export const accessOf = (work: ShowAtWork): DayAccess => {
  const { town, show, rights } = work;
  return {
    allowed: true,
    manager: rights.manage,
    door: rights.door,
    doorReport: rights.doorReport,
    today: isShowDay(town, show),
    canProgress: runsDay(work) && takesProgress(town, show),
  };
};

/**
 * There are two scopes. Whoever runs the day gets the shifts that have an account and did not fall
 * through; others need the day right and get only covered shifts, so a vendor without that right
 * gets an empty list. Both scopes are then cut down to this night and sorted by start.
 */
const crewOf = (work: ShowAtWork): DayShift[] => {
  const { town, account, show, rights } = work;
  const seesAll = runsDay(work);
  return shiftsOn(town, show.id)
    .filter((shift) => (seesAll ? shift.account && !fellThrough(shift) : rights.day && isCovered(shift)))
    .filter((shift) => isForThisNight(town, shift))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map((shift) => {
      const { id, revision, status, arrivedAt, account: worker, terms } = shift;
      const { role, call, out, briefing } = terms;
      const mine = worker === account.id;
      // Colleagues' shifts keep their name, role and times, but their briefing is blanked here on
      // the server. Only the worker and whoever runs the day receive its text.
      const isTold = mine || seesAll;
      return {
        id,
        revision,
        status,
        arrivedAt,
        role,
        call,
        out,
        mine,
        name: personName(town, worker),
        briefing: isTold ? briefing : '',
      };
    });
};

/**
 * One rule decides three things: whether the vendor list is complete, whether the page may manage
 * vendors, and whether the vendor notes are filled in.
 */
const keepsVendors = ({ rights }: ShowAtWork): boolean => rights.manage || rights.vendor;

/**
 * `logVendorArrival` uses this list as its check of rights, so widening the filter also widens who
 * may record an arrival. `canLog` is worked out once for the show and is the same on each row.
 * `setup` is spread last, so a field in it with the name of an earlier one would replace that one.
 */
export const vendorsOf = (work: ShowAtWork): DayVendor[] => {
  const { town, account, show } = work;
  const canLog = isShowDay(town, show);
  return partnersOn(work)
    .filter(({ type, owner }) => type === 'vendor' && (keepsVendors(work) || owner === account.id))
    .map(({ id, revision, title: name, status, arrivedAt, owner, brief, setup }) => ({
      id,
      revision,
      name,
      status,
      arrivedAt,
      canLog,
      own: owner === account.id,
      instructions: brief,
      contact: personName(town, owner),
      ...setup,
    }));
};

/** Everything on the page but the run of show and its clock. */
const briefOf = (work: ShowAtWork) => {
  const { town, account, show, production, rights } = work;
  // A guide field that was not filled in becomes empty text, so the page gets a string in either
  // case.
  const written = (phase: PhaseId, field: string) =>
    String(keptPhase(guideOf(town, show.id), phase).fields[field] ?? '');
  // Texts for crew go through this helper and are blank without the day right. `backline` calls
  // `written` directly, so everybody with a part in the day reads it.
  const forCrew = (phase: PhaseId, field: string) => (rights.day ? written(phase, field) : '');
  const fact = (key: VenueFactKey) => effectiveFact(town, show, key)?.detail ?? '';
  const names = confirmedLineup(town, show);
  // Bands are matched to their pages by exact name. A confirmed name without such a page stays in
  // the lineup with an undefined `id`.
  const pages = lineupOf(town, show);
  // What a member may not see is left out or blanked here, so a new field needs its own check of
  // rights. A cancelled show counts as cancelled even if it is also disrupted, because `isOff` is
  // asked first. Notices lose their author and time, and `urgent` is present only when it is true.
  // A band plot is listed once one of its four details exists, and an uploaded file shows only as
  // a yes or no.
  return {
    event: {
      id: show.id,
      title: show.title,
      date: show.date,
      venue: show.venue ?? '',
      time: startTimeOf(show),
      lineup: names.join(' / '),
      publicEventId: isOpen(show) ? show.id : undefined,
      calledOff: isOff(town, show.id)
        ? ('cancelled' as const)
        : showDisrupted(show)
          ? ('postponed' as const)
          : undefined,
    },
    notices: noticesOn(town, show.id)
      .filter((notice) => runsDay(work) || isMeantFor(town, account, notice))
      .map(({ id, revision, show: _, by, at, urgent, ...data }) => ({
        id,
        revision,
        data: { ...data, ...(urgent && { urgent }) },
      })),
    crew: crewOf(work),
    vendors: vendorsOf(work),
    canManageVendors: keepsVendors(work),
    briefing: {
      lead: personOf(town, production.lead)?.name ?? '',
      address: town.venues.get(show.venueId ?? '')?.address ?? '',
      accessibility: fact('entranceAccess'),
      age: show.age ?? '',
      capacity: production.capacity,
      ...curfewOf(town, show.id),
      lineup: names.map((name) => ({ name, id: pages.find((band) => band.name === name)?.id })),
      vendorNotes: keepsVendors(work) ? written('final', 'vendorList') : '',
      staffing: forCrew('final', 'staffNames'),
      mediaHandoff: forCrew('content', 'coveragePlan'),
    },
    ...venueLogistics(town, show),
    plots: forCrew('content', 'techNeeds'),
    backline: written('structure', 'backline'),
    media: forCrew('content', 'photoDestination'),
    packet: [forCrew('showweek', 'packet'), forCrew('showweek', 'dayNotes')].filter(Boolean).join('\n'),
    artistDocuments: rights.manage ? documentsSharedWith(town, show) : [],
    bandPlots: partnersOn(work)
      .filter((partner) => standsForBand(town, partner) && (rights.day || partner.owner === account.id))
      .filter(({ arrival, technical, stagePlot, plotFile }) => arrival || technical || stagePlot || plotFile)
      .map(({ id, band, arrival, technical: notes, stagePlot: link, plotFile }) => ({
        id,
        band,
        arrival,
        notes,
        link,
        file: Boolean(plotFile),
      })),
    guests: rights.manage || rights.door ? guestsAtDoor(town, show.id) : [],
  };
};

/**
 * `basis` is a digest of the member's brief, so it changes with what that member sees, while the
 * clock stamp lies outside it and leaves it alone. Asked for alone, the timing builds the brief
 * just for this digest. `dayView` passes its own, which saves building it twice and keeps the
 * digest true to the page it goes out with.
 */
export const timingView = (work: ShowAtWork, brief = briefOf(work)): DayTimingView => {
  const { town, show, production } = work;
  return {
    event: { date: show.date },
    access: accessOf(work),
    revision: production.revision,
    basis: digest(brief),
    timing: { stamp: town.clock.now(), rows: timingRowsOf(town, show) },
    schedule: runOfShowOf(town, show.id),
    scheduleProgress: progressOf(town, show.id),
  };
};

/**
 * The order of the spreads matters. Both parts have an `event`, and the one from the timing holds
 * only the date, so the brief has to come last for the title, venue and lineup to survive.
 */
export const dayView = (work: ShowAtWork): ShowDayView => {
  const brief = briefOf(work);
  return { ...timingView(work, brief), ...brief };
};
