/** Only an administrator publishes work that costs something; others save it as a draft for them. */
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isOff } from '../shifts/shifts.ts';
import type { Opening } from './openings.ts';

export const waitsForAdministrator = (town: Town, { by, show, state, commitment }: Opening): boolean =>
  state === 'draft' &&
  commitment.compensation !== 'unpaid' &&
  commitment.endsAt > town.clock.stamp() &&
  !isAdministrator(town.accounts.get(by)) &&
  !isOff(town, show);

export const costlyDrafts = (town: Town): Opening[] =>
  [...town.openings.values()].filter((opening) => waitsForAdministrator(town, opening));
