/** Shows as the pages of venues and organizations list them. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { PageShow } from '../../site/records/venue-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import type { ShowRecord } from '../shows/shows.ts';

export const pageShow = (show: ShowRecord): PageShow => {
  const { id, title, date, status = 'available', age = '', venue = '', occurrence } = show;
  return {
    id,
    title,
    date,
    status,
    age,
    venue,
    time: startTimeOf(show),
    timeZone: show.timeZone || sceneZone,
    completed: occurrence?.state === 'completed',
    ...(occurrence && { occurrence }),
  };
};
