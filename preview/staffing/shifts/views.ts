/** The data of the shift pages, and which roles of a show are not covered yet. */

import { clockValue } from '../../../site/kit/time/clock-display.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { usualCrew } from '../../../site/production/shared/planning-defaults.ts';
import type { CrewShift, DoorReadiness, ShiftStatus, StaffedShow } from '../../../site/records/shift-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { coverageTimeline } from '../../../site/staffing/shared/coverage.ts';
import type { Account } from '../../account/people.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { showsWith } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { instantAt } from '../../shows/show-night.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { scheduleCheck } from '../schedule-check.ts';
import { allows } from './moves.ts';
import {
  confirmedCrew,
  isForThisNight,
  isLive,
  isOff,
  openProposal,
  type Shift,
  shiftsOn,
  staffsShow,
  titleOfShow,
} from './shifts.ts';
import { shownTerms } from './stored-terms.ts';
import { differencesOf } from './terms.ts';

export const shiftStatusLabels: Record<ShiftStatus, string> = {
  needed: 'Open place',
  offered: 'Offered',
  accepted: 'Awaiting confirmation',
  confirmed: 'Confirmed',
  attended: 'Attended',
  completed: 'Completed',
  declined: 'Declined',
  expired: 'Expired',
  cancelled: 'Cancelled',
};

/** Whether the worker of a door shift can open the door, which needs a right of its own. */
export const doorReadinessOf = (town: Town, shift: Shift): DoorReadiness => {
  const worker = town.accounts.get(shift.account ?? '');
  if (shift.terms.role !== 'door' || !worker || !isLive(shift) || isOff(town, shift.show)) return '';
  if (!town.shows.get(shift.show)?.published) return 'no_listing';
  return holds(worker, 'checkin', shift.show) ? 'ready' : 'missing_access';
};

/** Whether the worker can ask for other pay: only for paid work that was offered to them by name. */
export const hasDirectPay = ({ account, terms }: Shift): boolean => Boolean(account) && terms.compensation === 'paid';

export const shiftView = (town: Town, viewer: Account, shift: Shift): CrewShift => {
  const { id, show, account, status, version, revision, terms, pending, acceptedVersions, history } = shift;
  const mine = account === viewer.id;
  const manager = staffsShow(town, viewer, show);
  const contact = personOf(town, terms.contactId);
  const toWeigh = mine && (status === 'offered' || pending);
  return {
    id,
    status,
    version,
    revision,
    terms: shownTerms(terms),
    acceptedVersions: acceptedVersions.map((accepted) => ({ ...accepted, terms: shownTerms(accepted.terms) })),
    history,
    mine,
    manager,
    eventId: show,
    event: { id: show, title: titleOfShow(town, show) },
    pending: pending && {
      version: pending.version,
      terms: shownTerms(pending.terms),
      expired: pending.terms.responseUntil <= town.clock.stamp(),
      differences: differencesOf(shownTerms(terms), shownTerms(pending.terms)),
    },
    owner: account ? { id: account, name: personName(town, account) } : undefined,
    contact: contact && { name: contact.name, username: contact.username },
    confirmer: personOf(town, town.productions.get(show)?.lead)?.name ?? 'lead',
    canConfirm: manager && allows(town, shift, 'confirm'),
    canManageDoorAccess: isAdministrator(viewer),
    doorReadiness: doorReadinessOf(town, shift),
    directPay: hasDirectPay(shift),
    cancelled: isOff(town, show),
    ...(shift.cancelReason && { cancelReason: shift.cancelReason }),
    schedule: scheduleCheck(town, toWeigh ? account : undefined, { id, show, terms: pending?.terms ?? terms }),
  };
};

/** Shows since yesterday that a member may staff. `also` is the id of one that is included whatever its date. */
export const showsToStaff = (town: Town, account: Account, also = ''): ShowRecord[] =>
  showsWith(town, account, 'assignShifts').filter(
    ({ id, date }) => id === also || (date >= town.clock.day(-1) && !isOff(town, id)),
  );

/** Those of `showsToStaff` that somebody here leads or works on. Others are just listings. */
export const showsToCrew = (town: Town, account: Account): ShowRecord[] =>
  showsToStaff(town, account).filter(({ id }) => town.productions.get(id)?.lead || shiftsOn(town, id).length);

const minutesBefore = (time: string, minutes: number): string =>
  new Date(Date.parse(`2000-01-02T${time}:00Z`) - minutes * 60_000).toISOString().slice(11, 16);

/** When each role is usually called on the day of a show: with the load-in, or a while before the doors. */
export const callTimesOf = (town: Town, show: ShowRecord): Record<string, string> => {
  const doors = clockValue(show.doorsTime || show.showTime);
  const loadIn = clockValue(town.productions.get(show.id)?.loadIn) || (doors && minutesBefore(doors, 120));
  const before = (minutes: number) => doors && minutesBefore(doors, minutes);
  const times = {
    show_lead: loadIn,
    sound: loadIn,
    stage: loadIn,
    vendor: before(60),
    video: before(60),
    door: before(30),
    security: before(30),
    photo: before(15),
    other: before(60),
  };
  return Object.fromEntries(Object.entries(times).filter(([, time]) => time));
};

export const staffedShow = (town: Town, show: ShowRecord): StaffedShow => ({
  id: show.id,
  title: show.title,
  date: show.date,
  timeZone: show.timeZone ?? sceneZone,
  venue: show.venue ?? '',
  leadId: town.productions.get(show.id)?.lead ?? '',
});

/** A show that was not requested with a preset needs the usual crew. */
export const presetRoles = (town: Town, show: string): string[] => town.productions.get(show)?.crewRoles ?? usualCrew;

/** The roles whose confirmed shifts leave open a stretch of the night that is still to come. */
const partlyCovered = (town: Town, show: ShowRecord, confirmed: readonly Shift[]): string[] => {
  const shifts = confirmed.map(({ terms, status }) => ({ ...terms, status }));
  const tracks = coverageTimeline(show.date, runOfShowOf(town, show.id), shifts)?.tracks ?? [];
  return tracks
    .filter(({ gaps }) => gaps.some(([, until]) => (instantAt(show, until) ?? 0) > town.clock.now()))
    .map(({ role }) => role);
};

/** Roles from the show's preset and its open shifts without confirmed shifts for the whole night. */
export const uncoveredRoles = (town: Town, id: string): string[] => {
  const show = town.shows.get(id);
  if (!show || isOff(town, id)) return [];
  const confirmed = confirmedCrew(town, id);
  const partly = partlyCovered(town, show, confirmed);
  const open = shiftsOn(town, id).filter((shift) => shift.status === 'needed' && isForThisNight(town, shift));
  const wanted = new Set([...presetRoles(town, id), ...open.map(({ terms }) => terms.role)]);
  return [...wanted].filter((role) => partly.includes(role) || !confirmed.some(({ terms }) => terms.role === role));
};

/** The uncovered roles of a coming show. None for a past one. */
export const coverageGaps = (town: Town, show: ShowRecord): string[] =>
  show.date && !isNightOver(show, town.clock.now()) ? uncoveredRoles(town, show.id) : [];

/** Uncovered roles that nobody has dealt with: no open place, and no offer or shift that waits for an answer. */
export const unaskedRoles = (town: Town, show: string): string[] => {
  const inProgress = shiftsOn(town, show).filter(
    (shift) =>
      shift.status === 'needed' || (isLive(shift) && (openProposal(town, shift) || isForThisNight(town, shift))),
  );
  return uncoveredRoles(town, show).filter((role) => !inProgress.some(({ terms }) => terms.role === role));
};
