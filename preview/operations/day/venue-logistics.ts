import { clockText } from '../../../site/kit/time/clock-display.ts';
import { effectiveFact } from '../../pages/venues/venues.ts';
import { guideOf, keptPhase } from '../../production/guide/guides.ts';
import { productionOf } from '../../production/productions.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { keptPacket } from '../../specialist/technical/packets.ts';

/** How the crew get in, where they park and what they play through. What the guide says comes first. */
export const venueLogistics = (town: Town, show: ShowRecord) => {
  const written = (field: string) => String(keptPhase(guideOf(town, show.id), 'final').fields[field] ?? '');
  const { loadIn } = productionOf(town, show.id);
  const { system } = keptPacket(town, show.id).facts;
  return {
    loadIn: written('loadIn') || (loadIn && `From ${clockText(loadIn)}.`),
    parking: written('parking') || (effectiveFact(town, show, 'parkingTransit')?.detail ?? ''),
    gear: system?.status === 'confirmed' ? system.value : '',
  };
};
