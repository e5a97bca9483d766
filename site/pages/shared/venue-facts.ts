/** The practical facts of a venue, in the order in which they stand everywhere, and how each is read. */
import { date } from '../../kit/small-markup.ts';
import type { VenueFact, VenueFactKey } from '../../records/page-records.ts';

export const venueFactLabels: Record<VenueFactKey, string> = {
  age: 'Age policy',
  entranceAccess: 'Step-free entrance',
  restroomAccess: 'Accessible restroom',
  seating: 'Seating available',
  steps: 'Steps on the visitor route',
  parkingTransit: 'Parking & transit',
  foodWater: 'Food & drinking water',
  reentry: 'Re-entry allowed',
  bagRules: 'Bag rules',
  curfew: 'Curfew',
};

export const unknownFact: VenueFact = { state: 'unknown', detail: '', source: '', sourceUrl: '', confirmed: '' };

const shownStates = { yes: 'Yes', no: 'No', unknown: 'Unknown / not confirmed', contact: 'Contact venue' };

export const factValue = ({ state, detail }: VenueFact): string =>
  state === 'provided' ? detail || 'Not provided' : (shownStates[state] ?? shownStates.unknown);

/** Who says so, and since when. */
export const provenance = ({ source, confirmed }: VenueFact): string =>
  confirmed
    ? `Confirmed ${date(confirmed)} by ${source || 'Source not provided'}`
    : ['Confirmation date not provided', source].filter(Boolean).join(' · ');
