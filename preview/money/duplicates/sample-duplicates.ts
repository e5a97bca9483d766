/** Shows that were requested twice. */
import type { Production } from '../../../site/records/production-store-records.ts';
import { changeProduction } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/**
 * Venue name and scene are looked up from `facts.venueId` and stay empty without a known venue.
 * `facts` is spread last, so it overrides any of these defaults.
 */
const draft = (town: Town, id: string, facts: Partial<ShowRecord>, production: Partial<Production> = {}): void => {
  const lead = sampleId('ruth.n');
  const venue = town.venues.get(facts.venueId ?? '');
  town.shows.set(id, {
    id,
    title: '',
    date: '',
    venue: venue?.name ?? '',
    sceneId: venue?.sceneId ?? '',
    artistIds: [],
    organizerIds: [],
    genres: [],
    edits: [],
    viewRevision: 1,
    published: false,
    publication: 'draft',
    ...facts,
  });
  changeProduction(town, id, lead, 'Draft created', { lead, ...production });
};

export const seed = (town: Town): void => {
  // The same date, venue and start are enough for the two drafts to be suspected. Their doors,
  // capacity and notes differ, which leaves something to choose.
  const night = { date: town.clock.day(131), venueId: 'tin-cathedral', showTime: '20:00' };
  draft(town, 'overdue-notices', { ...night, title: 'Overdue Notices', doorsTime: '19:00' }, { capacity: 140 });
  draft(
    town,
    'loud-library-spring',
    { ...night, title: 'Loud Library spring night', doorsTime: '19:30', age: 'All ages' },
    { capacity: 120, notes: 'The reading lamps are ours for the night. Bring spare bulbs.' },
  );
  // Copies the date so that this pair gets past the date check. Without that show the date would
  // be empty, and undated shows are never suggested as duplicates.
  const { date = '', venueId = '', showTime = '' } = town.shows.get('kite-hospital-in-daylight') ?? {};
  draft(town, 'daylight-stand-in', { date, venueId, showTime, title: 'Daylight stand-in' });
};
