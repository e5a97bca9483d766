/** What a volunteer's shift has beside its agreement: the report, the credit, the benefit and the street route. */
import { path } from '../../../site/kit/answers.ts';
import type { CompletionReport, StreetStop } from '../../../site/records/volunteer-records.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { Shift } from '../shifts/shifts.ts';

export interface VolunteerWork {
  /** The worker. The row is deleted with this account. */
  account: string | undefined;
  /** `files` are ids of private files. */
  report?: Omit<CompletionReport, 'files'> & { files: string[] };
  /** The id of its evidence in the participation ledger. */
  credit?: string;
  reservation?: string;
  route: {
    revision: number;
    stops: StreetStop[];
    /** A replacement of the flyer that the agreement names. */
    art?: { id: string; version: string; label: string; acknowledged: boolean };
  };
}

export const stores = () => ({
  /** By shift. */
  volunteerTasks: new Map<string, VolunteerWork>(),
});

export const isVolunteerTask = ({ account, terms }: Shift): boolean =>
  Boolean(account) && ['other', 'street_team'].includes(terms.role);

export const volunteerHref = ({ id }: Pick<Shift, 'id'>): string => path`#/work/volunteer/shift/${id}`;

export const volunteerWorkOf = (town: Town, { id, account }: Shift): VolunteerWork =>
  town.volunteerTasks.get(id) ?? { account, route: { revision: 0, stops: [] } };

/** The data of a shift, to be changed. Creates it if there is none yet. */
export const openVolunteerWork = (town: Town, shift: Shift): VolunteerWork => {
  const work = volunteerWorkOf(town, shift);
  town.volunteerTasks.set(shift.id, work);
  return work;
};

type Route = VolunteerWork['route'];

export const newStop = (label: string): StreetStop => ({ id: crypto.randomUUID(), label, outcome: '', note: '' });

export const stopsLeft = ({ stops }: Route): StreetStop[] =>
  stops.filter(({ outcome }) => outcome !== 'delivered' && outcome !== 'transferred');

/** Passes stops on to another route. The notes on them stay with their writer. */
export const handOver = (from: Route, to: Route, stops: StreetStop[]): void => {
  for (const stop of stops) {
    stop.outcome = 'transferred';
    const known = to.stops.find(({ label }) => label === stop.label);
    if (!known) to.stops.push(newStop(stop.label));
    else if (known.outcome !== 'delivered') known.outcome = '';
  }
  for (const changed of [from, to]) changed.revision++;
};

/** Whether a stop is passed on. Those where the flyer was refused, or that were not safe, are not. */
const passesOn = ({ outcome }: StreetStop): boolean => outcome !== 'declined' && outcome !== 'unsafe';

/** The worker who takes over a place continues its route, with the flyer and the stops that are left. */
export const takeOverRoute = (town: Town, shift: Shift): void => {
  if (shift.terms.role !== 'street_team') return;
  const before = ({ id }: Shift) => [...town.shifts.values()].find(({ next }) => next === id);
  for (let earlier = before(shift); earlier; earlier = before(earlier)) {
    const from = town.volunteerTasks.get(earlier.id)?.route;
    if (!from?.revision) continue;
    const { route } = openVolunteerWork(town, shift);
    if (from.art) route.art ??= { ...from.art, acknowledged: false };
    handOver(from, route, stopsLeft(from).filter(passesOn));
  }
};

/** True from half an hour before the call, so that workers who come early can check in. */
export const hasStarted = (town: Town, { terms }: Shift): boolean => terms.startsAt <= town.clock.stamp(30 * 60_000);

/** Work for a funded benefit is confirmed only once the worker really holds that benefit. */
export const checkBenefitHeld = (town: Town, { id, terms }: Shift): void => {
  if (terms.compensation !== 'benefit' || !terms.preparation?.benefitRewardId) return;
  const { state } = town.reservations.get(town.volunteerTasks.get(id)?.reservation ?? '') ?? {};
  if (state !== 'confirmed' && state !== 'redeemed')
    refuse(409, 'Link the worker’s confirmed benefit reservation on the task page before confirming coverage.');
};
