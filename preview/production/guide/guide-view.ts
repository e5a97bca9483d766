/** The whole guide of a show, as its pages receive it. */

import type { ShowGuide } from '../../../site/records/production-records.ts';
import { rosterGenres } from '../../booking/roster.ts';
import { personName } from '../../crew/crew-members.ts';
import { homeScene } from '../../sample/places.ts';
import type { Town } from '../../server/town.ts';
import { featureRequestOf } from '../../shows/feature-requests.ts';
import { isOpen } from '../../shows/listings.ts';
import type { ShowAtWork } from '../productions.ts';
import { sheetOfGuide } from '../sheet/sheet-facts.ts';
import { knownArrival } from './arrival.ts';
import { scheduleWarnings, startOf } from './deadlines.ts';
import { guidedShow, showStateOf } from './guides.ts';
import { guideState } from './phases.ts';
import { homepageTicket, linkableShows } from './public-listing.ts';

/**
 * Joins the names of the accounts whose membership page is `venue:` plus the id. An undefined or
 * empty id gives the first text. A venue without such a membership gives the last one, because
 * joining an empty list yields an empty string.
 */
const venueContact = (town: Town, venue: string | undefined): string => {
  if (!venue) return 'No venue decided yet';
  const team = [...town.memberships.values()].filter(({ page }) => page === `venue:${venue}`);
  return team.map(({ account }) => personName(town, account)).join(', ') || 'Through K.X Operations';
};

/** The venues of a scene by name, and the one that is chosen already. */
export const venueChoices = (town: Town, scene = homeScene, chosen?: string): ShowGuide['venues'] =>
  [...town.venues.values()]
    .filter((venue) => (venue.sceneId ?? scene) === scene || venue.id === chosen)
    .map(({ id, name }) => ({ id, name }))
    .sort((one, other) => one.name.localeCompare(other.name));

/**
 * Takes only the id from the show it is handed and reads the records again through `guidedShow`.
 * `rights` matters for one part: `linkableEvents` stays empty unless the reader is an admin and
 * the show is unpublished.
 */
export const guideView = ({ town, show: { id }, rights }: ShowAtWork): ShowGuide => {
  const guided = guidedShow(town, id);
  const { show, production } = guided;
  // Also supplies the venue id for `contacts`, so the contact follows the guide's venue decision
  // and not `show.venueId`.
  const state = guideState(town, id);
  // The order of the spreads counts: a key of `sheetOfGuide` replaces the same key of `state`, and
  // the keys written out below replace both. `dateRequestMode` and `publicEventId` are left out
  // entirely when their condition fails.
  return {
    ...state,
    ...sheetOfGuide(guided),
    showState: showStateOf(town, show),
    privateDraft: production.privateDraft,
    ...(production.privateDraft && { dateRequestMode: 'phase-one' }),
    venues: venueChoices(town, show.sceneId, show.venueId),
    startDate: startOf(guided),
    rules: town.guideRules,
    homepageTicket: homepageTicket(guided),
    logistics: knownArrival(town, show),
    genres: rosterGenres(town),
    linkableEvents:
      rights.admin && !show.published ? linkableShows(town).map(({ id, title, date }) => ({ id, title, date })) : [],
    scheduleWarnings: scheduleWarnings(guided),
    ...(isOpen(show) && { publicEventId: id }),
    contacts: { venue: venueContact(town, state.venueDecision.id) },
    homepageFeatureRequest: featureRequestOf(town, id),
  };
};
