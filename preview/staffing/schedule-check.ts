/**
 * Compares a piece of work with a person's other plans: reasons against it, and warnings that they must acknowledge.
 */

import { counted } from '../../site/kit/words.ts';
import type { ScheduleCheck } from '../../site/records/shift-records.ts';
import { crewRoleName } from '../../site/staffing/shared/crew-roles.ts';
import { digest, ownedBy, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { availabilityOf, unavailableFor } from './open-work/availability.ts';
import { isHeld, isOff, type Shift, titleOfShow } from './shifts/shifts.ts';
import type { StoredTerms } from './shifts/stored-terms.ts';

export interface Work {
  /** The id of the shift, if the work is one already, so that it is not in conflict with itself. */
  id?: string | undefined;
  show: string;
  terms: Pick<StoredTerms, 'startsAt' | 'endsAt' | 'location'>;
}

type Finding = { reason: string } | { warning: string };

/** In minutes. Shifts at two places that are closer than this cause a warning, unless the member set another buffer. */
const closeMinutes = 120;

const heldBeside = (town: Town, account: string, { id }: Work): Shift[] =>
  ownedBy(town.shifts, account).filter((other) => other.id !== id && isHeld(other) && !isOff(town, other.show));

/**
 * Whether the member has another shift on this show in these hours. That is allowed: one person can have two duties.
 */
export const otherDuty = (town: Town, account: string, work: Work): 'held' | 'offered' | undefined => {
  const { startsAt, endsAt } = work.terms;
  const others = ownedBy(town.shifts, account).filter(
    ({ id, show, terms }) => id !== work.id && show === work.show && terms.startsAt < endsAt && startsAt < terms.endsAt,
  );
  if (others.some(isHeld)) return 'held';
  return others.some(({ status }) => status === 'offered') ? 'offered' : undefined;
};

const otherShifts = (town: Town, account: string, work: Work): Finding[] => {
  const { show, terms } = work;
  return heldBeside(town, account, work).flatMap((other): Finding[] => {
    const { startsAt, endsAt, role, location } = other.terms;
    const between = Math.max(
      Date.parse(startsAt) - Date.parse(terms.endsAt),
      Date.parse(terms.startsAt) - Date.parse(endsAt),
    );
    const named = `the ${crewRoleName(role)} shift at ${titleOfShow(town, other.show)}`;
    if (between < 0)
      return other.show === show
        ? [{ warning: `This overlaps ${named}. Check that one person can do both.` }]
        : [{ reason: `This overlaps ${named}.` }];
    const gap = counted(between / 60_000, 'minute');
    return between < (availabilityOf(town, account).travelMinutes ?? closeMinutes) * 60_000 &&
      location !== terms.location
      ? [{ warning: `Only ${gap} between this and ${named} (${location}). Check the travel time.` }]
      : [];
  });
};

/** Whatever else knows about a person's time adds its line here. */
const checks: ((town: Town, account: string, work: Work) => Finding[])[] = [
  otherShifts,
  (town, account, { terms }) => unavailableFor(town, account, terms).map((reason) => ({ reason })),
];

export const scheduleCheck = (town: Town, account: string | undefined, work: Work): ScheduleCheck => {
  const found = account ? checks.flatMap((check) => check(town, account, work)) : [];
  const reasons = found.flatMap((finding) => ('reason' in finding ? finding.reason : []));
  const warnings = found.flatMap((finding) => ('warning' in finding ? finding.warning : []));
  return { blocked: reasons.length > 0, reasons, warnings, ack: warnings.length ? digest([account, warnings]) : '' };
};

/** Refuses work that is blocked. */
export const checkFree = (town: Town, account: string | undefined, work: Work): ScheduleCheck => {
  const check = scheduleCheck(town, account, work);
  return check.blocked ? refuse(409, `Schedule conflict. ${check.reasons.join(' ')}`) : check;
};

/** Like `checkFree`, but also refuses unless the present warnings are acknowledged. */
export const checkSchedule = (town: Town, account: string, work: Work, scheduleAck: unknown): void => {
  const { warnings, ack } = checkFree(town, account, work);
  if (warnings.length && scheduleAck !== ack)
    refuse(409, `Review the current travel warning and tick its box first. ${warnings.join(' ')}`);
};
