/** The practical facts of a venue, in the order used everywhere, and their texts. */
import { mapSearch } from '../../kit/deployment.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { VenueFact, VenueFactKey } from '../../records/page-records.ts';
import type { ScoreCategory } from '../../records/venue-records.ts';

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

export const factKeys = Object.keys(venueFactLabels) as VenueFactKey[];

/** The facts about getting there and in. Changes to these can be requested for each show. */
export const arrivalFacts: readonly VenueFactKey[] = ['entranceAccess', 'steps', 'parkingTransit'];

/** Facts with a text as their value; the others are yes or no. */
export const isTextFact = (key: VenueFactKey): boolean =>
  ['age', 'parkingTransit', 'foodWater', 'bagRules', 'curfew'].includes(key);

/** The states that a fact can be in, in the order in which editors offer them. */
export const statesOf = (key: VenueFactKey): VenueFact['state'][] =>
  isTextFact(key) ? ['provided', 'unknown', 'contact'] : ['yes', 'no', 'unknown', 'contact'];

export const unknownFact: VenueFact = { state: 'unknown', detail: '', source: '', sourceUrl: '', confirmed: '' };

const shownStates = { yes: 'Yes', no: 'No', unknown: 'Unknown / not confirmed', contact: 'Contact venue' };

/** A fact that nobody has stated is unknown. */
export const factValue = (fact: VenueFact | null | undefined): string => {
  const { state, detail } = fact ?? unknownFact;
  return state === 'provided' ? detail || 'Not provided' : (shownStates[state] ?? shownStates.unknown);
};

/** Who confirmed the fact, and when. */
export const provenance = (fact: VenueFact | null | undefined): string => {
  const { source, confirmed } = fact ?? unknownFact;
  return confirmed
    ? `Confirmed ${dayLabel(confirmed)} by ${source || 'Source not provided'}`
    : ['Confirmation date not provided', source].filter(Boolean).join(' · ');
};

/** What visitors give a venue scores for. */
export const scoreCategories: readonly ScoreCategory[] = ['sound', 'comfort', 'accessibility', 'value'];

/** Where a street address can be seen on a map. */
export const mapLink = (address: string): string => `${mapSearch}?${new URLSearchParams({ api: '1', query: address })}`;

/** What a member can send a correction about. */
export const correctableFacts: Record<string, string> = {
  address: 'Public location',
  description: 'Description / credit',
  ...venueFactLabels,
};
