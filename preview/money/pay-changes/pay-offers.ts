/** All kinds of offers for which a member can request other pay, in a common form. */

import type { PayTerms } from '../../../site/records/pay-change-records.ts';
import type { ScheduleCheck } from '../../../site/records/shift-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { partnerOffer } from '../../operations/partner-pay.ts';
import { taskOffer } from '../../production/tasks/pay-offer.ts';
import { entryOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { checkFree, scheduleCheck } from '../../staffing/schedule-check.ts';
import { agreeTo, checkTaking, makeMove, type Said } from '../../staffing/shifts/moves.ts';
import { unfitFor } from '../../staffing/shifts/offers.ts';
import { isOff, leadsOf, shiftHref, staffsShow } from '../../staffing/shifts/shifts.ts';
import { completeTerms } from '../../staffing/shifts/terms.ts';

export interface PayOffer {
  name: string;
  show: string;
  href: string;
  /** The member it was made to. */
  account: string;
  revision: number;
  /** Changes with the terms, as a request is only about one version. */
  version: number | string;
  /** `open` if the member can still accept it. */
  standing: 'open' | 'expired' | 'answered';
  deadline: string;
  /** Missing if the work is unpaid. */
  pay: PayTerms | undefined;
  /** The length of the work, where the member cannot change it. */
  fixedMinutes?: number;
  requiresPreparation?: boolean;
  schedule?(): ScheduleCheck;
  /** The people who are notified of a request. `reviews` says who may decide it. */
  reviewers(): string[];
  reviews(account: Account): boolean;
  /** Refuses when the member could not accept the offer now. */
  checkAsking?(said: Said): void;
  /** Accepts the offer for the member with this pay, and confirms it. Returns the accepted version. */
  confirm(reviewer: string, pay: PayTerms): number | string;
}

const shiftOffer = (town: Town, id: string): PayOffer | undefined => {
  const shift = town.shifts.get(id);
  if (!shift?.account) return undefined;
  const { account, show, status, terms, revision, version } = shift;
  const { payoutBasis: basis, payoutRate: rate, expectedPayout: total, currency, durationMinutes: minutes } = terms;
  const isOpen = status === 'offered' && !isOff(town, show);
  return {
    name: crewRoleName(terms.role),
    show,
    href: shiftHref(shift),
    account,
    revision,
    version,
    standing: isOpen ? 'open' : status === 'expired' ? 'expired' : 'answered',
    deadline: terms.responseUntil,
    pay:
      terms.compensation === 'paid'
        ? { basis, rate, total, currency, minutes, method: terms.paymentMethod }
        : undefined,
    fixedMinutes: minutes,
    requiresPreparation: Boolean(terms.preparation),
    schedule: () => scheduleCheck(town, account, shift),
    reviewers: () => leadsOf(town, shift),
    reviews: (reviewer) => staffsShow(town, reviewer, show),
    checkAsking: (said) => checkTaking(town, account, shift, terms, said),
    confirm(reviewer, pay) {
      const unfit = unfitFor(town, account, show, terms, true);
      if (unfit) refuse(409, unfit);
      checkFree(town, account, shift);
      const wanted = { payoutBasis: pay.basis, payoutRate: pay.rate, ...(pay.method && { paymentMethod: pay.method }) };
      agreeTo(
        town,
        shift,
        ++shift.lastVersion,
        completeTerms(town, show, wanted, terms),
        'Accepted with a pay change.',
      );
      return makeMove(town, reviewer, shift, 'confirm').version;
    },
  };
};

/** By the type in the address. A new kind of offer is added here. */
const kinds: Record<string, (town: Town, id: string) => PayOffer | undefined> = {
  shift: shiftOffer,
  task: taskOffer,
  partner: partnerOffer,
};

export const payOffer = (town: Town, type: string, id: string): PayOffer | undefined =>
  entryOf(kinds, type)?.(town, id);
