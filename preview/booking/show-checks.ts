/** Whether a show's lineup and venue are confirmed: the one answer that every page gives. */
import type { Production } from '../../site/records/production-store-records.ts';
import { productionOf } from '../production/productions.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { confirmedLineup, waitsForBands } from './offers.ts';

type Check = Production['checks']['lineup'];

const lineupCheck = (town: Town, show: ShowRecord): Check => {
  const { checks, bookingManaged } = productionOf(town, show.id);
  // An offer that was waited for may have expired since, so work out the state again.
  const isSettled = checks.lineup === 'confirmed' || (bookingManaged && checks.lineup === 'waiting');
  if (!isSettled) return checks.lineup;
  if (waitsForBands(town, show)) return 'waiting';
  return confirmedLineup(town, show).length ? 'confirmed' : 'needed';
};

/** The lead's checks. The venue cannot be confirmed while the show has none. */
export const checksOf = (town: Town, show: ShowRecord): Production['checks'] => {
  const { checks } = productionOf(town, show.id);
  const venue = checks.venue === 'confirmed' && !show.venue ? 'needed' : checks.venue;
  return { ...checks, lineup: lineupCheck(town, show), venue };
};
