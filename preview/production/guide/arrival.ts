/** Load-in and parking of a show. The guide's own text comes before what other records say. */
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { effectiveFact } from '../../pages/venues/venues.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { productionOf } from '../productions.ts';
import { guideOf, keptPhase } from './guides.ts';

/** Load-in and parking from other records, shown while the guide's own fields are empty. */
export const knownArrival = (town: Town, show: ShowRecord) => {
  const { loadIn } = productionOf(town, show.id);
  return {
    loadIn: loadIn && `From ${clockText(loadIn)}.`,
    parking: effectiveFact(town, show, 'parkingTransit')?.detail ?? '',
  };
};

export const arrivalOf = (town: Town, show: ShowRecord) => {
  const { loadIn, parking } = keptPhase(guideOf(town, show.id), 'final').fields;
  const known = knownArrival(town, show);
  return { loadIn: String(loadIn ?? '') || known.loadIn, parking: String(parking ?? '') || known.parking };
};
