/** The stores of open work and of the applications to it, and what follows from them. */
import { path } from '../../../site/kit/answers.ts';
import type {
  ApplicationState,
  CrewOpportunity,
  OpportunityApplication,
  OpportunityTerms,
} from '../../../site/records/open-work-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { refuse } from '../../server/http.ts';
import { isCrew } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { scheduleCheck } from '../schedule-check.ts';
import { fellThrough, isOff, type Shift, staffsShow } from '../shifts/shifts.ts';
import type { StoredTerms } from '../shifts/stored-terms.ts';
import { missingSkills, skills } from '../skills.ts';

type Posted = 'id' | 'title' | 'state' | 'slots' | 'waitlist' | 'method' | 'questions' | 'instructions';
type Rules = 'responseDeadline' | 'responseHours' | 'releaseRule' | 'visibility';

export interface Opening
  extends Pick<CrewOpportunity, Posted | 'revision' | 'termsRevision'>,
    Pick<OpportunityTerms, Rules | 'simpleVolunteerConfirmed' | 'securityDuties'> {
  show: string;
  /** Who posted it, and when it was last saved. */
  by: string;
  saved: string;
  /** What a shift made from it will say. */
  commitment: StoredTerms;
  privateDirections: string;
  invitees: string[];
  /** Whether the present terms were published. Only then may places be offered to applicants, even after closing. */
  announced: boolean;
  /** Whether all places are taken. A change also changes the revision, so that nobody joins the waitlist unawares. */
  full: boolean;
}

export interface Application
  extends Pick<
    OpportunityApplication,
    'id' | 'state' | 'responseUntil' | 'shiftId' | 'answers' | 'history' | 'revision'
  > {
  opening: string;
  account: string;
  /** Why release was asked for, or why staff decided as they did. No page shows it. */
  reason?: string | undefined;
}

export const stores = () => ({
  openings: new Map<string, Opening>(),
  /** By `keyOf(account, opening)`, in the order of the waitlist. */
  applications: new Map<string, Application>(),
});

export const applicationsTo = (town: Town, { id }: Pick<Opening, 'id'>): Application[] =>
  [...town.applications.values()].filter(({ opening }) => opening === id);

const placeTaking = ['held', 'offered', 'accepted', 'cancel_requested', 'release_review', 'fulfilled'];

const takesPlace = ({ state }: Application): boolean => placeTaking.includes(state);

/** Whether the application prevents its member from applying again. */
export const stands = (application: Application | undefined): boolean =>
  Boolean(
    application && (takesPlace(application) || ['applied', 'waitlisted', 'reassigned'].includes(application.state)),
  );

/** Those who wait for an answer or for a place. */
export const waitingFor = (town: Town, opening: Opening): string[] =>
  applicationsTo(town, opening)
    .filter(({ state }) => ['applied', 'waitlisted', 'held'].includes(state))
    .map(({ account }) => account);

export const shiftsFrom = (town: Town, { id }: Opening): Shift[] =>
  [...town.shifts.values()].filter(({ opening }) => opening === id);

/** Places of applicants, and of others who have taken one over. */
export const placesTaken = (town: Town, opening: Opening): number => {
  const taking = applicationsTo(town, opening).filter(takesPlace);
  const handedOn = shiftsFrom(town, opening).filter(
    (shift) => shift.account && !fellThrough(shift) && !taking.some(({ shiftId }) => shiftId === shift.id),
  );
  return taking.length + handedOn.length;
};

export const placesLeft = (town: Town, opening: Opening): number =>
  Math.max(0, opening.slots - placesTaken(town, opening));

export const isOpen = (town: Town, { state, responseDeadline, show }: Opening): boolean =>
  state === 'published' && responseDeadline > town.clock.stamp() && !isOff(town, show);

/** Whether open work is a draft that can still be published. */
export const isDrafted = (town: Town, { state, commitment, show }: Opening): boolean =>
  state === 'draft' && commitment.endsAt > town.clock.stamp() && !isOff(town, show);

export const isInAudience = (town: Town, account: Account, { visibility, invitees, commitment }: Opening): boolean => {
  if (visibility === 'invite_only') return invitees.includes(account.id);
  if (visibility === 'members' || isCrew(town, account)) return true;
  return Object.keys(skills).some((skill) => !missingSkills(town, account.id, [skill], commitment.date).length);
};

/** Open work that a member may apply for now. */
export const openingsFor = (town: Town, account: Account): Opening[] =>
  [...town.openings.values()].filter((opening) => isOpen(town, opening) && isInAudience(town, account, opening));

export const unmetBy = (town: Town, account: string, { commitment }: Opening): string[] =>
  missingSkills(town, account, commitment.requirements, commitment.date).map(
    (skill) => `No current verification: ${skill}.`,
  );

export const scheduleFor = (town: Town, account: string, { show, commitment }: Opening, shiftId?: string) =>
  scheduleCheck(town, account, { id: shiftId, show, terms: commitment });

export const isEligible = (town: Town, id: string, opening: Opening): boolean => {
  const account = town.accounts.get(id);
  const isAsked = account && isHere(account) && isInAudience(town, account, opening);
  return Boolean(isAsked && !unmetBy(town, id, opening).length && !scheduleFor(town, id, opening).blocked);
};

/** Open work. Refuses everybody but its staff, its audience and those who have applied, as if it did not exist. */
export const openingFor = (town: Town, account: Account, id: string): Opening => {
  const opening = town.openings.get(id);
  const isSeen =
    opening &&
    (staffsShow(town, account, opening.show) ||
      (opening.state !== 'draft' && isInAudience(town, account, opening)) ||
      applicationsTo(town, opening).some((application) => application.account === account.id));
  return isSeen ? opening : refuse(404, 'This opportunity is not available to your account.');
};

export const moveApplication = (
  town: Town,
  application: Application,
  state: ApplicationState,
  changes: Partial<Application> = {},
): void => {
  application.history.push({ state, at: town.clock.stamp() });
  Object.assign(application, { responseUntil: undefined }, changes, { state, revision: application.revision + 1 });
};

export const tellOfOpening = (
  town: Town,
  opening: Opening,
  people: readonly string[],
  news: string,
  actor?: string,
) => {
  const text = `${news}: ${opening.title}`;
  const href = path`#/work/opportunities/${opening.id}`;
  for (const account of people) tell(town, { account, kind: 'work', text, href, ...(actor && { actor }) });
};
