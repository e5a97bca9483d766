/** The fields of a venue page in its shared draft. */
import type { VenueRecord } from '../../site/records/page-records.ts';
import type { DraftedPage } from './drafted-page.ts';
import { keepVenue, venueFrom, venueValues } from './venues/venues.ts';

export const venueDraft: DraftedPage = {
  values: (town, id) => venueValues(town.venues.get(id) as VenueRecord),
  publish: (town, id, values) => keepVenue(town, venueFrom(town, town.venues.get(id) as VenueRecord, values)),
};
