/** Shows as the pages of venues and organizations list them. */
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { PageShow } from '../../site/records/venue-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { filled } from '../server/filled.ts';
import type { ShowRecord } from '../shows/shows.ts';

export const pageShow = (show: ShowRecord): PageShow => {
  const { id, title, date, status = 'available', occurrence, timeZone } = show;
  return {
    id,
    title,
    status,
    timeZone: timeZone || sceneZone,
    completed: occurrence?.state === 'completed',
    // A postponed show has no date until its new one is known.
    ...(occurrence?.state !== 'postponed' && filled({ date, time: startTimeOf(show) })),
  };
};
