/** A preview of the pilot for each of the four kinds of people who will use it. */
import { personas } from '../../../site/cities/shared/city-choices.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import type { Persona, PersonaPreview } from '../../../site/records/city-records.ts';
import { publicVenue } from '../../../site/shows/shared/public-facts.ts';
import { homeScene } from '../../sample/places.ts';
import { oneOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { comingShows, listedShows, soonestFirst } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { nameIn, nameOf } from './changes.ts';
import { checklistOf, reviewerOf } from './checklist.ts';
import { basisOf, type City } from './pilots.ts';
import { allow, type CityAtWork } from './rights.ts';

export const listedIn = (town: Town, city: City): ShowRecord[] =>
  listedShows(town)
    .filter(({ sceneId }) => sceneId === city.id)
    .sort(soonestFirst);

const scopes: Record<Persona, { identity: string; show: string }> = {
  local_fan: {
    identity: 'One personal account, at home in this city.',
    show: 'Sees listed shows, and no drafts or show work.',
  },
  visiting_fan: {
    identity: 'The same account as at home: browsing here does not move it.',
    show: 'Sees the same listed shows as a local fan.',
  },
  competing_promoter: {
    identity: 'Keeps their own account, pages and audience.',
    show: 'Works on their own shows, and sees no other organizer’s drafts.',
  },
  city_reviewer: {
    identity: 'Holds a role in this city alone.',
    show: 'Decides the date requests and phases of this city’s shows.',
  },
};

/** Bands from other places that play in the pilot city, with their coming shows in the home scene. */
const touringIn = (town: Town, city: City, shows: ShowRecord[]): PersonaPreview['artists'] => {
  const atHome = comingShows(town).filter(({ id, sceneId }) => sceneId === homeScene && !isOff(town, id));
  return [...new Set(shows.flatMap(({ artistIds }) => artistIds))]
    .flatMap((id) => town.bands.get(id) ?? [])
    .filter(({ hometown }) => hometown !== nameOf(city))
    .map(({ id, name, hometown }) => ({
      name,
      scopeLabel: hometown ? `Touring from ${hometown}` : 'Home scene not recorded',
      otherPublicShows: atHome
        .filter(({ artistIds }) => artistIds.includes(id))
        .map(({ title, date }) => ({ title, date })),
    }));
};

export const perspectiveOf = ({ town, city, rights }: CityAtWork, asked: unknown): PersonaPreview => {
  allow(rights.preview);
  const persona = oneOf(personas, asked || 'local_fan', 'Choose one of the four perspectives.');
  const { identity, geography, policy, resources, team } = city.setup;
  const { name, slug, ...brand } = identity;
  const shows = listedIn(town, city).filter(({ id }) => !isOff(town, id));
  const reviewer = reviewerOf(town, city, persona);
  const reviewText = reviewer
    ? `${nameIn(town, reviewer, 'A former member')} has reviewed it`
    : 'Nobody has reviewed it';
  return {
    persona,
    brand,
    resources,
    basis: basisOf(town, city),
    notice: `A simulation from the saved setup; your own account stays as it is. ${reviewText} on the current setup.`,
    scope: { homeScene: persona === 'visiting_fan' ? homeScene : city.id, ...scopes[persona] },
    events: shows.map((show) => ({
      title: show.title,
      date: show.date,
      time: clockText(show.showTime ?? ''),
      timeZone: show.timeZone ?? geography.timeZone,
      venue: publicVenue(show),
    })),
    artists: touringIn(town, city, shows),
    ...(persona === 'competing_promoter' && {
      eligibility: {
        criteria: policy.eligibility || 'The eligibility criteria are not written yet.',
        review: 'No operator declines or revokes access alone: an independent platform administrator decides.',
      },
    }),
    ...(persona === 'city_reviewer' && {
      reviewer: {
        owner: nameIn(town, team.reviewer, 'Not assigned'),
        escalation: policy.escalation || 'Not written yet',
        missing: checklistOf(town, city).steps.flatMap(({ label, missing }) =>
          missing.length ? { label, missing } : [],
        ),
      },
    }),
  };
};
