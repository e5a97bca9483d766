/** What a volunteer's shift has beside its agreement: the report, the credit, the benefit and the street route. */
import { path } from '../../../site/kit/answers.ts';
import type { CompletionReport, StreetStop } from '../../../site/records/volunteer-records.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { Shift } from '../shifts/shifts.ts';

export interface VolunteerWork {
  /** It goes when this account does. */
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

/** Made when first needed. */
export const volunteerWorkOf = (town: Town, { id, account }: Shift): VolunteerWork => {
  const work = town.volunteerTasks.get(id) ?? { account, route: { revision: 0, stops: [] } };
  town.volunteerTasks.set(id, work);
  return work;
};

/** Half an hour before its call, so that whoever comes early can check in. */
export const hasStarted = (town: Town, { terms }: Shift): boolean => terms.startsAt <= town.clock.stamp(30 * 60_000);

/** Work for a funded benefit is confirmed only once the worker really holds that benefit. */
export const checkBenefitHeld = (town: Town, { id, terms }: Shift): void => {
  if (terms.compensation !== 'benefit' || !terms.preparation?.benefitRewardId) return;
  const { state } = town.reservations.get(town.volunteerTasks.get(id)?.reservation ?? '') ?? {};
  if (state !== 'confirmed' && state !== 'redeemed')
    refuse(409, 'Link the worker’s confirmed benefit reservation on the task page before confirming coverage.');
};
