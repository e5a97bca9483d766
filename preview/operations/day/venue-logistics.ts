import { arrivalOf } from '../../production/guide/arrival.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { keptPacket } from '../../specialist/technical/packets.ts';

/** How the crew get in, where they park and what they play through. */
export const venueLogistics = (town: Town, show: ShowRecord) => {
  const { system } = keptPacket(town, show.id).facts;
  return { ...arrivalOf(town, show), gear: system?.status === 'confirmed' ? system.value : '' };
};
