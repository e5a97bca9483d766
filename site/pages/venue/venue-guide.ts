/** The guide of a venue: its facts with their sources, its coming shows, and what visitors say. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { smallPrint } from '../../kit/small-print.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { VenueFact, VenueFactKey } from '../../records/page-records.ts';
import type { PageShow, VenueGuideView } from '../../records/venue-records.ts';
import { isUpcoming } from '../shared/coming-shows.ts';
import { pageShows, soonestFirst, timeAndPlace } from '../shared/page-shows.ts';
import { factKeys, factValue, provenance, unknownFact, venueFactLabels } from '../shared/venue-facts.ts';
import { experienceSection } from './experiences.ts';
import { factList, factRow, locationOf } from './fact-rows.ts';

const headlineFacts: readonly VenueFactKey[] = ['age', 'entranceAccess', 'parkingTransit'];

/** What is said where nothing is known of the place. */
const unknown = {
  area: 'General area not provided',
  instructions:
    'Exact-location release instructions have not been provided. Contact the organizer for the selected show.',
  address: 'Public address not provided.',
};

const otherRooms = ({ rooms }: VenueGuideView) =>
  rooms.length > 0 &&
  html`<div class="venue-rooms">
    <h3>Other rooms at this site</h3>
    <p class="hint">Each room has its own policies.</p>
    <div class="actions">${rooms.map(({ id, room, name }) => html`<a class="pill" href="${path`#/venue/${id}`}">${room || name}</a>`)}</div>
  </div>`;

/** One person mostly confirms the first facts on one day, which is then said once below them. */
const sharedOrigin = ({ guide }: VenueGuideView['venue']): VenueFact | undefined => {
  const facts = headlineFacts.map((key) => guide[key] ?? unknownFact);
  const origins = new Set(facts.map((fact) => `${provenance(fact)} ${fact.sourceUrl}`));
  return origins.size === 1 ? facts[0] : undefined;
};

/** The head of the page has told a public address already, with the way to its map. */
const whereabouts = (view: VenueGuideView): Markup =>
  addressLine(view) ? html`<p class="sr-only">${view.venue.address}</p>` : locationOf(view.venue, view.mapUrl, unknown);

/** All that is said about the facts themselves, in one line that unfolds. */
const aboutFacts = ({ venue }: VenueGuideView): Markup => {
  const { room, bio, timeZone, descriptionCredit: credit, descriptionCreditUrl: creditUrl } = venue;
  const origin = sharedOrigin(venue);
  const source = origin && httpsAddress(origin.sourceUrl) && outsideLink(origin.sourceUrl, 'Source');
  const creditLink = httpsAddress(creditUrl) && outsideLink(creditUrl, credit || 'Source');
  const isElsewhere = timeZone && timeZone !== sceneZone;
  const scope = `These facts apply to this venue${room && ' room'}.`;
  return smallPrint(
    origin ? provenance(origin) : scope,
    html`${source && html`${source} · `}${origin && scope} Each show may have different rules. Unknown means it still needs confirmation.
      ${isElsewhere && `Local time zone: ${eventLocalTimeLabel(timeZone)}.`}
      Corrections go to staff. Safety reports stay private to K.X admins.
      ${bio && (credit || creditLink) && html`Description credit: ${creditLink || credit}`}`,
  );
};

const beforeGoing = (view: VenueGuideView): Markup => {
  const { id, room, guide } = view.venue;
  const origin = sharedOrigin(view.venue) && '';
  const rows = (keys: readonly VenueFactKey[], from?: string) =>
    keys.map((key) => factRow(venueFactLabels[key], guide[key], from));
  return html`<section class="venue-guide">
    <header><h2>Before u go</h2>${room && html`<span class="chip">${room}</span>`}</header>
    ${whereabouts(view)}
    <dl class="venue-headlines">${rows(headlineFacts, origin)}</dl>
    <details>
      <summary>Access, facilities & full venue policies</summary>
      ${factList(rows(factKeys.filter((key) => !headlineFacts.includes(key))))}
    </details>
    ${otherRooms(view)}
    ${aboutFacts(view)}
    <div class="actions venue-reports">
      <button type="button" class="text-button" data-venue-correction="${id}">Correct a fact</button>
      <button type="button" class="text-button" data-action="feedback" data-kind="safety" data-id="${id}">Private safety report</button>
    </div>
  </section>`;
};

const upcomingShows = ({ shows, venue }: VenueGuideView): Markup => {
  const words = (show: PageShow) =>
    html`<p>${timeAndPlace(show) || 'Time not provided'} · <span${show.age && html` class="sr-only"`}>Show age: </span>${show.age || 'Not provided'}</p>
      <small${show.age && html` hidden`}>Venue default: ${factValue(venue.guide.age ?? unknownFact)} · show policy takes priority</small>`;
  const coming = shows.filter((show) => isUpcoming(show) && show.status !== 'cancelled').sort(soonestFirst);
  return html`<section class="venue-guide">
    <h2>Upcoming shows</h2>
    ${pageShows(coming, words, 'No upcoming K.X shows linked to this venue.')}
  </section>`;
};

/** Where it is, for the head of its page; nothing while that is private or not known. */
export const addressLine = ({ venue, mapUrl }: VenueGuideView): Value =>
  venue.address && !venue.addressPrivate && locationOf(venue, mapUrl, unknown);

export const publicMarkup = (view: VenueGuideView): Markup =>
  html`${upcomingShows(view)}${beforeGoing(view)}${experienceSection(view)}`;
