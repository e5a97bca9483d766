/** The facts of a show as its production states them. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { ProductionEvent } from '../../site/records/production-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import type { Town } from '../server/town.ts';
import { isOpen } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { lineupNames } from './guide/lineup.ts';

/**
 * Gathers the show's facts into one flat record. Facts that are undefined become empty strings,
 * and a show without a time zone gets that of the scene.
 */
export const eventOf = (town: Town, show: ShowRecord): ProductionEvent => {
  const { id, title, date, venue = '', age = '', description = '', url = '', timeZone = sceneZone } = show;
  // The names come from lineupNames, so the bill matches the one the guide uses. An empty lineup
  // gives an empty string.
  const lineup = lineupNames(town, show).join(' / ');
  return {
    id,
    title,
    date,
    time: startTimeOf(show),
    venue,
    age,
    lineup,
    description,
    ticketUrl: url,
    timeZone,
    published: isOpen(show),
  };
};
