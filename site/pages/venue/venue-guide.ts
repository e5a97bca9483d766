/** The guide of a venue: its facts with their sources, its coming shows, and what visitors say. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { VenueFactKey } from '../../records/page-records.ts';
import type { PageShow, VenueGuideView } from '../../records/venue-records.ts';
import { isUpcoming } from '../shared/coming-shows.ts';
import { pageShows, soonestFirst, timeAndPlace } from '../shared/page-shows.ts';
import { factKeys, factValue, provenance, unknownFact, venueFactLabels } from '../shared/venue-facts.ts';
import { experienceSection } from './experiences.ts';
import { factList, factRow, locationOf, originOf } from './fact-rows.ts';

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

/** One person mostly confirms all of these on one day, which is then said once below them. */
const headlines = ({ guide }: VenueGuideView['venue']): Markup => {
  const facts = headlineFacts.map((key) => guide[key] ?? unknownFact);
  const origins = new Set(facts.map((fact) => `${provenance(fact)} ${fact.sourceUrl}`));
  const isShared = origins.size === 1;
  const rows = headlineFacts.map((key) => factRow(venueFactLabels[key], guide[key], isShared ? '' : undefined));
  return html`<dl class="venue-headlines">${rows}</dl>${isShared && html`<p class="hint">${originOf(facts[0])}</p>`}`;
};

const beforeGoing = (view: VenueGuideView): Markup => {
  const { id, room, bio, guide, timeZone, descriptionCredit: credit, descriptionCreditUrl: creditUrl } = view.venue;
  const creditLink = httpsAddress(creditUrl) && outsideLink(creditUrl, credit || 'Source');
  const isElsewhere = timeZone && timeZone !== sceneZone;
  const rows = (keys: readonly VenueFactKey[]) => keys.map((key) => factRow(venueFactLabels[key], guide[key]));
  return html`<section class="venue-guide">
    <header><h2>Before u go</h2>${room && html`<span class="chip">${room}</span>`}</header>
    <div class="venue-whereabouts">
      ${locationOf(view.venue, view.mapUrl, unknown)}
      <div>
        ${bio && (credit || creditLink) && html`<p class="hint">Description credit: ${creditLink || credit}</p>`}
        <p class="hint">
          These facts apply to this venue${room && ' room'}. Each show may have different rules.
          Unknown means it still needs confirmation.${isElsewhere && ` Local time zone: ${eventLocalTimeLabel(timeZone)}.`}
        </p>
      </div>
    </div>
    ${headlines(view.venue)}
    <details class="panel">
      <summary>Access, facilities & full venue policies</summary>
      ${factList(rows(factKeys.filter((key) => !headlineFacts.includes(key))))}
    </details>
    ${otherRooms(view)}
    <div class="actions venue-reports">
      <button type="button" class="text-button" data-venue-correction="${id}">Correct a fact</button>
      <button type="button" class="text-button" data-venue-review="${id}">Share a personal experience</button>
      <button type="button" class="text-button" data-action="feedback" data-kind="safety" data-id="${id}">Private safety report</button>
    </div>
    <p class="hint">Corrections go to staff. Safety reports stay private to K.X admins.</p>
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
