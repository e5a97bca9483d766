/** Only an administrator publishes work that costs something; others save it as a draft for them. */
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isDrafted, type Opening } from './openings.ts';

export const waitsForAdministrator = (town: Town, opening: Opening): boolean =>
  isDrafted(town, opening) &&
  opening.commitment.compensation !== 'unpaid' &&
  !isAdministrator(town.accounts.get(opening.by));

export const costlyDrafts = (town: Town): Opening[] =>
  [...town.openings.values()].filter((opening) => waitsForAdministrator(town, opening));
