/** Venues and their facts: checking what an editor sends, and keeping it. */

import { validDay } from '../../../site/kit/time/show-days.ts';
import { factKeys, statesOf, unknownFact, venueFactLabels } from '../../../site/pages/shared/venue-facts.ts';
import type { VenueFact, VenueFactKey, VenueRecord } from '../../../site/records/page-records.ts';
import { type Call, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { linkIn, linksIn, textIn } from '../drafted-page.ts';

type Guide = VenueRecord['guide'];

export const venueOf = (call: Call): VenueRecord =>
  call.var.town.venues.get(call.req.param('id') ?? '') ?? refuse(404, 'This venue is not available.');

export const zoneOfVenue = (town: Town, { timeZone, sceneId }: VenueRecord): string =>
  timeZone || town.scenes.get(sceneId)?.timeZone || '';

/** The fact that applies to a show: its own exception, otherwise the venue's. */
export const effectiveFact = (town: Town, show: ShowRecord, key: VenueFactKey): VenueFact | undefined =>
  show.policies?.[key] ?? town.venues.get(show.venueId ?? '')?.guide[key];

export const sameFact = (one: VenueFact = unknownFact, other: VenueFact = unknownFact): boolean =>
  (Object.keys(unknownFact) as (keyof VenueFact)[]).every((field) => one[field] === other[field]);

/** Checks a fact that was sent. An unchanged older one may lack a source. */
export const factFrom = (town: Town, key: VenueFactKey, sent: unknown, held?: VenueFact): VenueFact => {
  const { state = 'unknown', detail, source, sourceUrl, confirmed } = Object(sent) as Partial<VenueFact>;
  const label = venueFactLabels[key];
  const fact = {
    state: oneOf(statesOf(key), state, `${label}: choose one of the states.`),
    detail: text(detail, 600),
    source: text(source, 160),
    sourceUrl: linkIn(sourceUrl, `${label}, source link`),
    confirmed: text(confirmed, 12),
  };
  if (held && sameFact(fact, held)) return fact;
  // Allow tomorrow's date: in some time zones it is tomorrow already.
  if (fact.confirmed && (!validDay(fact.confirmed) || fact.confirmed > town.clock.day(1)))
    refuse(400, `${label}: the confirmation date must be today or earlier.`);
  if (fact.state === 'provided' && !fact.detail) refuse(400, `${label}: write the public value, or leave it unknown.`);
  if (!['unknown', 'contact'].includes(fact.state) && !(fact.source && fact.confirmed))
    refuse(400, `${label}: a known fact needs a public source and a confirmation date.`);
  return fact;
};

/** The facts of a guide as they were sent, or a refusal. */
export const guideFrom = (town: Town, sent: unknown, held: Guide = {}): Guide =>
  Object.fromEntries(
    factKeys.flatMap((key) => {
      const fact = (Object(sent) as Guide)[key];
      return fact ? [[key, factFrom(town, key, fact, held[key])]] : [];
    }),
  );

const textFields = {
  name: ['Venue name', 150],
  bio: ['About the venue', 1200],
  address: ['Public address', 300],
  age: ['Age', 600],
  parking: ['Parking', 600],
  accessibility: ['Accessibility', 600],
  generalArea: ['General area', 160],
  locationInstructions: ['Public instructions', 500],
  room: ['Room name', 120],
  descriptionCredit: ['Description credit', 160],
} satisfies Record<string, [label: string, longest: number]>;

const keys = Object.keys(textFields) as (keyof typeof textFields)[];

/** The values of a venue's form. */
export const venueValues = (venue: VenueRecord): Record<string, unknown> => ({
  ...Object.fromEntries(
    [...keys, 'website' as const, 'descriptionCreditUrl' as const].map((key) => [key, venue[key] ?? '']),
  ),
  links: (venue.links ?? []).join('\n'),
  addressPrivate: venue.addressPrivate,
  guide: venue.guide,
});

/**
 * The venue with the values of a form, or a refusal. Missing fields keep their value; private addresses stay private.
 */
export const venueFrom = (town: Town, held: VenueRecord, given: Record<string, unknown>): VenueRecord => {
  const sent = { ...venueValues(held), ...given };
  const words = Object.fromEntries(keys.map((key) => [key, textIn(sent[key], ...textFields[key])]));
  if (!words.name) refuse(400, 'Give the venue a name.');
  const addressPrivate = held.addressPrivate || sent.addressPrivate === true;
  return {
    ...held,
    ...words,
    ...(addressPrivate && { address: '' }),
    addressPrivate,
    website: linkIn(sent.website, 'The website'),
    descriptionCreditUrl: linkIn(sent.descriptionCreditUrl, 'The description credit link'),
    links: linksIn(sent.links, 'Public links'),
    guide: guideFrom(town, sent.guide, held.guide),
  };
};

/** Saves a venue, and copies its name and address privacy to its shows. */
export const keepVenue = (town: Town, venue: VenueRecord): void => {
  const { id, name, addressPrivate } = venue;
  town.venues.set(id, venue);
  for (const show of town.shows.values())
    if (show.venueId === id)
      town.shows.set(show.id, { ...show, venue: name, ...(addressPrivate && { addressPrivate }) });
};
