/** The people of Crew HQ as its pages name and offer them. */
import type { AssignablePerson, WorkPerson } from '../../site/records/production-store-records.ts';
import { type Account, isHere } from '../account/people.ts';
import { holds, isCrew } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/** Undefined for an account that was removed. */
export const personOf = (town: Town, id: string | undefined): WorkPerson | undefined => {
  // An undefined id is looked up as an empty one, so callers can pass an optional lead or assignee
  // without checking it first.
  const account = town.accounts.get(id ?? '');
  // The username stands in when there is no profile or no display name in it.
  const name = account && (town.profiles.get(account.id)?.display_name ?? account.username);
  return account && { id: account.id, name: name ?? '', username: account.username };
};

/**
 * For places that must print something: a removed account and a missing id both give 'Former
 * member'. Where the difference counts, use `personOf` and test for undefined.
 */
export const personName = (town: Town, id: string | undefined): string => personOf(town, id)?.name ?? 'Former member';

/** The crew roles and kinds of work that a recognition or an approved profile type verifies. */
const verifies: Record<string, string[]> = {
  crew: ['stage', 'door', 'security'],
  crew_lead: ['stage', 'door', 'security', 'show_lead'],
  show_lead: ['show_lead'],
  promoter: ['promoter', 'promo'],
  sound_engineer: ['sound'],
  kx_tv_crew: ['video'],
  flyer_artist: ['flyer'],
  volunteer: ['volunteer'],
  ambassador: ['street_team', 'promo'],
  photographer: ['photo', 'coverage'],
  vendor: ['vendor'],
};

/**
 * Roles held and approved profile types count alike, while a pending review verifies nothing. An
 * approved promoter who is also an ambassador gets promoter, promo and street_team: both bring
 * promo, and the Set keeps it once.
 */
export const qualifiesOf = (town: Town, account: Account): string[] => {
  const { roles = [], reviews = [] } = town.profiles.get(account.id) ?? {};
  const types = reviews.filter(({ status }) => status === 'approved').map(({ type }) => type);
  // The street team is also recognised by a right on the account, so somebody without a profile
  // can still qualify for it.
  const isStreetTeam = ['street_team', 'street_team_lead'].some((right) => holds(account, right));
  // A role that `verifies` does not know adds nothing and raises no error.
  const all = [...roles, ...types].flatMap((held) => verifies[held] ?? []);
  return [...new Set([...all, ...(isStreetTeam ? ['street_team'] : [])])];
};

/** Everybody who can be given work, by name. */
export const crewPeople = (town: Town): AssignablePerson[] =>
  [...town.accounts.values()]
    .filter(isHere)
    .map((account) => ({ account, qualifies: qualifiesOf(town, account) }))
    .filter(({ account, qualifies }) => qualifies.length > 0 || isCrew(town, account))
    .map(({ account, qualifies }) => ({
      ...(personOf(town, account.id) as WorkPerson),
      qualifies,
      doorScopes: account.permissions.flatMap(({ capability, event_id }) => (capability === 'checkin' ? event_id : [])),
    }))
    .sort((one, other) => one.name.localeCompare(other.name));
