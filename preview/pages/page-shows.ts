/** Shows as the pages of bands, venues and organizations list them. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { PageShow } from '../../site/records/venue-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import type { Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import { listedShows } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';

/** Shows with a valid date. Postponed ones are left out until they get their new date. */
export const datedShows = (town: Town): ShowRecord[] =>
  listedShows(town).filter(({ occurrence }) => occurrence?.state !== 'postponed');

export const pageShow = (show: ShowRecord): PageShow => {
  const { id, title, date, status = 'available', occurrence, timeZone } = show;
  return {
    id,
    title,
    date,
    status,
    timeZone: timeZone || sceneZone,
    completed: occurrence?.state === 'completed',
    ...withoutEmpty({ time: startTimeOf(show) }),
  };
};
