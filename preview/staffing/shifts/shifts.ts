/**
 * The one store of shifts. Offers, open roles and volunteer tasks are all rows of it. It is written through
 * `offers.ts` (new shifts, new terms) and `moves.ts` (every change of state).
 */
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { AcceptedVersion, ShiftStatus, ShiftStep } from '../../../site/records/shift-records.ts';
import { isCancelled } from '../../../site/shows/shared/show-order.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import type { Attached } from '../../server/desk-records.ts';
import { checkRevision, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isOfEarlierNight, listedDateAt } from '../../shows/show-night.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { StoredTerms } from './stored-terms.ts';

export interface Shift {
  id: string;
  show: string;
  /** The worker; nobody while the place is `needed`. */
  account?: string | undefined;
  status: ShiftStatus;
  revision: number;
  /** The number of the terms in force, and the highest number that was ever given out. */
  version: number;
  lastVersion: number;
  terms: StoredTerms;
  /** New terms that wait for the worker. */
  pending?: { version: number; terms: StoredTerms } | undefined;
  acceptedVersions: (AcceptedVersion & { terms: StoredTerms })[];
  history: ShiftStep[];
  /** Who made the offer. */
  by: string;
  created: string;
  updated: string;
  /** Who to ask next, in order. */
  backups: string[];
  /** An open role that eligible crew can see. */
  openToCrew?: boolean;
  /** The crew who would like this open role. */
  interested?: string[];
  /** The lead's record of how it was confirmed: a link, a note, a file. */
  proof?: string;
  reason?: string;
  confirmation?: Attached | undefined;
  /** The open work that it came from, and its title. */
  opening?: string;
  title?: string;
  arrivedAt?: string | undefined;
  /** Whether the worker is still coming, under the present terms. */
  reconfirmation?: { revision: number; status: 'asked' | 'confirmed' | 'declined'; note: string } | undefined;
  cancelReason?: string;
  /** The worker asked to be released; they stay responsible until that is approved. */
  release?: { at: string; reason: string } | undefined;
  /** The shift that took its place: the reopened one, or that of the replacement. */
  next?: string;
}

export const stores = () => ({ shifts: new Map<string, Shift>() });

const isIn =
  (...states: ShiftStatus[]) =>
  ({ status }: Pick<Shift, 'status'>): boolean =>
    states.includes(status);

/** The worker said yes, and the work is not done. */
export const isHeld = isIn('accepted', 'confirmed', 'attended');
/** Confirmed, also once the work is done. */
export const isCovered = isIn('confirmed', 'attended', 'completed');
/** Offered or accepted, but not completed. */
export const isLive = isIn('offered', 'accepted', 'confirmed', 'attended');
/** Ended without the work being done. */
export const fellThrough = isIn('declined', 'expired', 'cancelled');
/** The terms can no longer change. */
export const isSettled = isIn('attended', 'completed', 'cancelled');

/** The show's date when the worker first agreed to this day; until then its present date. */
const agreedNight = (show: ShowRecord, { acceptedVersions, terms }: Shift): string => {
  const agreed = acceptedVersions.find((version) => version.terms.date === terms.date);
  return agreed ? listedDateAt(show, agreed.at) : show.date;
};

/** Whether a shift counts for the show's present date. Workers may have agreed to an earlier date, or worked on it. */
export const isForThisNight = (town: Town, shift: Shift): boolean => {
  const show = town.shows.get(shift.show);
  if (!show) return true;
  return agreedNight(show, shift) === show.date && !(isSettled(shift) && isOfEarlierNight(show, shift.terms.date));
};

/** Whether the show moved before the shift was over, so that nobody was expected to work. */
export const hadMoved = (town: Town, shift: Shift): boolean => {
  const show = town.shows.get(shift.show);
  return show !== undefined && agreedNight(show, shift) !== listedDateAt(show, shift.terms.endsAt);
};

export const shiftsOn = (town: Town, show: string): Shift[] =>
  [...town.shifts.values()].filter((shift) => shift.show === show);

/**
 * The shifts that are confirmed for the show's present date. Everything that asks whether a place is covered uses this.
 */
export const confirmedCrew = (town: Town, show: string): Shift[] =>
  shiftsOn(town, show).filter((shift) => isCovered(shift) && isForThisNight(town, shift));

export const titleOfShow = (town: Town, show: string): string => town.shows.get(show)?.title ?? 'Unavailable show';

/** Whether a show is cancelled or deleted. Its shifts, offers and tasks do not store this, so their code asks here. */
export const isOff = (town: Town, id: string): boolean => {
  const show = town.shows.get(id);
  return !show || isCancelled(show) || town.productions.get(id)?.state === 'removed';
};

export const staffsShow = (town: Town, account: Account, show: string): boolean =>
  showRights(town, account, show, []).assignShifts;

/** A shift. Refuses everybody but its worker and those who staff its show, as if it did not exist. */
export const shiftFor = (town: Town, account: Account, id: string): Shift => {
  const shift = town.shifts.get(id);
  return shift && (shift.account === account.id || staffsShow(town, account, shift.show))
    ? shift
    : refuse(404, 'This shift is not available to your account.');
};

/** New terms, if the worker can still answer them. */
export const openProposal = (town: Town, { pending }: Shift): Shift['pending'] =>
  pending && pending.terms.responseUntil > town.clock.stamp() ? pending : undefined;

export const checkShift = (shift: Shift, revision: unknown): void =>
  checkRevision(revision, shift.revision, 'This shift changed since u opened it. Review it and try again.');

export const shiftHref = ({ id }: Pick<Shift, 'id'>): string => path`#/work/shifts/${id}`;

/** "Door · Rust Carnival, Jan 8, 2027". */
const shiftName = (town: Town, { terms, show }: Pick<Shift, 'terms' | 'show'>): string =>
  `${crewRoleName(terms.role)} · ${titleOfShow(town, show)}, ${dayLabel(terms.date)}`;

/** Every change of a shift is made here. A new `status` is added to the history with its reason. */
export const changeShift = (town: Town, shift: Shift, changes: Partial<Shift> = {}, reason = ''): Shift => {
  const at = town.clock.stamp();
  if (changes.status) shift.history.push({ to: changes.status, at, reason });
  return Object.assign(shift, changes, { revision: shift.revision + 1, updated: at });
};

/** The show's lead, and whoever made the offer while they still staff the show. */
export const leadsOf = (town: Town, { show, by }: Pick<Shift, 'show' | 'by'>): string[] =>
  [...new Set([town.productions.get(show)?.lead ?? '', by])].filter((id) => {
    const account = town.accounts.get(id);
    return account && staffsShow(town, account, show);
  });

/** Tells people what happened to a shift: "<news>: Door · Rust Carnival, Jan 8, 2027". They all read the `note` too. */
export const tellOfShift = (
  town: Town,
  shift: Shift,
  people: readonly (string | undefined)[],
  actor: string | undefined,
  news: string,
  { href = shiftHref(shift), urgent = false, note = '' } = {},
): void => {
  const text = `${news}: ${shiftName(town, shift)}`;
  for (const account of new Set(people))
    if (account)
      tell(town, {
        account,
        kind: 'work',
        text,
        href,
        show: shift.show,
        urgent,
        ...(actor && { actor }),
        ...(note && { note }),
      });
};
