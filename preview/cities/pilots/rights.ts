/** Who may do what in a city. Every flag of its pages and every refusal comes from here. */
import type { CityRights, CityStepId } from '../../../site/records/city-records.ts';
import type { Account } from '../../account/people.ts';
import { refuse } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type City, type CityAction, grantsInCity, hasInvitation, isActive, rolesOf, worksInCity } from './pilots.ts';

export interface CityAtWork {
  town: Town;
  account: Account;
  city: City;
  rights: CityRights;
  /** Whether the member is on the team or an administrator. Otherwise they are an organizer. */
  isTeam: boolean;
}

/** The right that each step needs. Only administrators change the team. */
const editedWith: [CityStepId, CityAction?][] = [
  ['identity', 'city.edit_setup'],
  ['geography', 'city.edit_setup'],
  ['team'],
  ['sources', 'city.edit_references'],
  ['policy', 'city.edit_policy'],
  ['resources', 'city.edit_references'],
  ['readiness', 'city.edit_setup'],
];

export const cityRights = (town: Town, account: Account, city: City): CityRights => {
  const platform = isAdministrator(account);
  const may = (action?: CityAction) => platform || (action !== undefined && grantsInCity(city, account.id, action));
  return {
    platform,
    onboard: may('city.onboard_organizers'),
    eligibility: may('city.request_eligibility_review'),
    preview: may('city.review_perspectives'),
    report: may('city.read_reports'),
    showCreate: isActive(town, city) && (may('city.create_shows') || hasInvitation(city, account.id, 'approved')),
    steps: editedWith.flatMap(([step, action]) => (may(action) ? step : [])),
  };
};

export const opensCity = (account: Account, city: City): boolean =>
  isAdministrator(account) || worksInCity(city, account.id);

/** The city with the member's rights in it. For others it is refused as if it did not exist. */
export const cityAtWork = (town: Town, account: Account, id: string): CityAtWork => {
  const city = town.cityPilots.get(id);
  if (!city && isAdministrator(account)) refuse(404, 'This city workspace does not exist.');
  if (!city || !opensCity(account, city)) return refuse(403, 'This city workspace is not assigned to you.');
  const rights = cityRights(town, account, city);
  return { town, account, city, rights, isTeam: rights.platform || rolesOf(city, account.id).length > 0 };
};

export const allow = (isAllowed: boolean): void => {
  if (!isAllowed) refuse(403, 'This is outside your current city authority.');
};
